using Tovix.Platform;

namespace Tovix3;

public enum OptType { FK, IK }

/// <summary>Which points of a figure are shown and picked.</summary>
public enum ShowBoneType { FK, IK, BLEND }

/// <summary>Something of a figure that can be taken: a bone, or a handle.</summary>
public sealed class BonePoint
{
    public OptType optType { get; }

    /// <summary>The joint. Of a handle, what is glued to its bone.</summary>
    public Transform tran { get; }

    /// <summary>Null for bones.</summary>
    public IKCtrl? ik { get; }
    public IKtype ikType => ik?.ikType ?? IKtype.None;

    /// <summary>None for handles.</summary>
    public BonePath fkPath { get; }

    public BonePoint(FKBone bone) => (optType, tran, fkPath) = (OptType.FK, bone.Transform, bone.bonePath);
    public BonePoint(IKCtrl handle) => (optType, tran, ik) = (OptType.IK, handle.bindBone!.Transform, handle);

    /// <summary>Of hands, which are taken by the palm as well as by the wrist.</summary>
    internal Transform? Knuckle => ikType switch
    {
        IKtype.LeftHand => ik!.ikCore.GetBindingNode(BonePath.LeftHandMiddle1),
        IKtype.RightHand => ik!.ikCore.GetBindingNode(BonePath.RightHandMiddle1),
        _ => null,
    };

    /// <summary>What the gizmo moves.</summary>
    public Transform control => ik?.GetControl() ?? tran;
}
