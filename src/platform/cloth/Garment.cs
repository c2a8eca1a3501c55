using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>The particles of a piece of clothing, and the distances that they keep. All figures that wear it share this.</summary>
sealed class Garment
{
    /// <summary>Two particles and the distance that they keep, in metres.</summary>
    public readonly record struct Link(int A, int B, float Length);

    const int SpanEdges = 3;
    const float Straight = 0.8f;     // the cosine of the largest turn on the way along a span
    const float Opposite = -0.95f;   // the cosine between the ways to both sides
    const int HemBlurRounds = 8;

    readonly ILookup<int, int> neighbours;
    readonly int[][] smoothing;   // the neighbours that count in means

    public Garment(Mesh mesh, Cloth cloth)
    {
        Mesh = mesh;
        Particles = new int[mesh.Positions.Length];
        var vertices = new List<int>();
        var known = new Dictionary<Vector3, int>();
        for (var i = 0; i < Particles.Length; i++)
        {
            if (!known.TryGetValue(cloth.Under[i], out var particle))
            {
                known[cloth.Under[i]] = particle = vertices.Count;
                vertices.Add(i);
            }
            else if (cloth.Slack[i] > cloth.Slack[vertices[particle]]) vertices[particle] = i;
            Particles[i] = particle;
        }
        Vertices = [.. vertices];
        Under = [.. vertices.Select(v => cloth.Under[v])];
        Slack = [.. vertices.Select(v => cloth.Slack[v])];
        Pattern = [.. vertices.Select(v => cloth.Pattern[v])];
        Pulls = [.. cloth.Pulls.Select(pull =>
            pull with { From = Particles[pull.From], To = Particles[pull.To], Folds = [.. vertices.Select(v => pull.Folds[v])] })];
        WornFolds = [.. vertices.Select(v => cloth.WornFolds[v])];
        var corners = mesh.Parts.Where(static part => part.Topology == Topology.Triangles).SelectMany(static part => part.Indices);
        Triangles = [.. corners.Chunk(3).Where(triangle => !cloth.IsInside(triangle)).SelectMany(static t => t).Select(v => Particles[v])];
        Normals = new Vector3[vertices.Count];
        foreach (var particle in Triangles) Normals[particle] = mesh.Normals[Vertices[particle]];
        int[] outside = [.. Enumerable.Range(0, vertices.Count).Where(i => Normals[i] != default)];
        Ends = [.. Enumerable.Range(0, vertices.Count).Except(outside)
            .Select(end => (end, outside.MinBy(i => Vector3.DistanceSquared(Under[i], Under[end]))))];
        IsHem = new bool[vertices.Count];
        (Edges, Bends, Hems) = FindLinks(Pattern);
        var back = Edges.Select(static edge => new Link(edge.B, edge.A, edge.Length));
        neighbours = Edges.Concat(back).ToLookup(static edge => edge.A, static edge => edge.B);
        smoothing = [.. vertices.Select((_, i) => neighbours[i].Where(neighbour => !IsHem[i] || IsHem[neighbour]).ToArray())];
        Spans = FindSpans(Pattern);
        Sides = [.. vertices.Select((_, i) => FindSides(Pattern, i))];
        Vector3[] hem = Array.ConvertAll(IsHem, static isHem => new Vector3(isHem ? 1 : 0));
        Blur(hem, HemBlurRounds);
        HemShares = Array.ConvertAll(hem, static share => share.X);
    }

    public Mesh Mesh { get; }
    /// <summary>The particle of each vertex. The inside of the cloth moves with the outside.</summary>
    public int[] Particles { get; }
    /// <summary>A vertex of each particle.</summary>
    public int[] Vertices { get; }
    /// <summary>The skin below each particle in the rest pose.</summary>
    public Vector3[] Under { get; }
    /// <summary>The normal of each particle in the rest pose; zero for what lies below a hem.</summary>
    public Vector3[] Normals { get; }
    public Vector3[] Pattern { get; }
    /// <summary>Those of the <see cref="Cloth"/>, with particles in place of vertices.</summary>
    public Pull[] Pulls { get; }
    public float[] Slack { get; }
    public float[] WornFolds { get; }
    public bool[] IsHem { get; }
    /// <summary>Where the linings of loose hems end, and the cloth over each of these places.</summary>
    public (int End, int Over)[] Ends { get; }
    /// <summary>The bones that move it.</summary>
    public HashSet<int> Bones => Mesh.Skin!.UsedBones;
    /// <summary>The triangles of the cloth, as particles. The strips that close its hems are left out.</summary>
    public int[] Triangles { get; }
    public Link[] Edges { get; }
    /// <summary>Between the corners that two neighbouring triangles do not share. They pull the cloth flat.</summary>
    public Link[] Bends { get; }
    /// <summary>Between particles a few edges apart. Without them, cloth would crumple instead of making a few wide folds.</summary>
    public Link[] Spans { get; }
    /// <summary>Between every second and fourth particle along a hem, which is sewn double and hardly bends.</summary>
    public Link[] Hems { get; }

    /// <summary>Neighbours on both sides of each particle, across the body. Cloth spans the hollow between them.</summary>
    public (int Left, int Right)[][] Sides { get; }
    /// <summary>1 at hems and less near them.</summary>
    public float[] HemShares { get; }

    public IEnumerable<int> NeighboursOf(int particle) => neighbours[particle];

    /// <summary>Computes the mean of each particle's neighbours. Along a hem, only the hem counts.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public void FindMeans(Vector3[] values, Vector3[] means)
    {
        for (var i = 0; i < values.Length; i++)
        {
            var sum = Vector3.Zero;
            foreach (var neighbour in smoothing[i]) sum += values[neighbour];
            means[i] = smoothing[i].Length == 0 ? values[i] : sum / smoothing[i].Length;
        }
    }

    /// <summary>Replaces each value by the mean of its neighbours, several times.</summary>
    public void Blur(Vector3[] values, int rounds)
    {
        var means = new Vector3[values.Length];
        for (var i = 0; i < rounds; i++)
        {
            FindMeans(values, means);
            means.CopyTo(values, 0);
        }
    }

    (Link[] Edges, Link[] Bends, Link[] Hems) FindLinks(Vector3[] pattern)
    {
        Link Between(int a, int b) => new(a, b, Vector3.Distance(pattern[a], pattern[b]));
        Link Flat(int a, int b, int from, int to)   // The distance between two corners if the cloth does not bend at their common edge.
        {
            var along = Maths.Normal(pattern[to] - pattern[from]);
            var (toA, toB) = (pattern[a] - pattern[from], pattern[b] - pattern[from]);
            var (alongA, alongB) = (Vector3.Dot(toA, along), Vector3.Dot(toB, along));
            var across = (toA - along * alongA).Length() + (toB - along * alongB).Length();
            return new(a, b, new Vector2(alongA - alongB, across).Length());
        }
        var edges = new List<Link>();
        var bends = new List<Link>();
        var open = new Dictionary<(int From, int To), int>();   // Edges with one triangle so far, and its third corner.
        for (var i = 0; i < Triangles.Length; i++)
        {
            var from = Triangles[i];
            var to = Triangles[i % 3 == 2 ? i - 2 : i + 1];
            var third = Triangles[i % 3 == 0 ? i + 2 : i - 1];
            if (open.Remove((to, from), out var opposite)) bends.Add(Flat(third, opposite, from, to));
            else
            {
                open[(from, to)] = third;
                edges.Add(Between(from, to));
            }
        }
        var along = new Dictionary<int, int>();
        foreach (var (from, to) in open.Keys) along[from] = to;
        foreach (var particle in along.Keys) IsHem[particle] = true;
        int After(int particle, int steps) =>
            steps == 0 || particle < 0 ? particle : After(along.GetValueOrDefault(particle, -1), steps - 1);
        var hems = new[] { 2, 4 }.SelectMany(steps => along.Keys.Select(from => (From: from, To: After(from, steps))))
            .Where(static hem => hem.To >= 0 && hem.To != hem.From).Select(hem => Between(hem.From, hem.To));
        return (Interleave(edges.Where(CanMove)), Interleave(bends.Where(CanMove)), Interleave(hems.Where(CanMove)));
    }

    bool CanMove(Link link) => Slack[link.A] > 0 || Slack[link.B] > 0;

    /// <summary>Returns nothing for particles that do not face forward or back.</summary>
    (int Left, int Right)[] FindSides(Vector3[] pattern, int particle)
    {
        var sides = new List<(int, int)>();
        if (MathF.Abs(Normals[particle].Z) < Straight) return [];   // Cloth does not span the crotch.
        foreach (var left in neighbours[particle])
            foreach (var right in neighbours[particle])
            {
                var toLeft = Maths.Normal(pattern[left] - pattern[particle]);
                var toRight = Maths.Normal(pattern[right] - pattern[particle]);
                if (toLeft.X < -Straight && toRight.X > Straight && Vector3.Dot(toLeft, toRight) < Opposite) sides.Add((left, right));
            }
        return [.. sides];
    }

    Link[] FindSpans(Vector3[] pattern)
    {
        var spans = new HashSet<(int, int)>();
        for (var start = 0; start < pattern.Length; start++)
            foreach (var first in neighbours[start])
                if (GoStraight(pattern, start, first) is >= 0 and var end) spans.Add((Math.Min(start, end), Math.Max(start, end)));
        return Interleave(spans.Select(span => new Link(span.Item1, span.Item2, Vector3.Distance(pattern[span.Item1], pattern[span.Item2])))
            .Where(CanMove));
    }

    /// <summary>Returns where a way along edges ends that is as long as a span, or -1 if a hem is in the way.</summary>
    int GoStraight(Vector3[] pattern, int start, int first)
    {
        var direction = Maths.Normal(pattern[first] - pattern[start]);
        var here = first;
        for (var i = 1; i < SpanEdges && here >= 0; i++)
        {
            var next = -1;
            var best = Straight;
            foreach (var neighbour in neighbours[here])
            {
                var turn = Vector3.Dot(Maths.Normal(pattern[neighbour] - pattern[start]), direction);
                if (turn <= best || Vector3.Dot(pattern[neighbour] - pattern[here], direction) <= 0) continue;
                best = turn;
                next = neighbour;
            }
            here = next;
        }
        return here;
    }

    /// <summary>Orders links in rounds in which each particle occurs once, so that a processor can work on several at a time.</summary>
    Link[] Interleave(IEnumerable<Link> links)
    {
        var rounds = new ulong[Vertices.Length];   // A bit for each round in which a particle occurs.
        return [.. links.Select(link =>
        {
            var round = BitOperations.TrailingZeroCount(~(rounds[link.A] | rounds[link.B]));
            rounds[link.A] |= 1ul << round;
            rounds[link.B] |= 1ul << round;
            return (Link: link, Round: round);
        }).ToArray().OrderBy(static l => l.Round).Select(static l => l.Link)];
    }
}
