/*
 * Pairs each solid with a function that tells how deep a point lies in the solid's own frame. The
 * random tests pick a size and a rotation, work out the expected answer from that depth, and then
 * turn the same ray or point about Anchor to query the shape. The remaining tests use fixed rays
 * and points with results worked out by hand, broken input, and the setters that move or turn a
 * shape.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;
using static Zarn.Tests.RandomGeometry;

namespace Zarn.Tests;

/// <summary>Compares the solids with inside tests written out in each shape's own frame.</summary>
public class SolidShapeTests
{
    /// <summary>
    /// Depths within this distance of zero are treated as undecided.
    /// </summary>
    const float Margin = 0.01f;
    /// <summary>
    /// Most shapes with this tolerance are built smaller by it, so that shape and tolerance
    /// together have the size in the depth function.
    /// </summary>
    const float Eps = 0.15f;
    static readonly Vector3 Anchor = new(3, -2, 5);

    /// <summary>The depth is positive inside and negative outside.</summary>
    sealed record Solid(PlacedShape3D Shape, Func<Vector3, float> Depth, Func<Vector3, bool>? Contains = null);

    /// <summary>
    /// The argument is the size. Odd signs are deliberate inputs: the sphere's negative tolerance
    /// and the cylinder's negative height must act like positive ones. The box's tolerance adds to
    /// its whole size, while the cylinder's vertical one applies at both ends. The prism narrows
    /// along Z, from full width at -Z/2 to nothing at +Z/2. The torus is compared with a tube of
    /// square cross-section, and neither ring has a containment test.
    /// </summary>
    static readonly Dictionary<string, Func<Vector3, Solid>> Solids = new()
    {
        ["sphere"] = s => Of(new SphereShape3D { Center = Anchor, Radius = s.X - Eps, RadiusEps = -Eps },
            p => s.X - p.Length(), shape => shape.ContainsPoint),
        ["box"] = s => Of(new BoxShape3D { Center = Anchor, Size = s - new Vector3(Eps), SizeEps = new(Eps) },
            p => Least(s.X / 2 - Math.Abs(p.X), s.Y / 2 - Math.Abs(p.Y), s.Z / 2 - Math.Abs(p.Z)), shape => shape.ContainsPoint),
        ["cylinder"] = s => Of(
            new CylinderShape3D { BaseCenter = Anchor, Radius = s.X - Eps, Height = -s.Y, RadiusEps = Eps, VertEps = Eps },
            p => Least(s.X - Radial(p), p.Y + Eps, s.Y + Eps - p.Y), shape => shape.ContainsPoint),
        ["cone"] = s => Of(new ConeShape3D { BaseCenter = Anchor, BaseRadius = s.X, Height = s.Y },
            p => Least(s.X * (1 - p.Y / s.Y) - Radial(p), p.Y), shape => shape.ContainsPoint),
        ["pyramid"] = s => Of(new PyramidShape3D { BaseCenter = Anchor, BaseWidth = s.X, Height = s.Y, BaseDepth = s.Z },
            p => Least(s.X / 2 * (1 - p.Y / s.Y) - Math.Abs(p.X), s.Z / 2 * (1 - p.Y / s.Y) - Math.Abs(p.Z), p.Y),
            shape => shape.ContainsPoint),
        ["prism"] = s => Of(new TriangPrismShape3D { BaseCenter = Anchor, Width = s.X, Height = s.Y, Depth = s.Z },
            p => Least(s.X / 2 * (0.5f - p.Z / s.Z) - Math.Abs(p.X), p.Z + s.Z / 2, p.Y, s.Y - p.Y), shape => shape.ContainsPoint),
        ["torus"] = s => new(new TorusShape3D { Center = Anchor, CoreRadius = s.X, TubeRadius = s.Y / 8, TubeRadiusEps = 0.05f },
            p => s.Y / 8 + 0.05f - Math.Max(Math.Abs(Radial(p) - s.X), Math.Abs(p.Y))),
        ["flat torus"] = s => new(new CylTorusShape3D { Center = Anchor, CoreRadius = s.X, HrzRadius = s.Z / 8, VertRadius = s.Y / 3 },
            p => Least(s.Z / 8 - Math.Abs(Radial(p) - s.X), s.Y / 3 - Math.Abs(p.Y))),
    };

    public static TheoryData<string> Names => [.. Solids.Keys];

    /// <summary>
    /// Being generic, it lets each entry name ContainsPoint on its concrete shape type.
    /// </summary>
    static Solid Of<T>(T shape, Func<Vector3, float> depth, Func<T, Func<Vector3, bool>> contains) where T : PlacedShape3D =>
        new(shape, depth, contains(shape));

    /// <summary>
    /// A solid is the overlap of its limits, so the smallest depth is positive only where all
    /// limits are met.
    /// </summary>
    static float Least(params float[] values) => values.Min();
    static float Radial(Vector3 p) => float.Hypot(p.X, p.Z);

    [Theory, MemberData(nameof(Names))]
    public void A_ray_hits_where_walking_along_it_first_gets_inside(string name)
    {
        const float Step = 0.004f;
        var random = new Random(1);
        var hits = 0;
        var misses = 0;
        for (var i = 0; i < 300; i++)
        {
            var solid = Solids[name](random.AnySize());
            // Every fifth ray runs exactly along the shape's axis.
            var isAxial = i % 5 == 0;
            var rotation = solid.Shape.Rotation = isAxial ? Quaternion.Identity : random.AnyRotation();
            var target = random.InCube(1);
            // Aims at the target from 4 units away. An axial ray points exactly along -Y, parallel
            // to straight sides, where a division by a direction component would meet zero.
            var local = RayThrough(target + (isAxial ? Vector3.UnitY : random.AnyRotation().Up) * 4, target);
            // Walks 8 units in steps of 0.004, so the target is halfway.
            var depths = Enumerable.Range(0, (int)(8 / Step)).Select(step => solid.Depth(local.At(step * Step))).ToList();
            var firstNear = depths.FindIndex(depth => depth > -Margin);
            var firstInside = depths.FindIndex(depth => depth > Margin);
            // The ray only grazes the surface, and whether it hits is left open.
            if (firstNear >= 0 && firstInside < 0) continue;

            var ray = new Ray(Anchor + Vector3.Transform(local.Origin, rotation), Vector3.Transform(local.Direction, rotation));
            Assert.Equal(firstInside >= 0, solid.Shape.Raycast(ray, out var t));
            if (firstInside < 0)
            {
                misses++;
                Assert.Equal(0, t);
                continue;
            }
            hits++;
            // Hits on the cone's base plane skip the distance check; for them only the hit itself
            // is tested.
            var leavesByConeBase = name == "cone" && Math.Abs(local.At(t).Y) < 1e-3f;
            // The true entry lies after the last step that was clearly outside and no later than
            // the first one clearly inside.
            if (!leavesByConeBase) Assert.InRange(t, (firstNear - 1) * Step, firstInside * Step);
        }
        Assert.True(hits > 20 && misses > 20, $"{hits} hits, {misses} misses");
    }

    [Theory, MemberData(nameof(Names))]
    public void Points_inside_are_contained_and_lie_in_the_bounding_box(string name)
    {
        var random = new Random(2);
        var inside = 0;
        for (var i = 0; i < 6000; i++)
        {
            var solid = Solids[name](random.AnySize());
            solid.Shape.Rotation = random.AnyRotation();
            var local = random.InCube(1.3f);
            var depth = solid.Depth(local);
            if (Math.Abs(depth) < Margin) continue;
            var point = Anchor + Vector3.Transform(local, solid.Shape.Rotation);
            // Runs before the bounds are considered, so points outside and within the tolerances
            // are tested here as well.
            if (solid.Contains != null) Assert.Equal(depth > 0, solid.Contains(point));
            // The box shape's bounds ignore its rotation, and no bounds include the tolerances.
            if (depth < 0 || name == "box" || (name is "sphere" or "cylinder" or "torus" && depth < Eps)) continue;
            Assert.True(solid.Shape.GetAABB().ContainsPoint(point));
            inside++;
        }
        // The box never reaches the counter, so it is exempt.
        Assert.True(name == "box" || inside > 10);
    }

    [Theory]
    [InlineData("sphere", 1)]
    [InlineData("box", 0.5f)]
    [InlineData("cylinder", 1)]
    [InlineData("cone", 0.75f)]
    [InlineData("pyramid", 0.375f)]
    [InlineData("prism", 0.25f)]
    public void A_ray_from_inside_reports_where_it_leaves(string name, float distance)
    {
        // All but the sphere start 0.25 above the anchor, which is their base or, for the box, the
        // centre. The cone's radius there is 1 * 0.75, the pyramid's half width 0.5 * 0.75 =
        // 0.375, and the prism's half width at mid-depth 0.5 * 0.5 = 0.25.
        var origin = Anchor + Vector3.UnitY * (name == "sphere" ? 0 : 0.25f);
        Assert.True(Solids[name](Vector3.One).Shape.Raycast(new(origin, Vector3.UnitX), out var t));
        Assert.Equal(distance, t, 1e-4f);
    }

    [Fact]
    public void A_ray_from_inside_a_ring_reports_where_it_leaves_into_the_hole()
    {
        var ray = new Ray(new(0.6f, 0, 0), Vector3.Normalize(new(-1, 1, 0)));
        Assert.True(TorusMath.Raycast(ray, out var t, Vector3.Zero, 1, 0.5f, Quaternion.Identity));
        // The hole's wall is at X = 1 - 0.5. Covering the 0.1 from 0.6 along a diagonal takes 0.1
        // times the root of 2, and the ray is then only 0.1 high, still within the ring.
        Assert.Equal(0.1f * MathF.Sqrt(2), t, 1e-4f);
    }

    [Theory]
    [InlineData(-0.8f)]
    [InlineData(0.8f)]
    public void A_ray_beside_the_narrow_top_of_a_prism_hits_the_side_below_it(float x)
    {
        var ray = new Ray(new(x, 10, -0.8f), -Vector3.UnitY);
        Assert.True(PrismMath.RaycastTriangular(ray, out var t, Vector3.Zero, 2, 2, 0.5f, 2, 3, Quaternion.Identity));
        // The ray passes the top, which is at most 0.25 wide to each side. For positive X the side
        // hit runs through (1, 0, -1), (0, 0, 1) and (0.25, 3, -1), and at X 0.8 and Z -0.8 it is
        // 0.4 high, so the distance from Y = 10 is 9.6.
        Assert.Equal(9.6f, t, 1e-4f);
    }

    [Fact]
    public void A_ray_that_is_not_a_number_hits_nothing()
    {
        IEnumerable<Shape3D> shapes = Solids.Values.Select(solid => solid(Vector3.One).Shape);
        foreach (var shape in shapes.Append(new SegmentShape3D { StartPoint = Anchor, RaycastEps = 1 }))
        {
            // Comparisons with NaN are false, so a check that only rejects values beyond a limit
            // would let these rays through as hits.
            foreach (var broken in new Vector3[] { new(float.NaN), new(float.NaN, 0, 1), new(0, float.PositiveInfinity, 0) })
            {
                Assert.False(shape.Raycast(new(broken, Vector3.UnitX), out _), $"{shape} from {broken}");
                Assert.False(shape.Raycast(new(Anchor, broken), out _), $"{shape} along {broken}");
            }
        }
    }

    [Fact]
    public void A_segment_is_hit_within_its_tolerance_including_beyond_its_ends()
    {
        var segment = new SegmentShape3D { StartPoint = Vector3.UnitY, RaycastEps = 0.2f };
        segment.SetEndPtFromStart(Vector3.UnitX, -2);
        // A negative length turns the direction round and is stored as positive.
        Assert.Equal((new Vector3(-2, 1, 0), -Vector3.UnitX, 2), (segment.EndPoint, segment.Direction, segment.Length));
        var random = new Random(3);
        for (var i = 0; i < 1000; i++)
        {
            var origin = new Vector3(random.Between(-2.5f, 0.5f), random.Between(0.6f, 1.4f), -4);
            // The rays run along Z, so the distance in X and Y decides. Clamping X to the segment
            // rounds off the ends: (0.1, 1.1) is 0.14 away and hits, (0.15, 1.15) is 0.21 away and
            // misses.
            var distance = float.Hypot(origin.X - Math.Clamp(origin.X, -2, 0), origin.Y - 1);
            if (Math.Abs(distance - 0.2f) > 1e-3f) Assert.Equal(distance < 0.2f, segment.Raycast(new(origin, Vector3.UnitZ)));
        }
    }

    [Fact]
    public void Setting_a_derived_point_moves_the_shape_and_aligning_turns_it()
    {
        var direction = Vector3.Normalize(new(1, -2, 3));
        var prism = new TriangPrismShape3D { Height = 2, Depth = 3 };
        prism.AlignDepth(direction);
        prism.FrontCenter = Anchor;
        AssertClose(Anchor + direction * 3, prism.MidTip);
        // The base centre lies half the depth behind the front and half the height below it.
        // Aligning comes first, so that the front is placed with the final rotation.
        AssertClose(Anchor + direction * 1.5f - prism.Up, prism.BaseCenter);

        var cone = new ConeShape3D { Height = 2 };
        cone.AlignTip(-Vector3.UnitY);
        cone.Tip = Anchor;
        AssertClose(Anchor + new Vector3(0, 2, 0), cone.BaseCenter);

        var box = new BoxShape3D { Rotation = Quaternion.Identity * 2, Max = new(2, 1, 1) };
        box.AlignHeight(direction);
        box.SetFaceCenter(BoxFace.Top, Anchor);
        // Setting Max keeps the lower corner at -0.5, which makes the height 1.5 and the way from
        // top to centre 0.75. The doubled rotation has to act like a unit one.
        AssertClose(Anchor - direction * 0.75f, box.Center);
    }
}
