using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Zarn;
using static Tovix3.Native.NativeBridge;

namespace RuruzAdi;

/// <summary>Applies the rig switches of the preferences to all figures, and the older panels' requests to their model.</summary>
public sealed class ModelManager : ViewManager
{
    ikView? ctrlView;

    /// <summary>The root object of the current model, or null.</summary>
    static SceneObject? ModelRoot => ModModel.Instance.model is { } model ? RootOf(model.Transform).Object : null;

    static FKComponet? ModelBones => ModelRoot?.Below<IKComponent>()?.fk;

    public override void BindEvent()
    {
        this.Listen(MODEL_EVENT.SWITCH_SPINE, SwitchSpine);
        this.Listen(MODEL_EVENT.SWITCH_ANGLE, SwitchFKLimit);
        this.Listen(MODEL_EVENT.BONE_PHYSIC, SwitchBonePhysic);
        this.Listen(MODEL_EVENT.SELECT_TARGET, SelectedTarget);
        this.Listen(MODEL_EVENT.SHOW_HIDE_ACTOR, OnShowHideActor);
        this.Listen(MODEL_EVENT.SHOW_MODEL_MAT, ShowModelMat);
        this.Listen(MODEL_EVENT.ADD_MODEL, OnAddModel);
        this.Listen(MODEL_EVENT.RESET_T_POSE, static () => ModelBones?.ResetTpose());
        this.Listen(MODEL_EVENT.SWITCH_BONE, static (bool isShow) => ModelBones?.SwitchBone(isShow));
        this.Listen(MODEL_EVENT.RESET_BONE, ResetBone);
        this.Listen(MODEL_EVENT.OPEN_IK_CTRL, OnOpenCtrlView);
    }

    public override void Init() => DataModel.Instance.ScanLocalDir();

    void OnOpenCtrlView(bool isShow) => ShowView(ref ctrlView, isShow);

    /// <summary>Focuses on the tapped point and makes the tapped object the current model. Taps on the UI are ignored.</summary>
    public static void OnTapPlayer(Vector2 pixel)
    {
        List<RectNode> controls = [];
        UiEvents.HitAll(pixel, controls);
        if (controls.Count > 0) return;
        var isHit = Physics.Ray(LayerCom.Get.mainCamera.RayAt(pixel), out var hit);
        EventManager.Post(VOLUME_EVENT.SET_DOF_POINT, isHit ? hit.Point : Vector3.Zero);
        OnSelectedTarget(isHit ? hit.Object.Transform : null);
    }

    /// <summary>Shows the loading screen for a model that is being parsed.</summary>
    public static void OnBeginLoad()
    {
        Log.Info("开始加载");
        EventManager.Post(UIEvent.SHOW_LOADING_VIEW, true, 0f, true);
        EventManager.Post(UIEvent.SET_LOADING_TIPS, "正在解析模型");
    }

    public static void ClearGizmo()
    {
        if (ModModel.Instance.gizmo is { } attached) ZarnGizmosEngine.Get?.RemoveGizmo(attached.Gizmo);
        ModModel.Instance.gizmo = null;
    }

    static void SwitchFKLimit(bool isOpen) => ModModel.Instance.isOpenFkLimit = isOpen;
    static void SwitchBonePhysic(bool isOpen) => ModModel.Instance.isOpenFkPhysics = isOpen;
    static void ShowModelMat() => EventManager.Post(UIEvent.UPDATE_MAT_VIEW);

    static Transform RootOf(Transform transform) => transform.Parent is { } parent ? RootOf(parent) : transform;

    // Hidden figures are included, or they would come back with the old setting.
    static void SwitchSpine(bool isOn)
    {
        ModModel.Instance.isShowSpine = isOn;
        foreach (var rig in SceneObject.All<IKComponent>(hidden: true))
        {
            rig.SwitchBodyIK(isOn);
            rig.fk.SwitchBone(isOn);
        }
    }

    static void SelectedTarget(Transform? target) => OnSelectedTarget(target == null ? null : RootOf(target));

    static void OnSelectedTarget(Transform? target)
    {
        ModModel.Instance.model = target?.Object;
        EventManager.Post(UIEvent.SHOW_ACTOR_VIEW, target != null);
    }

    static void OnShowHideActor()
    {
        if (ModelRoot is { } root) root.Active = !root.Active;
    }

    static void OnAddModel(ResObject entry) =>
        Send(Method.AddProp, new AddProp { Id = entry.file_name, Path = entry.CachePath });

    /// <summary>Resets the selected bone, its parent and all bones below it.</summary>
    static void ResetBone()
    {
        if (ObjSelectCom.Get.GetLastTranInfo()?.transform is not { } picked || picked.Get<FKBone>() == null) return;
        picked.Parent?.Get<FKBone>()?.ResetInitPose();
        foreach (var bone in picked.Object.AllBelow<FKBone>()) bone.ResetInitPose();
    }
}
