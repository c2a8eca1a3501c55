/*
 * Builds gallery cells from the toolkit's ready-made gizmo parts. Each table pairs a caption with
 * a builder, which creates a part on the exhibit's gizmo, dresses its look in the exhibit's colour
 * and fill, and passes its Render to Exhibit.Show. World parts get fixed sizes in metres once.
 * Screen parts also pass a fitting callback, which works out their pixel sizes again whenever the
 * exhibit's center or scale on the screen changes. The exhibit's IsWire flag selects the outlined
 * variant throughout.
 */
using static Zarn.Exhibit;

namespace Zarn;

/// <summary>The gallery's sliders, caps, borders and guides. Only lines have a hover tolerance; the rest is hit as drawn.</summary>
static class PartExhibits
{
    /// <summary>Shrinks a part of the default size into a cell of one metre.</summary>
    const float Scale = 0.12f;
    /// <summary>
    /// Applies to the fills of planes and arcs; their borders keep the alpha of the exhibit's
    /// colour.
    /// </summary>
    const float FillAlpha = 0.35f;

    public static readonly (string Name, Action<Exhibit> Build)[] OnScreen =
    [
        ("Line, arrow", e => ShowArrow(e, GizmoLine2DType.Thin, GizmoCap2DType.Arrow)),
        ("Bar, square", e => ShowArrow(e, GizmoLine2DType.Box, GizmoCap2DType.Quad)),
        ("Bar, circle", e => ShowArrow(e, GizmoLine2DType.Box, GizmoCap2DType.Circle)),
        ("Square slider", e => ShowPlane(e, GizmoPlane2DType.Quad)),
        ("Round slider", e => ShowPlane(e, GizmoPlane2DType.Circle)),
        ("Polygon slider", e => ShowPlane(e, GizmoPlane2DType.Polygon)),
    ];

    /// <summary>
    /// Entries may change the slider that ShowPlane returns, although it has already been handed to
    /// Show, because drawing happens later and reads the look then. The triangle has legs of 5 *
    /// 0.12 = 0.6 m, so it is moved back by 0.25 m along both to sit near the middle of its cell.
    /// </summary>
    public static readonly (string Name, Action<Exhibit> Build)[] InWorld =
    [
        ("Line, cone", e => ShowArrow(e, GizmoLine3DType.Thin, GizmoCap3DType.Cone)),
        ("Bar, pyramid", e => ShowArrow(e, GizmoLine3DType.Box, GizmoCap3DType.Pyramid)),
        ("Bar, box", e => ShowArrow(e, GizmoLine3DType.Box, GizmoCap3DType.Box)),
        ("Rod, sphere", e => ShowArrow(e, GizmoLine3DType.Cylinder, GizmoCap3DType.Sphere)),
        ("Rod, prism", e => ShowArrow(e, GizmoLine3DType.Cylinder, GizmoCap3DType.TriangPrism)),
        ("Ball", ShowBall),
        ("Square", e => ShowPlane(e, GizmoPlane3DType.Quad)),
        ("Framed square", e => ShowPlane(e, GizmoPlane3DType.Quad).LookAndFeel.QuadBorderType = GizmoQuad3DBorderType.Box),
        ("Triangle", e => ShowPlane(e, GizmoPlane3DType.RATriangle).Position -= (e.Rotation.Right + e.Rotation.Up) * 0.25f),
        ("Disc", e => ShowPlane(e, GizmoPlane3DType.Circle)),
        ("Torus ring", e => ShowRing(e, GizmoCircle3DBorderType.Torus)),
        ("Flat ring", e => ShowRing(e, GizmoCircle3DBorderType.CylindricalTorus)),
        ("Rotation arcs", ShowArc),
        ("Scale guide", ShowScaleGuide),
    ];

    /// <summary>
    /// Lengths are given in hundredths of a metre and turned into pixels by the fitting callback.
    /// Together the line (48) and the arrowhead (26) take up 0.74 m of the cell's diagonal.
    /// </summary>
    static void ShowArrow(Exhibit exhibit, GizmoLine2DType lineType, GizmoCap2DType capType)
    {
        var slider = new GizmoLineSlider2D(exhibit.Gizmo, HandleId, CapHandleId) { Settings = { LineHoverEps = ReachPx, BoxHoverEps = 0 } };
        var look = Dress(slider.LookAndFeel, exhibit);
        look.LineType = lineType;
        look.Length = 48;
        look.BoxThickness = 6;
        var cap = Dress(look.CapLookAndFeel, exhibit);
        cap.CapType = capType;
        cap.ArrowBaseRadius = 9;
        cap.ArrowHeight = 26;
        slider.SetDirection(Vector2.One);
        exhibit.Show(slider.Render, (center, metre) =>
        {
            look.Scale = cap.Scale = metre / 100;
            // Going back 0.27 m on both axes is about 0.38 m along the diagonal, roughly half of
            // the arrow's length, which centres it.
            slider.StartPosition = center - new Vector2(0.27f * metre);
            slider.OffsetDragOrigin = exhibit.Center;
            slider.Refresh();
        });
    }

    static void ShowPlane(Exhibit exhibit, GizmoPlane2DType planeType)
    {
        var slider = new GizmoPlaneSlider2D(exhibit.Gizmo, HandleId) { Settings = { BorderLineHoverEps = 1, ThickBorderPolyHoverEps = 0 } };
        var look = Dress(slider.LookAndFeel, exhibit);
        look.PlaneType = planeType;
        look.PolygonBorderType = exhibit.IsWire ? GizmoPolygon2DBorderType.Thin : GizmoPolygon2DBorderType.Thick;
        // Has to follow Dress, which sets the colour with the exhibit's own alpha.
        MakeTranslucent(look);
        if (planeType != GizmoPlane2DType.Quad) slider.SetDragChannel(GizmoDragChannel.Rotation);
        exhibit.Show(slider.Render, (center, metre) =>
        {
            look.Scale = metre / 44;
            look.BorderPolyThickness = 0.05f * metre;
            // The points are already in pixels and are replaced at each fit, whatever the plane
            // type. At 200 pixels per metre the hexagon's radius is 56.
            slider.SetPolyCwPoints(ShapeExhibits.Hexagon(center, 0.28f * metre), isClosed: true);
            slider.OffsetDragOrigin = exhibit.Center;
            slider.Refresh();
        });
    }

    /// <summary>
    /// With the scale of 0.24 the line is 1.9 * 0.24 = 0.456 m long; a cone or pyramid adds 1.3 *
    /// 0.264, about 0.34 m. The sum of 0.8 m explains why the start is moved back by 0.38 m.
    /// </summary>
    static void ShowArrow(Exhibit exhibit, GizmoLine3DType lineType, GizmoCap3DType capType)
    {
        var slider = new GizmoLineSlider3D(exhibit.Gizmo, HandleId, CapHandleId)
        {
            Settings = { LineHoverEps = Reach, BoxHoverEps = 0, CylinderHoverEps = 0 },
        };
        var look = Dress(slider.LookAndFeel, exhibit, Scale * 2);
        look.LineType = lineType;
        look.Length = 1.9f;
        look.CylinderRadius = 0.12f;
        var cap = Dress(look.CapLookAndFeel, exhibit, Scale * 2.2f);
        cap.CapType = capType;
        cap.ConeHeight = cap.PyramidHeight = 1.3f;
        look.FillMode = cap.FillMode = FillMode(exhibit);
        slider.MapDirection(1, AxisSign.Positive);
        // The tilt comes before the shift below, so that the start moves back along the tilted
        // direction.
        exhibit.Gizmo.Transform.Rotate3D(Maths.AngleAxis(-40, Vector3.UnitZ));
        slider.StartPosition -= slider.Direction * 0.38f;
        exhibit.Show(slider.Render);
    }

    static void ShowBall(Exhibit exhibit)
    {
        var cap = new GizmoCap3D(exhibit.Gizmo, HandleId);
        var look = Dress(cap.LookAndFeel, exhibit, Scale);
        look.CapType = GizmoCap3DType.Sphere;
        // Gives a radius of 2.6 * 0.12, about 0.31 m.
        look.SphereRadius = 2.6f;
        look.FillMode = FillMode(exhibit);
        look.IsSphereBorderVisible = true;
        look.NumSphereBorderPoints = 40;
        exhibit.Show(cap.Render);
    }

    /// <summary>
    /// Sizes are set for each plane and border type at once, and planeType decides which of them
    /// count. Scaled by 0.12, the square is about 0.5 m wide, the disc has a radius of about 0.35
    /// m, and thick borders measure about 0.07 m.
    /// </summary>
    static GizmoPlaneSlider3D ShowPlane(Exhibit exhibit, GizmoPlane3DType planeType)
    {
        var slider = new GizmoPlaneSlider3D(exhibit.Gizmo, HandleId)
        {
            Settings = { BorderLineHoverEps = exhibit.IsWire ? Reach : 0, BorderBoxHoverEps = 0, BorderTorusHoverEps = 0 },
        };
        var look = Dress(slider.LookAndFeel, exhibit, Scale);
        look.PlaneType = planeType;
        look.QuadWidth = look.QuadHeight = 4.2f;
        look.RATriangleXLength = look.RATriangleYLength = 5;
        look.CircleRadius = 2.9f;
        look.BorderBoxHeight = look.BorderBoxDepth = look.BorderTorusThickness = look.BorderCylTorusHeight = 0.6f;
        look.BorderCylTorusWidth = 0.4f;
        look.BorderFillMode = FillMode(exhibit);
        look.BorderColor = exhibit.Color;
        look.BorderCircleCullAlphaScale = 1;
        MakeTranslucent(look);
        // The wire variant hides the plane and leaves its border, which is why the border line has
        // a hover tolerance only there.
        slider.SetVisible(!exhibit.IsWire);
        exhibit.Show(slider.Render);
        return slider;
    }

    /// <summary>
    /// Takes the disc from ShowPlane and hides its area in both variants, so that just the border
    /// is left as a ring.
    /// </summary>
    static void ShowRing(Exhibit exhibit, GizmoCircle3DBorderType borderType)
    {
        var ring = ShowPlane(exhibit, GizmoPlane3DType.Circle);
        ring.LookAndFeel.CircleBorderType = borderType;
        ring.SetVisible(false);
        ring.SetDragChannel(GizmoDragChannel.Rotation);
    }

    /// <summary>The world arc, filled, or the screen arc, in outline.</summary>
    static void ShowArc(Exhibit exhibit)
    {
        exhibit.Gizmo.CreateHandle(HandleId);   // a gizmo without handles is not drawn
        if (exhibit.IsWire)
        {
            var arc = new GizmoRotationArc2D { RotationAngle = 130 };
            var look = DressArc(new GizmoRotationArc2DLookAndFeel(), exhibit);
            // The start point lies more than a metre from the origin, well outside the radius of
            // 0.38 m, so it sets the direction in which the arc begins and not a point on it.
            exhibit.Show(camera => arc.Render(look, camera), (center, metre) =>
                arc.SetArcData(center - new Vector2(0.05f, 0.15f) * metre, center + new Vector2(metre, 0), 0.38f * metre));
        }
        else
        {
            var arc = new GizmoRotationArc3D { RotationAngle = 130 };
            var look = DressArc(new GizmoRotationArc3DLookAndFeel(), exhibit);
            var origin = exhibit.Center - new Vector3(0.05f, 0.15f, 0);
            // The world arc doesn't depend on the view, so its data is set once and needs no
            // fitting callback.
            arc.SetArcData(exhibit.Rotation.Look, origin, origin + exhibit.Rotation.Right, 0.42f);
            exhibit.Show(camera => arc.Render(look, camera));
        }
    }

    /// <summary>A guide of fixed size, or one that keeps its size on the screen.</summary>
    static void ShowScaleGuide(Exhibit exhibit)
    {
        exhibit.Gizmo.CreateHandle(HandleId);
        // An empty object is enough as the target: it supplies the position and rotation at which
        // the guide is drawn.
        SceneObject[] targets = [new("Scaled", exhibit.Gizmo.FocusCamera.Transform.Parent)];
        targets[0].Transform.Position = exhibit.Center;
        targets[0].Transform.Rotation = exhibit.Rotation;
        var guide = new GizmoScaleGuide { LookAndFeel = { UseZoomFactor = exhibit.IsWire, AxisLength = exhibit.IsWire ? 2 : 0.36f } };
        exhibit.Show(camera => guide.Render(targets, camera));
    }

    static GizmoFillMode3D FillMode(Exhibit exhibit) => exhibit.IsWire ? GizmoFillMode3D.Wire : GizmoFillMode3D.Filled;

    static void MakeTranslucent(GizmoPartLookAndFeel look)
    {
        look.Color = look.Color with { W = FillAlpha };
        look.HoveredColor = look.HoveredColor with { W = FillAlpha };
    }

    /// <summary>
    /// Turning the zoom factor off makes the sizes metres in the world, so that a part keeps to its
    /// cell at any camera distance. The look is returned in its own type for further settings.
    /// </summary>
    static T Dress<T>(T look, Exhibit exhibit, float scale) where T : GizmoPart3DLookAndFeel
    {
        look.UseZoomFactor = false;
        look.Scale = scale;
        look.Color = exhibit.Color;
        return look;
    }

    /// <summary>
    /// Sets no scale, since that depends on the view and is left to the fitting callbacks.
    /// </summary>
    static T Dress<T>(T look, Exhibit exhibit) where T : GizmoPart2DLookAndFeel
    {
        look.FillMode = exhibit.IsWire ? GizmoFillMode2D.Border : GizmoFillMode2D.FilledAndBorder;
        look.Color = look.BorderColor = exhibit.Color;
        return look;
    }

    static T DressArc<T>(T look, Exhibit exhibit) where T : GizmoRotationArcLookAndFeel
    {
        // The outline keeps each flag but the one for the area.
        look.FillFlags = exhibit.IsWire ? GizmoRotationArcFillFlags.All & ~GizmoRotationArcFillFlags.Area : GizmoRotationArcFillFlags.All;
        look.Color = exhibit.Color with { W = FillAlpha };
        look.BorderColor = exhibit.Color;
        return look;
    }
}
