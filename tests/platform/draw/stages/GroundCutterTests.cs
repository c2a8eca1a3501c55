/*
 * Checks that GroundCutter removes from a ground mesh just the area hidden by a floor lying on it.
 * FindFloor comes first, as it picks the floor from the draw items for a given camera, and Apply
 * then returns the cut ground, or the same mesh if nothing hides it. The results are judged by
 * sampling points and counting the triangles over each, so the tests do not depend on how the
 * cutter divides the surface.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class GroundCutterTests
{
    /// <summary>
    /// The UVs equal X and Z, so after a cut each new vertex shows whether its UV was interpolated
    /// correctly.
    /// </summary>
    static readonly Mesh square = new("square")
    {
        Positions = [new(0, 0, 0), new(0, 0, 1), new(1, 0, 1), new(1, 0, 0)],
        Uv = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)],
        Parts = [new([0, 1, 2, 0, 2, 3])],
    };

    [Theory]
    [InlineData(-10, -10, 20, 0)]       // around the floor
    [InlineData(-1, -1, 2, 0)]          // below it
    [InlineData(-9, 1.5f, 7, 0.4f)]     // partly below it
    [InlineData(20, 20, 3, 0)]          // beside it
    public void Only_the_floor_is_cut_out_of_the_ground(float x, float z, float size, float shear) => Stage.Run(() =>
    {
        // With row vectors the leftmost matrix applies first: the unit square becomes 6 by 5, is
        // centred one centimetre below the ground, and is then turned, so its edges do not run
        // parallel to those of the ground.
        var floorToWorld = Matrix4x4.CreateScale(6, 1, 5) * Matrix4x4.CreateTranslation(-3, -0.01f, -2.5f)
            * Matrix4x4.CreateRotationY(0.5f);
        var toWorld = new Matrix4x4(size, 0, shear * size, 0, 0, 1, 0, 0, 0, 0, size, 0, x, 0, z, 1);
        var cutter = new GroundCutter();
        cutter.FindFloor([Floor(floorToWorld)], CameraAt(1.5f));
        var cut = cutter.Apply(square, toWorld);

        Matrix4x4.Invert(floorToWorld, out var toFloor);
        var random = new Random(1);
        for (var i = 0; i < 2000; i++)
        {
            var point = new Vector2(random.NextSingle(), random.NextSingle());
            var world = Vector3.Transform(new(point.X, 0, point.Y), toWorld);
            var onFloor = Vector3.Transform(world, toFloor);
            // The inverse matrix maps the floor back to the unit square, which turns the test for
            // being hidden into a simple check of ranges.
            var isHidden = onFloor is { X: > 0 and < 1, Z: > 0 and < 1 };
            // One triangle over each visible point means neither a gap nor an overlap, and none
            // over a hidden one means that the cut is complete.
            Assert.Equal(isHidden ? 0 : 1, CountTriangles(cut, point));
        }
        for (var i = 0; i < cut.Positions.Length; i++) Assert.Equal(cut.Positions[i].X, cut.Uv[i].X, 1e-4f);
    });

    [Theory]
    [InlineData(0.015f, 1.5f)]  // a board, which lets the ground show below its edge
    [InlineData(-0.03f, 1.5f)]  // a cellar
    [InlineData(0, -1)]         // seen from below
    public void What_does_not_hide_the_ground_cuts_nothing(float floorHeight, float eyeHeight) => Stage.Run(() =>
    {
        var cutter = new GroundCutter();
        cutter.FindFloor([Floor(Matrix4x4.CreateScale(6, 1, 5) * Matrix4x4.CreateTranslation(0, floorHeight, 0))], CameraAt(eyeHeight));
        // Must be the very same instance, not an equal copy.
        Assert.Same(square, cutter.Apply(square, Matrix4x4.CreateScale(20, 1, 20)));
    });

    static DrawItem Floor(Matrix4x4 toWorld)
    {
        // The vertices are four times too large and the matrix shrinks them again by 0.25, so the
        // world size is unchanged. A cutter that ignored the size of the mesh itself would fail.
        var large = new Mesh("floor") { Positions = [.. square.Positions.Select(static p => p * 4)], Parts = square.Parts };
        return new(large, new("Lit", "floor"), Matrix4x4.CreateScale(0.25f) * toWorld, 0);
    }

    static Camera CameraAt(float height)
    {
        var camera = new SceneObject("camera").Add<Camera>();
        camera.Transform.Position = new(0, height, 5);
        return camera;
    }

    static int CountTriangles(Mesh mesh, Vector2 point)
    {
        var count = 0;
        foreach (var triangle in mesh.Parts[0].Indices.Chunk(3))
        {
            var (a, b, c) = (OnPlane(triangle[0]), OnPlane(triangle[1]), OnPlane(triangle[2]));
            var (ab, bc, ca) = (Side(a, b), Side(b, c), Side(c, a));
            // The point is inside if it lies on the same side of all three edges, whichever way
            // the triangle winds. A point exactly on an edge is not counted.
            if (ab > 0 && bc > 0 && ca > 0 || ab < 0 && bc < 0 && ca < 0) count++;
        }
        return count;

        Vector2 OnPlane(int index) => new(mesh.Positions[index].X, mesh.Positions[index].Z);
        float Side(Vector2 from, Vector2 to) => (to.X - from.X) * (point.Y - from.Y) - (to.Y - from.Y) * (point.X - from.X);
    }
}
