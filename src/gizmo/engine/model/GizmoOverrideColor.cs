namespace Zarn;

/// <summary>While active, it replaces the colour that a part takes from its look and feel.</summary>
public sealed class GizmoOverrideColor
{
    public bool IsActive { get; set; }
    public Vector4 Color { get; set; }

    public void Set(bool isActive, Vector4 color)
    {
        IsActive = isActive;
        Color = color;
    }
}
