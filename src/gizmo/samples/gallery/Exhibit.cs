namespace Zarn;

/// <summary>One cell of the <see cref="ShapeGallery"/>: a gizmo that shows a shape or a part, lit under the pointer.</summary>
sealed class Exhibit : GizmoBehaviour
{
    public const int HandleId = GizmoHandleId.SafeClientId;
    public const int CapHandleId = HandleId + 1;

    /// <summary>How near the pointer has to come to a line, in metres and in pixels.</summary>
    public const float Reach = 0.03f;
    public const float ReachPx = 3;

    Action<Camera>? draw;
    Action<Vector2, float>? fitToScreen;
    (Vector2 Center, float PixelsPerMetre) fittedFor;

    public required string Group { get; init; }
    public required string Name { get; init; }
    public required bool IsWire { get; init; }
    public required Vector4 Color { get; init; }
    public Vector3 Center => Gizmo.Transform.Position3D;
    public Quaternion Rotation => Gizmo.Transform.Rotation3D;
    public Shape3DRaycastMode RaycastMode => IsWire ? Shape3DRaycastMode.Wire : Shape3DRaycastMode.Solid;
    public Shape2DPtContainMode ContainMode => IsWire ? Shape2DPtContainMode.OnBorder : Shape2DPtContainMode.InsideArea;

    Vector4 ShownColor => Gizmo.IsHovered ? ZarnSystemValues.HoveredAxisColor : Color;

    /// <summary>Shows whatever the action draws. Screen things are fitted whenever their center or the pixels per metre change.</summary>
    public void Show(Action<Camera> draw, Action<Vector2, float>? fitToScreen = null)
    {
        this.draw = draw;
        this.fitToScreen = fitToScreen;
    }

    public void Show(Shape3D shape)
    {
        if (shape is PlacedShape3D placed) placed.Rotation = Rotation;
        Gizmo.CreateHandle(HandleId)!.Add3DShape(shape);
        Show(camera =>
        {
            UseMaterial(shape, camera);
            if (IsWire) shape.RenderWire();
            else shape.RenderSolid();
        });
    }

    /// <summary>Shows a screen shape, which is made from its center and the pixels per metre.</summary>
    public void Show(Func<Vector2, float, Shape2D> create)
    {
        var handle = Gizmo.CreateHandle(HandleId)!;
        Show(camera =>
        {
            GizmoPaint.UseSolid(ShownColor, GizmoShadeMode.Flat, camera);
            if (IsWire) handle.Render2DWire(camera);
            else handle.Render2DSolid(camera);
        },
        (center, pixelsPerMetre) =>
        {
            if (handle.Has2DShapes) handle.Remove2DShape(handle.Get2DShape(0));
            handle.Add2DShape(create(center, pixelsPerMetre));
        });
    }

    public override void OnGizmoUpdateBegin()
    {
        var camera = Gizmo.FocusCamera;
        var view = (Center: camera.ToPixel(Center).AsVector2(), PixelsPerMetre: 1 / camera.ScreenToEstimatedWorldSize(Center, 1));
        if (fitToScreen == null || view == fittedFor) return;
        fittedFor = view;
        Gizmo.Transform.Position2D = view.Center;
        fitToScreen(view.Center, Math.Max(view.PixelsPerMetre, 0));
    }

    public override void OnGizmoRender(Camera camera) => draw?.Invoke(camera);

    void UseMaterial(Shape3D shape, Camera camera)
    {
        if (IsWire || shape is SegmentShape3D) GizmoPaint.UseLines(ShownColor);
        else if (shape is TorusShape3D or CylTorusShape3D) GizmoPaint.UseRing(shape, ShownColor, GizmoShadeMode.Lit, camera, farAlpha: 1);
        else if (shape is FlatShape3D or ArcShape3D) GizmoPaint.UseTwoSided(ShownColor, GizmoShadeMode.Flat, camera);
        else GizmoPaint.UseSolid(ShownColor, GizmoShadeMode.Lit, camera);
    }
}
