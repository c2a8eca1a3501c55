using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>
/// Computes how much ambient light the nearby patches take from each vertex of a skinned mesh. The result depends only on the poses, so
/// unlike a screen-space effect it costs nothing while the camera moves.
/// </summary>
sealed class VertexOcclusion
{
    /// <summary>The distance up to which a patch occludes, in metres.</summary>
    public const float Reach = 0.36f;
    const float Density = 2;
    const float GroundDensity = 0.5f;
    const float ContactDensity = 2.5f;
    const float ContactHeight = 0.012f;   // Up to here, what stands on the ground has a dark edge, as in a drawing.
    const int BlockSize = 64;   // neighbouring vertices that are tested against a patch together; a multiple of every SIMD width

    readonly Mesh posed;
    readonly int[] order;
    readonly int[]?[] orders = new int[4][];   // the vertices of each level of detail
    readonly VertexMarks changed;
    int[] current = [];

    public VertexOcclusion(Mesh rest, Mesh posed)
    {
        this.posed = posed;
        order = SortByProximity(rest);
        posed.Occlusion = new float[order.Length];
        changed = new(order.Length);
    }

    /// <summary>Identifies the occluders and poses for which the values were computed.</summary>
    public (int Identity, long Version) Source { get; private set; }

    /// <summary>The level of detail whose vertices were computed. Lower levels consist of a part of them.</summary>
    int level;
    int shownLevels;

    public bool IsValid((int Identity, long Version) source, int level) => Source == source && this.level <= level;

    /// <summary>The patches in reach, for the next computation.</summary>
    public List<Patch> Patches { get; } = [];

    /// <summary>The number of vertices to compute.</summary>
    public int Vertices => current.Length;

    /// <summary>The number of calls of <see cref="ComputeBlock"/> that this takes.</summary>
    public int Blocks => (current.Length + BlockSize - 1) / BlockSize;

    /// <summary>Prepares to compute the vertices that a level of detail uses.</summary>
    /// <param name="shownLevels">See <see cref="Renderer.ShownLevels"/>.</param>
    public void Begin((int Identity, long Version) source, int level, int shownLevels)
    {
        Stages.Count("occlusion");
        Source = source;
        this.level = level;
        this.shownLevels = shownLevels;
        current = posed.Normals.Length != order.Length ? [] : orders[level] ??= level == 0 ? order : VerticesOf(level);
    }

    /// <summary>Returns the bounds of the triangles that look different now.</summary>
    public Bounds End()
    {
        posed.MarkOcclusionChanged();
        return changed.Take(posed, shownLevels);
    }

    int[] VerticesOf(int level)
    {
        var isUsed = new bool[order.Length];
        foreach (var part in posed.Parts)
            foreach (var vertex in part.Level(level)) isUsed[vertex] = true;
        return Array.FindAll(order, vertex => isUsed[vertex]);
    }

    public void Clear()
    {
        if (Source == default) return;
        Source = default;
        Array.Clear(posed.Occlusion);
        posed.MarkOcclusionChanged();
    }

    // Morton order: consecutive vertices lie close together, in any pose.
    static int[] SortByProximity(Mesh mesh)
    {
        const int Bits = 6;
        var order = new int[mesh.Positions.Length];
        var keys = new int[order.Length];
        var toCells = (1 << Bits) / (mesh.Bounds.Size.Length() + 1e-9f);
        for (var i = 0; i < order.Length; i++)
        {
            order[i] = i;
            var cell = (mesh.Positions[i] - mesh.Bounds.Min) * toCells;
            for (var bit = 0; bit < Bits; bit++)
                keys[i] |= ((int)cell.X >> bit & 1 | ((int)cell.Y >> bit & 1) << 1 | ((int)cell.Z >> bit & 1) << 2) << 3 * bit;
        }
        Array.Sort(keys, order);
        return order;
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public void ComputeBlock(int block)
    {
        var vertices = current.AsSpan(block * BlockSize, Math.Min(BlockSize, current.Length - block * BlockSize));
        // One row for each coordinate of the positions and normals, and one for the sums.
        Span<float> rows = stackalloc float[7 * BlockSize];
        var min = new Vector3(float.MaxValue);
        var max = new Vector3(float.MinValue);
        for (var i = 0; i < vertices.Length; i++)
        {
            var position = posed.Positions[vertices[i]];
            var normal = Maths.Normal(posed.Normals[vertices[i]]);
            min = Vector3.MinNative(min, position);
            max = Vector3.MaxNative(max, position);
            for (var axis = 0; axis < 3; axis++)
            {
                rows[axis * BlockSize + i] = position[axis];
                rows[(3 + axis) * BlockSize + i] = normal[axis];
            }
            rows[6 * BlockSize + i] = GroundOcclusion(position.Y, normal.Y);
            if (posed.Creases.Length > 0) rows[6 * BlockSize + i] += posed.Creases[vertices[i]];
        }

        var center = (min + max) / 2;
        var extents = (max - min) / 2;
        var vectors = MemoryMarshal.Cast<float, Vector<float>>(rows);
        var stride = BlockSize / Vector<float>.Count;
        foreach (var patch in CollectionsMarshal.AsSpan(Patches))
        {
            var offset = center - patch.Position;
            if (Vector3.MaxNative(Vector3.Abs(offset) - extents, default).LengthSquared() > Reach * Reach
                || Vector3.Dot(offset, patch.Area) + Vector3.Dot(extents, Vector3.Abs(patch.Area)) < 0) continue;
            for (var i = 0; i < stride; i++)
            {
                var x = new Vector<float>(patch.Position.X) - vectors[i];
                var y = new Vector<float>(patch.Position.Y) - vectors[stride + i];
                var z = new Vector<float>(patch.Position.Z) - vectors[2 * stride + i];
                var height = x * vectors[3 * stride + i] + y * vectors[4 * stride + i] + z * vectors[5 * stride + i];
                vectors[6 * stride + i] += patch.Occlusion(x, y, z, height, Reach);
            }
        }
        // Patches behind each other are all counted, so the sum can exceed 1.
        for (var i = 0; i < vertices.Length; i++)
        {
            var value = 1 - MathF.Exp(-Density * rows[6 * BlockSize + i]);
            if (posed.Occlusion[vertices[i]] == value) continue;
            posed.Occlusion[vertices[i]] = value;
            changed.Add(vertices[i]);
        }
    }

    /// <summary>
    /// Returns the values for a refined mesh. An additional vertex gets the mean of its neighbours, but its own <see cref="Mesh.Creases"/>.
    /// </summary>
    /// <param name="result">The last result, to reuse its memory.</param>
    public static float[] Refine(Mesh coarse, (int A, int B)[] halvedEdges, float[] creases, float[] result)
    {
        var first = coarse.Occlusion.Length;
        if (first == 0) return [];
        if (result.Length == 0) result = new float[first + halvedEdges.Length];
        coarse.Occlusion.CopyTo(result, 0);
        for (var i = 0; i < halvedEdges.Length; i++)
        {
            var (a, b) = halvedEdges[i];
            var deeper = creases.Length == 0 ? 0 : creases[first + i] - (creases[a] + creases[b]) / 2;
            result[first + i] = 1 - MathF.Sqrt((1 - result[a]) * (1 - result[b])) * MathF.Exp(-Density * deeper);
        }
        return result;
    }

    // The ground of a painted sky has no patches, so the plane is assumed to be there.
    static float GroundOcclusion(float height, float normalY)
    {
        var nearness = Math.Max(0, 1 - Math.Abs(height) / Reach);
        var contact = Math.Max(0, 1 - Math.Abs(height) / ContactHeight);
        return (GroundDensity * nearness * nearness + ContactDensity * contact) * (1 - normalY) / 2;
    }
}
