/*
 * Checks generated outlines against values worked out by geometry: borders around a polygon, arcs,
 * and the silhouette of a sphere. Border points come first, and the quads are then built between
 * them and the polygon they came from. Only the sphere test needs a stage, because its result
 * depends on a camera.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;
using static Zarn.PrimitiveFactory;

namespace Zarn.Tests;

public sealed class OutlineTests
{
    // A square with an extra point in the middle of its top edge.
    static readonly Vector2[] Square = [new(-1, 1), new(0, 1), new(1, 1), new(1, -1), new(-1, -1), new(-1, 1)];

    [Theory]
    [InlineData(PolyBorderDirection.Outward, 1.25f)]
    [InlineData(PolyBorderDirection.Inward, 0.75f)]
    public void A_border_has_a_point_for_every_corner_even_a_straight_one(PolyBorderDirection direction, float scale)
    {
        var border = Generate2DPolyBorderPointsCW(Square, direction, 0.25f, isClosed: true);
        // The square is centred on the origin with half-side 1, so moving its sides by 0.25 equals
        // scaling by 1.25 or 0.75. The middle point (0, 1) must become (0, 1.25), not vanish.
        Assert.Equal(Square.Select(point => point * scale), border);
        var quads = Generate2DPolyBorderQuadsCW(Square, border, direction, isClosed: true);
        // Half the cross product of the diagonals is a quad's signed area, positive here for
        // clockwise corners. Outward the sum is 4 * 1.5625 - 4 = 2.25, inward 1.75.
        var clockwiseArea = quads.Chunk(4).Sum(quad => Vector2.Cross(quad[3] - quad[1], quad[2] - quad[0]) / 2);
        Assert.Equal(Math.Abs(4 * scale * scale - 4), clockwiseArea, 4);
    }

    [Fact]
    public void An_open_border_ends_square_and_a_line_has_none()
    {
        // Each end moves only at right angles to its own segment, so (1, -1) becomes (2, -1).
        Assert.Equal([new(0, 2), new(2, 2), new(2, -1)], Generate2DPolyBorderPointsCW(Square[1..4], PolyBorderDirection.Outward, 1, false));
        Assert.Empty(Generate2DPolyBorderPointsCW([new(0, 0), new(1, 0), new(0, 0)], PolyBorderDirection.Outward, 1, isClosed: true));
    }

    [Theory]
    [InlineData(450, false, 90)]
    [InlineData(-450, false, -90)]
    [InlineData(270, false, 270)]
    [InlineData(270, true, -90)]
    public void An_arc_sweeps_its_angle_in_even_steps_and_projects_onto_a_polygon(float degrees, bool shortest, float sweep)
    {
        // Whole turns drop out, so 450 sweeps 90. Seven points make six steps, here of 15 degrees.
        var arc = Generate2DArcBorderPoints(Vector2.Zero, new(3, 0), degrees, shortest, 7);
        var projected = ProjectArcPointsOnPoly2DBorder(Vector2.Zero, arc, Square);
        for (var i = 0; i < 7; i++)
        {
            var (sin, cos) = MathF.SinCos(sweep * i / 6 * Maths.Radians);
            Assert.Equal(0, Vector2.Distance(new Vector2(cos, sin) * 3, arc[i]), 3);
            // Dividing by the larger component puts a direction on the square: 45 degrees gives
            // (1, 1).
            Assert.Equal(0, Vector2.Distance(new Vector2(cos, sin) / Math.Max(Math.Abs(cos), Math.Abs(sin)), projected[i]), 3);
        }
    }

    [Fact]
    public void The_lines_of_sight_to_a_sphere_border_graze_the_sphere() => Stage.Run(() =>
    {
        var camera = new SceneObject().Add<Camera>();
        var center = new Vector3(2, 1, 6);
        var border = GenerateSphereBorderPoints(camera, center, 1, 20);
        Assert.Equal(20, border.Count);
        // The camera is at the origin, so this cross product is the distance from the centre to
        // the line of sight, which equals the radius for a tangent.
        Assert.All(border, point => Assert.Equal(1, Vector3.Cross(Vector3.Normalize(point), center).Length(), 0.03f));
        // This sphere spans z from -0.9 to 1.1 and so crosses the camera's plane, which must give
        // no border.
        Assert.Empty(GenerateSphereBorderPoints(camera, new(2, 0, 0.1f), 1, 20));
    });
}
