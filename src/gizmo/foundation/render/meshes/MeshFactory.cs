namespace Zarn;

/// <summary>What the mesh generators have in common. They return null for sizes below <see cref="MinSize"/>, or raise them to it.</summary>
static class MeshFactory
{
    public const float MinSize = 1e-4f;

    public static float AtLeastMinSize(float size) => Math.Max(Math.Abs(size), MinSize);

    public static Mesh Create(Vector3[] positions, Vector3[] normals, int[] indices, Topology topology, Vector4 color) => new()
    {
        Positions = positions,
        Normals = normals,
        Colors = ColorEx.GetFilledColorArray(positions.Length, color),
        Parts = [new(indices, topology)],
    };

    public static Mesh Lines(Vector3[] positions, int[] indices, Vector4 color) => Create(positions, [], indices, Topology.Lines, color);

    public static Mesh Flat(Vector3[] positions, Vector3 normal, int[] indices, Vector4 color) =>
        Create(positions, [.. Enumerable.Repeat(normal, positions.Length)], indices, Topology.Triangles, color);

    /// <summary>The normal of the clockwise triangle. Not <see cref="Maths.Normal"/>, which gives zero for the smallest meshes.</summary>
    public static Vector3 FaceNormal(Vector3 a, Vector3 b, Vector3 c) => Vector3.Normalize(Vector3.Cross(b - a, c - a));

    /// <summary>(sine, cosine) of a number of steps round a circle: it starts at +Y and runs clockwise.</summary>
    public static Vector2 OnCircle(int step, int stepsPerTurn)
    {
        var (sin, cos) = MathF.SinCos(step * 360f / stepsPerTurn * Maths.Radians);
        return new(sin, cos);
    }
}
