using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Finds the lines that an artist would draw into folded cloth: few and flowing ones, along the deepest valleys. Each begins thick at a hem
/// or in a hollow such as an armpit, and tapers off, or reaches around the body and tapers off at both ends. Single strokes in the middle
/// of the cloth would look like dirt. Outlines draw them.
/// </summary>
/// <param name="normals">The means of the normals around each particle, so that they hardly show the folds.</param>
/// <param name="depths">How far folding has moved each particle below those around it, in metres, like all lengths here.</param>
sealed class FoldLines(Garment garment, Vector3[] positions, Vector3[] normals, float[] depths)
{
    const float DepthToStart = 0.0065f;
    const float DepthToGoOn = 0.001f;
    const float DeepFold = 0.008f;   // Its line is as thick as lines get.
    const float Shortest = 0.08f;
    const float Longest = 0.35f;
    const float Apart = 0.075f;
    const float Straight = 0.6f;     // the cosine of the largest turn from one particle to the next
    const float SameSide = 0.5f;     // the cosine of the largest angle between a line and the cloth that knows of it; less is under an arm
    const float LargestTurn = 0.8f;  // of a whole line, in radians; more is a hook
    const float ToEdge = 0.07f;      // the largest gap between a valley and the edge from which its line is drawn
    const float Ahead = 0.6f;        // the cosine of the largest turn towards that edge
    const float Around = 0.3f;       // the cosine of the smallest angle by which a line without an edge turns with the body
    const int SmoothingRounds = 12;  // A line along the edges of triangles is jagged.

    const float Reach = 0.035f;      // how far a line is known on both sides
    const float Flat = 0.65f;        // the length of the mean of normals; where it is less, as in armpits, cloth has no clear valleys

    readonly bool[] isTaken = new bool[positions.Length];
    readonly Vector2[] result = new Vector2[positions.Length];
    readonly float[] distances = [.. Enumerable.Repeat(Reach, positions.Length)];
    readonly int[] owners = new int[positions.Length];   // the number of the nearest line, or 0
    int lines;

    /// <summary>Returns the distance of each particle from a line, which is negative on one side, and the thickness of the line.</summary>
    public Vector2[] Find()
    {
        // What lies along a hem is not a fold.
        for (var i = 0; i < isTaken.Length; i++)
            isTaken[i] = normals[i].Length() < Flat || garment.NeighboursOf(i).Any(neighbour => garment.IsHem[neighbour]);
        foreach (var start in Enumerable.Range(0, positions.Length).Where(i => depths[i] > DepthToStart).OrderByDescending(i => depths[i]))
        {
            if (isTaken[start]) continue;
            var way = Follow(start, default);
            if (way.Count > 1) way = [.. Follow(start, positions[start] - positions[way[1]]).Skip(1).Reverse(), .. way];
            if (way.IndexOf(start) > way.Count / 2) way.Reverse();   // A fold is deepest near its origin.
            var edge = EdgeBefore(way);
            if (edge < 0)
            {
                way.Reverse();
                edge = EdgeBefore(way);
            }
            if (edge >= 0) way.Insert(0, edge);
            var line = Smooth(way);
            var length = LengthOf(line);
            Take(line);
            Vector3[] outward = [.. way.Select(i => normals[i])];
            if (length < Shortest || Math.Abs(TurnOf(line, outward)) > LargestTurn) continue;
            var isAround = Vector3.Dot(Maths.Normal(outward[0]), Maths.Normal(outward[^1])) < Around;
            if (edge < 0 && !isAround) continue;
            Draw(line, outward, length, thickness: Math.Min(depths[start] / DeepFold, 1), hasEdge: edge >= 0);
        }
        // Where one line is nearest on one side and another one on the other, they would draw a third between them.
        foreach (var edge in garment.Edges)
            if (owners[edge.A] != owners[edge.B] && owners[edge.A] * owners[edge.B] != 0)
                result[edge.A].Y = result[edge.B].Y = 0;
        return result;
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

    /// <summary>Returns the hem or hollow that a way comes from, or -1.</summary>
    int EdgeBefore(List<int> way)
    {
        var end = positions[way[0]];
        var back = Maths.Normal(end - positions[way[Math.Min(3, way.Count - 1)]]);
        var edge = -1;
        var nearest = ToEdge;
        for (var i = 0; i < positions.Length; i++)
        {
            if (!garment.IsHem[i] && normals[i].Length() is 0 or >= Flat) continue;   // It is 0 on the inside.
            var distance = Vector3.Distance(positions[i], end);
            if (distance >= nearest || Vector3.Dot(positions[i] - end, back) < Ahead * distance) continue;
            nearest = distance;
            edge = i;
        }
        return edge;
    }

    Vector3[] Smooth(List<int> way)
    {
        Vector3[] line = [.. way.Select(i => positions[i])];
        for (var round = 0; round < SmoothingRounds; round++)
            line = [.. line.Select((p, i) => i == 0 || i == line.Length - 1 ? p : (line[i - 1] + 2 * p + line[i + 1]) / 4)];
        return line;
    }

    static float LengthOf(Vector3[] line) => line.Zip(line.Skip(1), Vector3.Distance).Sum();

    /// <summary>Returns how far a line turns within the cloth, not with it around the body.</summary>
    static float TurnOf(Vector3[] line, Vector3[] outward)
    {
        var turn = 0f;
        for (var i = 1; i < line.Length - 1; i++)
            turn += Vector3.Dot(Vector3.Cross(Maths.Normal(line[i] - line[i - 1]), Maths.Normal(line[i + 1] - line[i])), outward[i]);
        return turn;
    }

    void Take(Vector3[] line)
    {
        for (var i = 0; i < positions.Length; i++)
            foreach (var point in line)
                isTaken[i] |= Vector3.DistanceSquared(point, positions[i]) < Apart * Apart;
    }

    void Draw(Vector3[] line, Vector3[] outward, float length, float thickness, bool hasEdge)
    {
        lines++;
        var start = 0f;
        for (var k = 1; k < line.Length; k++)
        {
            // Seen from above the cloth, the walls of a fold do not get in the way.
            var normal = Maths.Normal(outward[k]);
            var along = line[k] - line[k - 1];
            along -= normal * Vector3.Dot(along, normal);
            var step = along.Length();
            var side = Vector3.Cross(along / step, normal);
            for (var i = 0; i < positions.Length; i++)
            {
                var offset = positions[i] - line[k - 1];
                if (offset.LengthSquared() > (Reach + step) * (Reach + step) || Vector3.Dot(normals[i], normal) < SameSide) continue;
                offset -= normal * Vector3.Dot(offset, normal);
                var place = Vector3.Dot(offset, along) / step;
                var distance = (offset - along * (Math.Clamp(place, 0, step) / step)).Length();
                if (distance >= distances[i]) continue;
                distances[i] = distance;
                owners[i] = lines;
                var share = (start + place) / length;
                var fromThickest = hasEdge ? share : 2 * share - 1;
                result[i] = new(Vector3.Dot(offset, side), share is < 0 or > 1 ? 0 : thickness * (1 - fromThickest * fromThickest));
            }
            start += step;
        }
    }
}
