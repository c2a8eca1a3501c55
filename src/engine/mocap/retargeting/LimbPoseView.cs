using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Points the two bones of an arm or leg along their landmarks.</summary>
sealed class LimbPoseView
{
    // A nearly straight limb does not show which way its joint faces. The roll fades in between these bend angles.
    const float StraightDegrees = 8;
    const float BentDegrees = 30;

    readonly BoneValue upper;
    readonly BoneValue lower;
    readonly Vector3 restUpper;
    readonly Vector3 restLower;
    readonly Vector3 restFlexion;
    readonly float maxRollDegrees;
    readonly BodyPoint rootPoint;
    bool isJointTracked;

    /// <param name="root">The upper arm or upper leg. Left and right alternate in both enums, so the next joint is two further.</param>
    public LimbPoseView(CaptureSkeleton skeleton, HumanBone root, BodyPoint rootPoint)
    {
        this.rootPoint = rootPoint;
        upper = skeleton[root];
        lower = skeleton[root + 2];
        End = skeleton[root + 4];
        restUpper = skeleton.RestDirection(root, root + 2);
        restLower = skeleton.RestDirection(root + 2, root + 4);
        restFlexion = IsLeg ? -Vector3.UnitZ : Vector3.UnitZ;
        maxRollDegrees = IsLeg ? 80 : 135;
        Upper = new(lower.Position - upper.Position);
        Lower = new(End.Position - lower.Position);
    }

    public TrackedDirection Upper { get; }
    public TrackedDirection Lower { get; }

    /// <summary>The hand or foot.</summary>
    public BoneValue End { get; }

    /// <summary>Whether anything of it has been seen, or guessed to be elsewhere than in the pose of the figure.</summary>
    public bool HasFollowed { get; private set; }

    /// <summary>Whether the hand or foot has been in any picture.</summary>
    public bool HasSeenEnd { get; private set; }

    bool IsLeg => rootPoint >= BodyPoint.LeftUpperLeg;

    /// <summary>Follows what is seen. A hidden part keeps its last direction.</summary>
    /// <param name="canGuess">
    /// Whether a part that has not been seen yet takes the likely direction. Otherwise it stays as the figure was posed.
    /// </param>
    /// <param name="atRest">The likely direction of a limb that is not seen at all. Null leaves that to the landmarks.</param>
    public void Track(TrackingPacket body, bool canGuess, Vector3? atRest = null)
    {
        var joint = rootPoint + 2;
        var end = rootPoint + 4;
        Upper.IsSeen = body.Visibility(joint) > 0;
        var seesEnd = body.Visibility(end) > 0;
        Lower.IsSeen = Upper.IsSeen && seesEnd;
        // A hand or foot leaves little choice for the joint before it.
        var knowsJoint = Upper.IsSeen || seesEnd;
        var likelyLower = body[end] - body[joint];
        if (knowsJoint) Upper.Track(body[joint] - body[rootPoint]);
        else if (canGuess && !isJointTracked) HasFollowed |= Upper.Guess(atRest ?? body[joint] - body[rootPoint]);
        // Only a hand below the picture rests.
        if (knowsJoint && (body.Visibility(end) >= 0 || Vector3.Dot(likelyLower, atRest ?? default) < 0)) atRest = null;
        if (seesEnd) Lower.Track(likelyLower);
        else if (canGuess && !HasSeenEnd) HasFollowed |= Lower.Guess(atRest ?? likelyLower);
        HasFollowed |= knowsJoint;
        isJointTracked |= knowsJoint;
        HasSeenEnd |= seesEnd;
    }

    public void Forget()
    {
        isJointTracked = false;
        HasSeenEnd = false;
    }

    /// <summary>Makes the current pose of the skeleton the goal.</summary>
    public void TrackSkeleton()
    {
        Upper.Track(lower.Position - upper.Position);
        Lower.Track(End.Position - lower.Position);
    }

    public bool Ease() => Upper.Ease() | Lower.Ease();

    /// <summary>The rotation that swings the upper bone from its rest direction on the trunk to the tracked one.</summary>
    public Quaternion Swing(Quaternion trunk) => Maths.FromTo(Vector3.Transform(restUpper, trunk), Upper.Value);

    /// <param name="trunk">The rotation from rest of the chest or the hips.</param>
    public void Solve(Quaternion trunk)
    {
        var swung = Swing(trunk) * trunk;
        var rolled = Maths.AngleAxis(RollDegrees(swung), Upper.Value) * swung;
        upper.FromRest = rolled;
        lower.FromRest = Maths.FromTo(Vector3.Transform(restLower, rolled), Lower.Value) * rolled;
    }

    /// <summary>
    /// The roll that lets the elbow or knee bend like a hinge. Beyond the joint's range it fades out: a knee that seems to bend
    /// backwards is an error of depth, and must not turn the foot around.
    /// </summary>
    float RollDegrees(Quaternion swung)
    {
        var roll = PoseViewHelper.TwistDegrees(Upper.Value, Vector3.Transform(restFlexion, swung), Lower.Value);
        var limit = (180 - Math.Abs(roll)) * maxRollDegrees / (180 - maxRollDegrees);
        var bend = (Maths.Angle(Upper.Value, Lower.Value) - StraightDegrees) / (BentDegrees - StraightDegrees);
        return Math.Clamp(roll, -limit, limit) * Math.Clamp(bend, 0, 1);
    }
}
