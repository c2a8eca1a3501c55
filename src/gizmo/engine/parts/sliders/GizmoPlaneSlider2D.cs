namespace Zarn;

/// <summary>A square, circle or polygon on the screen. It drags in the world, at the depth of the origins that its owner sets.</summary>
public sealed class GizmoPlaneSlider2D : GizmoPlaneSlider
{
    readonly Shareable<GizmoPlaneSlider2DSettings> settings = new();
    readonly Shareable<GizmoPlaneSlider2DLookAndFeel> look = new();
    readonly PolygonShape2D polygon;
    readonly GizmoRotationArc2D rotationArc = new();

    public GizmoPlaneSlider2D(Gizmo gizmo, int handleId) : base(gizmo, handleId, GizmoDimension.Dim2D)
    {
        var quad = new GizmoQuadPlaneSlider2DController(this);
        var circle = new GizmoCirclePlaneSlider2DController(this);
        var poly = new GizmoPolygonPlaneSlider2DController(this);
        polygon = poly.Shape;
        rotationArc.ProjectionPoly = polygon;
        Forms =
        [
            (quad, new GizmoQuad2DBorder(this, quad.Shape)),
            (circle, new GizmoCircle2DBorder(this, circle.Shape)),
            (poly, new GizmoPolygon2DBorder(this, polygon)),
        ];
        Refresh();
    }

    public override GizmoPlaneSlider2DSettings Settings => settings.Value;
    public GizmoPlaneSlider2DSettings? SharedSettings { get => settings.Shared; set => settings.Shared = value; }
    public override GizmoPlaneSlider2DLookAndFeel LookAndFeel => look.Value;
    public GizmoPlaneSlider2DLookAndFeel? SharedLookAndFeel { get => look.Shared; set => look.Shared = value; }
    public Vector2 Position { get => Transform.Position2D; set => Transform.Position2D = value; }
    public float RotationDegrees { get => Transform.Rotation2DDegrees; set => Transform.Rotation2DDegrees = value; }
    public Vector2 Right => Transform.Right2D;
    public Vector2 Up => Transform.Up2D;
    public Vector2 PolyCenter => polygon.GetEncapsulatingRect().Center;
    public Vector3 OffsetDragOrigin { get; set; }
    public Vector3 ScaleDragOrigin { get; set; }

    private protected override int PlaneType => (int)LookAndFeel.PlaneType;

    bool IsPolygon => LookAndFeel.PlaneType == GizmoPlane2DType.Polygon;

    // The drag plane faces the camera, so a length on it scales by the same factor as its pixels.
    public float GetRealQuadWidth() => Real(LookAndFeel.QuadWidth) * TotalDragScaleRight;
    public float GetRealQuadHeight() => Real(LookAndFeel.QuadHeight) * TotalDragScaleUp;
    public Vector2 GetRealQuadSize() => new(GetRealQuadWidth(), GetRealQuadHeight());
    public float GetRealCircleRadius() => Real(LookAndFeel.CircleRadius) * float.MaxMagnitude(TotalDragScaleRight, TotalDragScaleUp);

    public Vector2 GetRealExtentPoint(Shape2DExtentPoint extentPoint) =>
        ((IGizmoPlaneSlider2DController)Controller).GetRealExtentPoint(extentPoint);

    /// <summary>Does nothing unless the slider is a polygon.</summary>
    public void SetPolyCwPoints(IReadOnlyList<Vector2> cwPoints, bool isClosed)
    {
        if (!IsPolygon) return;
        polygon.SetClockwisePoints(cwPoints, isClosed);
        Border.UpdateTransforms(Gizmo.GetWorkCamera());
    }

    /// <inheritdoc cref="SetPolyCwPoints"/>
    public void MakePolySphereBorder(Vector3 sphereCenter, float sphereRadius, int numPoints, Camera camera)
    {
        if (!IsPolygon) return;
        polygon.MakeSphereBorder(sphereCenter, sphereRadius, numPoints, camera);
        Border.UpdateTransforms(camera);
    }

    public override void Render(Camera camera)
    {
        if (!IsVisible && !IsBorderVisible) return;
        var hasArc = LookAndFeel is { IsRotationArcVisible: true, PlaneType: not GizmoPlane2DType.Quad };
        if (IsRotating && hasArc && camera == Gizmo.FocusCamera)
        {
            rotationArc.RotationAngle = TotalDragRotation;
            rotationArc.Render(LookAndFeel.RotationArcLookAndFeel, camera);
        }
        if (IsVisible && LookAndFeel.FillMode != GizmoFillMode2D.Border)
        {
            GizmoPaint.UseTwoSided(GetColor(), GizmoShadeMode.Flat, camera);
            Controller.Render(camera, asWire: false);
        }
        if (LookAndFeel.FillMode != GizmoFillMode2D.Filled) Border.Render(camera);
    }

    private protected override void PrepareDrag()
    {
        var view = Gizmo.FocusCamera.Transform.Rotation;
        var right = Right.ToVector3().Rotated(view);
        var up = Up.ToVector3().Rotated(view);
        PrepareOffset(OffsetDragOrigin, right, up);
        PrepareScale(ScaleDragOrigin, right, up);

        var center = IsPolygon ? PolyCenter : Position;
        var picked = Gizmo.HoverPoint.AsVector2();
        PrepareRotationOnScreen(center);
        rotationArc.Type = IsPolygon ? GizmoRotationArc2D.ArcType.PolyProjected : GizmoRotationArc2D.ArcType.Standard;
        rotationArc.SetArcData(center, picked, IsPolygon ? Vector2.Distance(center, picked) : GetRealCircleRadius());
    }
}
