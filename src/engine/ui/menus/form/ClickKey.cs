namespace RuruzAdi;

/// <summary>The key of push buttons and toggles. Handlers receive whether the button is on; push buttons always are.</summary>
public sealed class ClickKey<T>(EventKey<bool, object> key) : MenuKey<bool, T>
{
    public ClickKey(string name) : this(new EventKey<bool, object>(name)) { }

    public EventKey<bool, object> Event => key;

    /// <summary>The same key for buttons with another type of parameter, such as the camera indexes beside the label "新建".</summary>
    public ClickKey<TOther> With<TOther>() => new(key);

    /// <summary>Acts as if a button had been tapped.</summary>
    public void Post(bool isOn, T parameter) => EventManager.Post(key, isOn, parameter!);

    public override IDisposable AddListener(Action<bool, T> listener) => AddListener(key, listener);
}
