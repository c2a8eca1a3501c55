using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>A bone that can be picked and turned by itself: a spindle to each joint below, on the bone's own object.</summary>
public sealed class FKBone : Component
{
    const float CrownMetres = 0.16f;   // of the head, whose joints below all lie in the face

    // Those below when the rig was built: things are attached to bones later.
    Transform[] childJoints = [];
    MeshRenderer? render;
    BoxCollider? box;

    public FKComponet fk { get; private set; } = null!;
    public IKComponent ik => fk.ik;
    public FKBone? parentJoint { get; private set; }

    /// <summary>None for bones that panels do not name.</summary>
    public BonePath bonePath { get; private set; }
    /// <summary>Null for joints that not every figure has.</summary>
    public HumanBone? humanType { get; private set; }
    /// <summary>Of hands, feet and digits.</summary>
    public bool isRight { get; private set; }

    /// <summary>The handle that pulls the chain of this bone.</summary>
    public IKCtrl? connectIK { get; internal set; }

    public bool canShow { get; set; } = true;
    /// <summary>The switch for all bones of the figure.</summary>
    public bool active { get; private set; } = true;
    public bool canOpt { get; private set; } = true;
    /// <summary>The two of its display layer.</summary>
    public bool activeInDisplayer { get; set; } = true;
    public bool lockInDisplayer { get; set; }
    /// <summary>Its angles are limited.</summary>
    public bool isLimit { get; internal set; }

    Vector3 originPos, originAngle, originScale;

    /// <summary>Jaw and eyes.</summary>
    internal bool IsFace => bonePath == BonePath.None && parentJoint is { bonePath: BonePath.Head };

    /// <summary>Bones of hands, feet and face: they show only from near.</summary>
    internal bool IsExtra => bonePath >= BonePath.LeftToeBase || bonePath is BonePath.LeftHand or BonePath.RightHand || IsFace;

    internal void Init(FKComponet component)
    {
        fk = component;
        (bonePath, humanType) = (ik.GetBindingNode(Transform), fk.GetHumanBoneType(Transform));
        parentJoint = Transform.Parent?.Get<FKBone>();
        isRight = bonePath != BonePath.None && bonePath.Mirrored() is var other && other < bonePath;
        (originPos, originAngle, originScale) = (Transform.LocalPosition, Transform.LocalEuler, Transform.LocalScale);
        childJoints = [.. Transform.Children.Where(child => !fk.IsMasked(child))];
        Object.Layer = SceneLayers.Actor;
    }

    public void ResetPos() => Transform.LocalPosition = originPos;
    public void ResetAngle() => Transform.LocalEuler = originAngle;
    public void ResetScale() => Transform.LocalScale = originScale;

    /// <summary>Somebody has moved or stretched the bone itself, which no pose does.</summary>
    internal bool IsReshaped => Transform.LocalPosition != originPos || Transform.LocalScale != originScale;

    /// <summary>The scale stays.</summary>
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

    /// <summary>Only what is seen can be picked.</summary>
    internal void RefreshCollider()
    {
        if (box != null) box.Enabled = render!.Enabled && canOpt && active && !lockInDisplayer;
    }

    /// <summary>From the ray's start to the spindle; null past it, or when it cannot be picked.</summary>
    internal float? Distance(Ray ray) => canShow && box != null && Physics.Ray(ray, box, out var hit) ? hit.Distance : null;

    /// <summary>Where its spindles lead to, as the bone sees it.</summary>
    internal Vector3[] Tips => field ??= bonePath == BonePath.Head ? [Maths.Normal(Transform.LocalPosition) * CrownMetres] : [.. childJoints.Select(static e => e.LocalPosition)];

    void SetVisible(bool isOn)
    {
        if (isOn && render == null) Build();
        if (render != null) render.Enabled = isOn;
    }

    // Not before somebody looks: most figures of a scene never show their bones.
    void Build()
    {
        if (bonePath.IsTip()) return;
        var mesh = BoneTube.Make(Object.Name, Transform.LocalPosition, Tips, Thickness);
        render = Add<MeshRenderer>(r => (r.Mesh, r.Materials, r.CastShadows) = (mesh, [fk.boneMaterial], false));
        var bounds = mesh.Bounds;
        box = Add<BoxCollider>(b => (b.Center, b.Size) = (bounds.Center, ColliderSize(bounds.Size)));
    }

    float Thickness => bonePath >= BonePath.LeftToeBase || bonePath is >= BonePath.LeftHand and <= BonePath.RightFoot ? 0.2f : 0.4f;

    /// <summary>Wide enough to be hit across the bone.</summary>
    Vector3 ColliderSize(Vector3 size) => humanType switch
    {
        >= HumanBone.LeftUpperLeg and <= HumanBone.RightFoot or HumanBone.LeftToes or HumanBone.RightToes => Vector3.Max(size, new(0.1f, 0, 0.05f)),
        >= HumanBone.LeftShoulder and <= HumanBone.RightLowerArm => Vector3.Max(size, new(0, 0.05f, 0.05f)),
        HumanBone.Hips or >= HumanBone.Spine and <= HumanBone.Head => Vector3.Max(size, new(0.07f, 0, 0.05f)),
        _ => size,
    };

    internal void SetMaterial(Material material)
    {
        if (render != null) render.Materials = [material];
    }
}
