namespace Tovix.Platform;

public class Toggle : Control, IPointerDown, IPointerClick
{
    bool isOn;

    public event Action<bool>? Changed;

    /// <summary>The toggle's value. It hides <see cref="Component.IsOn"/>, which tells whether the component is active.</summary>
    [Template] public new bool IsOn { get => isOn; set => Set(value, notify: true); }

    /// <summary>The optional group, usually <c>Above&lt;ToggleGroup&gt;()</c>.</summary>
    [Template]
    public ToggleGroup? Group
    {
        get;
        set
        {
            if (field == value) return;
            field?.Forget(this);
            field = value;
            // If the group already has a toggle that is on, for example the original of a copy, this one turns off.
            if (isOn && value?.Lit is { } lit && lit != this) Apply(false);
            else if (isOn && value != null) value.Lit = this;
        }
    }

    /// <summary>Whether the face is highlighted while the toggle is on.</summary>
    [Template] public bool LightsFace { get; set; }

    public void SetSilently(bool on) => Set(on, notify: false);

    public override void DropListeners() => Changed = null;

    void Set(bool on, bool notify)
    {
        if (isOn == on) return;
        var before = on ? Group?.Lit : null;
        if (Group is { } group) group.Lit = on ? this : group.Lit == this ? null : group.Lit;
        Apply(on);
        before?.Apply(false);
        if (!notify) return;
        if (before != null) Guard.Raise(before.Changed, false);
        Guard.Raise(Changed, on);
    }

    void Apply(bool on)
    {
        isOn = on;
        UpdateVisuals();
    }

    /// <summary>Called after every change of the value, including silent ones.</summary>
    private protected virtual void UpdateVisuals()
    {
        if (LightsFace && Face is { } face) face.Color = isOn ? Look.Lit : Look.Dark;
    }

    void IPointerDown.PointerDown(PointerEvent e) { }

    void IPointerClick.PointerClick(PointerEvent e)
    {
        if (!Interactable) return;
        if (isOn && Group.Alive() && !Group.AllowNone) Guard.Raise(Changed, true);
        else IsOn = !isOn;
    }

    protected override void Destroyed() => Group?.Forget(this);
}
