using System.Numerics;
using Tovix.Platform;
using static Tovix.Platform.HumanBone;

namespace RuruzAdi;

/// <summary>
/// Poses the trunk and limbs from body landmarks. Only directions are taken, so the performer's size does not matter. Not
/// <see cref="BodySolver"/>: every joint is known here, so each bone can be aimed exactly, and the result has no history to drift with.
/// </summary>
sealed class BodyPoseView
{
    const float MinVisibility = 0.6f;
    const float ShoulderShare = 0.25f;   // of the swing of an arm that points straight up
    const float MaxWaistTwistDegrees = 45;
    const float MaxThighBehindDegrees = 25;
    // How high the knee is above the hip, in lengths of the thigh. It is bent from the first on, and surely at the second.
    const float BentThighHeight = -0.5f;
    const float LevelThighHeight = -0.25f;
    // If the height of the other one differs by that, one of them only seems to hang.
    const float UnevenThighs = 0.1f;
    const float VeryUnevenThighs = 0.35f;
    // From here on the knees are so high that the seat is on the ground.
    const float GroundSeatThighHeight = 0.6f;
    const float ArmSpread = 0.15f;   // of an arm that hangs
    const float FootLiftMetres = 0.15f;   // a foot this far above the other one no longer stands

    static readonly HumanBone[] SpineBones = [Spine, Chest, UpperChest];

    readonly CaptureSkeleton skeleton;
    readonly TrackedDirection shoulderLine;
    readonly TrackedDirection hipLine;
    readonly TrackedDirection trunkAxis;
    readonly Vector3 restAxis;
    readonly LimbPoseView leftArm;
    readonly LimbPoseView rightArm;
    readonly LimbPoseView leftLeg;
    readonly LimbPoseView rightLeg;
    bool hasLain;
    bool hasBeenUpright;

    public BodyPoseView(CaptureSkeleton skeleton)
    {
        this.skeleton = skeleton;
        shoulderLine = new(ShoulderLine);
        hipLine = new(HipLine);
        trunkAxis = new(TrunkAxis(bone => skeleton[bone].Position));
        restAxis = TrunkAxis(bone => skeleton[bone].DefaultPosition);
        leftArm = new(skeleton, LeftUpperArm, BodyPoint.LeftUpperArm);
        rightArm = new(skeleton, RightUpperArm, BodyPoint.RightUpperArm);
        leftLeg = new(skeleton, LeftUpperLeg, BodyPoint.LeftUpperLeg);
        rightLeg = new(skeleton, RightUpperLeg, BodyPoint.RightUpperLeg);

        static Vector3 TrunkAxis(Func<HumanBone, Vector3> at) =>
            at(LeftUpperArm) + at(RightUpperArm) - at(LeftUpperLeg) - at(RightUpperLeg);
    }

    /// <summary>Whether the legs have left the pose of the figure. Until then it stays as high as it was.</summary>
    public bool HasMovedLegs { get; private set; }

    public bool HasMovedLeftArm => leftArm.HasFollowed;
    public bool HasMovedRightArm => rightArm.HasFollowed;

    /// <summary>The rotation from rest that the chest is easing toward.</summary>
    public Quaternion ChestGoal => TrunkRotation(shoulderLine.Goal, trunkAxis.Goal);

    Vector3 ShoulderLine => skeleton[RightUpperArm].Position - skeleton[LeftUpperArm].Position;
    Vector3 HipLine => skeleton[RightUpperLeg].Position - skeleton[LeftUpperLeg].Position;

    /// <summary>Lets the hips and legs return to how the skeleton is posed now, unless they are seen.</summary>
    public void ReturnLegs()
    {
        hipLine.Track(HipLine);
        leftLeg.TrackSkeleton();
        rightLeg.TrackSkeleton();
        HasMovedLegs = true;
    }

    /// <summary>The same for the arms.</summary>
    public void ReturnArms()
    {
        shoulderLine.Track(ShoulderLine);
        leftArm.TrackSkeleton();
        rightArm.TrackSkeleton();
    }

    /// <summary>Forgets what has been seen. All limbs return to how the skeleton is posed now until they are seen again.</summary>
    public void Restart()
    {
        hasLain = false;
        hasBeenUpright = false;
        foreach (var limb in new[] { leftArm, rightArm, leftLeg, rightLeg }) limb.Forget();
        ReturnArms();
        if (HasMovedLegs) ReturnLegs();
    }

    public void UpdatePosePointPositions(TrackingPacket body)
    {
        var before = shoulderLine.Goal;
        if (Math.Min(body.Visibility(BodyPoint.LeftUpperArm), body.Visibility(BodyPoint.RightUpperArm)) > MinVisibility)
            shoulderLine.Track(body[BodyPoint.RightUpperArm] - body[BodyPoint.LeftUpperArm]);
        // Hidden arms turn with the shoulders, or they would end up within somebody who turns away.
        Turn(Twist(before, shoulderLine.Goal), leftArm.Upper, leftArm.Lower, rightArm.Upper, rightArm.Lower);
        // Hidden hips are where they are likely to be, so that somebody behind a desk can lean.
        trunkAxis.Track(
            body[BodyPoint.LeftUpperArm] + body[BodyPoint.RightUpperArm] - body[BodyPoint.LeftUpperLeg] - body[BodyPoint.RightUpperLeg]);
        // Whatever hides an arm, such as somebody else, hardly ever hides a raised one.
        var outwards = Maths.Normal(body[BodyPoint.RightUpperArm] - body[BodyPoint.LeftUpperArm]) * ArmSpread;
        leftArm.Track(body, canGuess: IsInPicture(BodyPoint.LeftLowerArm), -trunkAxis.Goal - outwards);
        rightArm.Track(body, canGuess: IsInPicture(BodyPoint.RightLowerArm), -trunkAxis.Goal + outwards);
        var seesHips = Math.Min(body.Visibility(BodyPoint.LeftUpperLeg), body.Visibility(BodyPoint.RightUpperLeg)) >= MinVisibility;
        if (seesHips)
            hipLine.Track(body[BodyPoint.RightUpperLeg] - body[BodyPoint.LeftUpperLeg]);
        else TurnHipsAfterShoulders();
        // Without a knee, nobody can tell whether somebody sits. But whoever lies does not stand. After an upright body, that may
        // be an arm that covers the lens.
        var isUpright = trunkAxis.Goal.Y > 0.5f;
        hasBeenUpright |= isUpright;
        hasLain |= seesHips && !hasBeenUpright;
        var canGuessLegs = hasLain || Math.Max(body.Visibility(BodyPoint.LeftLowerLeg), body.Visibility(BodyPoint.RightLowerLeg)) > 0;
        leftLeg.Track(body, canGuessLegs);
        rightLeg.Track(body, canGuessLegs);
        HasMovedLegs |= leftLeg.HasFollowed || rightLeg.HasFollowed;
        if (canGuessLegs && isUpright && !leftLeg.HasSeenEnd && !rightLeg.HasSeenEnd) Sit();

        bool IsInPicture(BodyPoint joint) => body.Visibility(joint) >= 0;
    }

    /// <summary>Whoever has turned further than a spine can has turned the feet, too.</summary>
    void TurnHipsAfterShoulders()
    {
        var twist = Twist(hipLine.Goal, shoulderLine.Goal);
        if (Math.Abs(twist) >= MaxWaistTwistDegrees)
            Turn(twist, hipLine, leftLeg.Upper, leftLeg.Lower, rightLeg.Upper, rightLeg.Lower);
    }

    static float Twist(Vector3 from, Vector3 to) => PoseViewHelper.TwistDegrees(Vector3.UnitY, from, to);

    static void Turn(float degrees, params ReadOnlySpan<TrackedDirection> directions)
    {
        var turn = Maths.AngleAxis(degrees, Vector3.UnitY);
        foreach (var direction in directions) direction.Track(Vector3.Transform(direction.Goal, turn));
    }

    /// <summary>
    /// If no feet are seen, a bent thigh belongs to somebody who sits, and the other one is bent too. Crossed legs look as if one of them
    /// stood.
    /// </summary>
    void Sit()
    {
        var (left, right) = (leftLeg.Upper.Goal, rightLeg.Upper.Goal);
        leftLeg.Upper.Track(Vector3.Lerp(left, right, ShareOfOther(left.Y, right.Y)));
        rightLeg.Upper.Track(Vector3.Lerp(right, left, ShareOfOther(right.Y, left.Y)));
        var isSeatOnGround = Math.Max(leftLeg.Upper.Goal.Y, rightLeg.Upper.Goal.Y) > GroundSeatThighHeight;
        PutFootOnGround(leftLeg, isSeatOnGround);
        PutFootOnGround(rightLeg, isSeatOnGround);

        static float ShareOfOther(float height, float other) =>
            Progress(UnevenThighs, VeryUnevenThighs, other - height) * Progress(BentThighHeight, LevelThighHeight, other);
    }

    /// <summary>Somebody who sits without feet in the picture sits on the ground or on a chair, never between them.</summary>
    static void PutFootOnGround(LimbPoseView leg, bool isSeatOnGround)
    {
        var thigh = leg.Upper.Goal;
        if (isSeatOnGround)
        {
            var drop = Math.Min(thigh.Y + Grounding.SeatAboveFoot, 1);
            var forwards = Maths.Normal(thigh with { Y = 0 }) * MathF.Sqrt(1 - drop * drop);
            leg.Lower.Track(forwards with { Y = -drop });
        }
        else if (thigh.Y > BentThighHeight)
        {
            leg.Upper.Track(thigh with { Y = Math.Clamp(thigh.Y, leg.Upper.IsSeen ? BentThighHeight : LevelThighHeight, 0) });
            leg.Lower.Track(-Vector3.UnitY);
        }
    }

    static float Progress(float from, float to, float value) => Math.Clamp((value - from) / (to - from), 0, 1);

    /// <summary>Advances one frame. Returns false, and leaves the bones alone, once all directions have arrived.</summary>
    public bool Update()
    {
        // Not ||: every direction has to advance.
        var moves = shoulderLine.Ease() | hipLine.Ease() | trunkAxis.Ease()
            | leftArm.Ease() | rightArm.Ease() | leftLeg.Ease() | rightLeg.Ease();
        if (!moves) return false;
        var hips = TrunkRotation(hipLine.Value, trunkAxis.Value);
        var chest = TrunkRotation(shoulderLine.Value, trunkAxis.Value);
        ArchBack(ref hips, ref chest);
        skeleton[Hips].FromRest = hips;
        for (var i = 0; i < SpineBones.Length; i++)
            skeleton[SpineBones[i]].FromRest = Quaternion.Slerp(hips, chest, (i + 1f) / SpineBones.Length);
        SolveArm(leftArm, LeftShoulder, chest);
        SolveArm(rightArm, RightShoulder, chest);
        leftLeg.Solve(hips);
        rightLeg.Solve(hips);
        PlaceFoot(leftLeg, LeftLowerLeg, rightLeg);
        PlaceFoot(rightLeg, RightLowerLeg, leftLeg);
        return true;
    }

    /// <summary>Halfway between matching the line and matching the trunk's axis: a shrug tilts the line, but not the chest.</summary>
    Quaternion TrunkRotation(Vector3 leftToRight, Vector3 axis) => Quaternion.Slerp(
        PoseViewHelper.RotateVectors(Vector3.UnitX, restAxis, leftToRight, axis),
        PoseViewHelper.RotateVectors(restAxis, Vector3.UnitX, axis, leftToRight), 0.5f);

    /// <summary>A thigh hardly reaches behind the pelvis. Whatever goes farther, as in a flip or a dance, bends the back.</summary>
    void ArchBack(ref Quaternion hips, ref Quaternion chest)
    {
        var front = Vector3.Transform(Vector3.UnitZ, hips);
        var behind = -Math.Min(Vector3.Dot(leftLeg.Upper.Value, front), Vector3.Dot(rightLeg.Upper.Value, front));
        var arch = Math.Max(0, MathF.Asin(Math.Clamp(behind, 0, 1)) * Maths.Degrees - MaxThighBehindDegrees) / 2;
        hips *= Maths.AngleAxis(arch, Vector3.UnitX);
        chest *= Maths.AngleAxis(-arch, Vector3.UnitX);
    }

    void SolveArm(LimbPoseView arm, HumanBone shoulder, Quaternion chest)
    {
        var elevation = Math.Max(0, Vector3.Dot(arm.Upper.Value, trunkAxis.Value));
        skeleton[shoulder].FromRest = Quaternion.Slerp(Quaternion.Identity, arm.Swing(chest), ShoulderShare * elevation) * chest;
        arm.Solve(chest);
    }

    /// <summary>Feet have no landmarks. One that carries the body lies flat, and any other follows its shin.</summary>
    void PlaceFoot(LimbPoseView leg, HumanBone shin, LimbPoseView other)
    {
        var following = skeleton[shin].FromRest;
        var flat = Maths.FromTo(Vector3.Transform(Vector3.UnitY, following), Vector3.UnitY) * following;
        var isLowest = Math.Clamp(1 - (leg.End.Position.Y - other.End.Position.Y) / FootLiftMetres, 0, 1);
        var isUpright = Math.Clamp(-4 * leg.Lower.Value.Y - 1.5f, 0, 1);   // fades out as the shin tilts from 50 to 70 degrees
        leg.End.FromRest = Quaternion.Slerp(following, flat, isLowest * isUpright);
    }
}
