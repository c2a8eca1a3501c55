/*
 * Describes each flat shape by a polygon in its own frame and checks the world and screen versions
 * against it. The shared theories pick a figure by name, draw random points in that frame, and
 * decide with Encloses and DistanceTo what the answer should be. InWorld and OnScreen then carry
 * the same points to where the shapes stand. The other tests call the polygon and arc functions
 * directly, or check how a screen triangle turns and moves.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;
using static Zarn.Tests.RandomGeometry;

namespace Zarn.Tests;

/// <summary>Compares the flat shapes, in the world and on the screen, with crossing numbers and distances to their outlines.</summary>
public class FlatShapeTests
{
    const float WireEps = 0.1f;
    /// <summary>
    /// Points this close to a boundary are left out, because there rounding and the straight pieces
    /// of a sampled curve could decide the answer. A full circle in 120 pieces strays from the true
    /// one by 1 - cos(1.5°), about 0.0003.
    /// </summary>
    const float Margin = 0.004f;
    const float Turn = 25;
    static readonly Vector3 Anchor = new(3, -2, 5);
    static readonly Vector2 Pixel = new(40, 30);
    static readonly Quaternion Tilt = Maths.FromEuler(new(20, 50, 70));

    /// <summary>The outline is in the shapes' own frame. The screen shape is turned by <see cref="Turn"/>.</summary>
    sealed record Figure(Vector2[] Outline, Shape3D World, Shape2D Screen);

    /// <summary>
    /// Holds factories, so each call yields shapes a test may change without affecting others. Some
    /// entries describe the same outline in an unusual way: the quad has a negative width in the
    /// world and an extra full turn on the screen. The right-angled triangle uses a negative X
    /// length in the world, but a further 90 degrees and a longer Y side on the screen, since that
    /// turn takes +Y to -X.
    /// </summary>
    static readonly Dictionary<string, Func<Figure>> Figures = new()
    {
        ["circle"] = () => new(Curve(360),
            new CircleShape3D { Center = Anchor, Rotation = Tilt, WireEps = WireEps },
            new CircleShape2D { Center = Pixel, RotationDegrees = Turn, WireEps = WireEps }),
        ["quad"] = () => new([new(-1, 0.5f), new(1, 0.5f), new(1, -0.5f), new(-1, -0.5f)],
            new QuadShape3D { Center = Anchor, Rotation = Tilt, Size = new(-2, 1), WireEps = WireEps },
            new QuadShape2D { Center = Pixel, RotationDegrees = Turn + 360, Size = new(2, 1), WireEps = WireEps }),
        ["equilateral"] = () => new([new(-1, -0.57735f), new(0, 1.1547f), new(1, -0.57735f)],
            new EqTriangle3D { SideLength = 2, Centroid = Anchor, Rotation = Tilt, WireEps = WireEps },
            new EqTriangle2D { SideLength = 2, Centroid = Pixel, RotationDegrees = Turn }),
        ["right-angled"] = () => new([new(0, 0), new(0, 1), new(-1.2f, 0)],
            new RightAngTriangle3D
            {
                RightAngleCorner = Anchor,
                Rotation = Tilt,
                XLength = 1.2f,
                XLengthSign = AxisSign.Negative,
                WireEps = WireEps,
            },
            new RightAngTriangle2D { RightAngleCorner = Pixel, RotationDegrees = Turn + 90, YLength = 1.2f }),
        ["arc"] = () => Slice(70, drawn: 70),
        ["negative arc"] = () => Slice(-490, drawn: -130),
        ["large arc"] = () => Slice(290, drawn: 290),
        ["large negative arc"] = () => Slice(-200, drawn: -200),
        ["shortened arc"] = () => Slice(270, drawn: -90),
    };

    public static TheoryData<string> Names => [.. Figures.Keys];

    /// <summary>
    /// Includes both ends, so 120 equal steps need 121 points.
    /// </summary>
    static Vector2[] Curve(float degrees) => [.. Enumerable.Range(0, 121).Select(i => Turned(Vector2.UnitX, degrees * i / 120))];
    static Vector2 Turned(Vector2 point, float degrees) => Vector2.Transform(point, Matrix3x2.CreateRotation(degrees * Maths.Radians));
    static Vector3 InWorld(Vector2 local) => Anchor + Vector3.Transform(new Vector3(local, 0), Tilt);
    static Vector2 OnScreen(Vector2 local) => Pixel + Turned(local, Turn);

    /// <summary>
    /// The first angle goes to the shapes, and the second is the sweep they should cover: -490
    /// loses a full turn and becomes -130. Differing signs mean that the short way round is wanted,
    /// as with 270 and -90.
    /// </summary>
    static Figure Slice(float degrees, float drawn)
    {
        var isShortened = Math.Sign(degrees) != Math.Sign(drawn);
        var world = new ArcShape3D { DegreeAngleFromStart = degrees, ForceShortestArc = isShortened, WireEps = WireEps };
        // Origin and start point are given one unit off the plane on opposite sides, and the start
        // is 3 away instead of 1. The shape has to project both onto the plane and take its radius
        // from the last argument.
        world.SetArcData(PlaneEx.FromNormalAndPoint(Tilt.Look, Anchor), Anchor + Tilt.Look, InWorld(new(3, 0)) - Tilt.Look, 1);
        var screen = new ArcShape2D { DegreeAngleFromStart = degrees, ForceShortestArc = isShortened };
        screen.SetArcData(Turned(Vector2.UnitX * 5, Turn), 1);
        // Set after the arc data, so moving the origin has to carry the start point along.
        screen.Origin = Pixel;
        return new([Vector2.Zero, .. Curve(drawn)], world, screen);
    }

    /// <summary>
    /// Pairs each corner with the next and the last with the first, so outlines need not repeat
    /// their first point.
    /// </summary>
    static IEnumerable<(Vector2 A, Vector2 B)> Edges(Vector2[] outline) => outline.Zip([.. outline[1..], outline[0]]);
    static float DistanceTo(Vector2[] outline, Vector2 point) => Edges(outline).Min(edge => point.GetDistanceToSegment(edge.A, edge.B));

    /// <summary>
    /// Counts the edges that a line from the point towards +X crosses; an odd count means inside.
    /// Comparing both ends with the same strict sign counts a shared corner once and skips level
    /// edges, which would otherwise divide by zero. For the quad and the point (0, 0), only the
    /// edge at X = 1 counts, so the point is inside.
    /// </summary>
    static bool Encloses(Vector2[] outline, Vector2 p) =>
        Edges(outline).Count(e => e.A.Y > p.Y != e.B.Y > p.Y && p.X < float.Lerp(e.A.X, e.B.X, (p.Y - e.A.Y) / (e.B.Y - e.A.Y))) % 2 == 1;

    /// <summary>
    /// Keeps points whose distance to the outline is between 0.004 and 0.096 or above 0.104. The
    /// points are drawn lazily, so a caller that uses the same Random inside its loop also
    /// influences the points that follow.
    /// </summary>
    static IEnumerable<Vector2> SamplesClearOf(Vector2[] outline, Random random) =>
        Enumerable.Range(0, 1500).Select(_ => random.InCube(1.3f).AsVector2())
            .Where(point => DistanceTo(outline, point) is > Margin and (< WireEps - Margin or > WireEps + Margin));

    [Theory, MemberData(nameof(Names))]
    public void Areas_and_outlines_are_hit_from_either_side(string name)
    {
        var (outline, world, screen) = Figures[name]();
        // A second instance, because the border mode set below would spoil the area checks on the
        // first.
        var onBorder = Figures[name]().Screen;
        if (onBorder is CircleShape2D circle) circle.PtContainMode = Shape2DPtContainMode.OnBorder;
        if (onBorder is QuadShape2D quad) quad.PtContainMode = Shape2DPtContainMode.OnBorder;
        var random = new Random(1);
        var cases = new HashSet<(bool, bool)>();
        foreach (var local in SamplesClearOf(outline, random))
        {
            var isInside = Encloses(outline, local);
            var isOnWire = DistanceTo(outline, local) < WireEps;
            cases.Add((isInside, isOnWire));
            var origin = Anchor + Tilt.Look * (random.Next(2) == 0 ? -4 : 4) + random.InCube(2);
            var ray = RayThrough(origin, InWorld(local));
            Assert.Equal(isInside, world.Raycast(ray, out var t));
            // The distance must be 0 after a miss, not merely unspecified.
            Assert.Equal(isInside ? Vector3.Distance(origin, InWorld(local)) : 0, t, 1e-3f);
            Assert.Equal(isOnWire, world.RaycastWire(ray));
            Assert.False(world.Raycast(ray with { Direction = -ray.Direction }));
            Assert.Equal(isInside, screen.ContainsPoint(OnScreen(local)));
            if (onBorder is CircleShape2D or QuadShape2D) Assert.Equal(isOnWire, onBorder.ContainsPoint(OnScreen(local)));
        }
        // Inside or outside, on the wire or off it: each combination must have occurred, or part
        // of the checks proved nothing.
        Assert.Equal(4, cases.Count);
    }

    [Theory, MemberData(nameof(Names))]
    public void The_bounds_are_those_of_the_outline(string name)
    {
        var (outline, world, screen) = Figures[name]();
        var box = new AABB(outline.Select(InWorld));
        AssertClose(box.Min, world.GetAABB().Min, 0.005f);
        AssertClose(box.Max, world.GetAABB().Max, 0.005f);
        // An arc's rectangle leaves out its origin.
        var rect = RectEx.FromPoints(outline.Skip(screen is ArcShape2D ? 1 : 0).Select(OnScreen));
        AssertClose(rect.Min, screen.GetEncapsulatingRect().Min);
        AssertClose(rect.Max, screen.GetEncapsulatingRect().Max);
    }

    [Theory, MemberData(nameof(Names))]
    public void A_shape_seen_edge_on_is_hit_only_within_its_extrusion(string name)
    {
        var (outline, world, _) = Figures[name]();
        var random = new Random(2);
        foreach (var local in SamplesClearOf(outline, random).Where(point => Encloses(outline, point)).Take(100))
        {
            // A direction within the shape's plane, so the ray runs parallel to the surface and
            // only the extrusion can give it something to hit.
            var along = Vector3.Transform(new Vector3(Turned(Vector2.UnitX, random.Between(0, 360)), 0), Tilt);
            Ray At(float height) => new(InWorld(local) + Tilt.Look * height - along * 4, along);
            ((dynamic)world).ExtrudeEps = 0f;
            // Without extrusion a ray 0.04 beside the plane misses. An extrusion of 0.05 catches
            // it on both sides, but not at 0.06. The property is set through dynamic, so each
            // world shape in Figures needs one of that name.
            Assert.False(world.Raycast(At(0.04f)));
            ((dynamic)world).ExtrudeEps = 0.05f;
            Assert.True(world.Raycast(At(0.04f)) && world.RaycastWire(At(-0.04f)));
            Assert.False(world.Raycast(At(0.06f)));
        }
    }

    [Theory]
    [InlineData(Shape2DBorderDirection.Outward)]
    [InlineData(Shape2DBorderDirection.Inward)]
    public void A_polygon_is_hit_inside_on_its_outline_or_on_its_band(Shape2DBorderDirection direction)
    {
        var outline = Figures["quad"]().Outline;
        var reach = direction == Shape2DBorderDirection.Outward ? WireEps : -WireEps;
        // The other edge of the border band: the corner (1, 0.5) goes to (1.1, 0.6) outward or to
        // (0.9, 0.4) inward.
        var beside = outline.Select(corner => corner + Vector2.CopySign(Vector2.One, corner) * reach).ToArray();
        var polygon = new PolygonShape2D { WireEps = WireEps, BorderRenderDesc = { Thickness = WireEps, Direction = direction } };
        Assert.False(polygon.ContainsPoint(Vector2.Zero));
        polygon.SetClockwisePoints([.. outline, outline[0]], isClosed: true);
        foreach (var point in SamplesClearOf(outline, new Random(3)).Where(point => DistanceTo(beside, point) > Margin))
        {
            polygon.PtContainMode = Shape2DPtContainMode.InsideArea;
            Assert.Equal(Encloses(outline, point), polygon.ContainsPoint(point));
            polygon.PtContainMode = Shape2DPtContainMode.OnBorder;
            polygon.BorderRenderDesc.BorderType = Shape2DBorderType.Thin;
            Assert.Equal(DistanceTo(outline, point) < WireEps, polygon.ContainsPoint(point));
            polygon.BorderRenderDesc.BorderType = Shape2DBorderType.Thick;
            // The band lies between the two outlines, so a point on it is inside exactly one of
            // them. The thin border above goes by the distance to the outline instead.
            Assert.Equal(Encloses(outline, point) != Encloses(beside, point), polygon.ContainsPoint(point));
        }
    }

    [Fact]
    public void A_polygon_in_the_world_checks_its_plane_only_when_asked()
    {
        var corners = Figures["quad"]().Outline.Select(InWorld).ToArray();
        var normal = -Tilt.Look;
        var epsilon = new PolygonEpsilon { ExtrudeEps = 0.1f, WireEps = 0.1f };
        // One unit off the plane and, seen along the normal, 0.05 inside the right edge. It
        // therefore counts as inside and on the border until the plane is checked, where 1 exceeds
        // the extrusion of 0.1. The doubled normal must not matter.
        var aboveEdge = InWorld(new(0.95f, 0)) + normal;
        Assert.True(PolygonMath.Contains3DPoint(aboveEdge, false, corners, false, 2 * normal, epsilon));
        Assert.False(PolygonMath.Contains3DPoint(aboveEdge, true, corners, false, 2 * normal, epsilon));
        Assert.True(PolygonMath.Is3DPointOnBorder(aboveEdge, false, corners, false, 2 * normal, epsilon));
        Assert.False(PolygonMath.Is3DPointOnBorder(aboveEdge, true, corners, false, 2 * normal, epsilon));
        Assert.True(PolygonMath.Raycast(new(aboveEdge, -normal), out var t, corners, false, normal));
        Assert.Equal(1, t, 1e-4f);
        // The point lies within the triangle of these three corners, but isClosed declares the
        // last one to be the closing point, so no edge from it back to the first is added.
        Assert.False(PolygonMath.Raycast(new(aboveEdge, -normal), out _, corners.AsSpan(0, 3), isClosed: true, normal));
    }

    [Theory, InlineData(1), InlineData(2)]
    public void Circles_and_arcs_take_normals_of_any_length(float length)
    {
        var normal = Tilt.Look * length;
        // With a normal of length 2, an undivided plane distance would come out as 0.16 instead of
        // 0.08 and exceed the extrusion of 0.1.
        var inside = InWorld(new(0.6f, 0.6f)) + Tilt.Look * 0.08f;
        var onCurve = InWorld(Turned(Vector2.UnitX, 45)) + Tilt.Look * 0.08f;
        var epsilon = new ArcEpsilon { ExtrudeEps = 0.1f, WireEps = 0.1f };
        Assert.True(CircleMath.Contains3DPoint(inside, true, Anchor, 1, normal, new() { ExtrudeEps = 0.1f }));
        Assert.True(ArcMath.ShArcContains3DPoint(inside, true, Anchor, InWorld(Vector2.UnitX), normal, 90, epsilon));
        Assert.True(ArcMath.Is3DPointOnShArcWire(onCurve, true, Anchor, InWorld(Vector2.UnitX), normal, 90, epsilon));
    }

    [Theory]
    [InlineData(270, -90)]
    [InlineData(450, 90)]
    [InlineData(-200, 160)]
    public void The_short_way_leads_to_the_same_end(float degrees, float shortWay)
    {
        Assert.Equal(shortWay, ArcMath.ConvertToSh2DArcAngle(Vector2.Zero, Vector2.UnitX, degrees));
        // Halfway along the short way, at -45, 45 or 80 degrees. The sweeps of 270 and -200 go
        // round the other side and leave it out, while 450 passes over it.
        var onShortWay = Turned(new(0.5f, 0), shortWay / 2);
        Assert.True(ArcMath.ShArcContains2DPoint(onShortWay, Vector2.Zero, Vector2.UnitX, degrees));
        Assert.Equal(degrees == 450, ArcMath.LgArcContains2DPoint(onShortWay, Vector2.Zero, Vector2.UnitX, degrees));
    }

    [Theory, InlineData(360), InlineData(-360)]
    public void A_full_turn_is_a_whole_ring(float degrees)
    {
        // One angle in each quadrant shows that a full turn is not reduced to an empty arc of 0
        // degrees.
        foreach (var turn in new[] { 10, 100, 190, 280 })
            Assert.True(ArcMath.LgArcContains2DPoint(Turned(new(0.5f, 0), turn), Vector2.Zero, Vector2.UnitX, degrees));
    }

    [Fact]
    public void A_screen_triangle_follows_a_later_rotation_and_moves_as_a_whole()
    {
        var triangle = new EqTriangle2D { SideLength = 2 };
        triangle.SetPoint(EqTrianglePoint.Top, new(5, 1.1547f));
        triangle.RotationDegrees = 90;
        // Placing the top moved the centroid to (5, 0), and the triangle turns about it. A quarter
        // turn takes the top to its left and the middle of the bottom edge to its right.
        AssertClose(new Vector2(5 - 1.1547f, 0), triangle.GetPoint(EqTrianglePoint.Top));
        AssertClose(new Vector2(5.57735f, 0), triangle.GetEdgeMidPoint(EqTriangleEdge.RightLeft));
    }
}
