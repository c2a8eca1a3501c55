using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Keeps figures on the furniture on which they sit, lie or stand.</summary>
static class Seat
{
    internal const float GiveMetres = 0.1f;   // cushions give way, and the feet of those who sit should stay on the floor
    const float MaxSeatMetres = 0.6f;   // anything higher is rather a table
    const float ThicknessMetres = 0.25f;   // from a bone to the ground below it

    /// <summary>Puts a figure that was aligned with furniture onto it, because their positions alone would put it inside.</summary>
    public static void Place(ArchiveActor figure, ArchiveBase furniture)
    {
        var surfaces = Surfaces(furniture);
        var box = BoxOf(surfaces);
        if (TableTops.Suits(box) || !box.Contains(figure.SeenPosition with { Y = box.Center.Y })) return;
        LieAlong(figure, surfaces);
        if (!Climb(figure, surfaces)) Rest(figure, surfaces);
    }

    /// <summary>
    /// Gives a figure another pose. If it rests on a piece of furniture, it does so in the new pose, too. If it gets up, it stands in front
    /// of the furniture, and sits down on that again.
    /// </summary>
    public static void Keep(ArchiveActor figure, Action pose)
    {
        if (ConstraintCom.Get.Prevents(SublineOptMode.Move, figure.Transform))
        {
            pose();
            return;
        }
        var stood = Stands(figure);
        var lay = IsLying(figure);
        var (seat, carriesHips) = Below(figure);
        var sat = carriesHips || Underside.IsSitting(figure.rig);
        var wasOnGround = IsOnGround(figure, BonePath.Hips);
        var touched = SpaceOf(figure);
        var hips = figure.rig.Hips.Position;
        var settled = figure.rig.GetHumanPose();
        pose();
        var sits = Underside.IsSitting(figure.rig);
        // Who sits or lies on the floor stays there in another such pose.
        var behind = sat || wasOnGround && (seat != null || IsOnGround(figure, BonePath.Hips)) ? null : Behind(figure, touched);
        if (behind is var (chair, way) && (sits || IsOnGround(figure, BonePath.Hips))) SitBack(figure, chair, way);
        else if (behind is var (obstacle, _) && IsInside(figure, obstacle)) StepOff(figure, obstacle);
        else if (seat != null)
        {
            if (carriesHips && FindsSameHold(figure, seat, hips, settled)) return;
            var getsUp = !stood && Stands(figure);
            if (!lay) LieAlong(figure, seat);
            if (!Climb(figure, seat) && !(getsUp && StepOff(figure, seat))) Rest(figure, seat);
        }
    }

    /// <summary>Gives a figure a pose for which others come to it. There is no room for them on a seat.</summary>
    public static void Leave(ArchiveActor figure, Action pose)
    {
        var isFixed = ConstraintCom.Get.Prevents(SublineOptMode.Move, figure.Transform);
        var seat = isFixed || Stands(figure) ? null : Below(figure).Seat;
        pose();
        if (seat != null) StepOff(figure, seat);
    }

    /// <summary>Whether only the feet carry the body, or nothing does.</summary>
    static bool Stands(ArchiveActor figure) => !Underside.IsSitting(figure.rig)
        && !IsOnGround(figure, BonePath.Hips) && !IsOnGround(figure, BonePath.LeftLeg) && !IsOnGround(figure, BonePath.RightLeg);

    internal static bool IsLying(ArchiveActor figure)
    {
        const float LeastSlope = 0.5f;
        var acrossHips = figure.rig.GetBindingNode(BonePath.LeftUpLeg)!.Position - figure.rig.GetBindingNode(BonePath.RightUpLeg)!.Position;
        return IsOnGround(figure, BonePath.Neck) || Math.Abs(acrossHips.Y) > LeastSlope * acrossHips.Length();
    }

    /// <summary>Turns somebody who lies along the longer side of the furniture, with the head or the back to its back.</summary>
    static void LieAlong(ArchiveActor figure, List<Collider> furniture)
    {
        if (!IsLying(figure) || ConstraintCom.Get.Prevents(SublineOptMode.Rotate, figure.Transform)) return;
        if (furniture[0].Object.Above<ArchiveProp>()?.Transform is not { } prop) return;
        var toProp = Matrix4x4.CreateFromQuaternion(prop.Rotation.Inverse());
        var size = furniture.Cast<MeshCollider>().Aggregate(Bounds.Empty, (box, surface) =>
            box.With(surface.Mesh!.Bounds.Transformed(surface.Transform.LocalToWorld * toProp))).Size;
        var hips = figure.rig.Hips.Position;
        var toHead = figure.rig.GetBindingNode(BonePath.Neck)!.Position - hips;
        var turn = size.X < size.Z ? Heading(-prop.Forward) - Heading(toHead) : Heading(prop.Forward) - Heading(figure.Seen.Forward);
        figure.Transform.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, turn) * figure.Transform.Rotation;
        figure.Transform.Position += hips - figure.rig.Hips.Position;

        static float Heading(Vector3 direction) => MathF.Atan2(direction.X, direction.Z);
    }

    /// <summary>Whether somebody who sits on the ground leans on a hand.</summary>
    internal static bool LeansBack(ArchiveActor figure)
    {
        const float WristMetres = 0.1f;
        return IsOnGround(figure, BonePath.Hips) && !IsLying(figure)
            && (IsOnGround(figure, BonePath.LeftHand, WristMetres) || IsOnGround(figure, BonePath.RightHand, WristMetres));
    }

    static bool IsOnGround(ArchiveActor figure, BonePath bone, float thicknessMetres = ThicknessMetres) =>
        figure.rig.GetBindingNode(bone)!.Position.Y < figure.SeenPosition.Y + thicknessMetres;

    /// <summary>Puts somebody onto the floor near a seat, if possible in front of it. Returns whether there is room.</summary>
    static bool StepOff(ArchiveActor figure, List<Collider> seat)
    {
        const float StepMetres = 0.05f;
        const float FloorGapMetres = 0.05f;
        const float ReachMetres = 2;   // from the middle of a bed
        const int Steps = (int)(ReachMetres / StepMetres);
        var floor = MathF.Round(BoxOf(seat).Min.Y, 2);
        var lift = floor - figure.SeenPosition.Y;
        // Grown, because the seat would still carry somebody who shares a cell with it.
        var body = Underside.Of(figure).Bounds.Grown(new(Underside.CellMetres)) + lift * Vector3.UnitY;
        body = body with { Min = body.Min with { Y = floor + FloorGapMetres } };
        var held = HeldBy(figure);
        var space = body.Grown(new(ReachMetres));
        var surfaces = new NearbySurfaces(space, IsObstacle);
        var furniture = seat[0].Object.Above<ArchiveProp>();
        var others = new NearbySurfaces(space, node => IsObstacle(node) && node != furniture);
        var forward = figure.Seen.Forward;
        var range = Enumerable.Range(-Steps, 2 * Steps + 1);
        var moves = from x in range
                    from z in range
                    let move = new Vector3(x, 0, z) * StepMetres
                    orderby 2 * move.Length() - Vector3.Dot(move, forward)   // rather in front of a chair than beside it
                    where !surfaces.Touch(body + move)
                    select (Vector3?)move;
        var middle = Bounds.Around(figure.SeenPosition with { Y = body.Center.Y }, new(StepMetres, body.Size.Y, StepMetres));
        if ((moves.FirstOrDefault(move => IsWayFree(move!.Value)) ?? moves.FirstOrDefault()) is not { } way) return false;
        figure.Transform.Position += way + lift * Vector3.UnitY;
        return true;

        bool IsObstacle(ArchiveBase? node) => node != null && node != figure && !held.Contains(node.Object);

        // Nobody gets up through a table.
        bool IsWayFree(Vector3 way)
        {
            var steps = (int)(way.Length() / StepMetres);
            return !Enumerable.Range(1, steps).Any(i => others.Touch(middle + way * i / steps));
        }
    }

    /// <summary>The furniture behind somebody who stood on the same floor, and the way to the nearest place on it.</summary>
    /// <param name="touched">Where it has to be, unless the figure would sit in the air without it.</param>
    static (List<Collider> Furniture, Vector3 Way)? Behind(ArchiveActor figure, Bounds touched)
    {
        const float ReachMetres = 0.8f;
        const float BesideMetres = 0.5f;   // who gets up from a table stands beside the chair
        const float BackMetres = 0.15f;   // half its width
        var place = figure.SeenPosition;
        var forward = figure.Seen.Forward;
        var sits = Underside.IsSitting(figure.rig);
        var canRest = !Stands(figure);
        Bounds[] spaces = sits
            ? [Bounds.Of([place]).Grown(new(BesideMetres)), Bounds.Of([place, place - ReachMetres * forward]).Grown(new(BackMetres))]
            : [touched];
        return (from furniture in Furniture(figure, spaces.Aggregate(static (all, space) => all.With(space)))
                let box = BoxOf(furniture)
                where Math.Abs(box.Min.Y - place.Y) < GiveMetres && Array.Exists(spaces, box.Intersects)
                where canRest || IsInside(figure, furniture)
                let seat = Search(figure, furniture)
                where seat != null && Vector3.Dot(seat.Move, forward) < seat.Move.Length() / 2
                where !canRest || seat.SeatMetres < MaxSeatMetres
                where !sits || !FacesBackrest(furniture, figure.rig.Hips.Position + seat.Move)
                orderby seat.Move.Length()
                select ((List<Collider>, Vector3)?)(furniture, seat.Move)).FirstOrDefault();

        bool FacesBackrest(List<Collider> furniture, Vector3 hips)
        {
            const float LapMetres = 0.4f;
            var centre = (hips + forward * LapMetres / 2) with { Y = place.Y + MaxSeatMetres + LapMetres / 2 };
            var toLap = Matrix4x4.CreateTranslation(-centre) * Matrix4x4.CreateFromQuaternion(Quaternion.Inverse(figure.Seen.Rotation));
            return furniture.Exists(surface => ((MeshCollider)surface).Touches(toLap, new(BackMetres, LapMetres / 2, LapMetres / 2)));
        }
    }

    /// <summary>Everybody else who is on a piece of furniture or touches it.</summary>
    static ArchiveActor[] Others(ArchiveActor figure, List<Collider> furniture)
    {
        var box = BoxOf(furniture);
        return [.. AssetsCom.Actors.Where(other =>
            other != figure && other.Object.Active && Underside.BoundsOf(other).Intersects(box))];
    }

    static bool IsInside(ArchiveActor figure, List<Collider> furniture)
    {
        var body = Underside.Of(figure);
        return body.IsInside(new(furniture, body.Bounds));
    }

    static void SitBack(ArchiveActor figure, List<Collider> seat, Vector3 way)
    {
        // The search prefers near places, so from outside it would only find the edge.
        const float EdgeMetres = 0.35f;
        LieAlong(figure, seat);
        var box = BoxOf(seat);
        var inner = Vector3.Max(box.Extents - new Vector3(EdgeMetres), Vector3.Zero);
        figure.Transform.Position += way with { Y = 0 };
        var edge = figure.Transform.Position;
        var hips = figure.rig.Hips.Position;
        figure.Transform.Position += (Vector3.Clamp(hips, box.Center - inner, box.Center + inner) - hips) with { Y = 0 };
        var place = Search(figure, seat);
        if (place is not { SeatMetres: < MaxSeatMetres })   // an armrest
        {
            figure.Transform.Position = edge;
            place = Search(figure, seat);
        }
        Rest(figure, seat, place);
    }

    static Bounds BoxOf(List<Collider> furniture) =>
        furniture.Aggregate(Bounds.Empty, static (box, surface) => box.With(surface.WorldBounds));

    /// <summary>Whether somebody in the middle could not let the legs hang from an edge.</summary>
    static bool IsPlatform(Bounds box) => Math.Min(box.Extents.X, box.Extents.Z) > SeatSearch.MaxSlideMetres;

    static HashSet<SceneObject> HeldBy(ArchiveActor figure) =>
    [
        .. ConstraintCom.Get.AttachedTo(figure.index, localPath: ""),
        .. figure.Object.AllBelow<ArchiveProp>().Select(static prop => prop.Object),
    ];

    static List<Collider> Surfaces(ArchiveBase furniture) => [.. furniture.Object.AllBelow<MeshCollider>()];

    /// <summary>The body and what it touches. Somebody who jumps is far above the place that the pose is relative to.</summary>
    static Bounds SpaceOf(ArchiveActor figure) => Underside.BoundsOf(figure).With(figure.SeenPosition).Grown(new(GiveMetres));

    /// <summary>The surfaces of each piece of furniture in a space, without platforms, which are floors.</summary>
    static List<Collider>[] Furniture(ArchiveActor figure, Bounds space)
    {
        var near = new List<Collider>();
        Physics.ListNear(space, near);
        var held = HeldBy(figure);
        return [.. near.OfType<MeshCollider>().Select(static surface => surface.Object.Above<ArchiveProp>()).OfType<ArchiveProp>()
            .Where(prop => !held.Contains(prop.Object)).Distinct().Select(Surfaces).Where(static surfaces => !IsPlatform(BoxOf(surfaces)))];
    }

    /// <summary>The surfaces of the piece of furniture that carries the figure, if any, and whether the hips are on it.</summary>
    static (List<Collider>? Seat, bool CarriesHips) Below(ArchiveActor figure)
    {
        var furniture = Furniture(figure, SpaceOf(figure));
        if (furniture.Length == 0) return default;
        var body = Underside.Of(figure);
        var (seat, area) = furniture.Select(seat => (seat, Area: AreaOn(seat))).MaxBy(static seat => seat.Area);
        return area > 0 ? (seat, area == int.MaxValue && figure.rig.Hips.Position.Y < body.Buttocks.Y + ThicknessMetres) : default;

        int AreaOn(List<Collider> seat)
        {
            var relief = new Relief(seat, body.Bounds);
            // The feet of somebody who leans back on a seat may be far below it.
            var hips = Math.Abs(relief.SeatAt(body.Buttocks) - body.Buttocks.Y) < GiveMetres && relief.SeatAt(body.Buttocks) > relief.Floor;
            return hips ? int.MaxValue : Math.Max(body.CellsOn(relief), body.Shadow.CellsOn(relief));
        }
    }

    /// <summary>
    /// Whether hands and feet that had to find hold have it in the same places again, because the pose is the same. A search could lead
    /// elsewhere, because it would begin with the hands and feet of the pose itself.
    /// </summary>
    static bool FindsSameHold(ArchiveActor figure, List<Collider> seat, Vector3 hips, HumanPose settled)
    {
        const float SameDegrees = 0.5f;
        var hasOtherTrunk = Maths.Angle(figure.rig.GetHumanPose().Rotation, settled.Rotation) > SameDegrees;   // only limbs find hold
        if (hasOtherTrunk || !GroupPose.IsEdited(figure, settled)) return false;
        var posed = figure.rig.State;
        var place = figure.Transform.Position;
        figure.Transform.Position += hips - figure.rig.Hips.Position;
        var hold = new Hold(figure, ReliefAround(figure, seat));
        if (Underside.IsSitting(figure.rig)) hold.SitOnStairs(Underside.Of(figure).Buttocks);
        else hold.Settle();
        if (!GroupPose.IsEdited(figure, settled)) return true;
        figure.rig.State = posed;
        figure.Transform.Position = place;
        return false;
    }

    static Relief ReliefAround(ArchiveActor figure, List<Collider> seat) =>
        new(seat, Underside.BoundsOf(figure).Grown(new(SeatSearch.MaxSlideMetres)));

    static void Rest(ArchiveActor figure, List<Collider> seat) => Rest(figure, seat, Search(figure, seat));

    static void Rest(ArchiveActor figure, List<Collider> seat, Found? place)
    {
        if (place == null)
        {
            if (Others(figure, seat).Length > 0) StepOff(figure, seat);
            return;
        }
        var sits = Underside.IsSitting(figure.rig);
        // Not from the place that was found: who is already on the best step would leave it then.
        if (sits && place.IsInAir && new Hold(figure, ReliefAround(figure, seat)).SitOnStairs(Underside.Of(figure).Buttocks)) return;
        figure.Transform.Position += place.Move;
        if (sits) return;
        var relief = ReliefAround(figure, seat);
        var hasHold = IsLying(figure) ? Underside.Of(figure).RestsOn(relief)
            : Stands(figure) ? Underside.Of(figure) is var body && (body.IsInAir || body.CellsOn(relief) > 0)
            : new Hold(figure, relief).Settle();
        if (!hasHold) StepOff(figure, seat);
    }

    /// <summary>Lets somebody who climbs look up the stairs, with both feet on them. Returns whether that is so.</summary>
    static bool Climb(ArchiveActor figure, List<Collider> stairs)
    {
        if (!HasRaisedFoot(figure.rig)) return false;
        var ahead = Search(figure, stairs);
        var rotation = figure.Transform.Rotation;
        figure.Transform.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.PI) * rotation;
        var place = Search(figure, stairs);
        if (place is not { IsOnStairs: true } || place.Value < ahead?.Value)
        {
            figure.Transform.Rotation = rotation;
            place = ahead;
        }
        if (place is not { IsOnStairs: true }) return false;
        figure.Transform.Position += place.Move;
        return true;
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

    /// <param name="Move">How the figure has to move to get there.</param>
    /// <param name="SeatMetres">The height above the floor.</param>
    /// <param name="Value">What the place offers; see <see cref="SeatSearch"/>.</param>
    sealed record Found(Vector3 Move, float SeatMetres, float Value, bool IsInAir, bool IsOnStairs);

    /// <summary>Finds the nearest place, if need be beside somebody else, but not on the armrest or the back.</summary>
    static Found? Search(ArchiveActor figure, List<Collider> seat)
    {
        var place = Search(figure, seat, []);
        var others = Others(figure, seat);
        if (place == null || others.Length == 0) return place;
        var free = Search(figure, seat, others, place.Move.Y);
        return free != null && Math.Abs(free.Move.Y - place.Move.Y) < GiveMetres ? free : null;
    }

    /// <param name="lift">The rise that a place should require, if only such places are of use.</param>
    static Found? Search(ArchiveActor figure, List<Collider> seat, ArchiveActor[] others, float? lift = null)
    {
        var body = Underside.Of(figure);
        var relief = new Relief(seat, body.Bounds.Grown(new(SeatSearch.MaxSlideMetres)));
        foreach (var other in others) relief.Occupy(Underside.Of(other));
        if (body.IsInAir && body.CellsOn(relief) == 0) body = body.Shadow;
        var leansBack = LeansBack(figure);
        Predicate<Vector3> hasRoom = leansBack ? new Hold(figure, relief).HasRoom : new LegRoom(body, seat).IsFree;
        var search = new SeatSearch(body, relief, move => (lift == null || Math.Abs(move.Y - lift.Value) < GiveMetres) && hasRoom(move));
        if (search.Find() is not { } move) return null;
        move.Y = leansBack ? relief.SeatAt(body.Hips + move) - body.Ground
            : search.ReachesFloor(move.Y) ? search.ToFloor
            : body.Lift(seat, move, SeatSearch.PrecisionMetres);
        var isInAir = body.Hips.Y + move.Y > relief.SeatAt(body.Hips + move) + GiveMetres / 2;
        return new(move, body.Hips.Y + move.Y - relief.Floor, search.Value, isInAir, IsOnStairs(figure.rig, relief, move));
    }
}
