using System.Numerics;

namespace Tovix.Platform;

/// <summary>Primitive meshes centred on the origin, with normals and texture coordinates. Every call creates a new mesh.</summary>
public static class Shapes
{
    static readonly Vector3[] sides = [Vector3.UnitX, -Vector3.UnitX, Vector3.UnitY, -Vector3.UnitY, Vector3.UnitZ, -Vector3.UnitZ];

    /// <summary>A cube with edges of 1 m.</summary>
    public static Mesh Cube()
    {
        var builder = new MeshBuilder();
        foreach (var side in sides)
        {
            // The face's axes as seen from outside. On the top face, up is +Z.
            var up = side.Y == 0 ? Vector3.UnitY : Vector3.UnitZ * side.Y;
            var right = Vector3.Cross(side, up);
            builder.Quad(side / 2, right, up, side);
        }
        return builder.Build("cube");
    }

    /// <summary>A vertical 1 m square that faces -Z.</summary>
    public static Mesh Quad()
    {
        var builder = new MeshBuilder();
        builder.Quad(Vector3.Zero, Vector3.UnitX, Vector3.UnitY, -Vector3.UnitZ);
        return builder.Build("quad");
    }

    /// <summary>A horizontal plane that faces up.</summary>
    public static Mesh Plane(float size = 10, int cells = 10)
    {
        var builder = new MeshBuilder();
        builder.Grid(cells, cells, (u, v) => (new((u - 0.5f) * size, 0, (v - 0.5f) * size), Vector3.UnitY));
        return builder.Build("plane");
    }

    /// <summary>A sphere with a radius of 0.5 m.</summary>
    public static Mesh Sphere(int around = 32, int up = 16)
    {
        var builder = new MeshBuilder();
        builder.Grid(around, up, (u, v) => (SpherePoint(u, v) / 2, SpherePoint(u, v)));
        return builder.Build("sphere");
    }

    /// <summary>A vertical capsule. The height includes the caps.</summary>
    public static Mesh Capsule(float radius = 0.5f, float height = 2, int around = 32, int up = 16)
    {
        var straight = Math.Max(0, height / 2 - radius);
        var builder = new MeshBuilder();
        builder.Grid(around, up + 1, (u, v) =>
        {
            // The middle row of cells forms the cylindrical section.
            var row = (int)MathF.Round(v * (up + 1));
            var upper = row > up / 2;
            var n = SpherePoint(u, (upper ? row - 1 : row) / (float)up);
            return (n * radius + Vector3.UnitY * (upper ? straight : -straight), n);
        });
        return builder.Build("capsule");
    }

    /// <summary>A vertical cylinder. A top radius of 0 makes a cone.</summary>
    public static Mesh Cylinder(float radius = 0.5f, float height = 2, float? topRadius = null, int around = 32)
    {
        var top = topRadius ?? radius;
        var builder = new MeshBuilder();
        builder.Grid(around, 1, (u, v) =>
        {
            var side = CirclePoint(u);
            return (side * float.Lerp(radius, top, v) + Vector3.UnitY * (v - 0.5f) * height,
                Vector3.Normalize(side * height + Vector3.UnitY * (radius - top)));
        });
        builder.Disc(-height / 2, radius, around, up: false);
        if (top > 0) builder.Disc(height / 2, top, around, up: true);
        return builder.Build("cylinder");
    }

    /// <summary>A torus around the Y axis.</summary>
    public static Mesh Torus(float radius = 0.5f, float tube = 0.1f, int around = 48, int across = 12)
    {
        var builder = new MeshBuilder();
        builder.Grid(around, across, (u, v) =>
        {
            var (sin, cos) = MathF.SinCos((v % 1 - 0.5f) * MathF.Tau);
            var normal = CirclePoint(u) * cos + Vector3.UnitY * sin;
            return (CirclePoint(u) * radius + normal * tube, normal);
        });
        return builder.Build("torus");
    }

    /// <summary>A quad from 0 to 1 for full-screen passes.</summary>
    internal static Mesh Screen()
    {
        var builder = new MeshBuilder();
        builder.Quad(new(0.5f, 0.5f, 0), Vector3.UnitX, Vector3.UnitY, -Vector3.UnitZ);
        return builder.Build("screen");
    }

    // u runs to the right as seen from outside. The modulo makes the vertices on both sides of the seam exactly equal.
    static Vector3 CirclePoint(float u)
    {
        var (sin, cos) = MathF.SinCos(u % 1 * MathF.Tau);
        return new(sin, 0, -cos);
    }

    static Vector3 SpherePoint(float u, float v)
    {
        var (sin, cos) = MathF.SinCos((v - 0.5f) * MathF.PI);
        return v is 0 or 1 ? Vector3.UnitY * sin : CirclePoint(u) * cos + Vector3.UnitY * sin;
    }
}
