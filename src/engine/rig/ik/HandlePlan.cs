using Tovix.Platform;
using BodyEnd = Tovix.Platform.End;

namespace Tovix3;

/// <summary>What a handle does while it is dragged.</summary>
public enum HandleKind { Passive, End, Bend, Shoulder, Body, Pelvis, Spine, Digit, Toe, Heel }

/// <summary>The definition of one handle that every figure has.</summary>
/// <param name="Bone">The bone it follows. For a finger or toe this is the chain's root, and the handle follows the tip.</param>
/// <param name="End">The effector of the limb it belongs to.</param>
/// <param name="Anchor">The joint from which the handle's reach is measured.</param>
readonly record struct HandlePlan(IKtype Type, HandleKind Kind, BonePath Bone, End? End = null, BonePath Anchor = BonePath.None)
{
    /// <summary>All handles, in creation order. If two overlap on screen, the later one is picked.</summary>
    public static readonly HandlePlan[] All =
    [
        new(IKtype.Body, HandleKind.Body, BonePath.Hips),
        new(IKtype.LeftFoot, HandleKind.End, BonePath.LeftFoot, BodyEnd.LeftFoot, BonePath.LeftUpLeg),
        new(IKtype.RightFoot, HandleKind.End, BonePath.RightFoot, BodyEnd.RightFoot, BonePath.RightUpLeg),
        new(IKtype.LeftHand, HandleKind.End, BonePath.LeftHand, BodyEnd.LeftHand, BonePath.LeftForeArm),
        new(IKtype.RightHand, HandleKind.End, BonePath.RightHand, BodyEnd.RightHand, BonePath.RightForeArm),
        new(IKtype.RightArmBend, HandleKind.Bend, BonePath.RightForeArm, BodyEnd.RightHand, BonePath.RightForeArm),
        new(IKtype.RightLegBend, HandleKind.Bend, BonePath.RightLeg, BodyEnd.RightFoot, BonePath.RightUpLeg),
        new(IKtype.LeftLegBend, HandleKind.Bend, BonePath.LeftLeg, BodyEnd.LeftFoot, BonePath.LeftUpLeg),
        new(IKtype.LeftArmBend, HandleKind.Bend, BonePath.LeftForeArm, BodyEnd.LeftHand, BonePath.LeftForeArm),
        new(IKtype.Patpat, HandleKind.Pelvis, BonePath.Spine),
        new(IKtype.LeftLegThigh, HandleKind.Passive, BonePath.LeftUpLeg, BodyEnd.LeftFoot),
        new(IKtype.RightLegThigh, HandleKind.Passive, BonePath.RightUpLeg, BodyEnd.RightFoot),
        new(IKtype.Head, HandleKind.Passive, BonePath.Head),
        .. Digits(IKtype.LeftFootFinger0, BonePath.LeftFootExtraFinger1, BonePath.LeftFootIndex1,
            BonePath.LeftFootMiddle1, BonePath.LeftFootPincky1, BonePath.LeftFootRing1),
        .. Digits(IKtype.RightFootFinger0, BonePath.RightFootExtraFinger1, BonePath.RightFootIndex1,
            BonePath.RightFootMiddle1, BonePath.RightFootPincky1, BonePath.RightFootRing1),
        .. Digits(IKtype.LeftHandFinger0, BonePath.LeftHandThumb1, BonePath.LeftHandIndex1,
            BonePath.LeftHandMiddle1, BonePath.LeftHandPincky1, BonePath.LeftHandRing1),
        .. Digits(IKtype.RightHandFinger0, BonePath.RightHandThumb1, BonePath.RightHandIndex1,
            BonePath.RightHandMiddle1, BonePath.RightHandPincky1, BonePath.RightHandRing1),
        new(IKtype.spine, HandleKind.Spine, BonePath.Neck, null, BonePath.Spine),
        new(IKtype.LeftShoulder, HandleKind.Shoulder, BonePath.LeftShoulder, BodyEnd.LeftHand),
        new(IKtype.RightShoulder, HandleKind.Shoulder, BonePath.RightShoulder, BodyEnd.RightHand),
        new(IKtype.LeftToe, HandleKind.Toe, BonePath.LeftToeBase, BodyEnd.LeftFoot),
        new(IKtype.LeftHeel, HandleKind.Heel, BonePath.LeftToeBase, BodyEnd.LeftFoot),
        new(IKtype.RightToe, HandleKind.Toe, BonePath.RightToeBase, BodyEnd.RightFoot),
        new(IKtype.RightHeel, HandleKind.Heel, BonePath.RightToeBase, BodyEnd.RightFoot),
    ];

    static IEnumerable<HandlePlan> Digits(IKtype first, params BonePath[] roots) =>
        roots.Select((root, i) => new HandlePlan(first + i, HandleKind.Digit, root, null, root));
}
