/*
 * Joins the move, rotation and scale settings of the universal gizmo. The flat properties and
 * setters forward to the three nested objects and store nothing themselves, so a change made
 * either way is seen by both.
 */
namespace Zarn;

public sealed class UniversalGizmoSettings3D : UniversalGizmoSettings
{
    public MoveGizmoSettings3D Mv { get; } = new();
    public RotationGizmoSettings3D Rt { get; } = new();
    public ScaleGizmoSettings3D Sc { get; } = new();

    public GizmoObjectVertexSnapSettings VertexSnapSettings => Mv.VertexSnapSettings;
    public GizmoSnapMode RtSnapMode => Rt.SnapMode;
    public float RtCamUpSnapStep => Rt.CamUpSnapStep;
    public float RtCamRightSnapStep => Rt.CamRightSnapStep;
    public float RtDragSensitivity => Rt.DragSensitivity;
    public float ScUniformSnapStep => Sc.UniformSnapStep;
    public float ScDragSensitivity => Sc.DragSensitivity;

    public void SetMvXSnapStep(float value) => Mv.XSnapStep = value;
    public void SetRtCamUpSnapStep(float value) => Rt.CamUpSnapStep = value;
    public void SetScUniformScaleSnapStep(float value) => Sc.UniformSnapStep = value;

    /// <summary>
    /// Copies into the existing object and does not replace it, so references to Mv that others
    /// hold stay valid. The overload is picked by the type of the source.
    /// </summary>
    public void Inherit(MoveGizmoSettings3D source) => Mv.CopyFrom(source);
    public void Inherit(RotationGizmoSettings3D source) => Rt.CopyFrom(source);
    public void Inherit(ScaleGizmoSettings3D source) => Sc.CopyFrom(source);
}
