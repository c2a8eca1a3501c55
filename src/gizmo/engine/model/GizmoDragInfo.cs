namespace Zarn;

/// <summary>The state of a drag. Totals count from its beginning, relative values from the previous update.</summary>
public record struct GizmoDragInfo()
{
    public bool IsDragged { get; set; }
    public int HandleId { get; set; }
    public Vector3 DragBeginPoint { get; set; }
    public GizmoDragChannel DragChannel { get; set; }
    public GizmoDimension HandleDimension { get; set; }
    public Vector3 TotalOffset { get; set; }
    public Quaternion TotalRotation { get; set; } = Quaternion.Identity;
    public Vector3 TotalScale { get; set; } = Vector3.One;
    public Vector3 RelativeOffset { get; set; }
    public Quaternion RelativeRotation { get; set; } = Quaternion.Identity;
    public Vector3 RelativeScale { get; set; } = Vector3.One;

    public void Reset() => this = new();
}
