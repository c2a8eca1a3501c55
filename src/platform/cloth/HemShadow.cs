using System.Numerics;
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>The thin, soft shadow below the loose hems of settled cloth. Without it, they would look painted on what they cover.</summary>
sealed class HemShadow
{
    const float Width = 0.035f;      // in metres, like all lengths here
    const float Darkness = 0.7f;
    const float Highest = 0.025f;    // A hem that is further above what it covers has no shadow there.
    const float Reach = 0.045f;
    const float Beside = 0.015f;     // The edge that covers a place is no further to its side.
    const float SameSide = 0.3f;     // the cosine of the largest angle between the cloth and what it covers

    const float DrawnReach = 0.1f;
    const float DrawnWidth = 0.05f;  // In a drawing, it is a wide shape.
    const float DrawnTilt = 2.2f;    // at the hem, as a part of the normal's length

    /// <param name="Away">The direction in which the cloth ends.</param>
    readonly record struct Edge(Vector3 Position, Vector3 Normal, Vector3 Away);

    readonly List<Edge> edges = [];
    readonly HashSet<Vector3> cells = [];   // those that an edge can reach

    public HemShadow(Garment garment, ContactPoint[] cloth)
    {
        for (var i = 0; i < cloth.Length; i++)
        {
            if (!garment.IsHem[i] || garment.Slack[i] == 0) continue;
            var away = Vector3.Zero;
            foreach (var neighbour in garment.Fine.NeighboursOf(i))
                if (!garment.IsHem[neighbour]) away += cloth[i].Position - cloth[neighbour].Position;
            if (away == Vector3.Zero) continue;
            edges.Add(new(cloth[i].Position, cloth[i].Normal, Maths.Normal(away)));
            // DrawnReach is about two cells.
            for (var k = 0; k < 125; k++) cells.Add(CellOf(cloth[i].Position) + new Vector3(k % 5 - 2, k / 5 % 5 - 2, k / 25 - 2));
        }
    }

    static Vector3 CellOf(Vector3 position) => Vector3.Round(position / Reach);

    /// <summary>
    /// Changes the normals of skin for drawn shading. Beyond a hem lies a shadow if light comes over the cloth, so the skin there turns to
    /// where the cloth ends.
    /// </summary>
    /// <param name="motions">The matrices that moved the places from the rest pose, in which the normals are.</param>
    public void Tilt(Vector3[] normals, Func<int, ContactPoint> places, Matrix4x4[] motions)
    {
        for (var i = 0; i < normals.Length; i++)
        {
            var tilt = TiltAt(places(i));
            if (tilt != default) normals[i] += Vector3.TransformNormal(tilt, DressedPose.Inverse(motions[i]));
        }
    }

    Vector3 TiltAt(ContactPoint place)
    {
        var (position, normal) = place;
        if (!cells.Contains(CellOf(position))) return default;
        var (sum, away, distance) = (0f, Vector3.Zero, 0f);
        foreach (ref readonly var edge in CollectionsMarshal.AsSpan(edges))
        {
            var fromEdge = position - edge.Position;
            var weight = MathF.Max(1 - fromEdge.LengthSquared() / (DrawnReach * DrawnReach), 0) * Vector3.Dot(normal, edge.Normal);
            if (weight <= 0) continue;
            weight *= weight;
            sum += weight;
            away += edge.Away * weight;
            distance += Vector3.Dot(fromEdge, edge.Away) * weight;
        }
        if (sum == 0) return default;
        var along = Maths.Normal(away - normal * Vector3.Dot(away, normal));
        return along * (DrawnTilt * Math.Clamp(1 - distance / sum / DrawnWidth, 0, 1));
    }

    /// <summary>Adds the share of the ambient light that each place lacks.</summary>
    public void AddTo(float[] shares, Func<int, ContactPoint> places)
    {
        for (var i = 0; i < shares.Length; i++) shares[i] += At(places(i));
    }

    float At(ContactPoint place)
    {
        var (position, normal) = place;
        if (!cells.Contains(CellOf(position))) return 0;
        var nearest = Reach * Reach;
        var result = 0f;
        foreach (ref readonly var edge in CollectionsMarshal.AsSpan(edges))
        {
            var toEdge = edge.Position - position;
            var squared = toEdge.LengthSquared();
            if (squared >= nearest || Vector3.Dot(normal, edge.Normal) < SameSide) continue;
            nearest = squared;
            var along = Maths.Normal(edge.Away - normal * Vector3.Dot(edge.Away, normal));   // Hems stand off.
            var height = Vector3.Dot(toEdge, normal);
            var aside = MathF.Abs(Vector3.Dot(toEdge, Vector3.Cross(normal, along)));
            // The covered side is dark, so that the edge is, too.
            result = Math.Clamp(1 + Vector3.Dot(toEdge, along) / Width, 0, 1) * Math.Clamp(1 - MathF.Abs(height) / Highest, 0, 1)
                * Math.Clamp(2 - aside / Beside, 0, 1);
        }
        return Darkness * result * result;
    }
}
