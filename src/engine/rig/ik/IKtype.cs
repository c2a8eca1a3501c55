namespace Tovix3;

/// <summary>A figure's IK handles. Commands refer to them as "ik" followed by the member name.</summary>
public enum IKtype
{
    None, LeftFoot, RightFoot, LeftHand, LeftLegBend, LeftArmBend, RightHand, RightLegBend, RightArmBend,
    RightLegThigh, LeftLegThigh, Body, spine,
    LeftHandFinger0, LeftHandFinger1, LeftHandFinger2, LeftHandFinger3, LeftHandFinger4,
    RightHandFinger0, RightHandFinger1, RightHandFinger2, RightHandFinger3, RightHandFinger4,
    LeftFootFinger0, LeftFootFinger1, LeftFootFinger2, LeftFootFinger3, LeftFootFinger4,
    RightFootFinger0, RightFootFinger1, RightFootFinger2, RightFootFinger3, RightFootFinger4,
    LeftShoulder, RightShoulder, Patpat, LeftToe, RightToe, LeftHeel, RightHeel, Head,
}
