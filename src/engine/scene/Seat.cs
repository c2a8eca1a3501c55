using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Puts a figure that was aligned with a piece of furniture onto it, because their positions alone would put it inside.</summary>
static class Seat
{
    const float MaxLiftMetres = 0.9f;   // a table
    const float GiveMetres = 0.1f;   // cushions give way, and feet should stay on the floor
    const float MaxSlideMetres = 0.3f;   // on a bed the legs are meant to lie
    const float CalfMetres = 0.07f;   // half its thickness
    const float ReachMetres = 3;
    const float LeastFlatness = 0.9f;   // the sides of a pillow are steeper

    public static void Place(ArchiveActor figure, ArchiveBase furniture)
    {
        var surfaces = furniture.Object.AllBelow<MeshCollider>().ToList<Collider>();
        var skin = figure.Object.AllBelow<SkinCollider>().ToList<Collider>();
        var hips = figure.rig.GetBindingNode(BonePath.Hips)!.Position;
        // Not above the hips, which may be as far back as the backrest.
        if (!Physics.Ray(new(figure.SeenPosition + ReachMetres * Vector3.UnitY, -Vector3.UnitY), surfaces, out var top)) return;
        if (!Physics.Ray(new(hips - ReachMetres * Vector3.UnitY, Vector3.UnitY), skin, out var underside)) return;
        var lift = top.Point.Y - underside.Point.Y;
        // The figure is above the floor if it was aligned along the other axis before, and was put onto another part of the furniture.
        var height = figure.SeenPosition.Y - furniture.SeenPosition.Y;
        if (height < GiveMetres) height = 0;
        if (height + lift is > GiveMetres and < MaxLiftMetres)
            figure.Transform.Position += Clear(figure.rig, skin, surfaces, top.Point.Y, lift) * Vector3.UnitY;
        else if (Math.Abs(height + lift) <= GiveMetres)
        {
            figure.Transform.Position -= height * Vector3.UnitY;
            FreeLegs(figure, surfaces);
        }
    }

    /// <summary>
    /// How far the body must rise until no part of it is in the seat, which may be lower in the middle, between two cushions. What stands
    /// on the seat, such as a backrest, does not count, nor do the hips and legs of somebody who sits, because the legs hang.
    /// </summary>
    /// <param name="lift">The least result.</param>
    static float Clear(IKComponent rig, List<Collider> skin, List<Collider> seat, float seatHeight, float lift)
    {
        var ceiling = seatHeight + GiveMetres;
        var belowHips = seatHeight - lift - GiveMetres;
        var sits = Math.Min(Height(BonePath.LeftLeg), Height(BonePath.RightLeg)) > belowHips
            && Math.Min(Height(BonePath.LeftFoot), Height(BonePath.RightFoot)) < belowHips;
        var spine = rig.GetBindingNode(BonePath.Spine)!;
        foreach (var part in skin)
        {
            var toWorld = part.Transform.LocalToWorld;
            var renderer = part.Get<SkinnedRenderer>()!;
            foreach (var (i, vertex) in renderer.Bake().Positions.Index())
            {
                if (sits && !renderer.Bones[renderer.Mesh!.Skin!.Bones[i * 4]].IsWithin(spine)) continue;
                var point = Vector3.Transform(vertex, toWorld);
                if (ceiling - point.Y > lift && Physics.Ray(new(point with { Y = ceiling }, -Vector3.UnitY), seat, out var hit)
                    && hit.Normal.Y > LeastFlatness) lift = Math.Max(lift, hit.Point.Y - point.Y);
            }
        }
        return lift;

        float Height(BonePath joint) => rig.GetBindingNode(joint)!.Position.Y;
    }

    /// <summary>Moves somebody who sits on a deep seat forward until the lower legs hang in front of it.</summary>
    static void FreeLegs(ArchiveActor figure, List<Collider> seat)
    {
        var forward = figure.Seen.Forward;
        var slide = Math.Max(Covered(BonePath.LeftLeg, BonePath.LeftFoot), Covered(BonePath.RightLeg, BonePath.RightFoot));
        if (slide is > 0 and < MaxSlideMetres) figure.Transform.Position += slide * forward;

        float Covered(BonePath calf, BonePath foot)
        {
            var knee = figure.rig.GetBindingNode(calf)!.Position;
            var leg = figure.rig.GetBindingNode(foot)!.Position - knee;
            if (-leg.Y < leg.Length() / 2) return 0;   // it lies on the seat
            var fromFront = new Ray(knee + 0.3f * leg + ReachMetres * forward, -forward);
            return Physics.Ray(fromFront, seat, out var front) ? ReachMetres - front.Distance + CalfMetres : 0;
        }
    }
}
