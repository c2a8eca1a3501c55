/*
 * Builds quads from one corner routine that is given the quad's up direction; width runs along X.
 * Filled quads are centred on the origin and null below MinSize, while the wire quad takes a
 * centre and has no size check.
 */
namespace Zarn;

public static class QuadMesh
{
    public static Mesh? CreateQuadXZ(float width, float depth, Vector4 color) => Create(width, depth, Vector3.UnitZ, Vector3.UnitY, color);

    public static Mesh? CreateQuadXY(float width, float height, Vector4 color) =>
        Create(width, height, Vector3.UnitY, -Vector3.UnitZ, color);

    public static Mesh CreateWireQuadXY(Vector3 center, Vector2 size, Vector4 color) =>
        MeshFactory.Lines(Corners(center, size, Vector3.UnitY), [0, 1, 1, 2, 2, 3, 3, 0], color);

    static Mesh? Create(float width, float height, Vector3 up, Vector3 normal, Vector4 color)
    {
        // Negative sizes end here too, as the sign is kept.
        if (Math.Min(width, height) < MeshFactory.MinSize) return null;
        var mesh = MeshFactory.Flat(Corners(Vector3.Zero, new(width, height), up), normal, [0, 1, 2, 2, 3, 0], color);
        // Follows the order of Corners: bottom left, top left, top right, bottom right. Changing
        // one without the other would turn or mirror the texture.
        mesh.Uv = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)];
        return mesh;
    }

    static Vector3[] Corners(Vector3 center, Vector2 size, Vector3 up)
    {
        var x = Vector3.UnitX * size.X / 2;
        var y = up * size.Y / 2;
        return [center - x - y, center - x + y, center + x + y, center + x - y];
    }
}
