/*
 * Builds gallery cells from single shapes, without the toolkit's sliders and caps. World shapes
 * are created once, in metres around the exhibit's center, and Exhibit.Show puts them on a handle
 * for drawing and hovering. Screen entries pass a function instead, which Exhibit calls again for
 * a new shape whenever the center or the pixels per metre change, so their sizes are fractions of
 * a metre times that scale. The helpers below serve shapes that need more than an initializer, and
 * PartExhibits borrows Hexagon for its polygon slider.
 */
using static Zarn.Exhibit;

namespace Zarn;

/// <summary>The gallery's bare shapes. Each fits into a cell of one metre.</summary>
static class ShapeExhibits
{
    /// <summary>
    /// Show gives placed shapes the exhibit's rotation, so the entries set none. Shapes that are
    /// positioned by their base are lowered to sit around the center: the cylinder is 0.54 high and
    /// starts 0.27 below it. Line-like and flat shapes that take a tolerance get Reach, as they
    /// would be hard to hit otherwise.
    /// </summary>
    public static readonly (string Name, Action<Exhibit> Build)[] InWorld =
    [
        ("Sphere", e => e.Show(new SphereShape3D { Center = e.Center, Radius = 0.33f })),
        ("Box", e => e.Show(new BoxShape3D { Center = e.Center, Size = new(0.52f, 0.44f, 0.44f) })),
        ("Cylinder", e => e.Show(new CylinderShape3D { BaseCenter = Below(e, 0.27f), Radius = 0.24f, Height = 0.54f })),
        ("Cone", e => e.Show(new ConeShape3D { BaseCenter = Below(e, 0.24f), BaseRadius = 0.29f, Height = 0.64f })),
        ("Pyramid", e => e.Show(new PyramidShape3D { BaseCenter = Below(e, 0.22f), BaseWidth = 0.52f, BaseDepth = 0.46f, Height = 0.62f })),
        ("Prism", e => e.Show(new TriangPrismShape3D { BaseCenter = Below(e, 0.24f), Width = 0.56f, Depth = 0.5f, Height = 0.48f })),
        ("Torus", e => e.Show(new TorusShape3D
        {
            Center = e.Center,
            CoreRadius = 0.31f,
            TubeRadius = 0.08f,
            WireRenderDesc = { WireFlags = TorusShape3D.WireRenderFlags.All, NumTubeSlices = 12, NumAxialSlices = 4 },
        })),
        ("Flat torus", e => e.Show(new CylTorusShape3D { Center = e.Center, CoreRadius = 0.33f, HrzRadius = 0.05f, VertRadius = 0.07f })),
        ("Circle", e => e.Show(new CircleShape3D { Center = e.Center, Radius = 0.34f, RaycastMode = e.RaycastMode, WireEps = Reach })),
        ("Arc", ShowArc),
        ("Quad", e => e.Show(new QuadShape3D { Center = e.Center, Size = new(0.6f), RaycastMode = e.RaycastMode, WireEps = Reach })),
        ("Triangle", e => e.Show(new EqTriangle3D { Centroid = Below(e, 0.1f), SideLength = 0.76f })),
        ("Right triangle", e => e.Show(new RightAngTriangle3D
        {
            RightAngleCorner = Below(e, 0.28f) + e.Rotation.Right * 0.3f,
            XLength = 0.66f,
            XLengthSign = AxisSign.Negative,
            YLength = 0.6f,
            RaycastMode = e.RaycastMode,
            WireEps = Reach,
        })),
        ("Segment", e => e.Show(new SegmentShape3D
        {
            StartPoint = e.Center - new Vector3(0.27f),
            EndPoint = e.Center + new Vector3(0.27f),
            RaycastEps = Reach,
        })),
    ];

    // In these, "metre" is the length of a metre in pixels.
    public static readonly (string Name, Action<Exhibit> Build)[] OnScreen =
    [
        ("Circle", e => e.Show((center, metre) =>
            new CircleShape2D { Center = center, Radius = 0.31f * metre, PtContainMode = e.ContainMode, WireEps = ReachPx })),
        ("Arc", e => e.Show(CreateArc)),
        ("Quad", e => e.Show((center, metre) => new QuadShape2D
        {
            Center = center,
            Size = new Vector2(0.6f, 0.44f) * metre,
            RotationDegrees = 15,
            PtContainMode = e.ContainMode,
            WireEps = ReachPx,
        })),
        ("Polygon", e => e.Show((center, metre) => CreatePolygon(center, metre, e.ContainMode))),
        ("Cone", e => e.Show((center, metre) => new ConeShape2D
        {
            BaseRadius = 0.2f * metre,
            Height = 0.64f * metre,
            RotationDegrees = -30,
            Tip = center + new Vector2(0.22f, 0.33f) * metre,
        })),
        ("Triangle", e => e.Show((center, metre) =>
            new EqTriangle2D { Centroid = center - new Vector2(0, 0.06f * metre), SideLength = 0.66f * metre, RotationDegrees = 10 })),
        ("Right triangle", e => e.Show((center, metre) => new RightAngTriangle2D
        {
            RightAngleCorner = center - new Vector2(0.22f, 0.3f) * metre,
            XLength = 0.56f * metre,
            YLength = 0.62f * metre,
            RotationDegrees = 10,
        })),
        ("Segment", e => e.Show((center, metre) => new SegmentShape2D
        {
            StartPoint = center - new Vector2(0.27f * metre),
            EndPoint = center + new Vector2(0.27f * metre),
            PtOnSegmentEps = ReachPx,
        })),
    ];

    /// <summary>The closed outline of a hexagon.</summary>
    public static List<Vector2> Hexagon(Vector2 center, float radius) => PrimitiveFactory.Generate2DCircleBorderPointsCW(center, radius, 7);

    /// <summary>
    /// Goes along the exhibit's own up axis and not the world's, so that a shape stays centred when
    /// its exhibit is tilted.
    /// </summary>
    static Vector3 Below(Exhibit exhibit, float distance) => exhibit.Center - exhibit.Rotation.Up * distance;

    /// <summary>
    /// The arc sweeps 280 degrees backwards from its start and leaves a gap of 80.
    /// </summary>
    static void ShowArc(Exhibit exhibit)
    {
        var arc = new ArcShape3D { DegreeAngleFromStart = -280, RaycastMode = exhibit.RaycastMode, WireEps = Reach };
        var center = exhibit.Center;
        // The offset is about 7.8 long against a radius of 0.34, so only its direction matters:
        // some 40 degrees below the exhibit's right axis. Rotating it together with the exhibit
        // keeps the start in the plane that is passed below.
        var start = center + new Vector3(6, -5, 0).Rotated(exhibit.Rotation);
        arc.SetArcData(PlaneEx.FromNormalAndPoint(exhibit.Rotation.Look, center), center, start, 0.34f);
        exhibit.Show(arc);
    }

    /// <summary>
    /// Runs again at each fit and returns a new arc, because its radius is in pixels: 62 at 200
    /// pixels per metre. As in the world version, the start point gives a direction, and the sweep
    /// is the same.
    /// </summary>
    static ArcShape2D CreateArc(Vector2 center, float metre)
    {
        var arc = new ArcShape2D { Origin = center, DegreeAngleFromStart = -280, NumBorderPoints = 32 };
        arc.SetArcData(center + new Vector2(6, -5), 0.31f * metre);
        return arc;
    }

    static PolygonShape2D CreatePolygon(Vector2 center, float metre, Shape2DPtContainMode containMode)
    {
        var polygon = new PolygonShape2D { PtContainMode = containMode, WireEps = ReachPx };
        // Hexagon asks for 7 points, the six corners and the first one again, which is why the
        // outline is passed as closed. The points have to run clockwise, and the factory method
        // delivers them in that order.
        polygon.SetClockwisePoints(Hexagon(center, 0.33f * metre), isClosed: true);
        return polygon;
    }
}
