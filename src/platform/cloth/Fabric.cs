using System.Numerics;
using System.Runtime.InteropServices;
using Numbers = System.Runtime.Intrinsics.Vector256<float>;
using Places = Tovix.Platform.Vector3Wide.Places;

namespace Tovix.Platform;

/// <summary>How the cloth of a garment resists being stretched, sheared and bent. A simulation moves its particles accordingly.</summary>
sealed class Fabric
{
    // A simulation moves eight of these at a time, so each field of a batch has eight particles or numbers.

    /// <summary>A triangle, which hardly stretches, but gives way to shear.</summary>
    /// <param name="AcrossB">How much its edge AB counts for the stretch across the figure, for each metre.</param>
    /// <param name="AlongB">The same for the stretch along it.</param>
    public readonly record struct Triangle<TParticle, TNumber>(TParticle A, TParticle B, TParticle C,
        TNumber MobilityA, TNumber MobilityB, TNumber MobilityC, TNumber AcrossB, TNumber AcrossC, TNumber AlongB, TNumber AlongC,
        TNumber AcrossStiffness, TNumber AlongStiffness, TNumber ShearStiffness);

    /// <summary>Two neighbours that can move.</summary>
    /// <param name="Length">How far they are apart where nothing pulls at the cloth.</param>
    public readonly record struct Edge<TParticle, TNumber>(TParticle A, TParticle B, TNumber Length);

    /// <summary>Two triangles with a common edge AB, where they resist bends.</summary>
    /// <param name="ShareA">Of the particle in their bend.</param>
    /// <param name="GiveA">How far the bend moves it.</param>
    public readonly record struct Hinge<TParticle, TNumber>(TParticle A, TParticle B, TParticle C, TParticle D,
        TNumber ShareA, TNumber ShareB, TNumber ShareC, TNumber ShareD, TNumber GiveA, TNumber GiveB, TNumber GiveC, TNumber GiveD,
        TNumber Stiffness);

    // Thin cotton.
    const float Density = 0.18f;             // in kilograms for each square metre
    const float StretchStiffness = 800;      // in newtons for each metre of width
    const float ShearStiffness = 200;
    const float BendStiffness = 8e-6f;       // in newton metres

    const float HemStiffness = 2e-5f;        // Hems are sewn double. The straight edges in the middle would also give sharp ridges.
    const float MiddleWidth = 0.002f;
    const float SmallestArea = 1e-9f;        // in square metres; less comes from rounding
    const float Upright = 0.8f;              // the cosine of the angle from which cloth lies rather than hangs, as on shoulders

    /// <param name="triangles">The corners of the cloth's triangles, as particles.</param>
    /// <param name="cloth">With an entry for each particle.</param>
    /// <param name="stepSeconds">How long each step of a simulation is. Longer ones let the cloth stretch.</param>
    public Fabric(int[] triangles, (int A, int B)[] edges, Cloth cloth, bool[] isHem, float stepSeconds)
    {
        var pattern = cloth.Pattern;
        StepSeconds = stepSeconds;
        int[][] cut = [.. triangles.Chunk(3).Where(t => Area(pattern[t[0]], pattern[t[1]], pattern[t[2]]) > SmallestArea)];
        Mobility = FindMobility(cut, cloth, isHem.Length);
        Triangles = Batch<Triangle<int, float>, Triangle<Places, Numbers>>(cut.Select(corners => TriangleOf(corners, pattern)), corners: 3);
        Edges = Batch<Edge<int, float>, Edge<Places, Numbers>>(edges.Where(edge => Mobility[edge.A] > 0 && Mobility[edge.B] > 0)
            .Select(edge => new Edge<int, float>(edge.A, edge.B, Vector3.Distance(pattern[edge.A], pattern[edge.B]))), corners: 2);
        Hinges = Batch<Hinge<int, float>, Hinge<Places, Numbers>>(FindHinges(cut, cloth, isHem), corners: 4);
    }

    public float StepSeconds { get; }
    /// <summary>One divided by the mass of each particle in kilograms; 0 for those that do not move.</summary>
    public float[] Mobility { get; }
    public Triangle<Places, Numbers>[] Triangles { get; }
    public Edge<Places, Numbers>[] Edges { get; }
    public Hinge<Places, Numbers>[] Hinges { get; }

    static float[] FindMobility(int[][] triangles, Cloth cloth, int count)
    {
        var pattern = cloth.Pattern;
        var masses = new float[count];
        foreach (var corners in triangles)
            foreach (var corner in corners)
                masses[corner] += Density * Area(pattern[corners[0]], pattern[corners[1]], pattern[corners[2]]) / 3;
        return [.. masses.Select((mass, i) => cloth.Slack[i] > 0 && mass > 0 ? 1 / mass : 0)];
    }

    Triangle<int, float> TriangleOf(int[] corners, Vector3[] pattern)
    {
        var (a, b, c) = (corners[0], corners[1], corners[2]);
        var toB = pattern[b] - pattern[a];
        var toC = pattern[c] - pattern[a];
        var normal = Maths.Normal(Garment.AreaNormal(pattern[a], pattern[b], pattern[c]));
        var up = MathF.Abs(normal.Y) > Upright ? Vector3.UnitZ : Vector3.UnitY;
        var along = Maths.Normal(up - normal * Vector3.Dot(up, normal));
        var across = Vector3.Cross(along, normal);
        var planeB = new Vector2(Vector3.Dot(toB, across), Vector3.Dot(toB, along));
        var planeC = new Vector2(Vector3.Dot(toC, across), Vector3.Dot(toC, along));
        var size = planeB.X * planeC.Y - planeC.X * planeB.Y;   // twice the area
        var acrossShares = new Vector2(planeC.Y, -planeB.Y) / size;
        var alongShares = new Vector2(-planeC.X, planeB.X) / size;
        var acrossMobility = MobilityOf(acrossShares);
        var alongMobility = MobilityOf(alongShares);
        var softness = 1 / (StepSeconds * StepSeconds * size / 2);
        return new(a, b, c, Mobility[a], Mobility[b], Mobility[c], acrossShares.X, acrossShares.Y, alongShares.X, alongShares.Y,
            1 / (acrossMobility + softness / StretchStiffness),
            1 / (alongMobility + softness / StretchStiffness),
            1 / (2 * (acrossMobility + alongMobility) + softness / ShearStiffness));

        float MobilityOf(Vector2 shares) => Mobility[a] * (shares.X + shares.Y) * (shares.X + shares.Y)
            + Mobility[b] * shares.X * shares.X + Mobility[c] * shares.Y * shares.Y;
    }

    IEnumerable<Hinge<int, float>> FindHinges(int[][] triangles, Cloth cloth, bool[] isHem)
    {
        var pattern = cloth.Pattern;
        var opposite = new Dictionary<(int, int), int>(3 * triangles.Length);   // the third corner at each directed edge
        foreach (var corners in triangles)
            for (var i = 0; i < 3; i++) opposite[(corners[i], corners[(i + 1) % 3])] = corners[(i + 2) % 3];
        foreach (var ((a, b), c) in opposite)
        {
            if (a > b || !opposite.TryGetValue((b, a), out var d)) continue;
            // The sum of the corners with these shares is zero in every flat shape.
            var (atAToC, atAToD) = (Cotangent(a, b, c), Cotangent(a, b, d));
            var (atBToC, atBToD) = (Cotangent(b, a, c), Cotangent(b, a, d));
            var shares = new Vector4(atBToC + atBToD, atAToC + atAToD, -atAToC - atBToC, -atAToD - atBToD);
            var mobility = new Vector4(Mobility[a], Mobility[b], Mobility[c], Mobility[d]);
            var area = Area(pattern[a], pattern[b], pattern[c]) + Area(pattern[a], pattern[b], pattern[d]);
            var isStraight = isHem[a] || isHem[b] || MathF.Abs(pattern[a].X + pattern[b].X) < MiddleWidth;
            var stiffness = cloth.Stiffness * (isStraight ? HemStiffness : BendStiffness);
            var softness = area / (3 * stiffness * StepSeconds * StepSeconds);
            var give = shares * mobility;
            yield return new(a, b, c, d, shares.X, shares.Y, shares.Z, shares.W, give.X, give.Y, give.Z, give.W,
                1 / (Vector4.Dot(mobility, shares * shares) + softness));
        }

        float Cotangent(int at, int from, int to)
        {
            var (one, other) = (pattern[from] - pattern[at], pattern[to] - pattern[at]);
            return Vector3.Dot(one, other) / Vector3.Cross(one, other).Length();
        }
    }

    static float Area(Vector3 a, Vector3 b, Vector3 c) => Vector3.Cross(b - a, c - a).Length() / 2;

    /// <summary>Puts items into batches in which each particle occurs once, so that all of a batch can move at the same time.</summary>
    /// <param name="corners">How many particles an item begins with.</param>
    TBatch[] Batch<T, TBatch>(IEnumerable<T> items, int corners) where T : unmanaged where TBatch : unmanaged
    {
        var rounds = new ulong[Mobility.Length];   // A bit for each round in which a particle occurs.
        return [.. items.GroupBy(item =>
        {
            var particles = MemoryMarshal.Cast<T, int>(new Span<T>(ref item))[..corners];
            var taken = 0ul;
            foreach (var particle in particles) taken |= rounds[particle];
            var round = BitOperations.TrailingZeroCount(~taken);
            foreach (var particle in particles) rounds[particle] |= 1ul << round;
            return round;
        }).OrderBy(static round => round.Key).SelectMany(static round => round.Chunk(Vector3Wide.Count))
            .Select(batch => Transpose<T, TBatch>(batch, corners))];
    }

    /// <summary>Puts the values of each field beside each other.</summary>
    static unsafe TBatch Transpose<T, TBatch>(T[] items, int corners) where T : unmanaged where TBatch : unmanaged
    {
        var batch = default(TBatch);
        var from = MemoryMarshal.Cast<T, int>(items);
        var to = MemoryMarshal.Cast<TBatch, int>(new Span<TBatch>(ref batch));
        var fields = from.Length / items.Length;
        for (var i = 0; i < to.Length; i++)
        {
            // The last item fills the batch. To move it several times at once makes no difference.
            var item = Math.Min(i % Vector3Wide.Count, items.Length - 1);
            var field = i / Vector3Wide.Count;
            to[i] = from[item * fields + field] * (field < corners ? sizeof(Vector4) : 1);
        }
        return batch;
    }
}
