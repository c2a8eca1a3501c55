using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

public enum OptType { FK, IK }

/// <summary>Which points of a figure are shown and picked.</summary>
public enum ShowBoneType { FK, IK, BLEND }

/// <summary>A pickable part of a figure: an FK bone or an IK handle.</summary>
public sealed class BonePoint
{
    public OptType optType { get; }

    /// <summary>The bone's joint, or the handle's marker object on its bone.</summary>
    public Transform tran { get; }

    /// <summary>Null for bones.</summary>
    public IKCtrl? ik { get; }
    public IKtype ikType => ik?.ikType ?? IKtype.None;

    /// <summary>None for handles.</summary>
    public BonePath fkPath { get; }

    public BonePoint(FKBone bone)
    {
        optType = OptType.FK;
        tran = bone.Transform;
        fkPath = bone.bonePath;
        Side = fkPath.Side();
    }

    public BonePoint(IKCtrl handle)
    {
        optType = OptType.IK;
        tran = handle.bindBone!.Transform;
        ik = handle;
        Side = handle.ikCore.GetBindingNode(handle.targetBone!).Side();
    }

    /// <summary>
    /// Where the handle is drawn and picked. A shoulder handle sits near the outer end of its collarbone; at their joints both would
    /// crowd the neck's handle.
    /// </summary>
    internal Vector3 Position => ik?.Kind == HandleKind.Shoulder && ik.ikCore.GetBindingNode(UpperArm) is { } arm
        ? Vector3.Lerp(tran.Position, arm.Position, 0.9f)
        : tran.Position;

    BonePath UpperArm => Side == BodySide.Left ? BonePath.LeftArm : BonePath.RightArm;

    internal BodySide Side { get; }

    /// <summary>The middle knuckle of a hand handle, so that the hand can be picked by its palm as well as its wrist.</summary>
    internal Transform? Knuckle => ikType switch
    {
        IKtype.LeftHand => ik!.ikCore.GetBindingNode(BonePath.LeftHandMiddle1),
        IKtype.RightHand => ik!.ikCore.GetBindingNode(BonePath.RightHandMiddle1),
        _ => null,
    };

    /// <summary>The transform that the gizmo moves.</summary>
    public Transform control => ik?.GetControl() ?? tran;
}
