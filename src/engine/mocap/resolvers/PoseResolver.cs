/*
 * Finds each bone's rotation as the turn from a fixed rest direction to the line between two
 * landmarks. SolvePose does this directly for the trunk and legs, and through SolveArm for the
 * arms, where a poorly seen wrist is replaced first. The landmark list must contain every index
 * used, because none is checked.
 */
using System.Numerics;
using Tovix.Platform;
using static RuruzAdi.LandmarkIds.Pose;

namespace RuruzAdi;

/// <summary>Converts body landmarks to the rotations of the trunk and limbs, in the landmarks' own coordinates.</summary>
public static class PoseResolver
{
    const float MinLegVisibility = 0.5f;

    public static Groups.PoseRotation SolvePose(IReadOnlyList<Landmark> body)
    {
        // Two points give a direction but no twist about it. A right shoulder lying exactly toward
        // -X from the left one matches the rest direction, so the chest does not turn.
        Quaternion Toward(Vector3 rest, int from, int to) => Maths.FromTo(rest, body[to].Position - body[from].Position);
        bool IsVisible(int index) => body[index].Visibility > MinLegVisibility;

        // The shoulders and elbows must be stored before the arms are solved, because SolveArm
        // takes them from the pose.
        var pose = new Groups.PoseRotation
        {
            chestRotation = Toward(-Vector3.UnitX, LEFT_SHOULDER, RIGHT_SHOULDER),
            hipsRotation = Toward(-Vector3.UnitX, LEFT_HIP, RIGHT_HIP),
            hipsPosition = new((body[LEFT_HIP].Position.Y + body[RIGHT_HIP].Position.Y) / 2 * 1000, 0, 0),
            rShoulder = ConvertPoint(body, RIGHT_SHOULDER),
            rElbow = ConvertPoint(body, RIGHT_ELBOW),
            lShoulder = ConvertPoint(body, LEFT_SHOULDER),
            lElbow = ConvertPoint(body, LEFT_ELBOW),
            rUpperLeg = Toward(Vector3.UnitY, RIGHT_HIP, RIGHT_KNEE),
            rLowerLeg = Toward(Vector3.UnitY, RIGHT_KNEE, RIGHT_ANKLE),
            lUpperLeg = Toward(Vector3.UnitY, LEFT_HIP, LEFT_KNEE),
            lLowerLeg = Toward(Vector3.UnitY, LEFT_KNEE, LEFT_ANKLE),
            hasRightLeg = IsVisible(RIGHT_HIP) && IsVisible(RIGHT_KNEE),
            hasLeftLeg = IsVisible(LEFT_HIP) && IsVisible(LEFT_KNEE),
        };
        (pose.rUpperArm, pose.rLowerArm, pose.rHand) = SolveArm(-Vector3.UnitX, pose.rShoulder, pose.rElbow, body[RIGHT_WRIST]);
        (pose.lUpperArm, pose.lLowerArm, pose.lHand) = SolveArm(Vector3.UnitX, pose.lShoulder, pose.lElbow, body[LEFT_WRIST]);
        return pose;
    }

    /// <summary>A landmark's position, with its visibility in W.</summary>
    public static Vector4 ConvertPoint(IReadOnlyList<Landmark> body, int index) => new(body[index].Position, body[index].Visibility);

    // An arm whose wrist was not seen continues straight.
    static (Quaternion Upper, Quaternion Lower, Vector4 Hand) SolveArm(Vector3 rest, Vector4 shoulder, Vector4 elbow, Landmark wrist)
    {
        // The subtraction also mixes the two visibilities in W, which AsVector3 drops.
        var upperArm = (elbow - shoulder).AsVector3();
        // With the shoulder at X = 0 and the elbow at 0.3, the wrist is put at 0.6, so both arm
        // rotations come out equal.
        if (wrist.Visibility < Settings.HandTrackingThreshold) wrist = new(elbow.AsVector3() + upperArm, Visibility: 0);
        var forearm = wrist.Position - elbow.AsVector3();
        // Both rotations start from the same rest direction, so the lower one is not relative to
        // the upper one.
        return (Maths.FromTo(rest, upperArm), Maths.FromTo(rest, forearm), new(wrist.Position, wrist.Visibility));
    }
}
