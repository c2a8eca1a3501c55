/*
 * Draws a solid cap and mounts it on the end of a line slider. The look's CapType picks the
 * controller that holds the shape and knows the cap's slider axis, anchor and length. Mount turns
 * the cap, places it and refreshes its shape, in that order, for one camera. World sizes take a
 * zoom factor, so a mounted position fits the camera it was worked out for.
 */
namespace Zarn;

/// <summary>A solid knob in the world.</summary>
public sealed class GizmoCap3D : GizmoCap
{
    readonly Shareable<GizmoCap3DLookAndFeel> look = new();
    readonly IGizmoCapController[] controllers;

    public GizmoCap3D(Gizmo gizmo, int handleId) : base(gizmo, handleId, GizmoDimension.Dim3D)
    {
        // Cone is 0 and TriangPrism is 4, as in GizmoCap3DType, because Controller indexes this
        // array with the enum's value.
        controllers =
        [
            new GizmoConeCap3DController(this),
            new GizmoPyramidCap3DController(this),
            new GizmoBoxCap3DController(this),
            new GizmoSphereCap3DController(this),
            new GizmoTriPrismCap3DController(this),
        ];
        Refresh();
    }

    public override GizmoCap3DLookAndFeel LookAndFeel => look.Value;
    public GizmoCap3DLookAndFeel? SharedLookAndFeel { get => look.Shared; set => look.Shared = value; }
    public GizmoOverrideColor OverrideColor { get; } = new();
    public Vector3 Position { get => Transform.Position3D; set => Transform.Position3D = value; }
    public Quaternion Rotation { get => Transform.Rotation3D; set => Transform.Rotation3D = value; }

    /// <summary>
    /// Looked up on each read, so a new CapType needs no new controllers.
    /// </summary>
    private protected override IGizmoCapController Controller => controllers[(int)LookAndFeel.CapType];

    public float GetRealConeHeight(float zoomFactor) => Real(LookAndFeel.ConeHeight, zoomFactor);
    public float GetRealConeRadius(float zoomFactor) => Real(LookAndFeel.ConeRadius, zoomFactor);
    public float GetRealPyramidWidth(float zoomFactor) => Real(LookAndFeel.PyramidWidth, zoomFactor);
    public float GetRealPyramidDepth(float zoomFactor) => Real(LookAndFeel.PyramidDepth, zoomFactor);
    public float GetRealPyramidHeight(float zoomFactor) => Real(LookAndFeel.PyramidHeight, zoomFactor);
    public float GetRealBoxWidth(float zoomFactor) => Real(LookAndFeel.BoxWidth, zoomFactor);
    public float GetRealBoxHeight(float zoomFactor) => Real(LookAndFeel.BoxHeight, zoomFactor);
    public float GetRealBoxDepth(float zoomFactor) => Real(LookAndFeel.BoxDepth, zoomFactor);
    public float GetRealSphereRadius(float zoomFactor) => Real(LookAndFeel.SphereRadius, zoomFactor);
    public float GetRealTriPrismWidth(float zoomFactor) => Real(LookAndFeel.TrPrismWidth, zoomFactor);
    public float GetRealTriPrismHeight(float zoomFactor) => Real(LookAndFeel.TrPrismHeight, zoomFactor);
    public float GetRealTriPrismDepth(float zoomFactor) => Real(LookAndFeel.TrPrismDepth, zoomFactor);

    public Vector3 GetRealBoxSize(float zoomFactor) =>
        new(GetRealBoxWidth(zoomFactor), GetRealBoxHeight(zoomFactor), GetRealBoxDepth(zoomFactor));

    public void AlignTransformAxis(int axisIndex, AxisSign axisSign, Vector3 axis) => Transform.AlignAxis3D(axisIndex, axisSign, axis);
    /// <summary>
    /// The caller gives no camera here, so the gizmo's work camera sets the zoom for the offset.
    /// </summary>
    public void CapSlider3D(Vector3 sliderDirection, Vector3 sliderEndPt) => Mount(sliderDirection, sliderEndPt, Gizmo.GetWorkCamera());

    /// <summary>Like <see cref="CapSlider3D"/>, with the cap pointing back at the slider.</summary>
    public void CapSlider3DInvert(Vector3 sliderDirection, Vector3 sliderEndPt) =>
        Mount(sliderDirection, sliderEndPt, Gizmo.GetWorkCamera(), isInverted: true);

    public override void Render(Camera camera)
    {
        if (!IsVisible) return;
        Render3D(camera, OverrideColor, LookAndFeel.FillMode, LookAndFeel.ShadeMode);
        // Only a sphere with its border switched on goes further; the outline follows the body and
        // has its own line colour.
        if (LookAndFeel is not { CapType: GizmoCap3DType.Sphere, IsSphereBorderVisible: true }) return;
        GizmoPaint.UseLines(LookAndFeel.SphereBorderColor);
        GLRenderer.DrawSphereBorder(camera, Position, GetRealSphereRadius(GetZoomFactor(camera)), LookAndFeel.NumSphereBorderPoints);
    }

    internal override void SetHighlighted(bool isHighlighted) => OverrideColor.Set(isHighlighted, LookAndFeel.HoveredColor);

    internal void Mount(Vector3 direction, Vector3 end, Camera camera, bool isInverted = false)
    {
        // Turned from the gizmo's rotation, not from its own last one: otherwise its roll would drift as the gizmo turns.
        var gizmoRotation = Gizmo.Transform.Rotation3D;
        var axis = (int)Controller.Axis;
        var facing = isInverted ? -direction : direction;
        // (axis + 1) % 3 is the next axis round, Y to Z or Z back to X, and so is perpendicular to
        // the one being turned.
        var turn = QuaternionEx.FromToRotation3D(gizmoRotation.GetAxis(axis), facing, gizmoRotation.GetAxis((axis + 1) % 3));
        // The gizmo's rotation applies first and the turn, worked out between world directions,
        // after it; swapping the factors would turn the cap about the wrong axis.
        Rotation = turn * gizmoRotation;
        // A cone with a real height of 1.65 has offset 0, or 1.65 when inverted so that its tip
        // meets the slider's end; a box 0.7 wide has anchor 0.5 and moves 0.35 either way.
        // Normalizing makes the length of the direction irrelevant.
        Position = end + direction.Normalized() * GetMountOffset(isInverted, GetZoomFactor(camera));
        // Comes last, because the controllers copy the new Position and Rotation into their
        // shapes.
        UpdateTransforms(camera);
    }
}
