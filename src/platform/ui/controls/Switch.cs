namespace Tovix.Platform;

/// <summary>A toggle with a knob that is on the left when off and on the right when on.</summary>
public sealed class Switch : Toggle
{
    [Template]
    public RectNode? Knob
    {
        get;
        set
        {
            field = value;
            UpdateVisuals();
        }
    }

    /// <summary>The knob's background, highlighted while the switch is on.</summary>
    [Template]
    public Image? Track
    {
        get;
        set
        {
            field = value;
            UpdateVisuals();
        }
    }

    private protected override void UpdateVisuals()
    {
        if (!Knob.Alive()) return;
        var x = IsOn ? 1 : 0;
        Knob.AnchorMin = new(x, 0.5f);
        Knob.AnchorMax = new(x, 0.5f);
        Knob.Pivot = new(x, 0.5f);
        Knob.Anchored = new(IsOn ? -Inset : Inset, 0);
        if (Track.Alive()) Track.Color = IsOn ? Look.Lit : Look.Dark;
    }

    // Gives the knob the same margin at the side as above and below.
    float Inset => Knob!.Parent is RectNode track ? Math.Max(0, (track.Size.Y - Knob.Size.Y) / 2) : 0;
}
