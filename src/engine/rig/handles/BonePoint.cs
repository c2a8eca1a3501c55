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
    }
    public BonePoint(IKCtrl handle)
    {
        optType = OptType.IK;
        tran = handle.bindBone!.Transform;
        ik = handle;
    }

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
