namespace Tovix.Platform;

public class Toggle : Control, IPointerDown, IPointerClick
{
    bool isOn;

    public event Action<bool>? Changed;

    /// <summary>The toggle's value; seen as a <see cref="Component"/>, the same name tells whether it acts.</summary>
    [Template] public new bool IsOn { get => isOn; set => Set(value, notify: true); }

    /// <summary>Null unless set, mostly to <c>Above&lt;ToggleGroup&gt;()</c>.</summary>
    [Template]
    public ToggleGroup? Group
    {
        get;
        set
        {
            if (field == value) return;
            field?.Forget(this);
            field = value;
            // A copy of the lit one joins dark.
            if (isOn && value?.Lit is { } lit && lit != this) Take(false);
            else if (isOn && value != null) value.Lit = this;
        }
    }

    public void SetSilently(bool on) => Set(on, notify: false);

    public override void DropListeners() => Changed = null;

    void Set(bool on, bool notify)
    {
        if (isOn == on) return;
        var before = on ? Group?.Lit : null;
        if (Group is { } group) group.Lit = on ? this : group.Lit == this ? null : group.Lit;
        Take(on);
        before?.Take(false);
        if (!notify) return;
        if (before != null) Listeners.Call(before.Changed, false);
        Listeners.Call(Changed, on);
    }

    void Take(bool on)
    {
        isOn = on;
        Shown();
    }

    /// <summary>The value has changed, by whatever way.</summary>
    private protected virtual void Shown() { }

    void IPointerDown.PointerDown(PointerEvent e) { }

    void IPointerClick.PointerClick(PointerEvent e)
    {
        if (!Interactable) return;
        if (isOn && Group.Alive() && !Group.AllowNone) Listeners.Call(Changed, true);
        else IsOn = !isOn;
    }

    protected override void Destroyed() => Group?.Forget(this);
}
