using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Moves hands and feet on which a pose leans to the nearest place where they find hold. On a small seat there may be nothing below them,
/// or something in their way.
/// </summary>
sealed class Hold(ArchiveActor figure, Relief seat)
{
    const float ReachMetres = 0.7f;
    const float TouchMetres = 0.05f;
    const float UnevenMetres = 0.03f;
    const float HangingMetres = 0.2f;
    const float ArmrestMetres = 0.3f;
    const float KneeMetres = 0.15f;
    const float LimbMetres = 0.04f;   // half the thickness of a child's
    const float LeastStretch = 0.35f;   // of the limb's length
    const float MostStretch = 0.99f;
    const float HeelMetres = 0.1f;   // behind the ankle
    const float HandMetres = 0.15f;   // from the middle of the hips
    const float FootMetres = 0.07f;

    static readonly (End End, BonePath Root, BonePath Joint, BonePath Tip)[] limbs =
    [
        (End.LeftHand, BonePath.LeftArm, BonePath.LeftForeArm, BonePath.LeftHand),
        (End.RightHand, BonePath.RightArm, BonePath.RightForeArm, BonePath.RightHand),
        (End.LeftFoot, BonePath.LeftUpLeg, BonePath.LeftLeg, BonePath.LeftFoot),
        (End.RightFoot, BonePath.RightUpLeg, BonePath.RightLeg, BonePath.RightFoot),
    ];

    readonly IKComponent rig = figure.rig;
    readonly float ground = figure.SeenPosition.Y;

    /// <summary>The hands and feet that are on the ground in the pose.</summary>
    Limb[] Resting => field ??= [.. limbs.Select(LimbOf).Where(limb => limb.Tip.Position.Y + limb.Sole.Y < ground + TouchMetres)];

    /// <param name="Sole">The lowest point of the hand or foot, relative to its bone.</param>
    sealed record Limb(End End, Transform Root, Transform Joint, Transform Tip, Vector3 Sole)
    {
        public bool IsFoot => End >= End.LeftFoot;
        public float Length => Vector3.Distance(Root.Position, Joint.Position) + Vector3.Distance(Joint.Position, Tip.Position);
    }

    /// <summary>Returns false if there is no room for somebody who kneels.</summary>
    public bool Settle()
    {
        var astray = Array.FindAll(Resting, limb => !IsOnSeat(limb));
        var knees = Array.FindAll(Resting, limb => limb.IsFoot && limb.Joint.Position.Y < ground + KneeMetres);
        if (knees.Length > 0)
        {
            if (Array.Exists(knees, knee => !IsFree(knee.Joint.Position, knee.Tip.Position))) return false;
            foreach (var foot in astray.Except(knees))
            {
                if (PlaceFor(foot) is not { } place) return false;
                rig.MoveEnd(foot.End, place);
            }
            return true;
        }
        if (!Array.Exists(Resting, static limb => !limb.IsFoot)) return true;
        foreach (var limb in astray)
            if (PlaceToLean(limb) is { } place) rig.MoveEnd(limb.End, place);
            else if (!limb.IsFoot) rig.MoveEnd(limb.End, limb.Root.Position - MostStretch * limb.Length * Vector3.UnitY);
        StandOnFeet();
        return true;
    }

    /// <summary>
    /// Lets somebody who sits as on a chair sit down on stairs: on the step from which the feet have the shortest way to others.
    /// Returns false if there is none.
    /// </summary>
    /// <param name="buttocks">The lowest point below the hips.</param>
    public bool SitOnStairs(Vector3 buttocks)
    {
        const int CellsPerStep = 2;
        const int Steps = (int)(ReachMetres / Underside.CellMetres / CellsPerStep);
        var feet = limbs.Skip(2).Select(LimbOf).ToArray();
        var start = figure.Transform.Position;
        var best = float.PositiveInfinity;
        var chosen = start;
        for (var step = -Steps; step <= Steps; step++)
        {
            var move = step * CellsPerStep * Underside.CellMetres * figure.Seen.Forward;
            var height = seat.SeatAt(buttocks + move);
            if (height < seat.Floor + Seat.GiveMetres) continue;
            figure.Transform.Position = start + move + (height - buttocks.Y) * Vector3.UnitY;
            var cost = move.Length() / 2 + feet.Sum(foot => PlaceFor(foot, isFree: true) is { } place
                ? Vector3.Distance(place, foot.Tip.Position) : float.PositiveInfinity);
            if (cost >= best) continue;
            best = cost;
            chosen = figure.Transform.Position;
        }
        figure.Transform.Position = chosen;
        if (best == float.PositiveInfinity) return false;
        foreach (var foot in feet) rig.MoveEnd(foot.End, PlaceFor(foot, isFree: true)!.Value);
        StandOnFeet();
        return true;
    }

    /// <summary>The next pose counts from where the lower foot stands now.</summary>
    void StandOnFeet()
    {
        var hips = rig.Hips.Position;
        var ground = limbs.Skip(2).Min(limb => Bone(limb.Tip).Position.Y + SoleOf(Bone(limb.Tip)).Y);
        figure.Transform.Position += (ground - figure.SeenPosition.Y) * Vector3.UnitY;
        rig.Hips.Position = hips;
    }

    Limb LimbOf((End End, BonePath Root, BonePath Joint, BonePath Tip) limb) =>
        new(limb.End, Bone(limb.Root), Bone(limb.Joint), Bone(limb.Tip), SoleOf(Bone(limb.Tip)));

    Transform Bone(BonePath path) => rig.GetBindingNode(path)!;

    /// <summary>Whether somebody who leans back finds hold for hands and feet after a move.</summary>
    public bool HasRoom(Vector3 move) => Array.TrueForAll(Resting, limb => IsOnSeat(limb, move) || PlaceToLean(limb, move) != null);

    float HeightAt(int x, int z) => Math.Max(seat[x, z], seat.Floor);
    float HeightAt(Vector3 point) => HeightAt(Underside.Cell(point.X), Underside.Cell(point.Z));

    bool IsOnSeat(Limb limb, Vector3 move = default) =>
        limb.Tip.Position + limb.Sole + move is var sole && Math.Abs(HeightAt(sole) - sole.Y) < TouchMetres;

    /// <summary>The feet of somebody who leans back do not stay on the edge of the seat, and no hand lies on top of the backrest.</summary>
    Vector3? PlaceToLean(Limb limb, Vector3 move = default) =>
        PlaceFor(limb, move, highest: ground + move.Y + (limb.IsFoot ? -HangingMetres : ArmrestMetres));

    /// <summary>The nearest place for a hand or foot after a move, or null.</summary>
    /// <param name="highest">The greatest height for it.</param>
    /// <param name="isFree">Whether nothing can be in its way.</param>
    Vector3? PlaceFor(Limb limb, Vector3 move = default, float highest = float.PositiveInfinity, bool isFree = false)
    {
        const int Steps = (int)(ReachMetres / Underside.CellMetres);
        var root = limb.Root.Position + move;
        var tip = limb.Tip.Position + move;
        var forward = figure.Seen.Forward;
        var right = Vector3.Cross(Vector3.UnitY, forward);
        var hips = rig.Hips.Position + move;
        var side = MathF.Sign(Vector3.Dot(root - hips, right)) * right;
        var length = limb.Length;
        var cellX = Underside.Cell(tip.X + limb.Sole.X);
        var cellZ = Underside.Cell(tip.Z + limb.Sole.Z);
        Vector3? best = null;
        var nearest = ReachMetres;
        for (var x = -Steps; x <= Steps; x++)
            for (var z = -Steps; z <= Steps; z++)
            {
                var height = HeightAt(cellX + x, cellZ + z);
                if (height > highest) continue;
                var place = tip + new Vector3(x, 0, z) * Underside.CellMetres;
                place.Y = height - limb.Sole.Y;
                if (Vector3.Distance(place, root) / length is < LeastStretch or > MostStretch) continue;
                var distance = Vector3.Distance(place, tip);
                if (distance >= nearest || !IsBesideBody(place - hips)) continue;
                if (limb.IsFoot && HeightAt(place - HeelMetres * forward) > place.Y) continue;
                // Hands also hold on to the edge of the seat, but not to that of a backrest.
                if (!IsFlat(place + limb.Sole, limb.IsFoot || height > ground + move.Y + TouchMetres ? 3 : 2)) continue;
                if (!isFree && !IsFree(Vector3.Lerp(root, place, 0.4f), place)) continue;
                nearest = distance;
                best = place;
            }
        return best;

        bool IsBesideBody(Vector3 fromHips)
        {
            var sideways = Vector3.Dot(fromHips, side);
            if (limb.IsFoot) return sideways > FootMetres;
            return sideways > HandMetres || sideways > FootMetres && Vector3.Dot(fromHips, forward) < -HandMetres;
        }
    }

    bool IsFlat(Vector3 sole, int leastSides)
    {
        var x = Underside.Cell(sole.X);
        var z = Underside.Cell(sole.Z);
        return new[] { HeightAt(x - 1, z), HeightAt(x + 1, z), HeightAt(x, z - 1), HeightAt(x, z + 1) }
            .Count(height => Math.Abs(height - sole.Y) < UnevenMetres) >= leastSides;
    }

    /// <summary>Whether nothing is in the way of a limb.</summary>
    bool IsFree(Vector3 from, Vector3 to)
    {
        const int Steps = 8;
        for (var i = 0; i < Steps; i++)
            if (Vector3.Lerp(from, to, i / (float)Steps) is var point && HeightAt(point) > point.Y - LimbMetres) return false;
        return true;
    }

    Vector3 SoleOf(Transform part)
    {
        var lowest = new Vector3(float.PositiveInfinity);
        foreach (var skin in figure.Object.AllBelow<SkinnedRenderer>())
        {
            var belongs = Array.ConvertAll(skin.Bones, bone => bone.IsWithin(part));
            if (!belongs.Contains(true)) continue;
            foreach (var (i, vertex) in skin.Bake().Positions.Index())
                if (belongs[skin.Mesh!.Skin!.Bones[i * 4]] && Vector3.Transform(vertex, skin.Transform.LocalToWorld) is var point
                    && point.Y < lowest.Y) lowest = point;
        }
        return lowest - part.Position;
    }
}
