using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Draws and picks the bones and handles of the figure being posed, and attaches the gizmo to them. Pressing a movable handle
/// starts dragging it at once.
/// </summary>
public sealed partial class OptModelIkCom : ComSingleton<OptModelIkCom>, IUpdate
{
    const string limitSwitchStr = "pytfuJpgjtmMsf1916436";
    const float GrowSeconds = 0.1f;

    readonly List<BonePoint> fkPoints = [];   // bones, then handles
    Transform? namedControl;   // the bone or handle that a panel last selected
    int ikStartIndex;
    float scaleFactor;
    bool isRendering = true;
    bool showsLocked;   // whether the bones are shown as those of a locked figure

    /// <summary>The rig of the figure being posed.</summary>
    public IKComponent? ikCom { get; private set; }

    /// <summary>The most recently picked bone or handle.</summary>
    public BonePoint? lastSelectBone { get; private set; }

    public ShowBoneType curShowBoneType { get; private set; } = ShowBoneType.BLEND;

    /// <summary>Whether bones and handles are drawn.</summary>
    public bool isRenderObject { get => isRendering; set => SetActive(value); }

    /// <summary>Whether panels clamp angles to the joint limits. It is saved in the preferences.</summary>
    public bool UseRotateLimits
    {
        get => Prefs.Get(limitSwitchStr, "False") == "True";
        set => Prefs.Set(limitSwitchStr, value ? "True" : "False");
    }

    protected override void Created() =>
        On<SetBoneShowMode>(Method.SetBoneShowMode, request => SetCurShowBoneType((ShowBoneType)request.Mode));

    protected override void TurnedOn()
    {
        InputCom.Get.RegistCtrlLayer(CtrlLayer.IKOrFK, IsSelect);
        CameraCom.Get.RegistGLRenderLayer(GLRenderLayer.BONE, RenderObject);
        InputCom.Get.onClickDownEvt += OnClickDown;
        InputCom.Get.onClickEvt += OnClick;
        InputCom.Get.onClickUpEvt += OnClickUp;
    }

    protected override void TurnedOff()
    {
        CameraCom.Get.RemoveGLRenderLayer(GLRenderLayer.BONE);
        InputCom.Get.onClickDownEvt -= OnClickDown;
        InputCom.Get.onClickEvt -= OnClick;
        InputCom.Get.onClickUpEvt -= OnClickUp;
    }

    /// <summary>The rig has no global IK lock, so a request from the UI is only logged.</summary>
    public static void SetIKLockStatus(bool isLocked)
    {
        if (InputCom.Get.curCtrlLayer == CtrlLayer.UI) Log.Info($"SetIKLockStatus:{isLocked}");
    }

    /// <summary>Sets the figure to pose, given any transform in its hierarchy. Null clears it.</summary>
    public void SetTarget(Transform? figure)
    {
        var rig = figure == null ? null : figure.Object.Below<IKComponent>(hidden: true) ?? figure.Object.Above<IKComponent>();
        if (rig == ikCom && rig.Alive()) return;
        if (ikCom.Alive())
        {
            ikCom.fk.Show(!ikCom.isShowSkin);   // a figure with hidden skin would be invisible without its bones
            ikCom.UnBindEvent();
        }
        if (rig != ikCom) EngineChangeCom.Get.Report();   // Panels show this figure, too.
        ikCom = rig;
        lastSelectBone = null;
        hovered = default;
        fkPoints.Clear();
        discs.Clear();
        if (rig == null) return;
        rig.BindEvent();
        rig.Clean();
        ExtTransform.SetHighlightShow(rig.Transform);
        UpdateBoneActive();
        rig.fk.UpdateScale();
        EventManager.Post(MODEL_EVENT.UPDATE_SKIN_UI, rig.isShowSkin);
        AddPoints(rig);
        Tween.Stop(this);
        Tween.Run(this, GrowSeconds, Grow);
    }

    void AddPoints(IKComponent rig)
    {
        // Finger and toe tips have no spindle; their handles are drawn there instead.
        foreach (var bone in rig.fk.bonesInfo)
            if (!bone.bonePath.IsTip()) fkPoints.Add(new(bone));
        ikStartIndex = fkPoints.Count;
        foreach (var handle in rig.ikDict.Values)
            if (handle.bindBone != null) fkPoints.Add(new(handle));
    }

    void Grow(float factor)
    {
        scaleFactor = factor;
        Drawing.InvalidateOverlays();
    }

    public bool IsTargetObj(Transform? figure) =>
        ikCom.Alive() && figure != null && (ikCom.Transform.IsWithin(figure) || figure.IsWithin(ikCom.Transform));

    public void SetActive(bool isShow)
    {
        isRendering = isShow;
        UpdateBoneActive();
    }

    public void SetCurShowBoneType(ShowBoneType type)
    {
        curShowBoneType = type;
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
        ClearCurSelectBone();
        UpdateBoneActive();
    }

    public void UpdateBoneActive()
    {
        if (!ikCom.Alive()) return;
        showsLocked = ikCom.isActorLock;
        ikCom.fk.Show(isRendering && (!ikCom.isShowSkin || curShowBoneType != ShowBoneType.IK && !showsLocked));
    }

    /// <summary>Returns the index range of the points that the display mode shows. The end is exclusive.</summary>
    public (int Start, int End) GetShowBoneRange() => curShowBoneType switch
    {
        ShowBoneType.FK => (0, ikStartIndex),
        ShowBoneType.IK => (ikStartIndex, fkPoints.Count),
        _ => (0, fkPoints.Count),
    };

    /// <summary>Whether a bone or handle is selected, as opposed to the whole figure.</summary>
    public bool CurIsSelectBoneOrCtrl() => ObjSelectCom.Get.GetLastTranInfo() is { objType: ObjType.IK or ObjType.FK };

    public void ClearCurSelectBone()
    {
        lastSelectBone = null;
        if (!ikCom.Alive()) return;
        ikCom.fk.ClearSelect();
        if (ikCom.isStart) ikCom.OnEndInput(null);
    }

    /// <summary>Returns the gizmo modes that are locked for a handle that a panel selects.</summary>
    public List<SublineOptMode> GetMaskByIKCtrl(IKCtrl handle) => handle.Kind switch
    {
        HandleKind.Bend or HandleKind.Digit => [SublineOptMode.Scale, SublineOptMode.Rotate],
        _ when IsRotateOnly(handle) => [SublineOptMode.Scale, SublineOptMode.Move],
        HandleKind.Passive => [SublineOptMode.Scale, SublineOptMode.Move, SublineOptMode.Rotate],
        _ => [SublineOptMode.Scale],
    };

    /// <summary>Returns the gizmo modes that are locked for a handle that is picked in the view.</summary>
    List<SublineOptMode> MaskOfPicked(IKCtrl handle) =>
        handle.Kind == HandleKind.Spine ? [SublineOptMode.Scale, SublineOptMode.Rotate] : GetMaskByIKCtrl(handle);

    static bool IsRotateOnly(IKCtrl handle) => handle.Kind is HandleKind.Shoulder or HandleKind.Pelvis or HandleKind.Toe;
}
