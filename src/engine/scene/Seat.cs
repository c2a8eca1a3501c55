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

    public static void Place(ArchiveActor figure, ArchiveBase furniture)
    {
        var surfaces = furniture.Object.AllBelow<MeshCollider>().ToList<Collider>();
        var skin = figure.Object.AllBelow<SkinCollider>().ToList<Collider>();
        var hips = figure.rig.GetBindingNode(BonePath.Hips)!.Position;
        // Not above the hips, which may be as far back as the backrest.
        if (!Physics.Ray(new(figure.SeenPosition + ReachMetres * Vector3.UnitY, -Vector3.UnitY), surfaces, out var top)) return;
        if (!Physics.Ray(new(hips - ReachMetres * Vector3.UnitY, Vector3.UnitY), skin, out var underside)) return;
        var lift = top.Point.Y - underside.Point.Y;
        if (lift is > GiveMetres and < MaxLiftMetres) figure.Transform.Position += lift * Vector3.UnitY;
        else if (Math.Abs(lift) <= GiveMetres) FreeLegs(figure, surfaces);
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
