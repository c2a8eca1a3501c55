namespace Tovix.Platform;

/// <summary>A toggle whose knob lies at the left when off, at the right when on.</summary>
public sealed class Switch : Toggle
{
    [Template] public RectNode? Knob { get; set { field = value; Shown(); } }

    /// <summary>What the knob lies on; lit when on.</summary>
    [Template] public Image? Track { get; set { field = value; Shown(); } }

    private protected override void Shown()
    {
        if (!Knob.Alive()) return;
        var x = IsOn ? 1 : 0;
        Knob.AnchorMin = new(x, 0.5f);
        Knob.AnchorMax = new(x, 0.5f);
        Knob.Pivot = new(x, 0.5f);
        Knob.Anchored = new(IsOn ? -Inset : Inset, 0);
        if (Track.Alive()) Track.Color = IsOn ? Look.Lit : Look.Dark;
    }

    // The knob keeps the same distance from all three edges near it.
    float Inset => Knob!.Parent is RectNode track ? Math.Max(0, (track.Size.Y - Knob.Size.Y) / 2) : 0;
}
