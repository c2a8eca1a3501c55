using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

// Input to handles and bones from the gizmo, the channel box and multi-selection.
public sealed partial class IKComponent
{
    readonly HashSet<IKtype> suppressed = [];
    readonly HashSet<IKtype> pendingSuppressed = [];
    readonly List<IKCtrl> multiSelected = [];
    IKCtrl? touchIk;
    long multiSelectFrame = -1;   // the last frame with a multi-selection
    bool isBound;
    bool isFollowing;
    bool wasPlaying;   // before the current drag

    /// <summary>Whether dragging moves bones directly instead of through handles.</summary>
    public bool isFKUpdate { get; set; }
    public SublineOptMode transformType { get; private set; }

    /// <summary>Whether a handle is being edited in the channel box. It stays true until the selection changes.</summary>
    public bool isStart { get; private set; }
    public bool isShowSkin { get; private set; } = true;

    /// <summary>Whether the rig has work to do in this frame.</summary>
    internal bool NeedsUpdate => isFollowing || heldHandles.Count > 0 || feet.Any(static foot => foot.IsBusy);

    /// <summary>Makes this the figure that the gizmo and the panels pose.</summary>
    public void BindEvent()
    {
        if (isBound) return;
        isBound = true;
        ModelSublineCom.Get.onStartOpt += OnPreStart;
        ModelSublineCom.Get.onEndOpt += OnEndInput;
        fk.BindEvent();
        mpr.BindEvent();
        EventManager.AddEventListener(CHANGE_FOOTGERS, OnChangeFinger);
        EventManager.AddEventListener(MIRROR_FULLBODY, MirrorFullbody);
        EventManager.AddEventListener(MIRROR_LEFT2RIGHT, MirrorLeft2Right);
        EventManager.AddEventListener(FULL_BODY, SwitchFullBody);
        EventManager.AddEventListener(IKBLEND, SetIKBlend);
        SetFolow(true);
        fk.SetDectectHandFoot(true);
    }

    public void UnBindEvent()
    {
        if (!isBound) return;
        isBound = false;
        ModelSublineCom.Get.onStartOpt -= OnPreStart;
        ModelSublineCom.Get.onEndOpt -= OnEndInput;
        fk.UnBindEvent();
        mpr.UNBindEvent();
        EventManager.RemoveEventListener(CHANGE_FOOTGERS, OnChangeFinger);
        EventManager.RemoveEventListener(MIRROR_FULLBODY, MirrorFullbody);
        EventManager.RemoveEventListener(MIRROR_LEFT2RIGHT, MirrorLeft2Right);
        EventManager.RemoveEventListener(FULL_BODY, SwitchFullBody);
        EventManager.RemoveEventListener(IKBLEND, SetIKBlend);
        ClearAll();
        SetFolow(false);
        fk.SetDectectHandFoot(false);
    }

    /// <summary>Sets whether the handles follow their bones in every frame. They always do while one of them is held.</summary>
    public void SetFolow(bool isOn)
    {
        isFollowing = isOn;
        if (!isOn) return;
        ResetIK();
        steps.Enabled = true;
    }

    /// <summary>Releases all handles and ends any edit.</summary>
    public void ClearAll()
    {
        isStart = false;
        touchIk = null;
        suppressed.Clear();
        ReleaseAll();
    }

    public void Clean() => isFKUpdate = false;
    public void OnFKUpdate() => isFKUpdate = true;
    public void OnIKUpdate() => isFKUpdate = false;

    /// <summary>Switches to direct rotation of bones, and returns the bone to rotate.</summary>
    public Transform? SetFKMode(BonePath path)
    {
        Log.Info("FK Mode!!!");
        OnFKUpdate();
        return GetBindingNode(path);
    }

    /// <summary>Called when the gizmo starts to move a handle, a bone or the whole figure.</summary>
    public void OnPreStart(Transform? t)
    {
        transformType = ModelSublineCom.Get.transformType;
        wasPlaying = Actor is { isPlaying: true };
        if (heldHandles.Count > 0) RebuildWeights();   // a multi-selection stays held from one drag to the next
        OnStart(t);
        if (heldHandles is [{ Kind: HandleKind.Body }] && IsBlended(IKtype.LeftFoot) && IsBlended(IKtype.RightFoot)) squat = new(this);
    }

    void OnStart(Transform? t)
    {
        if ((t?.Get<IKCtrl>()?.ikCore ?? t?.Get<FKBone>()?.ik) == this) PauseAnimation();
        if (t?.Get<IKCtrl>() is { } handle && handle.ikCore == this)
        {
            isFKUpdate = false;
            if (touchIk != null && touchIk != handle) Release(touchIk);
            touchIk = handle;
            Hold(handle);
            return;
        }
        OnFKUpdate();
        // With held handles the solver stays on, and only the handles that conflict with the bone are suppressed.
        if (heldHandles.Count == 0) fik.Weight = 0;
        if (transformType == SublineOptMode.Scale) t?.Get<FKBone>()?.ScaleBoneStart();
    }

    /// <summary>Called when a drag ends, or with null when the selection is cleared.</summary>
    public void OnEndInput(Transform? t)
    {
        isStart = false;
        if (isFKUpdate)
        {
            fik.Weight = 1;
            if (t == null) return;
            if (t == Transform || t == Transform.Parent) OptModelIkCom.Get.isRenderObject = true;
            if (t.Get<FKBone>() is { } bone)
            {
                if (transformType == SublineOptMode.Scale) bone.ScaleBoneEnd();
                CaptureToeRestPose();
            }
            SyncAllIK();
        }
        else if (touchIk is { } handle)
        {
            touchIk = null;
            if (!IsMultiSelected(handle)) Release(handle);
            else RebuildWeights();   // what stays held keeps this pose, although nothing keeps it out of the body any more
        }
        fk.UpdateBindPose();
        if (wasPlaying && !ModelSublineCom.Get.HasMoved) Actor?.isPlaying = true;   // a mere click is no edit
        wasPlaying = false;
    }

    /// <summary>Called when the channel box changes a handle, which then drives the body as if it were dragged.</summary>
    public void OnTransform(Transform t, ChannelAxis axis)
    {
        if (axis <= ChannelAxis.ScaleZ) transformType = axis.Mode();
        if (isStart && touchIk?.Transform == t) return;
        OnStart(t);
        isStart = true;
    }

    /// <summary>Called every frame while several handles and bones are selected. They may belong to different figures.</summary>
    public void UpdateIKFK(List<Transform> iks, List<Transform> fks)
    {
        foreach (var t in iks) IKCtrl.Of(t)?.ikCore.ApplyMultiSelection(iks, fks);
        foreach (var t in fks) t.Get<FKBone>()?.ik.ApplyMultiSelection(iks, fks);
    }

    /// <summary>Holds all selected handles, except that a selected bone suppresses the handles that would undo its rotation.</summary>
    void ApplyMultiSelection(List<Transform> iks, List<Transform> fks)
    {
        if (multiSelectFrame == Loop.Frame) return;
        multiSelectFrame = Loop.Frame;
        steps.Enabled = true;
        multiSelected.Clear();
        foreach (var t in iks)
            if (IKCtrl.Of(t) is { } handle && handle.ikCore == this) multiSelected.Add(handle);
        pendingSuppressed.Clear();
        foreach (var t in fks)
            if (t.Get<FKBone>() is { } bone && bone.ik == this
                && FKComponet.GetFKIKConfig().GetValueOrDefault(bone.bonePath) is { } conflicting)
                pendingSuppressed.UnionWith(conflicting);
        SyncHeldHandles();
    }

    /// <summary>Releases the handles of a multi-selection that has ended or moved to another figure.</summary>
    void ClearStaleSelection()
    {
        if (multiSelectFrame == Loop.Frame || multiSelected.Count == 0 && suppressed.Count == 0) return;
        multiSelected.Clear();
        pendingSuppressed.Clear();
        SyncHeldHandles();
    }

    void SyncHeldHandles()
    {
        if (!suppressed.SetEquals(pendingSuppressed))
        {
            suppressed.Clear();
            suppressed.UnionWith(pendingSuppressed);
            RebuildWeights();
        }
        for (var i = heldHandles.Count - 1; i >= 0; i--)
            if (heldHandles[i] != touchIk && !multiSelected.Contains(heldHandles[i])) Release(heldHandles[i]);
        foreach (var handle in multiSelected) Hold(handle);
    }

    bool IsMultiSelected(IKCtrl handle) => multiSelectFrame >= Loop.Frame - 1 && multiSelected.Contains(handle);

    /// <summary>Moves all handles onto their bones and notifies the host that the figure has changed.</summary>
    public void SyncAllIK()
    {
        ResetIK();
        ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
    }

    /// <summary>Hides all handles and bones while a mode lasts in which they are in the way, whatever their own switches say.</summary>
    public void HideDuring(object mode, bool isOn)
    {
        if (isOn) modesWithoutHandles.Add(mode);
        else modesWithoutHandles.Remove(mode);
        fk.Show(fk.isShow);
        Drawing.InvalidateOverlays();
    }

    /// <summary>Shows or hides all handles.</summary>
    public void ShowOrHideAllIK(bool isShow)
    {
        foreach (var handle in ikDict.Values) handle.active = isShow;
    }

    /// <summary>Shows or hides the spine, finger and toe handles.</summary>
    public void SwitchBodyIK(bool isShow)
    {
        foreach (var handle in ikDict.Values)
            if (handle.ccd != null) handle.canShow = isShow;
    }

    /// <summary>Sets whether the trunk follows a hand or foot that is dragged out of reach.</summary>
    public void SwitchFullBody(bool isFull) => fik.Iterations = isFull ? 4 : 0;

    /// <summary>Sets whether a hand or foot stays in place while the body moves.</summary>
    public void SetIKBlend(string name, bool isOn)
    {
        if (!Enum.TryParse<IKtype>(name, ignoreCase: true, out var type) || GetIK(type) is not { } handle) return;
        handle.blendWeight = isOn ? 1 : 0;
        if (heldHandles.Count > 0) RebuildWeights();
        Log.Info($"ik blending{name}:{isOn}");
    }

    public void SetSkinActive(bool isShow)
    {
        isShowSkin = isShow;
        foreach (var skin in Object.AllBelow<SkinnedRenderer>(hidden: true)) skin.Enabled = isShow;
    }

    /// <summary>Returns the thigh length, which scales the overlays to the size of the figure.</summary>
    public float GetFkScaleParam() =>
        GetBindingNode(BonePath.RightUpLeg) is { } hip && GetBindingNode(BonePath.RightLeg) is { } knee
            ? Vector3.Distance(hip.Position, knee.Position)
            : 1;
}
