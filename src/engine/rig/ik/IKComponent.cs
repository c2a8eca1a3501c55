using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// A figure's rig: its IK handles, FK bones, blend shapes and sliders. It belongs on the same object as the <see cref="Humanoid"/>.
/// Only the figure being posed does per-frame work.
/// </summary>
public sealed partial class IKComponent : Component
{
    // Event keys. Only the figure that is being posed listens to them.
    public static readonly EventKey<string, float, bool> CHANGE_FOOTGERS = new();   // slider, value, right foot
    public static readonly EventKey MIRROR_FULLBODY = new();
    public static readonly EventKey<bool> MIRROR_LEFT2RIGHT = new();   // from right to left
    public static readonly EventKey<bool> FULL_BODY = new();
    public static readonly EventKey<string, bool> IKBLEND = new();   // handle, is on

    readonly Dictionary<Transform, BonePath> paths = [];
    readonly List<SkinCollider> coliders = [];
    readonly HashSet<object> modesWithoutHandles = [];
    Humanoid figure = null!;
    RigSteps steps = null!;
    bool isLocked;

    public FKComponet fk { get; private set; } = null!;
    public MorphComponent mpr { get; private set; } = null!;
    public BodySolver fik { get; private set; } = null!;

    /// <summary>The handles, in creation order.</summary>
    public Dictionary<IKtype, IKCtrl> ikDict { get; } = [];
    public Transform ik_root { get; private set; } = null!;

    /// <summary>The figure's joints.</summary>
    public Dictionary<BonePath, Transform> fkNodes { get; private set; } = [];

    public bool AreHandlesHidden => modesWithoutHandles.Count > 0;

    internal Transform Hips => figure.Bone(HumanBone.Hips)!;
    internal Humanoid Figure => figure;

    /// <summary>The joints that bend but are not humanoid bones: individual toes and the second neck joint.</summary>
    internal IEnumerable<(BonePath Path, Transform Joint)> ExtraJoints
    {
        get
        {
            foreach (var (path, joint) in fkNodes)
                if (path == BonePath.Neck1 || path >= BonePath.LeftFootIndex1 && !path.IsTip()) yield return (path, joint);
        }
    }

    /// <summary>Returns null if the figure lacks the bones for that handle.</summary>
    public IKCtrl? GetIK(IKtype type) => ikDict.GetValueOrDefault(type);

    public Transform? GetBindingNode(BonePath path) => fkNodes.GetValueOrDefault(path);
    public BonePath GetBindingNode(Transform bone) => paths.GetValueOrDefault(bone);

    /// <summary>Builds the rig. Call this once, right after instantiating the model, while it is in its rest pose.</summary>
    public void InitIk()
    {
        fkNodes = BonesTools.BoneBinding(Transform);
        foreach (var (path, bone) in fkNodes) paths.TryAdd(bone, path);
        figure = Get<Humanoid>() ?? throw new InvalidOperationException($"{Object} is no figure: it has no {nameof(Humanoid)}");
        ik_root = new SceneObject("ik_root", Transform).Transform;
        HandlePlan[] plans = [.. HandlePlan.All.Where(HasHandle)];   // first, because bones change their layer
        fik = Add<BodySolver>(solver => solver.Iterations = 0);
        fk = Add<FKComponet>();
        fk.Init(this);
        foreach (var plan in plans) Guard.Run(this, (rig: this, plan), static s => s.rig.CreateIk(s.plan));
        fik.Weight = 1;
        feet[0] = new(this, isRight: false);
        feet[1] = new(this, isRight: true);
        fk.UpdateBindPose();
        UpdateMeshCollider();
        CheckCamPhysic();
        mpr = Add<MorphComponent>();
        mpr.Init();
        steps = Add<RigSteps>(s => s.Rig = this);
    }

    /// <summary>Whether the figure has the bone. A finger or toe that cannot be picked, or is only a marker, gets no handle.</summary>
    bool HasHandle(HandlePlan plan) => GetBindingNode(plan.Bone) is { } bone
        && (plan.Kind != HandleKind.Digit || bone.Object.Layer != SceneLayers.NoPick && !FKComponet.IsMarker(bone));

    void CreateIk(HandlePlan plan)
    {
        var bone = fkNodes[plan.Bone];
        var chain = plan.Kind switch
        {
            HandleKind.Digit => fik.AddChain(bone),
            HandleKind.Spine => fik.Spine,
            _ => null,
        };
        var target = chain?.Bones[^1] ?? bone;
        var handle = new SceneObject(plan.Type.ToString().ToUpperInvariant(), ik_root).Add<IKCtrl>(h =>
        {
            h.ikCore = this;
            h.ikType = plan.Type;
            h.Kind = plan.Kind;
            h.End = plan.End;
            h.targetBone = target;
            h.ccd = chain;
            h.pivotObj = GetBindingNode(plan.Anchor);
            h.effector = plan.End is { } end ? fik[end] : null;
            h.blendWeight = plan.Type is IKtype.LeftFoot or IKtype.RightFoot ? 1 : 0;
            h.hasLimit = plan.Kind is HandleKind.End or HandleKind.Bend;
        });
        ikDict[plan.Type] = handle;
        if (plan.Kind == HandleKind.Heel) PlaceHeel(handle, fkNodes[plan.Type == IKtype.LeftHeel ? BonePath.LeftFoot : BonePath.RightFoot]);
        else
        {
            // The marker is a child of the bone, so it follows without any updates.
            var markerParent = plan.Kind == HandleKind.Pelvis ? Hips : target;
            handle.bindBone = new SceneObject(plan.Type.ToString(), markerParent).Add<IKBinding>(b => b.ctrl = handle);
            handle.bindBone.Transform.Position = target.Position;
        }
        if (plan.Kind is HandleKind.Digit or HandleKind.Spine) handle.canShow = ModModel.Instance.isShowSpine;
        if (plan.Type is IKtype.Head or IKtype.LeftLegThigh or IKtype.RightLegThigh) handle.canShow = false;
        if (plan.Type == IKtype.Head) handle.canOpt = false;
        handle.SyncBone();
        handle.StoreOrigin();
        SetAxisLimits(handle);
        if (chain != null) ConnectChain(handle, plan);
    }

    static void PlaceHeel(IKCtrl handle, Transform foot)
    {
        handle.targetBone = null;
        handle.Transform.SetParent(foot.Parent);
        handle.Transform.LocalPosition = foot.LocalPosition - new Vector3(0, 0.1f, 0);
        handle.StoreOrigin();   // where each sync puts it
    }

    /// <summary>Limits the handle's local position to the limb's reach around the figure's centre, extended down to the ground.</summary>
    void SetAxisLimits(IKCtrl handle)
    {
        if (handle is not { pivotObj: { } pivot, targetBone: { } bone }) return;
        var position = ik_root.ToLocal(bone.Position);
        var anchor = ik_root.ToLocal(pivot.Position);
        var reach = Math.Max(new Vector2(position.X, position.Z).Length(), Vector3.Distance(position, anchor));
        handle.axisLimit.AddRange([new(-reach, reach), new(Math.Min(position.Y - reach, 0), position.Y + reach), new(-reach, reach)]);
    }

    /// <summary>Links the chain's bones to their handle and adds their rotation limits, which start disabled.</summary>
    static void ConnectChain(IKCtrl handle, in HandlePlan plan)
    {
        var bones = handle.ccd!.Bones;
        handle.fk = plan.Kind == HandleKind.Digit ? bones[^1].Get<FKBone>() : null;
        for (var i = 0; i < bones.Count; i++)
        {
            if (bones[i].Get<FKBone>() is { } bone) bone.connectIK = handle;
            if (plan.Kind == HandleKind.Spine) DigitLimits.AddToSpine(bones[i], i, bones.Count - 1);   // the neck has no limit
            else DigitLimits.Add(bones[i], plan.Type, i, bones.Count);
        }
    }

    /// <summary>Adds colliders that follow the skinned meshes, so that the figure can be clicked in any pose.</summary>
    public void UpdateMeshCollider()
    {
        foreach (var skin in Object.AllBelow<SkinnedRenderer>())
            if (skin.Get<SkinCollider>() == null) coliders.Add(skin.Add<SkinCollider>());
        SwitchColider(true);
    }

    /// <summary>Enables or disables the skin colliders. They stay disabled while the figure is locked.</summary>
    public void SwitchColider(bool isOpen)
    {
        foreach (var collider in coliders) collider.Enabled = isOpen && !isActorLock;
    }

    /// <summary>
    /// Whether the figure is locked, by itself or with a group that it is in. Setting it also refreshes the bone colliders, which the
    /// caller may have toggled in bulk. Unlocking does not enable the skin colliders: the figure's node does that, unless the figure is in
    /// a locked group.
    /// </summary>
    public bool isActorLock
    {
        get => isLocked || Object.Above<ArchiveBase>() is { IsLocked: true };
        set
        {
            isLocked = value;
            if (isLocked) SwitchColider(false);
            foreach (var bone in fk.bonesInfo) bone.RefreshCollider();
        }
    }

    /// <summary>Moves the near plane in, so that the camera can get close to hands and faces.</summary>
    static void CheckCamPhysic()
    {
        if (LayerCom.Get.layers is { } layers && layers.Alive()) layers.deputyCamera.Near = 0.01f;
        else Log.Error("摄像机为空 无法添加碰撞体");
    }

    protected override void Destroyed()
    {
        UnBindEvent();
        // The node is useless without its model.
        if (Transform.Parent?.Object is { } node && node.Get<ArchiveBase>() != null) node.Destroy();
    }
}
