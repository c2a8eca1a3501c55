using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The key of decimal number buttons. They post their text; handlers receive it as a finite number.</summary>
public sealed class NumberKey<T>(string name) : MenuKey<float, T>
{
    public EventKey<string, object> Event { get; } = new(name);

    public override IDisposable AddListener(Action<float, T> listener) => AddListener(Event, (text, parameter) =>
    {
        if (Text.Number(text) is { } number) listener(number, parameter);
        else Menu.ShowFeedback("请输入数字");
    });
}
