namespace Tovix.Platform;

/// <summary>Fills from the left, 0 to 1.</summary>
public sealed class ProgressBar : Component
{
    [Template]
    public float Value
    {
        get;
        set
        {
            field = float.IsFinite(value) ? Math.Clamp(value, 0, 1) : 0;
            Show();
        }
    }

    [Template] public RectNode? Fill { get; set { field = value; Show(); } }

    void Show()
    {
        if (Fill.Alive()) Fill.AnchorMax = Fill.AnchorMax with { X = Value };
    }
}
