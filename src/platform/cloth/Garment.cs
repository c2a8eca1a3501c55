using System.Numerics;

namespace Tovix.Platform;

/// <summary>The particles of a piece of clothing, which is refined to fold. All figures that wear it share this.</summary>
sealed class Garment
{
    const float Straight = 0.8f;     // the cosine of the largest turn on the way across a hollow
    const int LongestWay = 6;        // in particles, to each side
    const float LevelWeight = 10;    // how much a way keeps its height, per metre
    const float LooseSlack = 0.01f;   // in metres; hems with less hold like a waistband
    const float HemHeight = 0.05f;    // how far hems stiffen the cloth around them, in metres

    readonly (int A, int B)[] middles;   // the ends of the edge that each particle halves, if it does not belong to the coarse grid

    public Garment(Mesh coarse)
    {
        Mesh = coarse.Refined;
        var cloth = Mesh.Cloth!;
        Particles = new int[Mesh.Positions.Length];
        var vertices = new List<int>();
        var known = new Dictionary<Vector3, int>();
        var coarseCount = 0;
        for (var i = 0; i < Particles.Length; i++)
        {
            if (i == coarse.Positions.Length) coarseCount = vertices.Count;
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
        Reach = Slack.Max();
        Pattern = [.. vertices.Select(v => cloth.Pattern[v])];
        Triangles = TrianglesOf(Mesh);
        var ofParticles = new Cloth(Under, Pattern, Slack, cloth.Stiffness);
        Fine = new(vertices.Count, Triangles, ofParticles, ClothSimulation.FineStepSeconds);
        Coarse = coarse == Mesh ? Fine : new(coarseCount, TrianglesOf(coarse), ofParticles, ClothSimulation.CoarseStepSeconds);
        middles = new (int, int)[vertices.Count];
        foreach (var (i, (a, b)) in Mesh.HalvedEdges.Index())
            middles[Particles[coarse.Positions.Length + i]] = (Particles[a], Particles[b]);
        Normals = new Vector3[vertices.Count];
        foreach (var particle in Triangles) Normals[particle] = Mesh.Normals[Vertices[particle]];
        Sides = [.. Enumerable.Range(0, Coarse.Count).Select(i => FindSides(i))];
        HemShares = FindHemShares();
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
    /// <summary>Where nothing pulls at the cloth.</summary>
    public Vector3[] Pattern { get; }
    public float[] Slack { get; }
    /// <summary>How far the cloth may leave the place where the bones put it, in metres.</summary>
    public float Reach { get; }
    /// <summary>The bones that move it.</summary>
    public HashSet<int> Bones => Mesh.Skin!.UsedBones;
    /// <summary>The triangles of the cloth, as particles. The strips that close its hems are left out.</summary>
    public int[] Triangles { get; }
    /// <summary>The grid of the mesh as it comes from the package.</summary>
    public ClothGrid Coarse { get; }
    /// <summary>The grid of all particles.</summary>
    public ClothGrid Fine { get; }
    public bool[] IsHem => Fine.IsHem;

    /// <summary>
    /// Pairs of particles on both sides of each coarse one, across the body, and its place between them from 0 to 1.
    /// Cloth spans the hollow.
    /// </summary>
    public (int Left, int Right, float Share)[][] Sides { get; }
    /// <summary>1 at loose hems and less near them.</summary>
    public float[] HemShares { get; }

    /// <summary>
    /// Returns the normal of a triangle, as long as twice its area in square centimetres. In square metres, it would often be too short for
    /// <see cref="Maths.Normal"/>.
    /// </summary>
    public static Vector3 AreaNormal(Vector3 a, Vector3 b, Vector3 c) => Vector3.Cross(100 * (b - a), 100 * (c - a));

    /// <summary>Returns the normals of the particles when they are in other places.</summary>
    public Vector3[] NormalsAt(Vector3[] positions)
    {
        var normals = new Vector3[positions.Length];
        for (var i = 0; i < Triangles.Length; i += 3)
        {
            var (a, b, c) = (Triangles[i], Triangles[i + 1], Triangles[i + 2]);
            var areaNormal = AreaNormal(positions[a], positions[b], positions[c]);
            normals[a] += areaNormal;
            normals[b] += areaNormal;
            normals[c] += areaNormal;
        }
        return Array.ConvertAll(normals, Maths.Normal);
    }

    float[] FindHemShares()
    {
        int[] hems = [.. Enumerable.Range(0, Under.Length).Where(i => IsHem[i] && Slack[i] > 0)];
        return Array.ConvertAll(Under, place =>
        {
            var most = 0f;
            foreach (var hem in hems)
            {
                var nearness = MathF.Max(1 - Vector3.Distance(place, Under[hem]) / HemHeight, 0);
                most = MathF.Max(most, nearness * nearness * MathF.Min(Slack[hem] / LooseSlack, 1));
            }
            return most;
        });
    }

    int[] TrianglesOf(Mesh mesh) => [.. mesh.Parts.Where(static part => part.Topology == Topology.Triangles)
        .SelectMany(static part => part.Indices.Chunk(3)).Where(triangle => !mesh.Cloth!.IsInside(triangle))
        .SelectMany(static corners => corners).Select(vertex => Particles[vertex])];

    /// <summary>Gives the particles between those of the coarse grid the mean of their neighbours there.</summary>
    public void FillMiddles(Vector4[] values)
    {
        for (var i = Coarse.Count; i < middles.Length; i++) values[i] = (values[middles[i].A] + values[middles[i].B]) / 2;
    }

    /// <summary>The same for a list that ends with the coarse grid.</summary>
    public Vector3[] Fill(Vector3[] values)
    {
        Vector3[] result = [.. values, .. new Vector3[middles.Length - values.Length]];
        for (var i = values.Length; i < result.Length; i++) result[i] = (result[middles[i].A] + result[middles[i].B]) / 2;
        return result;
    }

    /// <summary>Replaces each value by the mean of its neighbours, several times.</summary>
    public void Blur(Vector3[] values, int rounds) => Blur(Fine, values, rounds);

    /// <summary>The same with neighbours that are twice as far away, which takes fewer rounds.</summary>
    public void BlurWidely(Vector3[] values, int rounds) => Blur(Coarse, values, rounds);

    void Blur(ClothGrid grid, Vector3[] values, int rounds)
    {
        var blurred = Array.ConvertAll(values, static value => value.AsVector4());
        var bends = new Vector4[values.Length];
        for (var round = 0; round < rounds; round++)
        {
            grid.FindBends(blurred, bends);
            for (var i = 0; i < grid.Count; i++) blurred[i] += bends[i];
        }
        if (values.Length > grid.Count) FillMiddles(blurred);
        for (var i = 0; i < values.Length; i++) values[i] = blurred[i].AsVector3();
    }

    /// <summary>Returns nothing for particles that do not face forward or back.</summary>
    (int Left, int Right, float Share)[] FindSides(int particle)
    {
        if (MathF.Abs(Normals[particle].Z) < Straight) return [];   // Cloth does not span the crotch.
        return [.. Way(particle, -1).Zip(Way(particle, 1), (left, right) =>
        {
            var toLeft = Pattern[particle].X - Pattern[left].X;
            return (left, right, toLeft / (Pattern[right].X - Pattern[left].X));
        })];
    }

    /// <summary>The particles on the way across the body to one side.</summary>
    IEnumerable<int> Way(int particle, int side)
    {
        var start = Pattern[particle];
        for (var step = 0; step < LongestWay; step++)
        {
            var next = -1;
            var best = Straight;
            foreach (var neighbour in Coarse.NeighboursOf(particle))
            {
                var way = Maths.Normal((Pattern[neighbour] - Pattern[particle]) with { Z = 0 });
                var ahead = way.X * side - MathF.Abs(Pattern[neighbour].Y - start.Y) * LevelWeight;
                if (ahead > best) (next, best) = (neighbour, ahead);
            }
            if (next < 0) yield break;
            yield return particle = next;
        }
    }
}
