/*
 * Doubles the resolution of a garment mesh. The triangles are split first, and each halved edge is
 * recorded once as a new vertex. Then each per-vertex list is extended by one entry for each
 * recorded edge, in the same order, so indices and data agree only if no edge is added after the
 * first list is extended. Positions are rounded along the normals, bone weights are merged and cut
 * to four, and other values are averaged.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Splits each triangle of a piece of clothing in four. The original vertices keep their places in all lists, and those in the middle of
/// edges follow.
/// </summary>
sealed class ClothRefiner
{
    const int Influences = 4;   // bones for each vertex

    readonly Mesh mesh;
    readonly Skin skin;
    readonly bool[] isSeam;
    /// <summary>
    /// Entry i is the edge whose middle is vertex mesh.Positions.Length + i; the dictionary finds
    /// that vertex again by its edge.
    /// </summary>
    readonly List<(int A, int B)> edges = [];
    readonly Dictionary<(int, int), int> middles = [];

    ClothRefiner(Mesh mesh)
    {
        this.mesh = mesh;
        skin = mesh.Skin!;
        isSeam = FindSeams(mesh);
        middles.EnsureCapacity(4 * mesh.Positions.Length);
    }

    public static Mesh Refine(Mesh mesh) => new ClothRefiner(mesh).Refine();

    Mesh Refine()
    {
        // Must be complete before anything below reads the edges, because splitting is what fills
        // them. The spread runs the lazy Select here.
        List<MeshPart> parts = [.. mesh.Parts.Select(Split)];
        var cloth = mesh.Cloth!;
        return new(mesh.Name)
        {
            Parts = parts,
            HalvedEdges = [.. edges],
            Positions = RoundMiddles(),
            Normals = Array.ConvertAll(Extend(mesh.Normals, Middle), Maths.Normal),
            Uv = Extend(mesh.Uv, Middle),
            Uv2 = Extend(mesh.Uv2, Middle),
            Colors = Extend(mesh.Colors, static (a, b) => (a + b) / 2),
            Skin = ExtendSkin(),
            Cloth = new(Extend(cloth.Under, Middle), Extend(cloth.Pattern, Middle), Extend(cloth.Slack, Middle), cloth.Stiffness),
        };
    }

    static float Middle(float a, float b) => (a + b) / 2;
    static Vector2 Middle(Vector2 a, Vector2 b) => (a + b) / 2;
    static Vector3 Middle(Vector3 a, Vector3 b) => (a + b) / 2;

    MeshPart Split(MeshPart part)
    {
        // Other topologies stay valid unchanged, since original vertices keep their indices.
        if (part.Topology != Topology.Triangles) return part;
        var from = part.Indices;
        var to = new List<int>(4 * from.Length);
        for (var i = 0; i + 2 < from.Length; i += 3)
            if (mesh.Cloth!.IsInside(from.AsSpan(i, 3))) SplitInside(from[i], from[i + 1], from[i + 2], to);
            else Split(from[i], from[i + 1], from[i + 2], to);
        return new([.. to]);
    }

    void Split(int a, int b, int c, List<int> to)
    {
        var (ab, bc, ca) = (MiddleOf(a, b), MiddleOf(b, c), MiddleOf(c, a));
        // Three corner triangles and the central one, all wound like the original.
        to.AddRange([a, ab, ca, ab, b, bc, ca, bc, c, ab, bc, ca]);
    }

    /// <summary>The inside of a hem does not fold. It is only split where it meets the outside.</summary>
    void SplitInside(int a, int b, int c, List<int> to)
    {
        // An edge is halved exactly when both its ends are seams, so two inside triangles that
        // share an edge agree and no crack opens. The arguments of Halve are rotated, not swapped,
        // to keep the winding.
        switch (isSeam[a], isSeam[b], isSeam[c])
        {
            case (true, true, true): Split(a, b, c, to); break;
            case (true, true, false): Halve(a, b, c); break;
            case (false, true, true): Halve(b, c, a); break;
            case (true, false, true): Halve(c, a, b); break;
            default: to.AddRange([a, b, c]); break;
        }

        void Halve(int a, int b, int c)
        {
            var ab = MiddleOf(a, b);
            to.AddRange([a, ab, c, ab, b, c]);
        }
    }

    int MiddleOf(int a, int b)
    {
        // Neighbouring triangles run along their shared edge in opposite directions; sorting the
        // ends gives both the same middle.
        var edge = a < b ? (a, b) : (b, a);
        if (middles.TryGetValue(edge, out var middle)) return middle;
        middle = mesh.Positions.Length + edges.Count;
        edges.Add(edge);
        return middles[edge] = middle;
    }

    /// <summary>Returns the values of all vertices, given those of the original ones.</summary>
    T[] Extend<T>(T[] values, Func<T, T, T> middle)
    {
        // An empty list has no values to average and stays empty.
        if (values.Length == 0) return values;
        var result = new T[values.Length + edges.Count];
        values.CopyTo(result, 0);
        for (var i = 0; i < edges.Count; i++) result[values.Length + i] = middle(values[edges[i].A], values[edges[i].B]);
        return result;
    }

    /// <summary>Puts the middles of edges on the curved surface that the normals describe.</summary>
    Vector3[] RoundMiddles()
    {
        var (positions, normals) = (mesh.Positions, mesh.Normals);
        var result = Extend(positions, Middle);
        for (var i = 0; i < edges.Count; i++)
        {
            var (a, b) = edges[i];
            ref var middle = ref result[positions.Length + i];
            // From the flat middle straight to the tangent plane at each end. A normal and its
            // opposite give the same offset. With normals 20 degrees apart on a circle of radius
            // 1, the middle rises by 0.0148, and the arc by 0.0152; flat cloth gets no shift.
            var toPlaneA = normals[a] * Vector3.Dot(positions[a] - middle, normals[a]);
            var toPlaneB = normals[b] * Vector3.Dot(positions[b] - middle, normals[b]);
            middle += (toPlaneA + toPlaneB) / 4;   // These planes pass the middle of an arc at twice its height.
        }
        return result;
    }

    /// <summary>Finds the vertices where the outside of the cloth meets the inside of its hems. Each has its own there.</summary>
    static bool[] FindSeams(Mesh mesh)
    {
        var positions = mesh.Positions;
        var result = new bool[positions.Length];
        var known = new Dictionary<Vector3, int>(positions.Length);
        // Marks both this vertex and the first one at exactly the same position, whatever the
        // reason for the duplicate.
        for (var i = 0; i < positions.Length; i++)
            if (!known.TryAdd(positions[i], i)) result[i] = result[known[positions[i]]] = true;
        return result;
    }

    Skin ExtendSkin()
    {
        var bones = new ushort[skin.Bones.Length + Influences * edges.Count];
        var weights = new float[bones.Length];
        skin.Bones.CopyTo(bones, 0);
        skin.Weights.CopyTo(weights, 0);
        for (var i = 0; i < edges.Count; i++)
        {
            var at = skin.Bones.Length + Influences * i;
            Mix(edges[i].A, edges[i].B, bones.AsSpan(at, Influences), weights.AsSpan(at, Influences));
        }
        return new(bones, weights, skin.BindPoses);
    }

    /// <summary>Finds the bones that move two vertices most.</summary>
    void Mix(int a, int b, Span<ushort> bones, Span<float> weights)
    {
        // Two vertices with four bones each name at most eight different ones.
        Span<float> sums = stackalloc float[2 * Influences];
        Span<ushort> all = stackalloc ushort[2 * Influences];
        var count = 0;
        foreach (var vertex in (ReadOnlySpan<int>)[a, b])
            for (var k = Influences * vertex; k < Influences * (vertex + 1); k++)
            {
                if (skin.Weights[k] == 0) continue;
                var known = all[..count].IndexOf(skin.Bones[k]);
                if (known < 0) all[known = count++] = skin.Bones[k];
                sums[known] += skin.Weights[k];
            }
        var total = 0f;
        for (var k = 0; k < Influences && k < count; k++)
        {
            var heaviest = 0;
            // Equal sums go to the lower bone index, so the order of the two ends does not matter.
            for (var other = 1; other < count; other++)
                if (sums[other] > sums[heaviest] || sums[other] == sums[heaviest] && all[other] < all[heaviest]) heaviest = other;
            bones[k] = all[heaviest];
            weights[k] = sums[heaviest];
            total += weights[k];
            // Takes this bone out of the next rounds.
            sums[heaviest] = 0;
        }
        // Makes up for dropped bones and for adding two vertices. Bone 3 at 1 in one, and bones 3
        // and 7 at 0.5 in the other, sum to 1.5 and 0.5, which become 0.75 and 0.25. Unused places
        // keep weight 0.
        for (var k = 0; k < Influences; k++) weights[k] /= total;
    }
}
