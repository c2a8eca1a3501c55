using System.Numerics;

namespace Tovix.Content;

/// <summary>Half of space: all that lies behind a plane. Its normal, then a point of it.</summary>
sealed class Wall(float[] n) : Form
{
    readonly Vector3 normal = Vector3.Normalize(new(n[0], n[1], n[2]));
    readonly float offset = Vector3.Dot(Vector3.Normalize(new(n[0], n[1], n[2])), new(n[3], n[4], n[5]));

    public override float Distance(Vector3 p) => Vector3.Dot(p, normal) - offset;
}

/// <summary>What lies before every one of several planes, its edges rounded.</summary>
sealed class Wedge(float[] planes, float round) : Form
{
    readonly Wall[] walls = [.. planes.Chunk(6).Select(p => new Wall(p))];

    public override float Distance(Vector3 p)
    {
        var d = -walls[0].Distance(p);
        foreach (var wall in walls.AsSpan(1)) d = -Join(-d, wall.Distance(p), round);
        return d;
    }
}
