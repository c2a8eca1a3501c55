using System.Numerics;

namespace Tovix.Platform;

public enum Primitive { Lines, Triangles, Quads }

/// <summary>Screen: 0 to 1 over the picture, from the lower left.</summary>
public enum Space { World, Screen }

/// <summary>Draws at once, inside a scene camera's hooks; anywhere else it draws nothing.</summary>
public static class Immediate
{
    /// <summary>Set by a scene camera while its hooks run.</summary>
    internal static bool Open { get; set; }

    /// <summary>Reads the material's properties now; false without a shader.</summary>
    public static bool Use(Material material) => throw new NotImplementedException();
    public static void Begin(Primitive kind, Space space = Space.World) => throw new NotImplementedException();
    public static void Color(Vector4 color) => throw new NotImplementedException();
    public static void Vertex(Vector3 point) => throw new NotImplementedException();
    public static void End() => throw new NotImplementedException();
    public static void Draw(Mesh mesh, Matrix4x4 toWorld, int part = 0) => throw new NotImplementedException();
}
