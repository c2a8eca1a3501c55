using Tovix.Platform;

namespace RuruzAdi;

/// <summary>What a menu button does when it is pressed, dragged and typed into. It posts every event added to it.</summary>
public abstract class BaseButton(SceneObject item)
{
    protected readonly BaseButtonView view = item.Get<BaseButtonView>()!;
    // In the order of adding: a row's own event tells who is in use before the button's tells what it wants.
    readonly OrderedDictionary<IWidgetKey, object?> eventDic = [];
    bool cleared;

    protected SceneObject Item => item;

    /// <summary>Its name, split at "/".</summary>
    public string[] names { get; internal set; } = [];
    /// <summary>Looks when disabled, off and on.</summary>
    public ButtonView[] buttonViews { get; internal set; } = ButtonDefines.buttonViewSelectA;
    public ButtonState curState { get; private set; }
    /// <summary>Toggles set it while they are off.</summary>
    public bool isSelected { get; protected set; }

    /// <summary>Its row or its record may have replaced it while it posted.</summary>
    protected bool Gone => cleared || !view.Alive();

    /// <summary>Whether a drag on it is its own and must not scroll the row.</summary>
    public virtual bool KeepsDrag => false;

    public virtual void OnPressBegin(PointerEvent e) { }
    /// <summary>In every frame while it is pressed, and at the release.</summary>
    public virtual void OnPress(PointerEvent e) { }
    public virtual void OnPressEnd() { }

    public virtual void SwitchState(ButtonState state) => curState = state;

    /// <summary>A caption was given to it.</summary>
    internal virtual void Renamed(string caption) { }

    /// <summary>False when it posts that event already; the first parameter stays.</summary>
    public bool AddEvent(IWidgetKey key, object? parameter = null) => eventDic.TryAdd(key, parameter);
    public bool RemoveEvent(IWidgetKey key) => eventDic.Remove(key);

    public virtual void Clear()
    {
        cleared = true;
        eventDic.Clear();
    }

    /// <summary>Posts every event with the new state.</summary>
    protected void OnClick(bool isOn)
    {
        foreach (var (key, parameter) in eventDic.ToArray()) key.Post(isOn, parameter);
    }

    /// <summary>Posts every event with the new value. The row hears only that one of its buttons is in use.</summary>
    protected void PostValue<T>(T value)
    {
        foreach (var (key, parameter) in eventDic.ToArray())
            if (key == UIEvent.CURRENT_SELETCED_ROW_BOTTOM && parameter != null) key.Post(true, parameter);
            else key.Post(value, parameter);
    }
}
