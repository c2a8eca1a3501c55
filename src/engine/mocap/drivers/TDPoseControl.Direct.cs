using System.Numerics;
using Tovix.Platform;
using static RuruzAdi.PositionIndex;

namespace RuruzAdi;

// The direct way: each bone gets a frame built from the tracked points, relative to the same frame built from the rest pose.
public sealed partial class TDPoseControl
{
    const float centerTall = 168;
    const float ZScale = 6.4f;
    const float HipTravelGain = 0.05f;

    // Parents come before their children, because world rotations are written in this order.
    static readonly (PositionIndex Point, HumanBone Bone, PositionIndex? Child, PositionIndex? Parent)[] JointTable =
    [
        (hip, HumanBone.Hips, null, null),
        (spine, HumanBone.Spine, neck, null),
        (neck, HumanBone.Neck, head, null),
        (head, HumanBone.Head, null, null),
        (leftShoulder, HumanBone.LeftUpperArm, leftArm, null),
        (rightShoulder, HumanBone.RightUpperArm, rightArm, null),
        (leftArm, HumanBone.LeftLowerArm, leftHand, leftShoulder),
        (rightArm, HumanBone.RightLowerArm, rightHand, rightShoulder),
        (leftHand, HumanBone.LeftHand, null, null),
        (rightHand, HumanBone.RightHand, null, null),
        (lMid1, HumanBone.LeftMiddleProximal, null, null),
        (rMid1, HumanBone.RightMiddleProximal, null, null),
        (lThumb2, HumanBone.LeftThumbIntermediate, null, null),
        (rThumb2, HumanBone.RightThumbIntermediate, null, null),
        (leftThigh, HumanBone.LeftUpperLeg, leftLeg, null),
        (rightThigh, HumanBone.RightUpperLeg, rightLeg, null),
        (leftLeg, HumanBone.LeftLowerLeg, leftFoot, null),
        (rightLeg, HumanBone.RightLowerLeg, rightFoot, null),
        (leftFoot, HumanBone.LeftFoot, leftToe, leftLeg),
        (rightFoot, HumanBone.RightFoot, rightToe, rightLeg),
        (leftToe, HumanBone.LeftToes, null, null),
        (rightToe, HumanBone.RightToes, null, null),
    ];

    readonly OrderedDictionary<PositionIndex, JointPoint> joints = [];
    Vector3 initPosition;
    float prevTall = centerTall;

    public static Vector3 TriangleNormal(Vector3 a, Vector3 b, Vector3 c) => Maths.Normal(Vector3.Cross(a - b, a - c));

    /// <summary>Poses this object's avatar from the last landmarks.</summary>
    public void UpdatePose()
    {
        if (!isCapture || joints.Count == 0) return;
        foreach (var (index, joint) in joints) joint.Pos3D = motionData[index];
        var depth = ZScale * (centerTall - EstimateSize()) / centerTall;
        joints[hip].Transform!.Position = initPosition + Point(hip) * HipTravelGain + new Vector3(0, 0, depth);
        foreach (var (index, joint) in joints)
            if (FrameOf(index) is { } frame) joint.Transform!.Rotation = frame * joint.InverseRotation;
    }

    void MeasureRestPose()
    {
        var anim = Get<Humanoid>()!;
        joints.Clear();
        foreach (var (point, bone, _, _) in JointTable)
            joints[point] = new() { Transform = anim.Bone(bone), Pos3D = anim.Bone(bone)!.Position };
        foreach (var (point, _, child, parent) in JointTable)
        {
            joints[point].Child = child is { } next ? joints[next] : null;
            joints[point].Parent = parent is { } previous ? joints[previous] : null;
        }
        initPosition = Point(hip);
        foreach (var (index, joint) in joints)
            if (FrameOf(index, atRest: true) is { } frame) joint.InverseRotation = frame.Inverse() * joint.Transform!.Rotation;
    }

    Vector3 Point(PositionIndex index) => joints[index].Pos3D;

    /// <summary>The orientation that the current points give a joint, or null if the joint is not rotated.</summary>
    Quaternion? FrameOf(PositionIndex index, bool atRest = false)
    {
        // The spine spans the plane; the tracked hip lies exactly between the thighs.
        var forward = TriangleNormal(Point(spine), Point(leftThigh), Point(rightThigh));
        var joint = joints[index];
        return index switch
        {
            hip => Maths.Look(forward, Vector3.UnitY),
            leftHand => Maths.Look(Point(lThumb2) - Point(lMid1), TriangleNormal(joint.Pos3D, Point(lMid1), Point(lThumb2))),
            rightHand => Maths.Look(Point(rThumb2) - Point(rMid1), TriangleNormal(joint.Pos3D, Point(rThumb2), Point(rMid1))),
            _ when joint.Child is { } child =>
                Maths.Look(joint.Pos3D - child.Pos3D, joint.Parent is { } parent && !atRest ? parent.Pos3D - joint.Pos3D : forward),
            _ => null,
        };
    }

    /// <summary>The length from head to ankles, smoothed over time. It stands in for the distance from the camera.</summary>
    float EstimateSize()
    {
        float Length(PositionIndex from, PositionIndex to) => Vector3.Distance(Point(from), Point(to));
        var legs = Length(leftThigh, leftLeg) + Length(leftLeg, leftFoot) + Length(rightThigh, rightLeg) + Length(rightLeg, rightFoot);
        prevTall = 0.7f * (Length(head, neck) + Length(neck, spine) + Length(spine, hip) + legs / 2) + 0.3f * prevTall;
        return prevTall == 0 ? centerTall : prevTall;
    }
}
