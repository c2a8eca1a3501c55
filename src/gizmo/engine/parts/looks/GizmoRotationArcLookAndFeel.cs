namespace Zarn;

public abstract class GizmoRotationArcLookAndFeel : Settings
{
    public bool UseShortestRotation { get; set => Set(ref field, value); } = true;
    public Vector4 Color { get; set => Set(ref field, value); } = ZarnSystemValues.GuideFillColor;
    public Vector4 BorderColor { get; set => Set(ref field, value); } = ZarnSystemValues.GuideBorderColor;

    public GizmoRotationArcFillFlags FillFlags { get; set => Set(ref field, value); } =
        GizmoRotationArcFillFlags.Area | GizmoRotationArcFillFlags.ExtremitiesBorder;

    internal bool HasArea => FillFlags.HasFlag(GizmoRotationArcFillFlags.Area);
    internal bool HasExtremities => FillFlags.HasFlag(GizmoRotationArcFillFlags.ExtremitiesBorder);
    internal bool HasCurve => FillFlags.HasFlag(GizmoRotationArcFillFlags.ArcBorder);
}

public sealed class GizmoRotationArc2DLookAndFeel : GizmoRotationArcLookAndFeel;

public sealed class GizmoRotationArc3DLookAndFeel : GizmoRotationArcLookAndFeel;
