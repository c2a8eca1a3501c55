using Tovix.Platform;
using Tovix3.Native;

namespace RuruzAdi;

/// <summary>The behaviour of a menu button: how it reacts to presses, drags and typing, and which events it posts.</summary>
public abstract class BaseButton(SceneObject item)
{
    protected readonly BaseButtonView view = item.Get<BaseButtonView>()!;
    // Ordered, because the row's event must identify the active row before the button's own event is handled.
    readonly OrderedDictionary<IWidgetKey, object?> eventDic = [];
    bool cleared;

    protected SceneObject Item => item;
    internal IEnumerable<KeyValuePair<IWidgetKey, object?>> Events => eventDic;

    /// <summary>What is written on the button whose click is being handled, if there is one.</summary>
    public static string? ClickedCaption { get; private set; }

    /// <summary>The parts of its name, split at "/".</summary>
    public string[] names { get; internal set; } = [];
    /// <summary>The styles for the disabled, off and on states.</summary>
    public ButtonView[] buttonViews { get; internal set; } = ButtonDefines.buttonViewSelectA;
    public ButtonState curState { get; private set; }
    /// <summary>Despite the name, toggles set this to true while they are off.</summary>
    public bool isSelected { get; protected set; }

    /// <summary>True if the button was cleared or destroyed, which a listener may do while an event is being posted.</summary>
    protected bool IsDetached => cleared || !view.Alive();

    /// <summary>Whether the button handles drags itself, so that they must not scroll the row.</summary>
    public virtual bool KeepsDrag => false;

    public virtual void OnPressBegin(PointerEvent e) { }
    /// <summary>Called in every frame of a press, and once more on release.</summary>
    public virtual void OnPress(PointerEvent e) { }
    public virtual void OnPressEnd() { }

    public virtual void SwitchState(ButtonState state) => curState = state;

    /// <summary>Makes the button react to input again. Its state and look stay as they are.</summary>
    public virtual void Enable() { }
    /// <summary>Makes the button ignore clicks and typing. Its state and look stay as they are.</summary>
    public virtual void Disable() { }

    /// <summary>Called when the button gets a new caption.</summary>
    internal virtual void OnCaptionChanged(string caption) { }

    /// <summary>Returns false if the event is already registered, in which case it keeps its first parameter.</summary>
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
        FinishEarlierEdits();
        EventManager.Post(UIEvent.BUTTON_CLICKED);
        // Not every listener sends a command. Even if none does anything, the menus must show that.
        EngineChangeCom.Get.Report();
        var outer = ClickedCaption;   // A listener may switch other buttons.
        ClickedCaption = view.GetText();
        foreach (var (key, parameter) in eventDic.ToArray()) key.Post(isOn, parameter);
        ClickedCaption = outer;
    }

    /// <summary>Posts every event with the new value, except the row selection event, which gets true.</summary>
    protected void PostValue<T>(T value)
    {
        FinishEarlierEdits();
        foreach (var (key, parameter) in eventDic.ToArray())
            if (key == UIEvent.CURRENT_SELETCED_ROW_BOTTOM && parameter != null) key.Post(true, parameter);
            else key.Post(value, parameter);
    }

    // Listeners change one field of a record and send all of it back. Two fingers can do that in one frame, and the second would undo what
    // the first has asked for.
    internal static void FinishEarlierEdits()
    {
        if (NativeBridge.HasCommands) NativeBridgeCom.Get.Dispatch();
    }
}
