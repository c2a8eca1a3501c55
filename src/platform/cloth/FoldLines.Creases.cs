using System.Numerics;

namespace Tovix.Platform;

sealed partial class FoldLines
{
    // Across a crease, from the low side to the high one: a ridge with a soft back and a steep wall, the sharp valley, and a long slope.
    const float Wide = 0.045f;       // on both sides of the valley
    const float Wall = 0.014f;
    const float Crisp = 0.008f;      // the distance within which Lit.glsl makes the valley sharp
    const float BackTilt = 0.6f;     // as tangents, like the others
    const float WallTilt = 1.4f;
    const float SlopeTilt = 0.45f;
    const float Full = 0.8f;         // the thickness of a line whose crease is that wide
    const float Narrowest = 0.4f;    // the part of its width at the ends of a line
    const float Tapering = 0.08f;    // the length over which lines end

    const float CreasesApart = 0.03f;

    // A valley that starts and ends far from where the cloth is pulled looks like a dent, unless it is one of the folds that sag across.
    const float CreaseAtPull = 0.02f;
    const float Across = 1.2f;       // the least strength of these
    const float DentMiddle = 0.04f;  // how far around a dent the cloth is smooth
    const float DentReach = 0.08f;   // and how far it is smoother

    // Of creases where the cloth is pulled:
    const float LeastPull = 0.03f;
    const float LeastPullToGoOn = 0.01f;
    const float StrongPull = 0.2f;
    const float ShortestPulledInk = 0.05f;
    const float LongestPull = 0.3f;  // to each side
    const float PullStep = 0.015f;
    const float PulledApart = 0.06f;
    const float LargestPulledTurn = 1;
    const float Inertia = 0.7f;      // Lines flow, even if the pull is uneven.

    Vector3[]? tilts;   // what creases add to the normals; null for drawn lines
    readonly float[] dents = new float[positions.Length];
    readonly float[] clear = new float[positions.Length];   // where folds are that stay

    /// <summary>
    /// Returns lines like <see cref="Find"/> for creases that light shows, and what these add to the normals. There are more of them in the
    /// valleys, and others where the cloth is pulled. Also returns how much of each particle's folds are dents, which nobody should see.
    /// </summary>
    /// <param name="folds">See <see cref="PulledCloth.FoldsAt"/>.</param>
    public (Vector2[] Lines, Vector3[] Tilts, float[] Dents) FindCreases(float[] depths, Vector3[] folds)
    {
        tilts = new Vector3[positions.Length];
        FindValleys(depths, DepthToStartCrease);
        for (var i = 0; i < dents.Length; i++) dents[i] *= 1 - clear[i];
        foreach (var start in Highest([.. folds.Select(static pull => pull.Length())], LeastPull))
        {
            if (isTaken[start]) continue;
            List<int> way = [start];
            List<Vector4> points = [PointAt(positions[start], start)];
            Trace(-folds[start]);
            way.Reverse();
            points.Reverse();
            Trace(folds[start]);
            var line = Smooth([.. points]);
            Take(line, PulledApart);
            var isFromPull = MathF.Min(FromPull(line[0]), FromPull(line[^1])) <= CreaseAtPull;
            if (isFromPull && InkOf(line) >= ShortestPulledInk && TurnOf(line, way) <= LargestPulledTurn) Draw(line, way);

            void Trace(Vector3 direction)
            {
                foreach (var (place, particle) in FollowPull(start, direction, folds))
                {
                    way.Add(particle);
                    points.Add(PointAt(place, particle));
                }
            }
        }
        return (result, tilts, dents);

        Vector4 PointAt(Vector3 place, int particle) => new(place, Maths.SmoothStep(0, StrongPull, folds[particle].Length()));
    }

    /// <summary>Returns the points of a line on one side of its start, and the particle next to each.</summary>
    IEnumerable<(Vector3 Place, int Particle)> FollowPull(int start, Vector3 direction, Vector3[] folds)
    {
        var here = start;
        var place = positions[start];
        direction = Maths.Normal(direction);
        for (var length = 0f; length < LongestPull; length += PullStep)
        {
            place += direction * PullStep;
            here = Nearest(place, here);
            if (isTaken[here] || folds[here].Length() < LeastPullToGoOn) yield break;
            var normal = Maths.Normal(normals[here]);
            place -= normal * Vector3.Dot(place - positions[here], normal);
            if (Vector3.DistanceSquared(place, positions[here]) > Reach * Reach) yield break;   // That is beyond a hem.
            yield return (place, here);
            var pull = Maths.Normal(folds[here]);
            direction = Vector3.Lerp(Vector3.Dot(pull, direction) < 0 ? -pull : pull, direction, Inertia);
            direction = Maths.Normal(direction - normal * Vector3.Dot(direction, normal));
        }
    }

    /// <summary>Sets the shares of all particles around a line to 1, and fades them out beyond.</summary>
    void Surround(Vector4[] line, float[] shares)
    {
        var range = Bounds.Of([.. line.Select(static point => point.AsVector3())]).Grown(new(2 * DentReach));
        Parallel.For(0, positions.Length, i =>
        {
            if (!range.Contains(positions[i])) return;
            var nearest = DentReach * DentReach;
            foreach (var point in line) nearest = MathF.Min(nearest, Vector3.DistanceSquared(point.AsVector3(), positions[i]));
            shares[i] = MathF.Max(shares[i], 1 - Maths.SmoothStep(DentMiddle, DentReach, MathF.Sqrt(nearest)));
        });
    }

    int Nearest(Vector3 place, int from)
    {
        while (true)
        {
            var nearest = from;
            foreach (var neighbour in garment.Coarse.NeighboursOf(from))
                if (Vector3.DistanceSquared(positions[neighbour], place) < Vector3.DistanceSquared(positions[nearest], place))
                    nearest = neighbour;
            if (nearest == from) return from;
            from = nearest;
        }
    }

    /// <summary>Lets the ends of a line fade, and puts the wall of its crease above the slope, as cloth hangs.</summary>
    void Shape(Vector4[] line, List<int> way)
    {
        for (var end = 0; end < 2; end++)
        {
            var length = 0f;
            for (var i = 0; i < line.Length; i++)
            {
                if (i > 0) length += Vector3.Distance(line[i].AsVector3(), line[i - 1].AsVector3());
                line[i].W *= Maths.SmoothStep(0, Tapering, length);
            }
            Array.Reverse(line);
        }
        if (Vector3.Cross((line[^1] - line[0]).AsVector3(), normals[way[way.Count / 2]]).Y < 0) return;
        Array.Reverse(line);
        way.Reverse();
    }

    /// <summary>Returns how far a line tilts the normal towards its one side, at a distance to that side.</summary>
    static float TiltAt(float distance, float thickness)
    {
        var size = Maths.SmoothStep(0, Full, thickness);
        return size * TiltAt(distance / float.Lerp(Narrowest, 1, size));
    }

    static float TiltAt(float distance)
    {
        // Triangles are too large for the jump between both sides.
        if (MathF.Abs(distance) < Crisp) return float.Lerp(TiltAt(-Crisp), TiltAt(Crisp), (distance + Crisp) / (2 * Crisp));
        if (distance > 0)
        {
            var height = MathF.Max(1 - distance / Wide, 0);
            return -SlopeTilt * height * height;
        }
        if (distance > -Wall) return WallTilt * (1 + distance / Wall);
        var back = MathF.Max((distance + Wide) / (Wide - Wall), 0);
        return -4 * BackTilt * back * (1 - back);
    }
}
