namespace Tovix.Platform;

/// <summary>Shows a value from 0 to 1 as a bar that fills from the left.</summary>
public sealed class ProgressBar : Component
{
    [Template]
    public float Value
    {
        get;
        set
        {
            field = float.IsFinite(value) ? Math.Clamp(value, 0, 1) : 0;
            UpdateVisuals();
        }
    }

    [Template]
    public RectNode? Fill
    {
        get;
        set
        {
            field = value;
            UpdateVisuals();
        }
    }

    void UpdateVisuals()
    {
        if (Fill.Alive()) Fill.AnchorMax = Fill.AnchorMax with { X = Value };
    }
}
