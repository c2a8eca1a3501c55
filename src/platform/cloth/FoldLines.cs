using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Finds the lines that an artist would draw into folded cloth: few and flowing ones, along sharp valleys. Each is thick where its fold is
/// deep, and tapers off with it. Outlines draw them, and light shows more of them as creases.
/// </summary>
/// <param name="positions">Those of all particles. Lines run along the coarse grid, which is fine enough.</param>
/// <param name="normals">The means of the normals around each particle, so that they hardly show the folds.</param>
sealed partial class FoldLines(Garment garment, Vector3[] positions, Vector3[] normals)
{
    const float DepthToStart = 0.00015f;  // in metres, like all lengths here
    const float DepthToStartCrease = 0.0002f;
    const float DepthToGoOn = -0.001f;   // Lines reach the hem or armpit from which a fold comes.
    const float DeepFold = 0.0004f;    // Its line is as thick as lines get.
    const float Thinnest = 0.2f;
    const float ShortestInk = 0.02f;   // the length of a line, multiplied by its thickness; less would look like dirt
    const float Longest = 0.35f;
    const float Apart = 0.04f;
    const float Straight = 0.75f;      // the cosine of the largest turn from one particle to the next
    const float SameSide = 0.5f;       // the cosine of the largest angle between a line and the cloth that knows of it; beyond is an arm
    const float LargestTurn = 0.7f;    // of a whole line, in radians; more is a hook
    const int SmoothingRounds = 10;    // A line along the edges of triangles is jagged.

    const float Reach = 0.023f;        // how far a line is known on both sides
    const float FadeFrom = 0.014f;      // the longest way from a line to a particle next to it
    const float NoLine = -0.4f;        // a thickness, below 0 so that nothing is drawn between places that belong to different lines
    const float Flat = 0.65f;          // the length of the mean of normals; where it is less, as in armpits, cloth has no clear valleys

    const float AtPull = 0.08f;        // how far from there a line may start
    const float Side = 0.8f;           // how far the cloth at the side of the body faces there

    readonly bool[] isTaken = new bool[garment.Coarse.Count];
    readonly Vector2[] result = [.. Enumerable.Repeat(new Vector2(0, NoLine), positions.Length)];
    readonly float[] distances = [.. Enumerable.Repeat(Reach, positions.Length)];

    // Cloth is pulled at armpits and between the legs, and pushed together at the sides of the waist. Folds come from there, but not from
    // collars, whose normals differ as much.
    readonly Vector3[] pulls = [.. Enumerable.Range(0, garment.Coarse.Count)
        .Where(i => normals[i].Length() < Flat && garment.Normals[i].Y < 0 || MathF.Abs(garment.Normals[i].X) > Side)
        .Select(i => positions[i])];

    /// <summary>Returns the distance of each particle from a line, which is negative on one side, and the thickness of the line.</summary>
    /// <param name="depths">How far each particle lies below its neighbours.</param>
    public Vector2[] Find(float[] depths)
    {
        FindValleys(depths, DepthToStart);
        return result;
    }

    static IEnumerable<int> Highest(float[] values, float least) =>
        Enumerable.Range(0, values.Length).Where(i => values[i] > least).OrderByDescending(i => values[i]);

    void FindValleys(float[] depths, float depthToStart)
    {
        for (var i = 0; i < isTaken.Length; i++) isTaken[i] = normals[i].Length() < Flat;
        foreach (var start in Highest(depths[..isTaken.Length], depthToStart))
        {
            if (isTaken[start]) continue;
            var way = Follow(start, default, depths);
            if (way.Count > 1) way = [.. Follow(start, positions[start] - positions[way[1]], depths).Skip(1).Reverse(), .. way];
            var line = LineAlong(way);
            while (TurnOf(line, way) > LargestTurn)
            {
                way.RemoveAt(depths[way[0]] < depths[way[^1]] ? 0 : way.Count - 1);
                line = LineAlong(way);
            }
            Take(line, tilts == null ? Apart : CreasesApart);
            var strength = StrengthOf(line);
            var (first, last) = (FromPull(line[0]), FromPull(line[^1]));
            if (tilts != null && MathF.Min(first, last) > CreaseAtPull && strength < Across)
            {
                Surround(line, dents);
                continue;
            }
            if (InkOf(line) < ShortestInk * strength) continue;
            if (tilts == null && MathF.Min(first, last) > AtPull) continue;
            for (var i = 0; i < line.Length; i++) line[i].W = MathF.Min(line[i].W * strength, 1);
            if (tilts == null && MathF.Max(first, last) > AtPull) RunOut(line, isReversed: last < first);
            if (tilts != null) Surround(line, clear);
            Draw(line, way);
        }

        Vector4[] LineAlong(List<int> way) =>
            Smooth([.. way.Select(i => new Vector4(positions[i], MathF.Max(Thinnest, Maths.SmoothStep(0, DeepFold, depths[i]))))]);
    }

    /// <summary>Walks along the bottom of a valley.</summary>
    List<int> Follow(int start, Vector3 direction, float[] depths)
    {
        var way = new List<int> { start };
        for (var length = 0f; length < Longest / 2;)
        {
            var here = way[^1];
            var next = -1;
            var best = DepthToGoOn;
            foreach (var neighbour in garment.Coarse.NeighboursOf(here))
            {
                if (isTaken[neighbour] || way.Contains(neighbour)) continue;
                var step = Maths.Normal(positions[neighbour] - positions[here]);
                var turn = direction == default ? 1 : Vector3.Dot(step, Maths.Normal(direction));
                if (turn < Straight || depths[neighbour] * turn <= best) continue;
                best = depths[neighbour] * turn;
                next = neighbour;
            }
            if (next < 0) break;
            length += Vector3.Distance(positions[here], positions[next]);
            way.Add(next);
            direction = positions[next] - positions[way[Math.Max(0, way.Count - 4)]];
        }
        return way;
    }

    /// <summary>Makes the points of a line flow, which have its thickness in W.</summary>
    static Vector4[] Smooth(Vector4[] line)
    {
        line[0].W = line[^1].W = 0;
        for (var round = 0; round < SmoothingRounds; round++)
            line = [.. line.Select((p, i) => i == 0 || i == line.Length - 1 ? p : (line[i - 1] + 2 * p + line[i + 1]) / 4)];
        return line;
    }

    // A stroke starts with its full weight and gets thinner toward its free end.
    static void RunOut(Vector4[] line, bool isReversed)
    {
        const float FullShare = 0.33f;
        for (var i = 0; i < line.Length; i++)
        {
            var along = i / (line.Length - 1f);
            line[i].W *= MathF.Min((isReversed ? along : 1 - along) / (1 - FullShare), 1);
        }
    }

    float FromPull(Vector4 end) =>
        pulls.Length == 0 ? float.MaxValue : MathF.Sqrt(pulls.Min(place => Vector3.DistanceSquared(place, end.AsVector3())));

    static float InkOf(Vector4[] line) =>
        line.Zip(line.Skip(1), static (a, b) => Vector3.Distance(a.AsVector3(), b.AsVector3()) * (a.W + b.W) / 2).Sum();

    /// <summary>Returns the largest angle between two parts of a line, as if the cloth lay flat.</summary>
    float TurnOf(Vector4[] line, List<int> way)
    {
        var (direction, least, most) = (0f, 0f, 0f);
        for (var i = 1; i < line.Length - 1; i++)
        {
            var before = Maths.Normal((line[i] - line[i - 1]).AsVector3());
            var after = Maths.Normal((line[i + 1] - line[i]).AsVector3());
            direction += Vector3.Dot(Vector3.Cross(before, after), normals[way[i]]);
            least = MathF.Min(least, direction);
            most = MathF.Max(most, direction);
        }
        return most - least;
    }

    // Cloth that is pushed together, as at the belly of who sits, folds across. Artists draw few of these folds, but strongly.
    static float StrengthOf(Vector4[] line)
    {
        const float Strongest = 2.2f;
        var way = Maths.Normal((line[^1] - line[0]).AsVector3());
        return float.Lerp(Strongest, 1, Maths.SmoothStep(0.2f, 0.7f, MathF.Abs(way.Y)));
    }

    void Take(Vector4[] line, float apart)
    {
        for (var i = 0; i < isTaken.Length; i++)
            for (var k = 0; k < line.Length && !isTaken[i]; k++)
                isTaken[i] = Vector3.DistanceSquared(line[k].AsVector3(), positions[i]) < apart * apart;
    }

    void Draw(Vector4[] line, List<int> way)
    {
        if (tilts != null) Shape(line, way);
        var reach = tilts == null ? Reach : Wide;
        var segments = new List<Segment>(line.Length);
        for (var k = 1; k < line.Length; k++)
        {
            // Seen from above the cloth, the walls of a fold do not get in the way.
            var normal = Maths.Normal(normals[way[k]]);
            var along = (line[k] - line[k - 1]).AsVector3();
            along -= normal * Vector3.Dot(along, normal);
            var length = along.Length();
            if (length > 0) segments.Add(new(line[k - 1], line[k].W, along / length, length, normal));
        }
        var range = Bounds.Of([.. line.Select(static point => point.AsVector3())]).Grown(new(2 * reach));
        Parallel.For(0, positions.Length, i =>
        {
            if (range.Contains(positions[i])) Draw(segments, i, reach);
        });
    }

    void Draw(List<Segment> segments, int particle, float reach)
    {
        var nearest = reach;
        var (aside, thickness) = (0f, 0f);
        var side = Vector3.Zero;
        foreach (var segment in segments)
        {
            var offset = positions[particle] - segment.Start.AsVector3();
            var farthest = reach + segment.Length;
            if (offset.LengthSquared() > farthest * farthest || Vector3.Dot(normals[particle], segment.Normal) < SameSide) continue;
            offset -= segment.Normal * Vector3.Dot(offset, segment.Normal);
            var place = Math.Clamp(Vector3.Dot(offset, segment.Along), 0, segment.Length);
            var distance = (offset - segment.Along * place).Length();
            if (distance >= nearest) continue;
            nearest = distance;
            side = Vector3.Cross(segment.Along, segment.Normal);
            aside = Vector3.Dot(offset, side);
            thickness = float.Lerp(segment.Start.W, segment.EndThickness, place / segment.Length);
        }
        if (nearest == reach) return;
        if (tilts != null) tilts[particle] += side * TiltAt(MathF.CopySign(nearest, aside), thickness);
        if (nearest >= distances[particle]) return;
        distances[particle] = nearest;
        result[particle] = new(aside, float.Lerp(thickness, NoLine, Maths.SmoothStep(FadeFrom, Reach, nearest)));
    }

    /// <param name="Start">With the thickness there in W.</param>
    /// <param name="Normal">That of the cloth.</param>
    readonly record struct Segment(Vector4 Start, float EndThickness, Vector3 Along, float Length, Vector3 Normal);
}
