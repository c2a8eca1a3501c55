using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Finds the lines that an artist would draw into folded cloth: few and flowing ones, along pulled folds and sharp valleys. Each is thick
/// where its fold is deep, and tapers off with it. Outlines draw them.
/// </summary>
/// <param name="skinned">Where the bones put the particles.</param>
/// <param name="normals">The means of the normals around each particle, so that they hardly show the folds.</param>
/// <param name="depths">How far each particle lies below its neighbours, in metres, like all lengths here.</param>
sealed class FoldLines(Garment garment, Vector3[] skinned, Vector3[] positions, Vector3[] normals, float[] depths)
{
    const float DepthToStart = 0.0007f;
    const float DepthToGoOn = 0.0001f;
    const float DeepFold = 0.0013f;    // Its line is as thick as lines get.
    const float ShortestInk = 0.02f;   // the length of a line, multiplied by its thickness; less would look like dirt
    const float Longest = 0.45f;
    const float Apart = 0.028f;
    const float Straight = 0.6f;       // the cosine of the largest turn from one particle to the next
    const float SameSide = 0.5f;       // the cosine of the largest angle between a line and the cloth that knows of it; beyond is an arm
    const float LargestTurn = 0.9f;    // of a whole line, in radians; more is a hook
    const float Wandering = 0.5f;      // of pulled folds, relative to the distance between them
    const float ShortestPulledInk = 0.04f;    // The cloth on both sides of the line counts, too.
    const float HighestWithoutLine = 0.3f;   // among pulled folds, as in Lit.glsl
    const int EdgesApart = 2;          // between pulled folds and other lines
    const int SmoothingRounds = 10;    // A line along the edges of triangles is jagged.

    const float Reach = 0.035f;        // how far a line is known on both sides
    const float FadeFrom = 0.02f;      // Without a thickness, the places beyond do not matter.
    const float Flat = 0.65f;          // the length of the mean of normals; where it is less, as in armpits, cloth has no clear valleys

    /// <summary>The distance in the results between successive folds of a pull. On the cloth, it varies.</summary>
    public const float FoldToFold = 0.07f;   // as in Lit.glsl

    readonly bool[] isTaken = new bool[positions.Length];
    readonly Vector2[] result = new Vector2[positions.Length];
    readonly float[] distances = [.. Enumerable.Repeat(Reach, positions.Length)];
    readonly int[] owners = new int[positions.Length];   // the number of the nearest line, or 0
    int lines;

    /// <summary>
    /// Returns the distance of each particle from a line, which is negative on one side, and the thickness of the line. Along pulled folds,
    /// which the particles don't have, that is the negative height of the fold. There, a line runs at each multiple of
    /// <see cref="FoldToFold"/>.
    /// </summary>
    public Vector2[] Find()
    {
        // What lies along a hem is not a fold.
        for (var i = 0; i < isTaken.Length; i++)
            isTaken[i] = normals[i].Length() < Flat || garment.NeighboursOf(i).Any(neighbour => garment.IsHem[neighbour]);
        AddPulls();
        foreach (var start in Enumerable.Range(0, positions.Length).Where(i => depths[i] > DepthToStart).OrderByDescending(i => depths[i]))
        {
            if (isTaken[start]) continue;
            var way = Follow(start, default);
            if (way.Count > 1) way = [.. Follow(start, positions[start] - positions[way[1]]).Skip(1).Reverse(), .. way];
            var line = Smooth(way);
            while (MathF.Abs(TurnOf(line, way)) > LargestTurn)
            {
                way.RemoveAt(depths[way[0]] < depths[way[^1]] ? 0 : way.Count - 1);
                line = Smooth(way);
            }
            Take(line);
            if (InkOf(line) >= ShortestInk) Draw(line, way);
        }
        // Where one line is nearest on one side and another one on the other, they would draw more between them.
        foreach (var edge in garment.Edges)
        {
            var (a, b) = (owners[edge.A], owners[edge.B]);
            var isPulled = Math.Min(a, b) <= garment.Pulls.Length;
            if (a != b && a != 0 && b != 0 && (isPulled || result[edge.A].X * result[edge.B].X < 0))
                result[edge.A].Y = result[edge.B].Y = 0;
        }
        return result;
    }

    /// <summary>Adds the folds that the pose pulls into the cloth. Where those of two places meet, both fade out.</summary>
    void AddPulls()
    {
        var shares = new float[garment.Pulls.Length];
        foreach (var (number, pull) in garment.Pulls.Index())
        {
            float Length(Vector3[] positions) => Vector3.Distance(positions[pull.From], positions[pull.To]);
            // Settled cloth has given way to a twist, but only it knows where thighs push it up.
            var length = MathF.Min(Length(skinned), Length(positions)) / Length(garment.Pattern);
            var share = shares[number] = Maths.SmoothStep(pull.Slight, pull.Full, length);
            for (var i = 0; i < positions.Length; i++)
            {
                var height = MathF.Max(0, pull.Folds[i].Y + share - 1);   // Slight folds are fewer and shorter, too.
                if (height > result[i].Y) owners[i] = number + 1;
                result[i].Y = MathF.Abs(height - result[i].Y);
            }
        }
        lines = garment.Pulls.Length;
        for (var i = 0; i < positions.Length; i++)
            if (owners[i] != 0) result[i] = new(PlaceAt(i, owners[i]), -result[i].Y);
        LeaveOutShortLines();
        // Other lines keep away, or they would be torn where they touch these.
        bool[] isNear = [.. Enumerable.Range(0, positions.Length).Select(HasPulledLine)];
        for (var round = 0; round < EdgesApart; round++)
        {
            var isNearer = isNear;
            isNear = [.. isNearer.Select((isNear, i) => isNear || garment.NeighboursOf(i).Any(neighbour => isNearer[neighbour]))];
        }
        for (var i = 0; i < positions.Length; i++)
        {
            isTaken[i] |= isNear[i];
            if (HasPulledLine(i)) distances[i] = 0;
        }
        // Their places go on around them, or all folds would be squeezed between two particles.
        int[] pulled = [.. owners];
        foreach (var (a, b, _) in garment.Edges)
        {
            if (pulled[a] != 0 && pulled[b] == 0) GoOn(b, pulled[a]);
            if (pulled[b] != 0 && pulled[a] == 0) GoOn(a, pulled[b]);
        }

        void GoOn(int particle, int owner)
        {
            owners[particle] = owner;
            result[particle].X = PlaceAt(particle, owner);
        }

        bool HasPulledLine(int i) => -result[i].Y > HighestWithoutLine;

        // Folds wander with the pull. Otherwise, shirts would have the same ones in all poses.
        float PlaceAt(int particle, int owner) =>
            (garment.Pulls[owner - 1].Folds[particle].X + Wandering * (shares[owner - 1] - 0.5f)) * FoldToFold;
    }

    /// <summary>Lowers pulled folds where they would only get specks of ink.</summary>
    void LeaveOutShortLines()
    {
        float Thickness(int i) => (-result[i].Y - HighestWithoutLine) / (1 - HighestWithoutLine);
        (int, float) FoldOf(int i) => (owners[i], MathF.Round(result[i].X / FoldToFold));
        var isSeen = new bool[positions.Length];
        for (var start = 0; start < positions.Length; start++)
        {
            if (isSeen[start] || Thickness(start) <= 0) continue;
            isSeen[start] = true;
            var line = new List<int> { start };
            for (var k = 0; k < line.Count; k++)
                foreach (var neighbour in garment.NeighboursOf(line[k]))
                {
                    if (isSeen[neighbour] || Thickness(neighbour) <= 0 || FoldOf(neighbour) != FoldOf(start)) continue;
                    isSeen[neighbour] = true;
                    line.Add(neighbour);
                }
            var length = Bounds.Of([.. line.Select(i => positions[i])]).Size.Length();
            if (length * line.Average(Thickness) >= ShortestPulledInk) continue;
            foreach (var i in line) result[i].Y = -HighestWithoutLine;
        }
    }

    /// <summary>Walks along the bottom of a valley.</summary>
    List<int> Follow(int start, Vector3 direction)
    {
        var way = new List<int> { start };
        for (var length = 0f; length < Longest / 2;)
        {
            var here = way[^1];
            var next = -1;
            var best = DepthToGoOn;
            foreach (var neighbour in garment.NeighboursOf(here))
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

    /// <summary>Returns points of a flowing line, and its thickness at each in W.</summary>
    Vector4[] Smooth(List<int> way)
    {
        Vector4[] line = [.. way.Select(i => new Vector4(positions[i], Maths.SmoothStep(DepthToGoOn, DeepFold, depths[i])))];
        line[0].W = line[^1].W = 0;
        for (var round = 0; round < SmoothingRounds; round++)
            line = [.. line.Select((p, i) => i == 0 || i == line.Length - 1 ? p : (line[i - 1] + 2 * p + line[i + 1]) / 4)];
        return line;
    }

    static float InkOf(Vector4[] line) =>
        line.Zip(line.Skip(1), static (a, b) => Vector3.Distance(a.AsVector3(), b.AsVector3()) * (a.W + b.W) / 2).Sum();

    /// <summary>Returns how far a line turns within the cloth, not with it around the body.</summary>
    float TurnOf(Vector4[] line, List<int> way)
    {
        Vector3[] steps = [.. line.Zip(line.Skip(1), static (a, b) => Maths.Normal((b - a).AsVector3()))];
        return steps.Zip(steps.Skip(1), Vector3.Cross).Select((turn, i) => Vector3.Dot(turn, normals[way[i + 1]])).Sum();
    }

    void Take(Vector4[] line)
    {
        for (var i = 0; i < positions.Length; i++)
            foreach (var point in line)
                isTaken[i] |= Vector3.DistanceSquared(point.AsVector3(), positions[i]) < Apart * Apart;
    }

    void Draw(Vector4[] line, List<int> way)
    {
        lines++;
        // The negative side of a line lies below it, where drawings have its shadow.
        if (Vector3.Cross((line[^1] - line[0]).AsVector3(), normals[way[way.Count / 2]]).Y > 0)
        {
            Array.Reverse(line);
            way.Reverse();
        }
        for (var k = 1; k < line.Length; k++)
        {
            // Seen from above the cloth, the walls of a fold do not get in the way.
            var normal = Maths.Normal(normals[way[k]]);
            var along = (line[k] - line[k - 1]).AsVector3();
            along -= normal * Vector3.Dot(along, normal);
            var step = along.Length();
            if (step == 0) continue;
            var side = Vector3.Cross(along / step, normal);
            for (var i = 0; i < positions.Length; i++)
            {
                var offset = positions[i] - line[k - 1].AsVector3();
                if (offset.LengthSquared() > (Reach + step) * (Reach + step) || Vector3.Dot(normals[i], normal) < SameSide) continue;
                offset -= normal * Vector3.Dot(offset, normal);
                var place = Vector3.Dot(offset, along) / step;
                var distance = (offset - along * (Math.Clamp(place, 0, step) / step)).Length();
                if (distance >= distances[i]) continue;
                distances[i] = distance;
                owners[i] = lines;
                var thickness = float.Lerp(line[k - 1].W, line[k].W, Math.Clamp(place / step, 0, 1));
                result[i] = new(Vector3.Dot(offset, side), thickness * (1 - Maths.SmoothStep(FadeFrom, Reach, distance)));
            }
        }
    }
}
