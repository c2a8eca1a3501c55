using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>
/// A mesh reduced to patches, in its own space: one for each grid cell and main direction of the surface in it. A figure has several
/// hundred, however many triangles it has.
/// </summary>
sealed class MeshPatches
{
    const float CellMetres = 0.07f;
    const int MaxCellsAcross = 128;

    struct Sum
    {
        public Vector3 WeightedPosition;
        public float Weight;
        public Vector3 Area;
        public int Vertex;
        public float Lead;   // by how much the area that moves with the vertex exceeds the rest
    }

    readonly long version;
    readonly int scaleExponent;
    readonly float cellSize;
    readonly Vector3 origin;

    MeshPatches(Mesh mesh, int scaleExponent)
    {
        version = mesh.Version;
        this.scaleExponent = scaleExponent;
        cellSize = Math.Max(MathF.ScaleB(CellMetres, -scaleExponent), mesh.Bounds.Size.Length() / MaxCellsAcross);
        origin = mesh.Bounds.Min;
        var sums = new Dictionary<int, Sum>();
        foreach (var part in mesh.Parts)
            if (part.Topology == Topology.Triangles)
                for (var i = 0; i + 2 < part.Indices.Length; i += 3)
                {
                    // The inside of cloth would darken the outside, which is in the same place.
                    if (mesh.Cloth?.IsInside(part.Indices.AsSpan(i, 3)) == true) continue;
                    AddTriangle(sums, mesh, part.Indices[i], part.Indices[i + 1], part.Indices[i + 2]);
                }
        Patches = new Patch[sums.Count];
        Vertices = new int[sums.Count];
        var next = 0;
        foreach (var sum in sums.Values)
        {
            Patches[next] = new(sum.WeightedPosition / sum.Weight, sum.Area);
            Vertices[next++] = sum.Vertex;
        }
    }

    public Patch[] Patches { get; }

    /// <summary>For each patch, a vertex with which it moves when the mesh is skinned.</summary>
    public int[] Vertices { get; }

    /// <summary>Returns patches that suit the mesh at this scale: the previous ones, those of another instance, or new ones.</summary>
    public static MeshPatches Of(Mesh mesh, float scale, MeshPatches? previous)
    {
        var exponent = (int)MathF.Round(MathF.Log2(Math.Clamp(scale, 1e-6f, 1e6f)));
        bool Fits(MeshPatches? patches) => patches != null && patches.version == mesh.Version && patches.scaleExponent == exponent;
        if (Fits(previous)) return previous!;
        return Fits(mesh.Patches) ? mesh.Patches! : mesh.Patches = new(mesh, exponent);
    }

    // Samples a triangle in rows parallel to its shortest edge, so that a long sliver costs only its length.
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void AddTriangle(Dictionary<int, Sum> sums, Mesh mesh, int first, int second, int third)
    {
        var a = mesh.Positions[first];
        var b = mesh.Positions[second];
        var c = mesh.Positions[third];
        var area = Vector3.Cross(b - a, c - a) / 2;
        if (area.LengthSquared() is not (> 0 and < float.PositiveInfinity)) return;
        if (Vector3.DistanceSquared(a, b) < Vector3.DistanceSquared(b, c)) (a, c) = (c, a);
        if (Vector3.DistanceSquared(a, c) < Vector3.DistanceSquared(b, c)) (a, b) = (b, a);

        var side = SideOf(area);
        var samplesPerUnit = 1.5f / cellSize;
        var rows = 1 + (int)(Vector3.Distance(a, (b + c) / 2) * samplesPerUnit);
        for (var row = 0; row < rows; row++)
        {
            var along = (row + 0.5f) / rows;
            var columns = 1 + (int)(Vector3.Distance(b, c) * along * samplesPerUnit);
            var share = area * ((2f * row + 1) / (rows * rows * columns));
            for (var column = 0; column < columns; column++)
            {
                var position = Vector3.Lerp(a, Vector3.Lerp(b, c, (column + 0.5f) / columns), along);
                ref var sum = ref CollectionsMarshal.GetValueRefOrAddDefault(sums, Key((position - origin) / cellSize, side), out _);
                sum.WeightedPosition += position * share.Length();
                sum.Weight += share.Length();
                sum.Area += share;
                var movesAlong = MoveTogether(mesh.Skin, sum.Vertex, first);
                sum.Lead += movesAlong ? share.Length() : -share.Length();
                if (movesAlong || sum.Lead < 0) sum.Vertex = first;
                sum.Lead = Math.Abs(sum.Lead);
            }
        }
    }

    // Whether a bone moves both vertices. The cells between the legs hold pieces of both, and the larger one has to move the patch.
    static bool MoveTogether(Skin? skin, int a, int b)
    {
        if (skin == null || a == b) return true;
        for (var i = a * 4; i < a * 4 + 4; i++)
            for (var k = b * 4; k < b * 4 + 4; k++)
                if (skin.Bones[i] == skin.Bones[k] && skin.Weights[i] * skin.Weights[k] > 0) return true;
        return false;
    }

    // The main direction of a normal, from 0 to 5. Without it in the key, the two sides of a thin object would cancel out.
    static int SideOf(Vector3 normal)
    {
        var size = Vector3.Abs(normal);
        var axis = size.X > size.Y && size.X > size.Z ? 0 : size.Y > size.Z ? 1 : 2;
        return axis * 2 + (normal[axis] < 0 ? 1 : 0);
    }

    static int Key(Vector3 cell, int side) => (int)cell.X << 19 | (int)cell.Y << 11 | (int)cell.Z << 3 | side;
}
