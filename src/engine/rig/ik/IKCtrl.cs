using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// A handle of a figure. While it is touched it pulls its part of the body to where it is put; otherwise it goes where its
/// bone goes. <see cref="IKComponent"/> decides for all handles together what acts.
/// </summary>
public sealed class IKCtrl : Component
{
    // As the handle was put onto its bone last: whoever drags it, changes that.
    Vector3 syncedPosition;
    Quaternion syncedRotation;
    long syncedVersion;

    public IKComponent ikCore { get; internal set; } = null!;
    public IKtype ikType { get; internal set; }
    internal HandleKind Kind;
    internal End? End;

    /// <summary>Null for the heels.</summary>
    public Transform? targetBone { get; internal set; }

    /// <summary>0: poses leave this part of the body alone.</summary>
    public int poseWeight { get; set; } = 1;

    /// <summary>Somebody drags it or has selected it together with others.</summary>
    public bool isTouching { get; internal set; }

    public bool canShow { get; set; } = true;
    /// <summary>The switch for all handles of the figure.</summary>
    public bool active { get; set; } = true;
    public bool canOpt { get; set; } = true;

    /// <summary>The two of its display layer.</summary>
    public bool activeInDisplayer { get; set; } = true;
    public bool lockInDisplayer { get; set; }

    /// <summary>Of fingers and toes: the tip.</summary>
    public FKBone? fk { get; internal set; }
    /// <summary>Glued to the bone; some handles are picked there. Null for the heels.</summary>
    public IKBinding? bindBone { get; internal set; }

    public Effector? effector { get; internal set; }
    /// <summary>Of the spine, a finger or a toe.</summary>
    public Chain? ccd { get; internal set; }

    /// <summary>Where the limb or chain hangs.</summary>
    public Transform? pivotObj { get; internal set; }
    /// <summary>Lowest and highest local X, Y and Z that make sense; see <see cref="hasLimit"/>.</summary>
    public List<Vector2> axisLimit { get; } = [];
    public bool hasLimit { get; internal set; }

    /// <summary>1: the limb's end stays where it is while the body moves; 0: it rides along.</summary>
    public float blendWeight { get; set; }

    Vector3 originPos, originAngle, originScale;

    internal void StoreOrigin() => (originPos, originAngle, originScale) = (Transform.LocalPosition, Transform.LocalEuler, Transform.LocalScale);

    public void ResetPos() => Transform.LocalPosition = originPos;
    public void ResetAngle() => Transform.LocalEuler = originAngle;
    public void ResetScale() => Transform.LocalScale = originScale;

    public void OnTouchBegin() => ikCore.Hold(this);
    public void OnTouchEnd() => ikCore.Release(this);

    /// <summary>What the gizmo moves.</summary>
    public Transform GetControl() => Kind == HandleKind.Passive && bindBone != null ? bindBone.Transform : Transform;

    /// <summary>What acts has changed: the next frame takes the handle's place, dragged or not.</summary>
    internal bool IsGoalStale;

    /// <summary>It was only its bone that moved it: the last goal holds, or the body would creep after one out of reach.</summary>
    internal bool NeedsGoalUpdate => IsGoalStale || Transform.Position != syncedPosition || Transform.Rotation != syncedRotation;

    /// <summary>Onto the bone.</summary>
    public void SyncBone()
    {
        // The gizmo may have pulled at it, which moves nothing else.
        if (Kind == HandleKind.Passive) (bindBone!.Transform.LocalPosition, bindBone.Transform.LocalRotation) = (Vector3.Zero, Quaternion.Identity);
        if (targetBone is not { } bone || syncedVersion == LatestVersion(bone)) return;
        Transform.Position = bone.Position;
        Transform.Rotation = Kind switch
        {
            HandleKind.Spine => Quaternion.Identity,
            HandleKind.Pelvis => ikCore.Hips.Rotation,
            _ => bone.Rotation,
        };
        (syncedPosition, syncedRotation) = (Transform.Position, Transform.Rotation);   // as they read back, rounded
        syncedVersion = LatestVersion(bone);
    }

    long LatestVersion(Transform bone) => Math.Max(bone.Version, Transform.Version);
}

/// <summary>Marks an object that is glued to a handle's bone.</summary>
public sealed class IKBinding : Component
{
    public IKCtrl ctrl { get; internal set; } = null!;
}
