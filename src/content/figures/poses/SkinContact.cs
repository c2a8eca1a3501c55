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

    /// <summary>How far the deepest point of a part lies below a surface.</summary>
    public static float Depth(SkinPoint[] part, SkinPoint[] surface)
    {
        const float Reach = 0.05f;
        var bounds = surface.Aggregate(Bounds.Empty, (box, p) => box.With(p.Position));
        return part.Where(p => bounds.Contains(p.Position)).AsParallel().Select(point =>
        {
            var nearest = Nearest(surface, point.Position);
            var offset = nearest.Position - point.Position;
            var depth = Vector3.Dot(offset, nearest.Normal);
            // A point that is not straight below its nearest vertex lies beyond the part's open end.
            return depth < Reach && depth > 0.9f * offset.Length() ? depth : 0;
        }).Append(0).Max();
    }

    /// <summary>The distance between the nearest vertices of two parts.</summary>
    public static float Gap(SkinPoint[] part, SkinPoint[] surface) =>
        part.AsParallel().Min(p => Vector3.Distance(p.Position, Nearest(surface, p.Position).Position));

    // Not MinBy: this loop is where the time goes.
    static SkinPoint Nearest(SkinPoint[] surface, Vector3 to)
    {
        var nearest = 0;
        var least = float.MaxValue;
        for (var i = 0; i < surface.Length; i++)
        {
            var distance = Vector3.DistanceSquared(surface[i].Position, to);
            if (distance >= least) continue;
            least = distance;
            nearest = i;
        }
        return surface[nearest];
    }
}
