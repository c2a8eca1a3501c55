/*
 * Checks boxes, spheres and the box helper functions, mostly by comparing one way of computing a
 * result with an independent one on random volumes. AnyBox supplies the volumes and Holds is the
 * containment test with a small tolerance. The seeds are fixed, so a failing case comes back on
 * the next run.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;
using static Zarn.Tests.RandomGeometry;

namespace Zarn.Tests;

public class BoundingVolumeTests
{
    static OBB AnyBox(Random random) => new(random.InCube(1.2f), random.AnySize(), random.AnyRotation());

    /// <summary>
    /// The tolerance absorbs rounding for points that lie exactly on a face, as corners and closest
    /// points do.
    /// </summary>
    static bool Holds(OBB box, Vector3 point) =>
        BoxMath.ContainsPoint(point, box.Center, box.Size, box.Rotation, new() { SizeEps = new(1e-3f) });

    [Fact]
    public void Boxes_intersect_when_projecting_to_and_fro_brings_their_points_together()
    {
        var random = new Random(1);
        var answers = new HashSet<bool>();
        for (var i = 0; i < 2000; i++)
        {
            var a = AnyBox(random);
            var b = AnyBox(random);
            var point = a.Center;
            // Projecting in turn onto two convex bodies converges to a nearest pair of points, so
            // the remaining gap is zero exactly when the boxes meet. This gives an answer that
            // does not depend on IntersectsOBB.
            for (var step = 0; step < 300; step++) point = a.GetClosestPoint(b.GetClosestPoint(point));
            var gap = Vector3.Distance(point, b.GetClosestPoint(point));
            // Convergence can be slow for boxes that barely touch, so gaps too small to call
            // either way are left out.
            if (gap is > 1e-5f and < 0.02f) continue;
            Assert.Equal(gap <= 1e-5f, a.IntersectsOBB(b));
            answers.Add(gap <= 1e-5f);
        }
        // Makes sure that both meeting and separate boxes came up; otherwise the loop could pass
        // without testing one of the answers.
        Assert.Equal(2, answers.Count);
    }

    [Fact]
    public void No_point_of_a_box_is_nearer_than_its_closest_point()
    {
        var random = new Random(2);
        for (var i = 0; i < 100; i++)
        {
            var box = AnyBox(random);
            var point = random.InCube(2);
            var closest = box.GetClosestPoint(point);
            Assert.True(Holds(box, closest));
            var distance = Vector3.Distance(point, closest);
            for (var sample = 0; sample < 200; sample++)
                Assert.True(Vector3.Distance(point, Vector3.Transform(random.InCube(0.5f), box.GetUnitBoxTransform())) > distance - 1e-4f);
            Assert.True(box.IntersectsSphere(new(point, distance + 0.01f)));
            // Skipped when the point is inside or almost touching, where the radius would drop to
            // zero or below.
            if (distance > 0.01f) Assert.False(box.IntersectsSphere(new(point, distance - 0.01f)));
        }
    }

    [Fact]
    public void A_box_that_was_shrunk_past_zero_can_grow_again()
    {
        var box = new AABB(Vector3.One, Vector3.One);
        // The size goes from 1 to -2 and has to be taken as 2, giving a box from 0 to 2. Stopping
        // at zero size would leave the point (1, 1, 1), and Min would then stay 1.
        box.Inflate(-3);
        box.Encapsulate(new Vector3(5));
        Assert.Equal((Vector3.Zero, new Vector3(5)), (box.Min, box.Max));
    }

    [Fact]
    public void Every_face_query_finds_the_same_face()
    {
        var box = AnyBox(new Random(3));
        // Indexed by the numeric value of the face, with the negative direction of each axis at
        // the even index. The axis descriptor below relies on the same pairing.
        Vector3[] normals = [-box.Look, box.Look, -box.Right, box.Right, -box.Up, box.Up];
        foreach (var face in BoxMath.AllBoxFaces)
        {
            var normal = normals[(int)face];
            var center = BoxMath.CalcBoxFaceCenter(box.Center, box.Size, box.Rotation, face);
            // Nine units out along a normal is well outside the box, whose half size is below
            // 0.85, so the closest point is the center of that face.
            AssertClose(box.GetClosestPoint(box.Center + normal * 9), center);
            AssertClose(normal, box.GetPointFaceNormal(center));
            Assert.Equal(face, BoxMath.GetMostAlignedFace(box.Center, box.Size, box.Rotation, normal));
            var nearest = BoxMath.GetFaceClosestToPoint(center, box.Center, box.Size, box.Rotation);
            Assert.Equal((face, center), (nearest.Face, nearest.Center));
            Assert.Equal(1, nearest.Plane.GetDistanceToPoint(center + normal), 1e-4f);
            // A face whose normal runs along the view vector is turned away from the viewer, so it
            // must be passed over even though the point lies on it.
            Assert.NotEqual(face, BoxMath.GetFaceClosestToPoint(center, box.Center, box.Size, box.Rotation, viewVector: normal).Face);
            var axis = new AxisDescriptor(BoxMath.GetFaceAxisIndex(face), isNegative: (int)face % 2 == 0);
            Assert.Equal(face, axis.GetAssociatedBoxFace());
        }
    }

    [Fact]
    public void Corners_and_face_areas_follow_their_enumerations()
    {
        // The four corners at -Z come first, then the four at +Z, and the center last.
        Assert.Equal([new(-1, 2, -3), new(1, 2, -3), new(1, -2, -3), new(-1, -2, -3), new(1, 2, 3), new(-1, 2, 3), new(-1, -2, 3),
            new(1, -2, 3), Vector3.Zero], new AABB(Vector3.Zero, new(2, 4, 6)).GetCenterAndCornerPoints());
        Assert.Equal(new(BoxFaceAreaType.Quad, 6), BoxMath.GetBoxFaceAreaDesc(new(2, 3, 0), BoxFace.Front));
        // The left face spans Y and Z. With a depth of 0 it shrinks to a line, and the value is
        // then its length of 3 instead of an area.
        Assert.Equal(new(BoxFaceAreaType.Line, 3), BoxMath.GetBoxFaceAreaDesc(new(2, 3, 0), BoxFace.Left));
        Assert.Equal(new(2, 0, 4), BoxMath.CalcBoxFaceSize(new(2, 3, 4), BoxFace.Top));
    }

    [Fact]
    public void Grown_and_transformed_volumes_hold_what_went_into_them()
    {
        var random = new Random(4);
        for (var i = 0; i < 200; i++)
        {
            var a = AnyBox(random);
            var b = AnyBox(random);
            var union = a;
            union.Encapsulate(b);
            Assert.All(a.GetCornerPoints().Concat(b.GetCornerPoints()), corner => Assert.True(Holds(union, corner)));

            var transformed = new AABB(Vector3.Zero, Vector3.One);
            transformed.Transform(a.GetUnitBoxTransform());
            var aroundCorners = new AABB(a.GetCornerPoints());
            AssertClose(aroundCorners.Min, transformed.Min);
            AssertClose(aroundCorners.Max, transformed.Max);

            var first = new Sphere(a.Center, random.Between(0, 3));
            // Each tenth pair shares a center, where no direction leads from one sphere to the
            // other.
            var second = new Sphere(i % 10 == 0 ? a.Center : b.Center, random.Between(0, 3));
            var both = first;
            both.Encapsulate(second);
            // For each sphere this is the radius needed to enclose it from the new center. The
            // larger one must match the result, which makes it both large enough and no larger
            // than that center requires.
            var needed = new[] { first, second }.Select(sphere => Vector3.Distance(sphere.Center, both.Center) + sphere.Radius);
            Assert.Equal(needed.Max(), both.Radius, 1e-4f);
        }
    }

    [Fact]
    public void An_invalid_box_ignores_its_corners_until_it_has_grown()
    {
        var box = AABB.GetInvalid();
        // An invalid box ignores this write and reports a size of zero.
        box.Max = Vector3.One;
        Assert.Equal((false, Vector3.Zero), (box.IsValid, box.Size));
        box.Encapsulate(new Vector3(2, 3, 4));
        box.Max = new(-1, 5, 1);
        // The box grew from the origin to (2, 3, 4), so Min is zero. Max may not fall below Min,
        // which turns the requested -1 into 0.
        Assert.Equal((true, Vector3.Zero, new Vector3(0, 5, 1)), (box.IsValid, box.Min, box.Max));
        Assert.False(new AABB(Array.Empty<Vector3>()).IsValid);
    }

    [Fact]
    public void A_mirrored_object_has_a_box_that_rays_hit() => Stage.Run(() =>
    {
        var transform = new SceneObject("Mirrored").Transform;
        transform.LocalScale = new(-2, 1, 1);
        var box = new OBB(new AABB(Vector3.UnitX, Vector3.One), transform);
        // The scale puts the center at x = -2 and must leave a positive size of 2, so the box
        // spans -3 to -1 and the ray at -2.8 hits it.
        Assert.Equal(new(2, 1, 1), box.Size);
        Assert.True(BoxMath.Raycast(new(new(-2.8f, 0, -5), Vector3.UnitZ), box.Center, box.Size, box.Rotation));
    });

    [Fact]
    public void Small_distant_spheres_are_hit_where_they_are()
    {
        // At distance 30 the squared distance is about 900, where neighbouring floats are some
        // 0.00006 apart. The squared radius of 0.000016 is lost if it is subtracted from that.
        const float Radius = 0.004f;
        var random = new Random(5);
        for (var i = 0; i < 500; i++)
        {
            var view = random.AnyRotation();
            var offset = random.Between(0, 2 * Radius);
            // Too close to the rim for rounding to leave a certain answer.
            if (Math.Abs(offset - Radius) < 1e-4f) continue;
            Assert.Equal(offset < Radius, SphereMath.Raycast(new(Vector3.Zero, view.Look), view.Look * 30 + view.Up * offset, Radius));
        }
    }

    [Fact]
    public void The_center_of_a_projected_box_is_the_projected_center()
    {
        var projection = Matrix4x4.CreatePerspectiveFieldOfView(MathF.PI / 2, 1, 1, 100);
        BoxMath.TransformBox(new(1, 2, -10), Vector3.One, projection, out var center, out _);
        // With a 90 degree view the point (1, 2) at depth 10 projects to (0.1, 0.2). The middle of
        // the projected corners would not do: their x runs from 0.5 / 10.5 to 1.5 / 9.5, which
        // centers on about 0.103.
        Assert.Equal(0, Vector2.Distance(new(0.1f, 0.2f), center.AsVector2()), 1e-5f);
    }

    /// <summary>
    /// One zero dimension still leaves a surface to hit, here at distance 5. With two the box is a
    /// line, which must be missed with a distance of 0.
    /// </summary>
    [Theory]
    [InlineData(2, 0, 2, true)]
    [InlineData(0, 0, 3, false)]
    public void A_flat_box_is_hit_like_a_rectangle_and_a_line_never(float width, float height, float depth, bool isHit)
    {
        Assert.Equal(isHit, BoxMath.Raycast(new(new(0, 5, 0), -Vector3.UnitY), out var t, default, new(width, height, depth),
            Quaternion.Identity));
        Assert.Equal(isHit ? 5 : 0, t);
    }
}
