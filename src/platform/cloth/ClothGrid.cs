using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>How the first particles of a garment are linked. A garment has a coarse grid for wide folds, and a fine one.</summary>
sealed class ClothGrid
{
    readonly int[][] neighbours;
    // The neighbours that count in means, particle after particle. For a hem, these are only those along it.
    readonly int[] firstNear;
    readonly int[] near;

    /// <param name="triangles">The corners of the cloth's triangles, as particles.</param>
    /// <param name="cloth">With an entry for each particle.</param>
    /// <param name="stepSeconds">How long each step of a simulation is. Longer ones let the cloth stretch.</param>
    public ClothGrid(int count, int[] triangles, Cloth cloth, float stepSeconds)
    {
        Count = count;
        var edges = new List<(int A, int B)>(triangles.Length / 2);
        var open = new HashSet<(int, int)>(triangles.Length);   // edges with one triangle so far; at the end, the hems
        for (var i = 0; i < triangles.Length; i++)
        {
            var (from, to) = (triangles[i], triangles[i % 3 == 2 ? i - 2 : i + 1]);
            if (!open.Remove((to, from)))
            {
                open.Add((from, to));
                edges.Add((from, to));
            }
        }
        IsHem = new bool[count];
        foreach (var (from, _) in open) IsHem[from] = true;
        var lists = new List<int>[count];
        for (var i = 0; i < count; i++) lists[i] = new(8);
        foreach (var (a, b) in edges)
        {
            lists[a].Add(b);
            lists[b].Add(a);
        }
        Edges = [.. edges];
        neighbours = [.. lists.Select(static list => list.ToArray())];
        firstNear = new int[count + 1];
        var all = new List<int>(2 * edges.Count);
        for (var i = 0; i < count; i++)
        {
            foreach (var neighbour in neighbours[i])
                if (!IsHem[i] || IsHem[neighbour]) all.Add(neighbour);
            firstNear[i + 1] = all.Count;
        }
        near = [.. all];
        Fabric = new(triangles, Edges, cloth, IsHem, stepSeconds);
    }

    public int Count { get; }
    public (int A, int B)[] Edges { get; }
    public bool[] IsHem { get; }
    public Fabric Fabric { get; }

    public int[] NeighboursOf(int particle) => neighbours[particle];

    /// <summary>Computes how far the mean of each particle's neighbours is from its own value. Along a hem, only the hem counts.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public unsafe void FindBends(Vector4[] values, Vector4[] bends)
    {
        fixed (Vector4* value = values, bend = bends)
        fixed (int* first = firstNear, neighbour = near)
            for (var i = 0; i < Count; i++)
            {
                var sum = Vector4.Zero;
                for (var k = first[i]; k < first[i + 1]; k++) sum += value[neighbour[k]] - value[i];
                bend[i] = sum / Math.Max(first[i + 1] - first[i], 1);
            }
    }
}
