namespace Zarn;

/// <summary>A square, right-angled triangle or circle in the world. A circle that shows only its border is a rotation ring.</summary>
public sealed class GizmoPlaneSlider3D : GizmoPlaneSlider
{
    readonly Shareable<GizmoPlaneSlider3DSettings> settings = new();
    readonly Shareable<GizmoPlaneSlider3DLookAndFeel> look = new();
    readonly GizmoRotationArc3D rotationArc = new();

    public GizmoPlaneSlider3D(Gizmo gizmo, int handleId) : base(gizmo, handleId, GizmoDimension.Dim3D)
    {
        var quad = new GizmoQuadPlaneSlider3DController(this);
        var triangle = new GizmoRATrianglePlaneSlider3DController(this);
        var circle = new GizmoCirclePlaneSlider3DController(this);
        Forms =
        [
            (quad, new GizmoQuad3DBorder(this, quad.Shape)),
            (triangle, new GizmoRATriangle3DBorder(this, triangle.Shape)),
            (circle, new GizmoCircle3DBorder(this, circle.Shape)),
        ];
        Handle.CanHover += RefuseFarHalf;
        Refresh();
    }

    public override GizmoPlaneSlider3DSettings Settings => settings.Value;
    public GizmoPlaneSlider3DSettings? SharedSettings { get => settings.Shared; set => settings.Shared = value; }
    public override GizmoPlaneSlider3DLookAndFeel LookAndFeel => look.Value;
    public GizmoPlaneSlider3DLookAndFeel? SharedLookAndFeel { get => look.Shared; set => look.Shared = value; }
    public Vector3 Position { get => Transform.Position3D; set => Transform.Position3D = value; }
    public Quaternion Rotation { get => Transform.Rotation3D; set => Transform.Rotation3D = value; }
    public Quaternion LocalRotation { get => Transform.LocalRotation3D; set => Transform.LocalRotation3D = value; }
    public Vector3 Right => Transform.Right3D;
    public Vector3 Up => Transform.Up3D;
    public Vector3 Look => Transform.Look3D;
    public Vector3 Normal => Look;
    public Plane Plane => PlaneEx.FromNormalAndPoint(Normal, Position);

    private protected override int PlaneType => (int)LookAndFeel.PlaneType;

    bool IsCircle => LookAndFeel.PlaneType == GizmoPlane3DType.Circle;

    public float GetRealQuadWidth(float zoomFactor) => Real(LookAndFeel.QuadWidth, zoomFactor) * TotalDragScaleRight;
    public float GetRealQuadHeight(float zoomFactor) => Real(LookAndFeel.QuadHeight, zoomFactor) * TotalDragScaleUp;
    public Vector2 GetRealQuadSize(float zoomFactor) => new(GetRealQuadWidth(zoomFactor), GetRealQuadHeight(zoomFactor));
    public float GetRealRATriXLength(float zoomFactor) => Real(LookAndFeel.RATriangleXLength, zoomFactor) * TotalDragScaleRight;
    public float GetRealRATriYLength(float zoomFactor) => Real(LookAndFeel.RATriangleYLength, zoomFactor) * TotalDragScaleUp;
    public Vector2 GetRealRATriSize(float zoomFactor) => new(GetRealRATriXLength(zoomFactor), GetRealRATriYLength(zoomFactor));

    public float GetRealCircleRadius(float zoomFactor) =>
        Real(LookAndFeel.CircleRadius, zoomFactor) * float.MaxMagnitude(TotalDragScaleRight, TotalDragScaleUp);

    public Vector3 GetQuadCornerPosition(QuadCorner corner) => GetQuadCornerPosition(corner, Gizmo.GetWorkCamera());

    /// <summary>Moves the whole slider.</summary>
    public void SetQuadCornerPosition(QuadCorner corner, Vector3 position) => Position += position - GetQuadCornerPosition(corner);

    /// <summary>Turns the slider so that its right and up axes are the quadrant's two axes, by default in that order.</summary>
    public void AlignToQuadrant(GizmoTransform transform, PlaneId planeId, PlaneQuadrantId quadrantId, bool alignXToFirstAxis = true)
    {
        var (right, up) = transform.GetQuadrantAxes(planeId, quadrantId);
        if (!alignXToFirstAxis) (right, up) = (up, right);
        Rotation = Maths.Look(Vector3.Cross(right, up), up);
    }

    /// <summary>Puts the slider into the quadrant that faces the camera. A square is also moved clear of the two sliders' bodies.</summary>
    public void MakeSliderPlane(GizmoTransform transform, PlaneId planeId, GizmoLineSlider3D firstAxisSlider,
        GizmoLineSlider3D secondAxisSlider, Camera camera)
    {
        AlignToQuadrant(transform, planeId, transform.Get3DQuadrantFacingCamera(planeId, camera));
        if (LookAndFeel.PlaneType == GizmoPlane3DType.Quad)
        {
            var gap = Right * secondAxisSlider.GetRealSizeAlongDirection(camera, Right)
                + Up * firstAxisSlider.GetRealSizeAlongDirection(camera, Up);
            Position += transform.Position3D + gap / 2 - GetQuadCornerPosition(QuadCorner.BottomLeft, camera);
        }
        UpdateTransforms(camera);
    }

    public override void Render(Camera camera)
    {
        if (IsRotating && IsCircle && LookAndFeel.IsRotationArcVisible)
        {
            rotationArc.RotationAngle = TotalDragRotation;
            rotationArc.Radius = GetRealCircleRadius(GetZoomFactor(camera));
            rotationArc.Render(LookAndFeel.RotationArcLookAndFeel, camera);
        }
        if (IsVisible)
        {
            GizmoPaint.UseTwoSided(GetColor(), LookAndFeel.ShadeMode, camera);
            Controller.Render(camera, asWire: false);
        }
        Border.Render(camera);
    }

    private protected override void PrepareDrag()
    {
        PrepareOffset(Position, Right, Up);
        PrepareScale(Position, Right, Up);
        PrepareRotation(Position, Normal);
        rotationArc.SetArcData(Normal, Position, Gizmo.HoverPoint, GetRealCircleRadius(GetZoomFactor(Gizmo.FocusCamera)));
    }

    Vector3 GetQuadCornerPosition(QuadCorner corner, Camera camera) =>
        QuadMath.Calc3DQuadCorner(Position, GetRealQuadSize(GetZoomFactor(camera)), Rotation, corner);

    void RefuseFarHalf(int handleId, Gizmo gizmo, GizmoHandleHoverData hover, YesNoAnswer answer)
    {
        var isCulled = IsCircle && Settings.IsCircleHoverCullEnabled;
        if (isCulled && !gizmo.FocusCamera.IsPointFacingCamera(hover.HoverPoint, hover.HoverPoint - Position)) answer.No();
        else answer.Yes();
    }
}
