using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>How the first particles of a garment are linked. A garment has a coarse grid for wide folds, and a fine one.</summary>
sealed class ClothGrid
{
    /// <summary>Two particles and the distance that they keep, in metres.</summary>
    public readonly record struct Link(int A, int B, float Length);

    static readonly int[] hemSteps = [2, 4, 8, 12];

    readonly int[][] neighbours;
    // The neighbours that count in means, particle after particle. For a hem, these are only those along it.
    readonly int[] firstNear;
    readonly int[] near;
    readonly float[] evenShares;

    /// <param name="triangles">The corners of the cloth's triangles, as particles.</param>
    /// <param name="pattern">Where nothing pulls at the cloth.</param>
    /// <param name="slack">0 for particles that do not move.</param>
    public ClothGrid(int count, int[] triangles, Vector3[] pattern, float[] slack)
    {
        Count = count;
        var edges = new List<(int A, int B)>(triangles.Length / 2);
        var next = new Dictionary<int, int>();   // the next particle along a hem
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
        foreach (var (from, to) in open) next[from] = to;
        IsHem = new bool[count];
        foreach (var particle in next.Keys) IsHem[particle] = true;
        var lists = new List<int>[count];
        for (var i = 0; i < count; i++) lists[i] = new(8);
        foreach (var (a, b) in edges)
        {
            lists[a].Add(b);
            lists[b].Add(a);
        }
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
        evenShares = Shares(static (_, _) => 1);

        Link[] Links(IEnumerable<(int A, int B)> pairs) => Interleave(pairs.Where(pair => slack[pair.A] > 0 || slack[pair.B] > 0)
            .Select(pair => new Link(pair.A, pair.B, Vector3.Distance(pattern[pair.A], pattern[pair.B]))));
        int After(int particle, int steps) =>
            steps == 0 || particle < 0 ? particle : After(next.GetValueOrDefault(particle, -1), steps - 1);
        Edges = Links(edges);
        Hems = Links(hemSteps.SelectMany(steps => next.Keys.Select(from => (A: from, B: After(from, steps))))
            .Where(static hem => hem.B >= 0 && hem.B != hem.A));
    }

    public int Count { get; }
    public Link[] Edges { get; }
    /// <summary>Between particles up to twelve edges apart along a hem, which is sewn double and hardly bends.</summary>
    public Link[] Hems { get; }
    public bool[] IsHem { get; }

    public int[] NeighboursOf(int particle) => neighbours[particle];

    /// <summary>Returns how much each neighbour counts in the mean of a particle's neighbours.</summary>
    /// <param name="weigh">The weight of the second particle for the first.</param>
    public float[] Shares(Func<int, int, float> weigh)
    {
        var shares = new float[near.Length];
        for (var i = 0; i < Count; i++)
        {
            var sum = 0f;
            for (var k = firstNear[i]; k < firstNear[i + 1]; k++) sum += shares[k] = weigh(i, near[k]);
            for (var k = firstNear[i]; k < firstNear[i + 1]; k++) shares[k] /= sum;
        }
        return shares;
    }

    /// <summary>Computes how far the mean of each particle's neighbours is from its own value. Along a hem, only the hem counts.</summary>
    /// <param name="shares">Of each neighbour in the mean, if not all count the same.</param>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public unsafe void FindBends(Vector4[] values, Vector4[] bends, float[]? shares = null)
    {
        fixed (Vector4* value = values, bend = bends)
        fixed (int* first = firstNear, neighbour = near)
        fixed (float* share = shares ?? evenShares)
            for (var i = 0; i < Count; i++)
            {
                var sum = Vector4.Zero;
                for (var k = first[i]; k < first[i + 1]; k++) sum += (value[neighbour[k]] - value[i]) * share[k];
                bend[i] = sum;
            }
    }

    /// <summary>Orders links in rounds in which each particle occurs once, so that a processor can work on several at a time.</summary>
    Link[] Interleave(IEnumerable<Link> links)
    {
        var rounds = new ulong[Count];   // A bit for each round in which a particle occurs.
        return [.. links.Select(link =>
        {
            var round = BitOperations.TrailingZeroCount(~(rounds[link.A] | rounds[link.B]));
            rounds[link.A] |= 1ul << round;
            rounds[link.B] |= 1ul << round;
            return (Link: link, Round: round);
        }).ToArray().OrderBy(static l => l.Round).Select(static l => l.Link)];
    }
}
