/*
 * Checks the math helpers, from quadratic roots, signed angles and plane searches to matrices,
 * rectangles and quadrants, with hand-computed values or round trips. The static right and up
 * vectors serve as a shared basis, and each test stands alone.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Zarn.Tests;

public class MathTests : GizmoTest
{
    static readonly Vector3 right = Vector3.UnitX;
    static readonly Vector3 up = Vector3.UnitY;

    /// <summary>
    /// The first two rows are the same equation with its signs flipped. With a negative leading
    /// coefficient the usual formula yields 2 before 1, so the roots need swapping. An equation
    /// without a square term counts as unsolved even though it has a root, and both outputs are
    /// then 0.
    /// </summary>
    [Theory]
    [InlineData(1, -3, 2, true, 1, 2)]
    [InlineData(-1, 3, -2, true, 1, 2)]
    [InlineData(0, 1, 1, false, 0, 0)]
    [InlineData(1, 0, 1, false, 0, 0)]
    public void Quadratic_roots_come_in_order(float a, float b, float c, bool solved, float first, float second) =>
        Assert.Equal((solved, first, second), (MathEx.SolveQuadratic(a, b, c, out var t1, out var t2), t1, t2));

    [Fact]
    public void Angles_take_their_sign_from_the_axis()
    {
        Assert.Equal(-90, Vector3Ex.SignedAngle(right, up, -Vector3.UnitZ), 1e-3f);
        // Opposite vectors have no cross product to compare with the axis, so the result is 180
        // whatever the axis says.
        Assert.Equal(180, Vector3Ex.SignedAngle(right, -right, -up));
        Assert.Equal(-90, QuaternionEx.FromToRotation2D(Vector2.UnitY, Vector2.UnitX).ConvertTo2DRotation(), 1e-3f);
    }

    [Fact]
    public void Searches_keep_the_first_of_equals_and_may_find_nothing()
    {
        var ground = new Plane(up, 0);
        Vector3[] points = [up * 2, -up, up, up * 2, -up * 3, up];
        // The heights are 2, -1, 1, 2, -3 and 1. Indices 0 and 3 tie for the furthest and 2 and 5
        // for the closest, and the earlier one wins.
        Assert.Equal((0, 2), (ground.GetFurthestPtInFront(points), ground.GetClosestPtInFront(points)));
        Assert.Equal(4, ground.GetFurthestPtBehind(points));
        // A point slightly behind the plane counts as lying on it, and its distance of -0.00005 is
        // lower than the 0 of the first point.
        Assert.Equal(2, ground.GetClosestPtInFrontOrOnPlane([right, up, -up * 5e-5f, up]));
        Assert.Equal(-1, ground.GetFurthestPtBehind([up]));
        // With true only vectors pointing the same way qualify, and a perpendicular one does not.
        // With false the opposite direction counts as aligned.
        Assert.Equal((-1, 1), (Vector3Ex.GetMostAligned([right, -up], up, true), Vector3Ex.GetMostAligned([right, -up], up, false)));
    }

    [Fact]
    public void Tiny_objects_keep_their_inverse()
    {
        // A scale of 0.001 gives a determinant of 1e-9, which must not be mistaken for zero. The
        // offset of 0.002 then becomes 2 local units, and the quarter turn about Y puts it on Z.
        var toWorld = Maths.Compose(up, Maths.AngleAxis(90, up), new(0.001f));
        var ray = new Ray(up + right * 0.002f, right).InverseTransform(toWorld);
        AssertNear(new(0, 0, 2), ray.Origin);
        AssertNear(Vector3.UnitZ, ray.Direction);
        AssertNear(right, (Matrix4x4Ex.Translation(right) * toWorld).GetRelativeTransform(toWorld).GetTranslation());
    }

    [Fact]
    public void Any_axis_can_be_aligned_with_any_direction() => Stage.Run(() =>
    {
        foreach (var axis in Enum.GetValues<TransformAxis>())
            foreach (var direction in new[] { right, -right, -up, Vector3.UnitZ, Vector3.Normalize(Vector3.One) })
            {
                var transform = new SceneObject().Transform;
                // Arguments are evaluated from left to right, so Align has already turned the
                // transform when Rotation is read.
                AssertNear(transform.Align(direction, axis), transform.Rotation);
                AssertNear(direction, transform.GetLocalAxis(new((int)axis / 2, axis.ToString().StartsWith("Negative"))));
            }
    });

    [Fact]
    public void Rectangles_may_have_negative_sizes()
    {
        var rect = new Rect(10, 0, -10, 4).Inflate(2);
        // Inflating adds 2 to the extent in total, 1 on each side, and keeps the sign: the x range
        // 0 to 10 becomes -1 to 11.
        Assert.Equal(new(11, -1, -12, 6), rect);
        Assert.True(rect.ContainsAllPoints(rect.GetCornerPoints()));
        Assert.False(rect.ContainsPoint(new(11.1f, 0)));
    }

    [Fact]
    public void Samples_forget_the_oldest()
    {
        var samples = new Vec3Samples();
        foreach (var sample in new[] { -right * 9, right * 3, up * 4 }) samples.AddSample(sample);
        // Only the last two samples count, and their sum (3, 4, 0) is normalized. Lowering the
        // limit afterwards drops the older of them.
        AssertNear(new(0.6f, 0.8f, 0), samples.GetAverage());
        samples.SetMaxNumSamples(1);
        AssertNear(up, samples.GetAverage());
    }

    [Fact]
    public void Quadrants_and_signs_convert_both_ways()
    {
        foreach (var plane in PlaneIdHelper.AllPlaneIds)
            foreach (var quadrant in Enum.GetValues<PlaneQuadrantId>())
            {
                var descriptor = new PlaneDescriptor(plane, quadrant);
                Assert.Equal(quadrant, PlaneIdHelper.GetQuadrantFromAxesSigns(plane, descriptor.FirstAxisSign, descriptor.SecondAxisSign));
                // The axis indices 0, 1 and 2 add up to 3, so subtracting the two in the plane
                // leaves the normal's index.
                Assert.Equal(plane, PlaneIdHelper.NormalAxisIndexToPlaneId(3 - descriptor.FirstAxisIndex - descriptor.SecondAxisIndex));
            }
        // The round trip above would also pass with signs swapped consistently both ways, so this
        // pins one of them down.
        Assert.Equal(AxisSign.Negative, PlaneIdHelper.GetSecondAxisSign(PlaneId.YZ, PlaneQuadrantId.First));
    }

    /// <summary>
    /// The line is x = 4. The direction (2, 0) reaches it after 2 of its own lengths, (-1, 0) has
    /// it 4 lengths behind and reports that distance without a hit, and (0, 1) runs parallel and
    /// gives 0.
    /// </summary>
    [Theory]
    [InlineData(2, 0, true, 2)]
    [InlineData(-1, 0, false, -4)]
    [InlineData(0, 1, false, 0)]
    public void A_ray_meets_a_line_in_units_of_its_direction(float x, float y, bool hits, float distance) =>
        Assert.Equal((hits, distance), (new Plane2D(new(-3, 0), new Vector2(4, 7)).Raycast(Vector2.Zero, new(x, y), out var t), t));
}
