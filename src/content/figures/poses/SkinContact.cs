using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Measures where parts of posed figures touch. Lengths are in metres.</summary>
static class SkinContact
{
    static readonly string[][] chains =
    [
        ["Trunk", "Head"],
        ["LeftArm", "LeftForeArm", "LeftHand"],
        ["RightArm", "RightForeArm", "RightHand"],
        ["LeftUpLeg", "LeftLeg", "LeftFoot"],
        ["RightUpLeg", "RightLeg", "RightFoot"],
    ];

    public static bool AreJoined(SkinPoint a, SkinPoint b) =>
        a.Figure == b.Figure && chains.Any(chain => chain.Contains(a.Part) && chain.Contains(b.Part));

    /// <summary>How far the skin is above the ground. Flesh that carries weight gives way, so it counts from inside the ground.</summary>
    public static float Clearance(IEnumerable<SkinPoint> skin) => skin.Min(static p => p.Position.Y + Softness(p.Part));

    static float Softness(string part) => part switch
    {
        "Trunk" or "LeftUpLeg" or "RightUpLeg" => 0.025f,
        "LeftArm" or "RightArm" => 0.02f,
        "LeftLeg" or "RightLeg" => 0.01f,
        _ => 0,
    };

    /// <summary>How far the deepest point of a part lies below a surface.</summary>
    public static float Depth(SkinPoint[] part, SkinPoint[] points)
    {
        const float Reach = 0.05f;
        var bounds = points.Aggregate(Bounds.Empty, (box, p) => box.With(p.Position));
        var candidates = part.Where(p => bounds.Contains(p.Position)).ToArray();
        if (candidates.Length == 0) return 0;
        var surface = new SkinSurface(points);
        return candidates.AsParallel().Max(point =>
        {
            var nearest = points[surface.Nearest(point.Position)];
            var offset = nearest.Position - point.Position;
            var depth = Vector3.Dot(offset, nearest.Normal);
            // A point that is not straight below its nearest vertex lies beyond the part's open end.
            return depth > 0 && depth < Reach && depth > 0.9f * offset.Length() ? depth : 0;
        });
    }

    /// <summary>The distance between the nearest vertices of two parts.</summary>
    public static float Gap(SkinPoint[] part, SkinPoint[] points)
    {
        var surface = new SkinSurface(points);
        return part.AsParallel().Min(p => Vector3.Distance(p.Position, points[surface.Nearest(p.Position)].Position));
    }
}
