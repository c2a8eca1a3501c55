using System.Numerics;

namespace Tovix.Platform;

/// <summary>Simple bodies, made anew at each call, with normals and texture coordinates, around the origin.</summary>
public static class Shapes
{
    static readonly Vector3[] sides = [Vector3.UnitX, -Vector3.UnitX, Vector3.UnitY, -Vector3.UnitY, Vector3.UnitZ, -Vector3.UnitZ];

    /// <summary>Edges of 1 m.</summary>
    public static Mesh Cube()
    {
        var builder = new MeshBuilder();
        foreach (var side in sides)
        {
            // Seen from outside, right and up; the top shows +Z upward.
            var up = side.Y == 0 ? Vector3.UnitY : Vector3.UnitZ * side.Y;
            var right = Vector3.Cross(side, up);
            builder.Quad(side / 2, right, up, side);
        }
        return builder.Build("cube");
    }

    /// <summary>1 m x 1 m, upright, seen from -Z.</summary>
    public static Mesh Quad()
    {
        var builder = new MeshBuilder();
        builder.Quad(Vector3.Zero, Vector3.UnitX, Vector3.UnitY, -Vector3.UnitZ);
        return builder.Build("quad");
    }

    /// <summary>On the ground, seen from above.</summary>
    public static Mesh Plane(float size = 10, int cells = 10)
    {
        var builder = new MeshBuilder();
        builder.Grid(cells, cells, (u, v) => (new((u - 0.5f) * size, 0, (v - 0.5f) * size), Vector3.UnitY));
        return builder.Build("plane");
    }

    /// <summary>Radius 0.5 m.</summary>
    public static Mesh Sphere(int around = 32, int up = 16)
    {
        var builder = new MeshBuilder();
        builder.Grid(around, up, (u, v) => (Ball(u, v) / 2, Ball(u, v)));
        return builder.Build("sphere");
    }

    /// <summary>Radius 0.5 m, 2 m high with its round ends.</summary>
    public static Mesh Capsule(float radius = 0.5f, float height = 2, int around = 32, int up = 16)
    {
        var straight = Math.Max(0, height / 2 - radius);
        var builder = new MeshBuilder();
        builder.Grid(around, up + 1, (u, v) =>
        {
            // One row of cells, in the middle, is the straight part.
            var row = (int)MathF.Round(v * (up + 1));
            var upper = row > up / 2;
            var n = Ball(u, (upper ? row - 1 : row) / (float)up);
            return (n * radius + Vector3.UnitY * (upper ? straight : -straight), n);
        });
        return builder.Build("capsule");
    }

    /// <summary>Radius 0.5 m, 2 m high; a top radius of 0 makes a cone.</summary>
    public static Mesh Cylinder(float radius = 0.5f, float height = 2, float? topRadius = null, int around = 32)
    {
        var top = topRadius ?? radius;
        var builder = new MeshBuilder();
        builder.Grid(around, 1, (u, v) =>
        {
            var side = Side(u);
            return (side * float.Lerp(radius, top, v) + Vector3.UnitY * (v - 0.5f) * height, Vector3.Normalize(side * height + Vector3.UnitY * (radius - top)));
        });
        builder.Disc(-height / 2, radius, around, up: false);
        if (top > 0) builder.Disc(height / 2, top, around, up: true);
        return builder.Build("cylinder");
    }

    /// <summary>Around Y.</summary>
    public static Mesh Torus(float radius = 0.5f, float tube = 0.1f, int around = 48, int across = 12)
    {
        var builder = new MeshBuilder();
        builder.Grid(around, across, (u, v) =>
        {
            var (sin, cos) = MathF.SinCos((v % 1 - 0.5f) * MathF.Tau);
            var normal = Side(u) * cos + Vector3.UnitY * sin;
            return (Side(u) * radius + normal * tube, normal);
        });
        return builder.Build("torus");
    }

    /// <summary>0 to 1, for pictures that fill the screen.</summary>
    internal static Mesh Screen()
    {
        var builder = new MeshBuilder();
        builder.Quad(new(0.5f, 0.5f, 0), Vector3.UnitX, Vector3.UnitY, -Vector3.UnitZ);
        return builder.Build("screen");
    }

    // u runs to the right for somebody who looks at the outside. Where a surface closes, both ends must be exactly equal.
    static Vector3 Side(float u)
    {
        var (sin, cos) = MathF.SinCos(u % 1 * MathF.Tau);
        return new(sin, 0, -cos);
    }

    static Vector3 Ball(float u, float v)
    {
        var (sin, cos) = MathF.SinCos((v - 0.5f) * MathF.PI);
        return v is 0 or 1 ? Vector3.UnitY * sin : Side(u) * cos + Vector3.UnitY * sin;
    }
}
