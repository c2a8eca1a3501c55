using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The key of decimal number buttons. They post their text; handlers receive it as a finite number.</summary>
public sealed class NumberKey<T> : MenuKey<float, T>
{
    public NumberKey(string name)
    {
        Event = new(name);
        EventManager.AddEventListener(Event, static (text, _) =>
        {
            if (Text.Number(text) == null) Menu.ShowFeedback("请输入数字");
        });
    }

    public EventKey<string, object> Event { get; }

    public override IDisposable AddListener(Action<float, T> listener) => AddListener(Event, (text, parameter) =>
    {
        if (Text.Number(text) is { } number) listener(number, parameter);
    });
}
