using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The tracked points. Up to 32 they are the detector's body landmarks; the others are derived from those.</summary>
public enum PositionIndex
{
    Nose = 0, lEye = 2, rEye = 5, lEar = 7, rEar = 8,
    leftShoulder = 11, rightShoulder, leftArm, rightArm, leftHand, rightHand,
    lMid1 = 19, rMid1, lThumb2, rThumb2,
    leftThigh, rightThigh, leftLeg, rightLeg, leftFoot, rightFoot,
    leftToe = 31, rightToe,
    head, abdomenUpper, hip, spine, neck,
}

/// <summary>A tracked point of <see cref="TDPoseControl"/> and the bone that it drives.</summary>
public sealed class JointPoint
{
    /// <summary>The tracked position.</summary>
    public Vector3 Pos3D;
    public Transform? Transform;
    /// <summary>Multiplied onto the frame built from the tracked points, it gives the bone's world rotation.</summary>
    public Quaternion InverseRotation;
    public JointPoint? Child;
    /// <summary>Set for joints that bend like a hinge: the parent's direction then fixes their twist.</summary>
    public JointPoint? Parent;
}
