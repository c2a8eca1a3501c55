using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// The rig of a figure, beside its <see cref="Humanoid"/> on the model: handles that pull the body, bones that can be turned one
/// by one, face shapes, sliders. Only the figure that is being posed costs time.
/// </summary>
public sealed partial class IKComponent : Component
{
    // Keys of the event bus, heard by the figure that is being posed.
    public static readonly EventKey<string, float, bool> CHANGE_FOOTGERS = new();   // slider, value, right foot
    public static readonly EventKey MIRROR_FULLBODY = new();
    public static readonly EventKey<bool> MIRROR_LEFT2RIGHT = new();   // from right to left
    public static readonly EventKey<bool> FULL_BODY = new();
    public static readonly EventKey<string, bool> IKBLEND = new();   // handle, is on

    readonly Dictionary<Transform, BonePath> paths = [];
    readonly List<SkinCollider> coliders = [];
    Humanoid figure = null!;
    RigSteps steps = null!;
    bool isLocked;

    public FKComponet fk { get; private set; } = null!;
    public MorphComponent mpr { get; private set; } = null!;
    public BodySolver fik { get; private set; } = null!;

    /// <summary>In the order in which they were built.</summary>
    public Dictionary<IKtype, IKCtrl> ikDict { get; } = [];
    public Transform ik_root { get; private set; } = null!;

    /// <summary>The joints that the figure has.</summary>
    public Dictionary<BonePath, Transform> fkNodes { get; private set; } = [];

    internal Transform Hips => figure.Bone(HumanBone.Hips)!;
    internal Humanoid Figure => figure;

    /// <summary>Joints that bend but are no human bones: toes, and a second neck.</summary>
    internal IEnumerable<(BonePath Path, Transform Joint)> ExtraJoints
    {
        get
        {
            foreach (var (path, joint) in fkNodes)
                if (path == BonePath.Neck1 || path >= BonePath.LeftFootIndex1 && !path.IsTip()) yield return (path, joint);
        }
    }

    /// <summary>Null when the figure lacks the bones for it.</summary>
    public IKCtrl? GetIK(IKtype type) => ikDict.GetValueOrDefault(type);

    public Transform? GetBindingNode(BonePath path) => fkNodes.GetValueOrDefault(path);
    public BonePath GetBindingNode(Transform bone) => paths.GetValueOrDefault(bone);

    /// <summary>Once, right after the model was made and while it stands in its rest pose.</summary>
    public void InitIk()
    {
        fkNodes = BonesTools.BoneBinding(Transform);
        foreach (var (path, bone) in fkNodes) paths.TryAdd(bone, path);
        figure = Get<Humanoid>() ?? throw new InvalidOperationException($"{Object} is no figure: it has no {nameof(Humanoid)}");
        ik_root = new SceneObject("ik_root", Transform).Transform;
        fik = Add<BodySolver>(solver => solver.Iterations = 0);
        fk = Add<FKComponet>();
        fk.Init(this);
        foreach (var plan in HandlePlan.All) LogTools.ShowError(() => BuildHandle(plan));
        fik.Weight = 1;
        (feet[0], feet[1]) = (new(this, isRight: false), new(this, isRight: true));
        fk.UpdateBindPose();
        UpdateMeshCollider();
        CheckCamPhysic();
        mpr = Add<MorphComponent>();
        mpr.Init();
        steps = Add<RigSteps>(s => s.Rig = this);
    }

    void BuildHandle(HandlePlan plan)
    {
        if (GetBindingNode(plan.Bone) is not { } bone) return;
        var chain = plan.Kind switch
        {
            HandleKind.Digit => fik.AddChain(bone),
            HandleKind.Spine => fik.Spine,
            _ => null,
        };
        var target = chain?.Bones[^1] ?? bone;
        var handle = new SceneObject(plan.Type.ToString().ToUpperInvariant(), ik_root).Add<IKCtrl>(h =>
        {
            (h.ikCore, h.ikType, h.Kind, h.End) = (this, plan.Type, plan.Kind, plan.End);
            (h.targetBone, h.ccd, h.pivotObj) = (target, chain, GetBindingNode(plan.Anchor));
            h.effector = plan.End is { } end ? fik[end] : null;
            h.blendWeight = plan.Type is IKtype.LeftFoot or IKtype.RightFoot ? 1 : 0;
            h.hasLimit = plan.Kind is HandleKind.End or HandleKind.Bend;
        });
        ikDict[plan.Type] = handle;
        if (plan.Kind == HandleKind.Heel) PlaceHeel(handle, fkNodes[plan.Type == IKtype.LeftHeel ? BonePath.LeftFoot : BonePath.RightFoot]);
        else
        {
            // Below the bone, so that it goes along by itself.
            handle.bindBone = new SceneObject(plan.Type.ToString(), plan.Kind == HandleKind.Pelvis ? Hips : target).Add<IKBinding>(b => b.ctrl = handle);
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
    }

    /// <summary>As far about the figure's middle as the limb reaches, and down to the ground, in the space that the handle's numbers are in.</summary>
    void SetAxisLimits(IKCtrl handle)
    {
        if (handle is not { pivotObj: { } pivot, targetBone: { } bone }) return;
        var (position, anchor) = (ik_root.ToLocal(bone.Position), ik_root.ToLocal(pivot.Position));
        var reach = Math.Max(new Vector2(position.X, position.Z).Length(), Vector3.Distance(position, anchor));
        handle.axisLimit.AddRange([new(-reach, reach), new(Math.Min(position.Y - reach, 0), position.Y + reach), new(-reach, reach)]);
    }

    /// <summary>The bones of a chain know their handle; they get limits, which start switched off.</summary>
    void ConnectChain(IKCtrl handle, in HandlePlan plan)
    {
        var bones = handle.ccd!.Bones;
        handle.fk = plan.Kind == HandleKind.Digit ? bones[^1].Get<FKBone>() : null;
        for (var i = 0; i < bones.Count; i++)
        {
            if (bones[i].Get<FKBone>() is { } bone) bone.connectIK = handle;
            if (plan.Kind == HandleKind.Spine) DigitLimits.AddToSpine(bones[i], i, bones.Count - 1);   // the neck has none
            else DigitLimits.Add(bones[i], plan.Type, i, bones.Count);
        }
    }

    /// <summary>Everything drawn of the figure can be clicked on, in the pose in which it stands.</summary>
    public void UpdateMeshCollider()
    {
        foreach (var skin in Object.AllBelow<SkinnedRenderer>())
            if (skin.Get<SkinCollider>() == null) coliders.Add(skin.Add<SkinCollider>());
        SwitchColider(true);
    }

    /// <summary>Of a locked figure they stay off.</summary>
    public void SwitchColider(bool isOpen)
    {
        foreach (var collider in coliders) collider.Enabled = isOpen && !isLocked;
    }

    /// <summary>Also brings the colliders of hidden bones back to rest, if somebody has switched all colliders of the figure.</summary>
    public bool isActorLock
    {
        get => isLocked;
        set
        {
            isLocked = value;
            SwitchColider(true);
            foreach (var bone in fk.bonesInfo) bone.RefreshCollider();
        }
    }

    /// <summary>The working camera may go close to hands and faces.</summary>
    static void CheckCamPhysic()
    {
        if (LayerCom.Get.layers is { } layers && layers.Alive()) layers.deputyCamera.Near = 0.01f;
        else Log.Error("摄像机为空 无法添加碰撞体");
    }

    protected override void Destroyed()
    {
        UnBindEvent();
        if (Transform.Parent?.Object is { } node && node.Get<ArchiveBase>() != null) node.Destroy();   // it is nothing without its figure
    }
}
