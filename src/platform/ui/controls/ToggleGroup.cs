namespace Tovix.Platform;

/// <summary>Ensures that at most one of its toggles is on.</summary>
public sealed class ToggleGroup : Component
{
    /// <summary>
    /// If true, clicking the active toggle turns it off; otherwise it stays on and raises its event again. Code can always turn it
    /// off.
    /// </summary>
    [Template] public bool AllowNone { get; set; }

    public Toggle? Lit { get; internal set; }

    internal void Forget(Toggle toggle)
    {
        if (Lit == toggle) Lit = null;
    }
}
