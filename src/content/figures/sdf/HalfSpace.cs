using System.Numerics;

namespace Tovix.Content;

/// <summary>Everything behind a plane. The numbers are the plane's normal and a point on it.</summary>
sealed class HalfSpace(float[] n) : SdfShape
{
    readonly Vector3 normal = Vector3.Normalize(new(n[0], n[1], n[2]));
    readonly float offset = Vector3.Dot(Vector3.Normalize(new(n[0], n[1], n[2])), new(n[3], n[4], n[5]));

    public override float Distance(Vector3 p) => Vector3.Dot(p, normal) - offset;
}

/// <summary>The region in front of several planes, with rounded edges.</summary>
sealed class Wedge(float[] planes, float round) : SdfShape
{
    readonly HalfSpace[] halfSpaces = [.. planes.Chunk(6).Select(p => new HalfSpace(p))];

    public override float Distance(Vector3 p)
    {
        var d = -halfSpaces[0].Distance(p);
        foreach (var halfSpace in halfSpaces.AsSpan(1)) d = -SmoothMin(-d, halfSpace.Distance(p), round);
        return d;
    }
}
