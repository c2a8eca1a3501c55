using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Keeps figures on the furniture on which they sit, lie or stand.</summary>
static class Seat
{
    internal const float GiveMetres = 0.1f;   // cushions give way, and the feet of those who sit should stay on the floor

    /// <summary>Puts a figure that was aligned with furniture onto it, because their positions alone would put it inside.</summary>
    public static void Place(ArchiveActor figure, ArchiveBase furniture)
    {
        var surfaces = Surfaces(furniture);
        var box = surfaces.Aggregate(Bounds.Empty, static (box, surface) => box.With(surface.WorldBounds));
        if (!TableTops.Suits(box) && box.Contains(figure.SeenPosition with { Y = box.Center.Y })) Rest(figure, surfaces);
    }

    /// <summary>Gives a figure another pose. If it rests on a piece of furniture, it does so in the new pose, too.</summary>
    public static void Keep(ArchiveActor figure, Action pose)
    {
        var seat = ConstraintCom.Get.Prevents(SublineOptMode.Move, figure.Transform) ? null : Below(figure);
        pose();
        if (seat != null) Rest(figure, seat);
    }

    static List<Collider> Surfaces(ArchiveBase furniture) => [.. furniture.Object.AllBelow<MeshCollider>()];

    /// <summary>The surfaces of the piece of furniture that carries the figure.</summary>
    static List<Collider>? Below(ArchiveActor figure)
    {
        var near = new List<Collider>();
        // Somebody who jumps is far above the place that the pose is relative to.
        Physics.ListNear(Underside.BoundsOf(figure).With(figure.SeenPosition).Grown(new(GiveMetres)), near);
        var held = ConstraintCom.Get.AttachedTo(figure.index, localPath: "").ToHashSet();
        var furniture = near.OfType<MeshCollider>().Select(static surface => surface.Object.Above<ArchiveProp>()).OfType<ArchiveProp>()
            .Where(prop => !held.Contains(prop.Object)).Distinct().ToArray();
        if (furniture.Length == 0) return null;
        var body = Underside.Of(figure);
        var (seat, area) = furniture.Select(Surfaces).Select(seat => (seat, Area: AreaOn(seat))).MaxBy(static seat => seat.Area);
        return area > 0 ? seat : null;

        int AreaOn(List<Collider> seat)
        {
            var relief = new Relief(seat, body.Bounds);
            return Math.Max(body.CellsOn(relief), body.Shadow.CellsOn(relief));
        }
    }

    static void Rest(ArchiveActor figure, List<Collider> seat)
    {
        var (move, value, _) = Search(figure, seat);
        if (HasRaisedFoot(figure.rig))
        {
            // Somebody who climbs stairs looks up them.
            var rotation = figure.Transform.Rotation;
            figure.Transform.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.PI) * rotation;
            var turned = Search(figure, seat);
            if (turned.IsOnStairs && turned.Value > value) move = turned.Move;
            else figure.Transform.Rotation = rotation;
        }
        if (move is { } found) figure.Transform.Position += found;
    }

    /// <summary>Whether one foot stands above the other. The raised foot of a runner is not level.</summary>
    static bool HasRaisedFoot(IKComponent rig)
    {
        const float LeastLevel = 0.99f;
        var (lower, upper) = Feet(rig);
        return upper.Position.Y - lower.Position.Y > GiveMetres && upper.Up.Y > LeastLevel;
    }

    static (Transform Lower, Transform Upper) Feet(IKComponent rig)
    {
        var left = rig.GetBindingNode(BonePath.LeftFoot)!;
        var right = rig.GetBindingNode(BonePath.RightFoot)!;
        return left.Position.Y < right.Position.Y ? (left, right) : (right, left);
    }

    /// <summary>Whether there is a stair between the feet, lower than the one below the upper foot.</summary>
    static bool IsOnStairs(IKComponent rig, Relief relief, Vector3 move)
    {
        var (lower, upper) = Feet(rig);
        var first = relief.SeatAt(lower.Position + move);
        var last = relief.SeatAt(upper.Position + move);
        return new[] { 0.25f, 0.5f, 0.75f }
            .Select(share => relief.SeatAt(Vector3.Lerp(lower.Position, upper.Position, share) + move))
            .Any(stair => stair > first + GiveMetres && stair < last - GiveMetres);
    }

    static (Vector3? Move, float Value, bool IsOnStairs) Search(ArchiveActor figure, List<Collider> seat)
    {
        var body = Underside.Of(figure);
        var relief = new Relief(seat, body.Bounds.Grown(new(SeatSearch.MaxSlideMetres)));
        if (body.IsInAir && body.CellsOn(relief) == 0) body = body.Shadow;
        var search = new SeatSearch(body, relief);
        if (search.Find() is not { } move) return default;
        // The front of a seat can be round, so how far the legs have to move depends on where they are.
        for (var i = 0; i < 2 && body.Sits; i++)
            move = search.Find(Vector3.Dot(move, body.Forward) + body.LegsInside(seat, move)) ?? move;
        var height = body.Ground + move.Y - relief.Floor;
        if (body.Sits && Math.Abs(height) <= GiveMetres) move.Y -= height;
        else move.Y = body.Lift(seat, move, SeatSearch.PrecisionMetres);
        return (move, search.Value, IsOnStairs(figure.rig, relief, move));
    }
}
