using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// An IK handle. While held, it pulls its part of the body toward itself; otherwise it follows its bone. <see cref="IKComponent"/>
/// computes the solver weights from all handles together.
/// </summary>
public sealed class IKCtrl : Component
{
    // The handle's pose after it was last synced to its bone. Any difference means that it has been dragged.
    Vector3 syncedPosition;
    Quaternion syncedRotation;
    long syncedVersion;

    public IKComponent ikCore { get; internal set; } = null!;
    public IKtype ikType { get; internal set; }
    internal HandleKind Kind;
    internal End? End;

    /// <summary>Null for the heels.</summary>
    public Transform? targetBone { get; internal set; }

    /// <summary>Only at 1, applying a pose changes this part of the body.</summary>
    public int poseWeight { get; set; } = 1;

    /// <summary>Whether the handle is held: being dragged, or part of a multi-selection.</summary>
    public bool isTouching { get; internal set; }

    public bool canShow { get; set; } = true;
    /// <summary>Whether the user shows the handle, which can be hidden by itself or with others.</summary>
    public bool active { get; set; } = true;
    public bool canOpt { get; set; } = true;

    /// <summary>Whether the handle's display layer is visible.</summary>
    public bool activeInDisplayer { get; set; } = true;
    /// <summary>Whether the handle's display layer is locked.</summary>
    public bool lockInDisplayer { get; set; }

    /// <summary>The tip bone, for finger and toe handles.</summary>
    public FKBone? fk { get; internal set; }
    /// <summary>A marker attached to the bone, where the handle is drawn and picked. Null for the heels.</summary>
    public IKBinding? bindBone { get; internal set; }

    public Effector? effector { get; internal set; }
    /// <summary>The chain, for spine, finger and toe handles.</summary>
    public Chain? ccd { get; internal set; }

    /// <summary>The joint from which the handle's reach is measured.</summary>
    public Transform? pivotObj { get; internal set; }
    /// <summary>The minimum and maximum local position for X, Y and Z. See <see cref="hasLimit"/>.</summary>
    public List<Vector2> axisLimit { get; } = [];
    public bool hasLimit { get; internal set; }

    /// <summary>At 1 the hand or foot stays in place while the body moves; at 0 it moves with the body.</summary>
    public float blendWeight { get; set; }

    Vector3 originPos;
    Vector3 originAngle;
    Vector3 originScale;

    internal void StoreOrigin()
    {
        originPos = Transform.LocalPosition;
        originAngle = Transform.LocalEuler;
        originScale = Transform.LocalScale;
    }

    public void ResetPos() => Transform.LocalPosition = originPos;
    public void ResetAngle() => Transform.LocalEuler = originAngle;
    public void ResetScale() => Transform.LocalScale = originScale;

    public void OnTouchBegin() => ikCore.Hold(this);
    public void OnTouchEnd() => ikCore.Release(this);

    /// <summary>Puts the gizmo on the bone, which stays behind when the handle is dragged out of reach.</summary>
    public void CheckDistance()
    {
        if (targetBone is { } bone) ModelSublineCom.Get.UpdatePivotPoint(bone.Position);
    }

    /// <summary>Returns the transform that the gizmo moves.</summary>
    public Transform GetControl() => Kind == HandleKind.Passive && bindBone != null ? bindBone.Transform : Transform;

    /// <summary>The handle that is moved by this transform, as <see cref="GetControl"/> returns it; or null.</summary>
    internal static IKCtrl? Of(Transform control) => control.Get<IKCtrl>() ?? control.Get<IKBinding>()?.ctrl;

    /// <summary>Set when the weights change, so that the next frame applies the handle's goal even if it has not moved.</summary>
    internal bool IsGoalStale;

    /// <summary>
    /// False if the handle has only followed its bone. The previous goal must then be kept, or the body would creep toward an
    /// unreachable one.
    /// </summary>
    internal bool NeedsGoalUpdate => IsGoalStale || Transform.Position != syncedPosition || WasRotated;

    internal bool WasRotated => Transform.Rotation != syncedRotation;

    /// <summary>Moves the handle onto its bone.</summary>
    public void SyncBone()
    {
        // The gizmo may have moved the marker, which has no effect on the body.
        if (Kind == HandleKind.Passive)
        {
            bindBone!.Transform.LocalPosition = Vector3.Zero;
            bindBone.Transform.LocalRotation = Quaternion.Identity;
        }
        if (Kind == HandleKind.Heel)
        {
            ResetPos();
            ResetAngle();
        }
        if (targetBone is not { } bone || syncedVersion == LatestVersion(bone)) return;
        Transform.Position = bone.Position;
        Transform.Rotation = Kind switch
        {
            HandleKind.Spine => Quaternion.Identity,
            HandleKind.Pelvis => ikCore.Hips.Rotation,
            _ => bone.Rotation,
        };
        syncedPosition = Transform.Position;
        syncedRotation = Transform.Rotation;   // read back, so that rounding is included
        syncedVersion = LatestVersion(bone);
    }

    long LatestVersion(Transform bone) => Math.Max(bone.Version, Transform.Version);
}
