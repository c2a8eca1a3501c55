using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Brings the end of a limb to its goal by two turns. Only the differences of angles are applied, so a goal
/// where the end is already changes nothing.
/// </summary>
static class LimbBend
{
    const float SharpestFold = 25 * Maths.Radians;   // between the two segments
    const float CloseEnough = 2e-5f;                   // metres that the end may be off
    const int MostPasses = 8;                        // nearly always one is enough

    public static float Length(Skeleton s, Limb limb) =>
        (s.Position[limb.Lower] - s.Position[limb.Upper]).Length() + (s.Position[limb.End] - s.Position[limb.Lower]).Length();

    public static void Store(Skeleton s, Limb limb)
    {
        limb.Kept.Store();
        limb.Edited = false;
        var toModel = s.ModelRotation.Back();
        limb.HeldCarrier = toModel * s.Turned(limb.Carrier);
        var way = Maths.Normal(s.Position[limb.End] - s.Position[limb.Upper]);
        if (way == Vector3.Zero) way = (-Vector3.UnitY).By(s.Turned(limb.Upper));
        var bend = (s.Position[limb.Lower] - s.Position[limb.Upper]).Across(way);
        var length = Length(s, limb);
        limb.HeldWay = way.By(toModel);
        limb.HeldPole = Pole(s, limb, way, bend, length > 0 ? bend.Length() / length : 0).By(toModel);
    }

    public static void Solve(Skeleton s, Limb limb, float share)
    {
        var (upper, lower, last) = (s.LocalRotation[limb.Upper], s.LocalRotation[limb.Lower], s.LocalRotation[limb.End]);
        var grip = s.Rotation[limb.Lower].Back() * s.Rotation[limb.End];

        Reach(s, limb);
        TurnEnd(s, limb, grip);
        if (share >= 1) return;
        s.LocalRotation[limb.Upper] = Turns.Mix(upper, s.LocalRotation[limb.Upper], share);
        s.LocalRotation[limb.Lower] = Turns.Mix(lower, s.LocalRotation[limb.Lower], share);
        s.LocalRotation[limb.End] = Turns.Mix(last, s.LocalRotation[limb.End], share);
        s.Update(limb.Path);
    }

    static void Reach(Skeleton s, Limb limb)
    {
        var (root, goal) = (s.Position[limb.Upper], limb.Goal);
        var middle = limb.Centre.By(s.Turned(limb.Carrier));
        var pole = Vector3.Zero;
        float gain = 1, nearest = 0, farthest = 0, leftover = 0;
        for (var pass = 0; pass < MostPasses; pass++)
        {
            var (joint, end) = (s.Position[limb.Lower], s.Position[limb.End]);
            float upper = (joint - root).Length(), lower = (end - joint).Length(), length = upper + lower, reach = (end - root).Length();
            if (upper < 1e-5f || lower < 1e-5f) return;   // a bone scaled away
            if (pass == 0 && limb.BendGoal == null && (goal - end).Length() < 1e-5f) return;   // a straight limb would creep

            var wayNow = reach > 1e-4f ? (end - root) / reach : (joint - root) / upper;
            var bend = (joint - root).Across(wayNow);
            var bent = bend.Length() / length;
            pole = pass == 0 ? Pole(s, limb, wayNow, bend, bent) : Maths.Normal(pole.Across(wayNow));

            if (pass == 0) nearest = Math.Clamp(MathF.Sqrt(upper * upper + lower * lower - 2 * upper * lower * MathF.Cos(SharpestFold)), 1e-4f, Math.Max(reach, 1e-4f));
            farthest = Math.Max(farthest, length);
            var far = (goal - root).Length();
            var wanted = Math.Clamp(far, nearest, farthest);
            var way = far > 1e-4f ? Vector3.Normalize(goal - root) : wayNow;

            var swing = Turns.Through(middle, wayNow, way);
            var ahead = pole.By(swing);
            float swivel = 0;
            if (limb.BendGoal is { } bendGoal && limb.BendWeight > 0 && Maths.IsFinite(bendGoal))
            {
                var toward = (bendGoal - root).Across(way);
                if (toward.Length() is > 1e-4f and < 1e15f)
                {
                    var angle = Turns.AngleAbout(way, bent > 0.002f ? bend.By(swing) : ahead, toward);
                    // A goal close to the line from root to end says little about the side: counted fully, it would spin a straight limb.
                    if (pass == 0) leftover = angle * (1 - limb.BendWeight * Math.Clamp((toward.Length() / length - 0.002f) / 0.02f, 0, 1));
                    swivel = angle - leftover;
                }
            }
            else if (pass == 0 && limb.Planted) swivel = PlantedKnee(s, limb, middle, way, ahead);
            if (swivel != 0)
            {
                var turn = Turns.About(way, swivel);
                (swing, ahead) = (turn * swing, ahead.By(turn));
            }

            double reachNow = Math.Max(reach, 1e-4f), side = Vector3.Dot(bend, pole) < 0 ? -1 : 1;   // a straight limb may stand a hair past straight
            var open = (float)(Corner(upper, wanted, lower) - side * Corner(upper, reachNow, lower)) * gain;
            var close = (float)(Corner(lower, wanted, upper) - side * Corner(lower, reachNow, upper)) * gain;
            var axis = Vector3.Normalize(Vector3.Cross(way, ahead));
            var (upperTurn, lowerTurn) = (Turns.About(axis, open) * swing * s.Rotation[limb.Upper], Turns.About(axis, -close) * swing * s.Rotation[limb.Lower]);
            s.Turn(limb.Upper, upperTurn);
            UpdateFrom(s, limb, limb.Upper);
            s.Turn(limb.Lower, lowerTurn);
            UpdateFrom(s, limb, limb.Lower);
            pole = ahead;

            var there = (s.Position[limb.End] - (root + way * wanted)).Length() < CloseEnough;
            // A straight limb has no side that a bend goal could turn: the first pass bends it, the second turns it.
            if (there && (pass > 0 || bent > 0.01f || limb.BendGoal == null || Math.Abs(wanted - reach) < 1e-5f)) return;
            // Unevenly scaled bones change length as they turn: correct the next step by what this one did.
            var got = ((s.Position[limb.End] - root).Length() - reach) / (wanted - reach);
            if (float.IsFinite(got)) gain *= Math.Clamp(1 / got, 0.4f, 2.5f);
        }
    }

    /// <summary>Where elbow or knee points: told by the joints when bent, by the roll of the upper bone when straight.</summary>
    static Vector3 Pole(Skeleton s, Limb limb, Vector3 way, Vector3 bend, float bent)
    {
        var byRoll = Maths.Normal(limb.RestPole.By(s.Turned(limb.Upper)).Across(way));
        var share = Math.Clamp((bent - 0.0005f) / 0.0025f, 0, 1);
        var pole = Maths.Normal(Maths.Normal(bend) * share + byRoll * (1 - share));
        return pole != Vector3.Zero ? pole : byRoll != Vector3.Zero ? byRoll : Turns.Side(way);
    }

    /// <summary>
    /// The knee of a foot that stays stands halfway between the hips as they were and as they are. Halfway from the
    /// present knee instead, it would wander off in the course of a drag.
    /// </summary>
    static float PlantedKnee(Skeleton s, Limb limb, Vector3 middle, Vector3 way, Vector3 ahead)
    {
        var carrier = s.ModelRotation * limb.HeldCarrier;
        var (heldWay, heldPole, heldMiddle) = (limb.HeldWay.By(s.ModelRotation), limb.HeldPole.By(s.ModelRotation), limb.Centre.By(carrier));
        var turn = s.Turned(limb.Carrier) * carrier.Back();
        var byWorld = heldPole.By(Turns.Through(heldMiddle, heldWay, way));
        var byHips = heldPole.By(turn).By(Turns.Through(middle, heldWay.By(turn), way));
        return Turns.AngleAbout(way, ahead, byHips) + Turns.AngleAbout(way, byHips, byWorld) / 2;
    }

    /// <summary>The angle between two sides of a triangle, opposite the third; in double, for limbs that are nearly straight.</summary>
    static double Corner(double a, double b, double opposite) =>
        Math.Acos(Math.Clamp((a * a + b * b - opposite * opposite) / (2 * a * b), -1, 1));

    static void TurnEnd(Skeleton s, Limb limb, Quaternion grip)
    {
        var keep = Turns.Mix(s.Rotation[limb.End], limb.HeldRotation, limb.Stays ? 1 : limb.KeepRotation);
        var rotation = Turns.Mix(keep, limb.GoalRotation, limb.RotationWeight);
        if (!limb.IsLeg) RollForearm(s, limb, rotation * (s.Rotation[limb.Lower] * grip).Back());
        s.Turn(limb.End, rotation);
        s.Update(limb.End);
    }

    /// <summary>The forearm takes half of the hand's roll, and gives it back toward a half turn, so that nothing snaps.</summary>
    static void RollForearm(Skeleton s, Limb limb, Quaternion handTurn)
    {
        var (hand, before) = (s.Position[limb.End], s.LocalRotation[limb.Lower]);
        var forearm = Maths.Normal(hand - s.Position[limb.Lower]);
        if (forearm == Vector3.Zero) return;
        if (handTurn.W < 0) handTurn = -handTurn;
        var along = Vector3.Dot(new(handTurn.X, handTurn.Y, handTurn.Z), forearm);
        var roll = 2 * MathF.Atan2(along, handTurn.W);
        var part = Math.Min(Math.Abs(roll) / 2, MathF.PI - Math.Abs(roll));
        part *= Math.Min(1, 2 * (along * along + handTurn.W * handTurn.W));   // a hand folded right back has no roll of its own
        s.Turn(limb.Lower, Turns.About(forearm, MathF.CopySign(part, roll)) * s.Rotation[limb.Lower]);
        UpdateFrom(s, limb, limb.Lower);
        if ((s.Position[limb.End] - hand).Length() < 1e-4f) return;
        s.LocalRotation[limb.Lower] = before;   // sheared by uneven scale: the hand would leave its place
        UpdateFrom(s, limb, limb.Lower);
    }

    static void UpdateFrom(Skeleton s, Limb limb, int first)
    {
        foreach (var bone in limb.Path)
            if (bone >= first) s.Update(bone);
    }
}
