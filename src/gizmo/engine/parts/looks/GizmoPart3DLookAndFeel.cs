namespace Zarn;

/// <summary>The look and feel of a part in the world.</summary>
public abstract class GizmoPart3DLookAndFeel(Vector4 color, GizmoShadeMode shadeMode) : GizmoPartLookAndFeel(color)
{
    /// <summary>Whether the part keeps its size on the screen. Otherwise its sizes are in metres.</summary>
    public bool UseZoomFactor { get; set => Set(ref field, value); } = true;
    public GizmoShadeMode ShadeMode { get; set => Set(ref field, value); } = shadeMode;
}
