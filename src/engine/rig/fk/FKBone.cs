using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>A bone that can be picked and rotated directly (forward kinematics). It is drawn as a spindle to each child joint.</summary>
public sealed class FKBone : Component
{
    // The head's spindle points up through the crown, because its child joints are all in the face. It starts above the brow,
    // where it hides neither eye.
    const float CrownMetres = 0.26f;
    const float BrowFraction = 0.5f;

    // Captured when the rig is built, so that objects attached to the bone later get no spindle.
    Transform[] childJoints = [];
    MeshRenderer? render;
    BoxCollider? box;

    public FKComponet fk { get; private set; } = null!;
    public IKComponent ik => fk.ik;
    public FKBone? parentJoint { get; private set; }

    /// <summary>None for bones that the panels do not list.</summary>
    public BonePath bonePath { get; private set; }
    /// <summary>Null for joints that are not humanoid bones.</summary>
    public HumanBone? humanType { get; private set; }
    /// <summary>Whether the bone is on the figure's right side.</summary>
    public bool isRight { get; private set; }

    /// <summary>The handle that drives the chain this bone belongs to.</summary>
    public IKCtrl? connectIK { get; internal set; }

    public bool canShow { get; set; } = true;
    /// <summary>Set by the switch that shows or hides all of the figure's bones.</summary>
    public bool active { get; private set; } = true;
    public bool canOpt { get; private set; } = true;
    /// <summary>Whether the bone's display layer is visible.</summary>
    public bool activeInDisplayer { get; set; } = true;
    /// <summary>Whether the bone's display layer is locked.</summary>
    public bool lockInDisplayer { get; set; }
    /// <summary>Whether the bone's angle limits are enforced.</summary>
    public bool isLimit { get; internal set; }

    Vector3 originPos;
    Vector3 originAngle;
    Vector3 originScale;

    /// <summary>Whether the panels know this bone by a name.</summary>
    public bool isHumanBone => bonePath != BonePath.None;

    /// <summary>Whether this is the jaw or an eye.</summary>
    internal bool IsFace => !isHumanBone && parentJoint is { bonePath: BonePath.Head };

    /// <summary>Whether this is a hand, toe or face bone. These are shown only when the camera is close.</summary>
    internal bool IsExtra => bonePath >= BonePath.LeftToeBase || bonePath is BonePath.LeftHand or BonePath.RightHand || IsFace;

    internal void Init(FKComponet component)
    {
        fk = component;
        bonePath = ik.GetBindingNode(Transform);
        humanType = fk.GetHumanBoneType(Transform);
        parentJoint = Transform.Parent?.Get<FKBone>();
        isRight = bonePath.Side() == BodySide.Right;
        originPos = Transform.LocalPosition;
        originAngle = Transform.LocalEuler;
        originScale = Transform.LocalScale;
        childJoints = [.. Transform.Children.Where(child => !fk.IsMasked(child) && !FKComponet.IsMarker(child))];
        Object.Layer = SceneLayers.Fk;
    }

    public void ResetPos() => Transform.LocalPosition = originPos;
    public void ResetAngle() => Transform.LocalEuler = originAngle;
    public void ResetScale() => Transform.LocalScale = originScale;

    /// <summary>Whether the user has translated or scaled the bone, which poses never do. They do move the hips.</summary>
    internal bool IsReshaped => Transform.LocalScale != originScale || bonePath != BonePath.Hips && Transform.LocalPosition != originPos;

    /// <summary>Resets the position and rotation, but not the scale.</summary>
    public void ResetInitPose()
    {
        ResetPos();
        ResetAngle();
    }

    public void ScaleBoneStart() => Log.Info("缩放开始");
    public void ScaleBoneEnd() => Log.Info("缩放结束");

    public BoneLimitData? GetBoneLimit() => fk.GetBoneLimit(bonePath);

    public void SetShow(bool isShow, bool isControlIK)
    {
        if (!active) return;
        SetVisible(canShow && isShow && activeInDisplayer);
        RefreshCollider();
        if (isControlIK && connectIK != null) connectIK.canShow = connectIK.canOpt = isShow;
    }

    public void SetFKActive(bool isActive)
    {
        active = isActive;
        if (canShow) SetVisible(isActive && fk.isShow && activeInDisplayer);
        RefreshCollider();
    }

    public void SetCanOpt(bool isOn)
    {
        canOpt = isOn;
        RefreshCollider();
    }

    /// <summary>Only visible bones can be picked.</summary>
    internal void RefreshCollider()
    {
        if (box != null) box.Enabled = render!.Enabled && canOpt && active && !lockInDisplayer;
    }

    /// <summary>Returns the distance along the ray to the bone, or null if the ray misses or the bone cannot be picked.</summary>
    internal float? Distance(Ray ray) => canShow && box != null && Physics.Ray(ray, box, out var hit) ? hit.Distance : null;

    /// <summary>The end points of the bone's spindles, in its local space.</summary>
    internal Vector3[] Tips => field ??= bonePath == BonePath.Head
        ? [Maths.Normal(Transform.LocalPosition) * CrownMetres]
        : [.. childJoints.Select(static joint => joint.LocalPosition)];

    void SetVisible(bool isOn)
    {
        isOn &= !ik.AreHandlesHidden;
        if (isOn && render == null) UpdateBone();
        if (render != null) render.Enabled = isOn;
    }

    // Built on first display, because most figures in a scene never show their bones.
    void UpdateBone()
    {
        if (bonePath.IsTip() || FKComponet.IsMarker(Transform)) return;
        var mesh = BoneTube.Make(Object.Name, Transform.LocalPosition, Tips, Thickness, Gap);
        render = Add<MeshRenderer>(r =>
        {
            r.Mesh = mesh;
            r.Materials = [fk.boneMaterial(this)];
            r.CastShadows = false;
        });
        UpdateCollider(mesh.Bounds);
    }

    void UpdateCollider(Bounds bounds)
    {
        if (bonePath == BonePath.Head) bounds = bounds.With(Vector3.Zero);   // the face picks the head too
        box = Add<BoxCollider>(b =>
        {
            b.Center = bounds.Center;
            b.Size = ColliderSize(bounds.Size);
        });
    }

    /// <summary>The fraction of the way to a single child joint at which the spindle starts.</summary>
    internal float Gap => bonePath == BonePath.Head ? BrowFraction : 0.1f;

    float Thickness => bonePath >= BonePath.LeftToeBase || bonePath is >= BonePath.LeftHand and <= BonePath.RightFoot ? 0.2f : 0.4f;

    /// <summary>Widens the collider so that thin bones are easy to hit.</summary>
    Vector3 ColliderSize(Vector3 size) => humanType switch
    {
        >= HumanBone.LeftUpperLeg and <= HumanBone.RightFoot or HumanBone.LeftToes or HumanBone.RightToes =>
            Vector3.Max(size, new(0.1f, 0, 0.05f)),
        >= HumanBone.LeftShoulder and <= HumanBone.RightLowerArm => Vector3.Max(size, new(0, 0.05f, 0.05f)),
        HumanBone.Hips or >= HumanBone.Spine and <= HumanBone.Head => Vector3.Max(size, new(0.07f, 0, 0.05f)),
        _ => size,
    };

    internal void SetMaterial(Material material)
    {
        if (render != null) render.Materials = [material];
    }
}
