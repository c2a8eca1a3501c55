using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Manages a figure's <see cref="FKBone"/> components: their visibility, picking and limits.</summary>
public sealed partial class FKComponet : Component
{
    const float NearMetres = 1.3f;
    const float BoneOpacity = 0.6f;

    static Dictionary<BonePath, IKtype[]>? fk2ikConfig;
    static Dictionary<BonePath, BoneLimitData>? limitData;

    readonly Dictionary<Transform, HumanBone> animatorBone = [];
    readonly List<FKBone> extraBone = [];
    readonly Transform?[] proximityBones = new Transform?[4];   // left hand, left toes, right hand, right toes
    HashSet<string>? boneMask;
    bool detectsProximity;

    public IKComponent ik { get; private set; } = null!;
    public List<FKBone> bonesInfo { get; } = [];
    public bool isShow { get; private set; }

    /// <summary>The latest result of <see cref="GetNearestBone"/>.</summary>
    public Transform? nearBone { get; private set; }

    // Each figure has its own copies, because UpdateScale animates the material.
    Material[] boneMaterials => field ??= [.. Enum.GetValues<BodySide>().Select(MakeBoneMaterial)];
    Material selectMaterial => field ??= Resources.Load<Material>("ik/Material/SelectBone_MAT_Tube")!.Copy();

    internal Material boneMaterial(FKBone bone) => boneMaterials[(int)bone.bonePath.Side()];

    static Material MakeBoneMaterial(BodySide side)
    {
        var material = Resources.Load<Material>("ik/Material/BoneMaterialTube")!.Copy();
        material.Set("_Color", side.Accent() with { W = BoneOpacity });
        return material;
    }

    internal void Init(IKComponent rig)
    {
        ik = rig;
        for (var id = HumanBone.Hips; id <= HumanBone.UpperChest; id++)
            if (rig.Figure.Bone(id) is { } bone) animatorBone[bone] = id;
        foreach (var bone in Candidates()) AddBone(bone);
        HumanBone[] extremities = [HumanBone.LeftHand, HumanBone.LeftToes, HumanBone.RightHand, HumanBone.RightToes];
        for (var i = 0; i < extremities.Length; i++) proximityBones[i] = GetBone(extremities[i]);
        this.Listen(MODEL_EVENT.SWITCH_ANGLE, OpenGlobalFKLock);
    }

    /// <summary>Returns the skinned and humanoid joints, parents first, except those that the package hides.</summary>
    IEnumerable<Transform> Candidates()
    {
        var skinnedBones = new HashSet<Transform>(animatorBone.Keys);
        foreach (var skin in Object.AllBelow<SkinnedRenderer>())
            foreach (var bone in skin.Bones)
                if (bone.Parent != Transform) skinnedBones.Add(bone);
        return ik.Hips is { } hips
            ? hips.Object.AllBelow<Transform>(hidden: true)
                .Where(bone => skinnedBones.Contains(bone) && !IsMasked(bone) && !IsMarker(bone.Parent))
            : [];
    }

    /// <summary>The names of the bones that the package hides.</summary>
    public IReadOnlySet<string> GetBoneMask() =>
        boneMask ??= [.. (Get<TovixActor>()?.GetConfig<BoneMask>("fkmask") ?? []).Select(static m => m.bone_name)];

    /// <summary>Whether the package hides the bone or one of its ancestors.</summary>
    internal bool IsMasked(Transform bone)
    {
        if (GetBoneMask().Count == 0) return false;
        for (var t = bone; t != null && t != Transform; t = t.Parent)
            if (GetBoneMask().Contains(t.Object.Name)) return true;
        return false;
    }

    /// <summary>Whether the joint only marks a place. Packages name such joints after the word for coordinates.</summary>
    internal static bool IsMarker(Transform? bone) => bone?.Object.Name.Contains("zuobiao", StringComparison.OrdinalIgnoreCase) == true;

    void AddBone(Transform bone)
    {
        var item = bone.Add<FKBone>();
        item.Init(this);
        bonesInfo.Add(item);
        if (GetBoneLimit(item.bonePath) is { is_open: true }) item.isLimit = ModModel.Instance.isOpenFkLimit;
        if (!item.IsExtra) return;
        item.canShow = ModModel.Instance.isShowSpine;
        extraBone.Add(item);
    }

    /// <summary>Returns the transform of one of this figure's humanoid bones.</summary>
    public Transform? GetBone(HumanBone bone) => ik.Figure.Bone(bone);
    public Transform? GetFromBoneType(HumanBone bone) => GetBone(bone);
    public HumanBone? GetHumanBoneType(Transform bone) => animatorBone.TryGetValue(bone, out var id) ? id : null;
    public FKBone? GetBoneInfo(BonePath path) => bonesInfo.Find(b => b.bonePath == path);

    // Visibility.

    public void Show(bool isOn)
    {
        isShow = isOn;
        foreach (var bone in bonesInfo)
            bone.SetShow(isOn && (!bone.IsExtra || (bone.IsFace ? IsFaceNear : IsNear(bone.isRight))), isControlIK: false);
    }

    /// <summary>Shows or hides the hand, toe and face bones.</summary>
    public void SwitchBone(bool canShow)
    {
        foreach (var bone in extraBone)
        {
            bone.canShow = canShow;
            bone.SetShow(canShow && isShow, isControlIK: false);
        }
    }

    public void SetAllFKActive(bool isOn)
    {
        foreach (var bone in bonesInfo) bone.SetFKActive(isOn);
    }

    public void SetAllFKShow(bool isOn)
    {
        foreach (var bone in bonesInfo) bone.SetShow(isOn, isControlIK: false);
    }

    /// <summary>Sets whether the camera's distance keeps deciding which small bones and handles are shown.</summary>
    public void SetDectectHandFoot(bool isOn) => detectsProximity = isOn;

    /// <summary>
    /// Shows the bones and handles of fingers, toes and face only when the camera is close. It never deactivates the bones'
    /// objects, because props attached to a hand would vanish with them.
    /// </summary>
    internal void UpdateDetailVisibility()
    {
        if (!detectsProximity) return;
        var left = IsNear(isRight: false);
        var right = IsNear(isRight: true);
        var face = IsFaceNear;
        foreach (var bone in extraBone)
        {
            if (!bone.canShow) continue;
            var isNear = bone.IsFace ? face : bone.isRight ? right : left;
            bone.SetShow(isNear && isShow, isControlIK: false);
            if (bone.connectIK is { } handle) handle.canShow = handle.canOpt = isNear;
        }
    }

    bool IsNear(bool isRight) => IsNear(proximityBones[isRight ? 2 : 0], NearMetres) || IsNear(proximityBones[isRight ? 3 : 1], NearMetres);

    // The face needs a closer view than the hands.
    bool IsFaceNear => IsNear(GetBone(HumanBone.Head), NearMetres / 2);

    static bool IsNear(Transform? part, float metres) =>
        part != null && LayerCom.Get is { layers: { } layers } view && layers.Alive()
            && Vector3.Distance(view.mainCamera.Transform.Position, part.Position) < metres;

    /// <summary>Plays the animation in which the spindles grow to full size.</summary>
    public void UpdateScale()
    {
        ClearSelect();
        Tween.Stop(this);
        Tween.Run(this, 0.1, t =>
        {
            foreach (var material in boneMaterials) material.Set("_ScaleFactor", t);
        });
    }

    // Picking.

    /// <summary>Returns the frontmost bone at a screen point, or null.</summary>
    public Transform? GetNearestBone(Vector2 screenPoint)
    {
        nearBone = null;
        var ray = LayerCom.Get.mainCamera.RayAt(screenPoint);
        var nearest = float.PositiveInfinity;
        foreach (var bone in bonesInfo)
            if (bone.Distance(ray) is { } distance && distance < nearest)
            {
                nearBone = bone.Transform;
                nearest = distance;
            }
        return nearBone;
    }

    public void UpdateSelectShow(bool isSelect)
    {
        if (nearBone != null) OnBoneSelected(nearBone, isSelect);
    }

    /// <summary>Sets or clears the highlight on the bone and its descendants.</summary>
    public void OnBoneSelected(Transform bone, bool isSelect)
    {
        foreach (var descendant in bone.Object.AllBelow<FKBone>(hidden: true))
            descendant.SetMaterial(isSelect ? selectMaterial : boneMaterial(descendant));
    }

    public void ClearSelect()
    {
        foreach (var bone in bonesInfo) bone.SetMaterial(boneMaterial(bone));
    }

    // Tables.

    public BoneLimitData? GetBoneLimit(BonePath path) => (limitData ??= LoadLimitConfig()).GetValueOrDefault(path);

    static Dictionary<BonePath, BoneLimitData> LoadLimitConfig()
    {
        var limits = new Dictionary<BonePath, BoneLimitData>();
        foreach (var row in LoadTable<BoneLimitData>("limit_config")) limits[row.fkpath] = row;
        return limits;
    }

    /// <summary>Maps each bone to the handles that would undo a direct rotation of it.</summary>
    public static Dictionary<BonePath, IKtype[]> GetFKIKConfig()
    {
        if (fk2ikConfig != null) return fk2ikConfig;
        fk2ikConfig = [];
        foreach (var row in LoadTable<FK2IKConfig>("fk2ik_config"))
            fk2ikConfig[Enum.TryParse<BonePath>(row.fkpath, out var path) ? path : BonePath.None] =
                [.. row.iktype.Select(IKComponent.ParseType)];
        return fk2ikConfig;
    }

    internal static List<T> LoadTable<T>(string name) =>
        Resources.Load<string>($"config/ik/{name}") is { } text ? Json.Read<List<T>>(text, $"config/ik/{name}") ?? [] : [];

    /// <summary>
    /// Turns all angle limits on or off. The channel box enforces them, and reads isLimit for bones it has not shown yet.
    /// </summary>
    public void OpenGlobalFKLock(bool isLimit)
    {
        foreach (var bone in bonesInfo)
        {
            bone.isLimit = isLimit;
            if (bone.GetBoneLimit() is not { is_open: true } limit
                || ChannelBoxCom.Get.GetChanelBoxAxis(bone.Transform) is not { } channels)
                continue;
            SetLimit(ChannelAxis.RotateX, limit.x_lock);
            SetLimit(ChannelAxis.RotateY, limit.y_lock);
            SetLimit(ChannelAxis.RotateZ, limit.z_lock);

            void SetLimit(ChannelAxis axis, bool isLimited)
            {
                if (channels.TryGetValue(axis, out var box)) box.IsLimitMin = box.IsLimitMax = isLimit && isLimited;
            }
        }
    }

    // Whole-body queries and reset.

    /// <summary>Returns the handle nearest to a point, or the figure itself if it has none.</summary>
    public Transform GetNearBone(Vector3 point) =>
        ik.ikDict.Values.MinBy(handle => Vector3.DistanceSquared((handle.targetBone ?? handle.Transform).Position, point))?.Transform
            ?? Transform;

    /// <summary>Estimates the head's bounds from the length of the upper arm, which also works for stylized figures.</summary>
    public Bounds GetHeadBounds()
    {
        if (GetBone(HumanBone.Head) is not { } head) return Bounds.Around(Transform.Position, Vector3.Zero);
        var arm = PositionOf(HumanBone.LeftUpperArm) - PositionOf(HumanBone.LeftLowerArm);
        var up = Maths.Normal(head.Position - PositionOf(HumanBone.Neck));
        return Bounds.Around(head.Position + up * (0.3f * arm.Length()), Vector3.Abs(arm));

        Vector3 PositionOf(HumanBone bone) => GetBone(bone)?.Position ?? head.Position;
    }

    public void ResetTpose()
    {
        ik.ClearAll();
        ik.OnFKUpdate();
        foreach (var bone in bonesInfo) bone.ResetInitPose();
        ik.BodyChanged();
    }
}
