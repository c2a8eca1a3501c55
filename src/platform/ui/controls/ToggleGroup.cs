namespace Tovix.Platform;

/// <summary>At most one of its toggles is on.</summary>
public sealed class ToggleGroup : Component
{
    /// <summary>A tap on the lit toggle switches it off; otherwise it stays on and says so again. Binds taps only.</summary>
    [Template] public bool AllowNone { get; set; }

    public Toggle? Lit { get; internal set; }

    internal void Forget(Toggle toggle)
    {
        if (Lit == toggle) Lit = null;
    }
}
