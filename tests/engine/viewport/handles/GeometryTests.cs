/*
 * Checks line, plane and segment geometry, axis helpers and vertex generators by calling them
 * directly, without a scene. Simple inputs have expected results worked out by hand, while the
 * closest points of two lines are compared with random samples. Near absorbs the rounding errors
 * of vectors; counts and special results are compared exactly.
 */
using System.Numerics;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class GeometryTests
{
    static void Near(Vector3 expected, Vector3 actual) =>
        Assert.True(Vector3.Distance(expected, actual) < 1e-4f, $"Expected {expected}, got {actual}");

    [Fact]
    public void Lines_intersect_planes()
    {
        Vector3 from = new(0, 5, 0);
        Vector3 down = -Vector3.UnitY;
        Near(Vector3.UnitY, Geometry.LinePlaneIntersect(from, down, Vector3.UnitY, Vector3.UnitY));
        Near(new(0, 7, 0), Geometry.LinePlaneIntersect(from, down, new(3, 7, 3), Vector3.UnitY));   // also behind the line's point
        // The direction X runs parallel to a plane whose normal is Y, so no intersection exists,
        // and exactly zero is returned instead.
        Assert.Equal(Vector3.Zero, Geometry.LinePlaneIntersect(from, Vector3.UnitX, Vector3.UnitY, Vector3.UnitY));
    }

    /// <summary>
    /// The segment runs from the origin to (1, 0, 0). The third point projects inside it, so it
    /// comes back with its y of 3 instead of being pulled onto the line.
    /// </summary>
    [Theory]
    [InlineData(5, 0, 1, 0), InlineData(-1, 0, 0, 0), InlineData(0.5f, 3, 0.5f, 3)]
    public void A_point_is_clamped_only_beyond_the_ends_of_a_segment(float x, float y, float toX, float toY) =>
        Assert.Equal(new(toX, toY, 0), Geometry.ClampToSegment(new(x, y, 0), Vector3.Zero, Vector3.UnitX));

    [Fact]
    public void Clamping_to_the_segment_leaves_the_point_on_the_line_unchanged()
    {
        // The nearest point on the endless X line would be (2, 0, 0), which lies beyond the
        // segment and is clamped to (1, 0, 0).
        var points = Geometry.ClosestPointsOnSegmentToLine(Vector3.Zero, Vector3.UnitX, new(2, 1, 0), Vector3.UnitZ);
        Near(Vector3.UnitX, points.first);
        Near(new(2, 1, 0), points.second);
    }

    [Fact]
    public void The_closest_points_of_two_lines_beat_random_samples()
    {
        var random = new Random(7);
        for (var round = 0; round < 50; round++)
        {
            var p1 = RandomVector();
            var d1 = RandomVector();
            var p2 = RandomVector();
            var d2 = RandomVector();
            var best = Geometry.ClosestPointsOnTwoLines(p1, d1, p2, d2);
            var distance = Vector3.Distance(best.first, best.second);
            // A cross product near zero means that the offset from the line's start is parallel to
            // its direction, so the point lies on the line.
            Assert.True(Vector3.Cross(best.first - p1, d1).Length() < 1e-3f && Vector3.Cross(best.second - p2, d2).Length() < 1e-3f);
            for (var i = 0; i < 20; i++) Assert.True(Vector3.Distance(p1 + d1 * Any(), p2 + d2 * Any()) >= distance - 1e-3f);
        }
        // Parallel lines have no unique closest pair. The expected answer lies opposite the first
        // line's given point (3, 0, 0).
        Near(new(3, 4, 0), Geometry.ClosestPointsOnTwoLines(new(3, 0, 0), Vector3.UnitX, new(0, 4, 0), 2 * Vector3.UnitX).second);

        float Any() => random.NextSingle() * 10 - 5;
        Vector3 RandomVector() => new(Any(), Any(), Any());
    }

    [Fact]
    public void Directions_are_compared_by_their_angle()
    {
        // Contrary to the name, opposite directions give true and perpendicular ones false. The
        // different length and sign do not matter here.
        Assert.True(ExtVector3.IsVertical(Vector3.UnitZ, -3 * Vector3.UnitZ, 0.8f));
        Assert.False(ExtVector3.IsVertical(Vector3.UnitX, Vector3.UnitY, 0.8f));
        Assert.Equal(new(1, 8, 3), ExtVector3.SetAxisValue(Axis.Y, new(1, 2, 3), new(7, 8, 9)));
        Assert.Equal(new(1, 2, 3), ExtVector3.SetAxisValue(Axis.Any, new(1, 2, 3), new(7, 8, 9)));
        foreach (var direction in (Vector3[])[new(0, 0, 2), new(1, 0, 3), new(0, 5, 0)])
        {
            var (a, b) = ExtVector3.GetAsixDir(Vector3.One, Vector3.One + direction);
            Near(Vector3.One, new(a.Length(), b.Length(), Vector3.Cross(a, b).Length()));
            Near(Vector3.Zero, new(Vector3.Dot(a, b), Vector3.Dot(a, direction), Vector3.Dot(b, direction)));
        }
    }

    [Fact]
    public void Discs_rings_and_circles_have_the_documented_vertex_order()
    {
        List<Vector3> disc = [];
        List<Vector3> ring = [];
        Vector3 center = new(1, 2, 3);
        GLUtils.GenerateCircle(center, new(0, 0, 5), 2, disc);
        Assert.Equal(108, disc.Count);
        for (var i = 0; i < disc.Count; i++)
        {
            Assert.Equal(i % 3 == 0 ? 0 : 2, Vector3.Distance(disc[i], center), 4);
            Assert.Equal(3, disc[i].Z, 4);
        }

        GLUtils.GenerateCircleRing(center, Vector3.UnitY, 2, 1, ring);
        Assert.Equal(216, ring.Count);
        Assert.Equal((1f, 2f), (MathF.Round(Vector3.Distance(ring[0], center), 4), MathF.Round(Vector3.Distance(ring[1], center), 4)));

        var line = GLUtils.GenerateCircle(center, Vector3.UnitX, 1);
        // 36 segments need 37 points, because the first is repeated to close the line.
        Assert.Equal(37, line.Count);
        Assert.Equal(line[0], line[^1]);
    }

    [Fact]
    public void Generated_solids_have_the_expected_vertices_and_volume()
    {
        List<Vector3> sphere = [];
        List<Vector3> tube = [];
        List<Vector3> pyramid = [];
        List<Vector3> box = [];
        List<int> indices = [];
        GLUtils.GenerateShpere(Vector3.One, 2, 18, 18, sphere);
        GLUtils.AddQuads(tube, Vector3.Zero, 3 * Vector3.UnitZ, Vector3.UnitX, Vector3.UnitY, 0.5f);
        GLUtils.AddTriangles(pyramid, Vector3.Zero, Vector3.UnitZ, Vector3.UnitX, Vector3.UnitY, 1);
        ExtVector3.AddCubeVertices(Vector3.Zero, 3 * Vector3.UnitZ, 0.5f, box, indices);
        // The sphere has 18 × 18 quads of 6 vertices, the tube 4 sides without caps, the pyramid 4
        // sides and a square base.
        Assert.Equal((1944, 24, 18, 8, 36), (sphere.Count, tube.Count, pyramid.Count, box.Count, indices.Count));
        Assert.All(sphere, static p => Assert.Equal(2, Vector3.Distance(p, Vector3.One), 4));

        // The signed volume is positive only if all triangles face outward.
        var volume = 0f;
        // Each triangle spans a tetrahedron with the origin. The box measures 1 × 1 × 3, as 0.5 is
        // half its width.
        for (var i = 0; i < indices.Count; i += 3)
            volume += Vector3.Dot(box[indices[i]], Vector3.Cross(box[indices[i + 1]], box[indices[i + 2]])) / 6;
        Assert.Equal(3, volume, 3);
        Assert.Equal(2, pyramid.Max(static p => p.Z), 4);
    }
}
