using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

// Who moves handles and bones: the gizmo, the channel box, and the selection when several are selected.
public sealed partial class IKComponent
{
    readonly HashSet<IKtype> suppressed = [], pendingSuppressed = [];
    readonly List<IKCtrl> multiSelected = [];
    IKCtrl? touchIk;
    long multiSelectFrame = -1;   // the frame in which several were selected last
    bool isBound;

    /// <summary>A drag moves bones themselves, not handles.</summary>
    public bool isFKUpdate { get; set; }
    public SublineOptMode transformType { get; private set; }

    /// <summary>A handle is edited by its numbers; lasts until the selection changes.</summary>
    public bool isStart { get; private set; }
    public bool isShowSkin { get; private set; } = true;

    /// <summary>Whether the rig has to do with the present frame.</summary>
    internal bool NeedsUpdate => isBound || heldHandles.Count > 0 || feet.Any(static foot => foot.IsBusy);

    /// <summary>This is the figure that the gizmo and the panels pose.</summary>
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
        SyncHandles();
        steps.Enabled = true;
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
    }

    /// <summary>Nothing is held any longer.</summary>
    public void ClearAll()
    {
        (isStart, touchIk) = (false, null);
        suppressed.Clear();
        ReleaseAll();
    }

    public void Clean() => isFKUpdate = false;
    public void OnFKUpdate() => isFKUpdate = true;
    public void OnIKUpdate() => isFKUpdate = false;

    /// <summary>The gizmo begins to move a handle, a bone, or the figure as a whole.</summary>
    public void OnPreStart(Transform? t)
    {
        transformType = ModelSublineCom.Get.transformType;
        BeginEdit(t);
    }

    void BeginEdit(Transform? t)
    {
        if (t?.Get<IKCtrl>() is { } handle && handle.ikCore == this)
        {
            isFKUpdate = false;
            if (touchIk != null && touchIk != handle) Release(touchIk);
            touchIk = handle;
            Hold(handle);
            return;
        }
        OnFKUpdate();
        if (heldHandles.Count == 0) fik.Weight = 0;   // with handles among the selected, those that would pull the bone back are silent
        if (transformType == SublineOptMode.Scale) t?.Get<FKBone>()?.ScaleBoneStart();
    }

    /// <summary>The drag is over; null when only the selection is given up.</summary>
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
        }
        fk.UpdateBindPose();
    }

    /// <summary>A handle was moved by its number: it pulls as if it were dragged.</summary>
    public void OnTransform(Transform t, ChannelAxis axis)
    {
        if (axis <= ChannelAxis.ScaleZ) transformType = (SublineOptMode)((int)axis / 3);
        if (isStart && touchIk?.Transform == t) return;
        BeginEdit(t);
        isStart = true;
    }

    /// <summary>Once a frame while several handles and bones are selected together, maybe of several figures.</summary>
    public void UpdateIKFK(List<Transform> iks, List<Transform> fks)
    {
        foreach (var t in iks) HandleOf(t)?.ikCore.ApplyMultiSelection(iks, fks);
        foreach (var t in fks) t.Get<FKBone>()?.ik.ApplyMultiSelection(iks, fks);
    }

    static IKCtrl? HandleOf(Transform t) => t.Get<IKCtrl>() ?? t.Get<IKBinding>()?.ctrl;

    /// <summary>All selected handles pull. A bone among them wins over those that would pull it back.</summary>
    void ApplyMultiSelection(List<Transform> iks, List<Transform> fks)
    {
        if (multiSelectFrame == Loop.Frame) return;
        multiSelectFrame = Loop.Frame;
        steps.Enabled = true;
        multiSelected.Clear();
        foreach (var t in iks)
            if (HandleOf(t) is { } handle && handle.ikCore == this) multiSelected.Add(handle);
        pendingSuppressed.Clear();
        foreach (var t in fks)
            if (t.Get<FKBone>() is { } bone && bone.ik == this && FKComponet.GetFKIKConfig().GetValueOrDefault(bone.bonePath) is { } conflicting)
                pendingSuppressed.UnionWith(conflicting);
        SyncHeldHandles();
    }

    /// <summary>The multiple selection is gone or has become another figure's: nothing that it held stays held.</summary>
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

    /// <summary>All handles onto their bones; the host hears that the figure has moved.</summary>
    public void SyncAllIK()
    {
        SyncHandles();
        ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
    }

    /// <summary>The switch for all handles.</summary>
    public void ShowOrHideAllIK(bool isShow)
    {
        foreach (var handle in ikDict.Values) handle.active = isShow;
    }

    /// <summary>The handles of spine, fingers and toes.</summary>
    public void SwitchBodyIK(bool isShow)
    {
        foreach (var handle in ikDict.Values)
            if (handle.ccd != null) handle.canShow = isShow;
    }

    /// <summary>Whether the trunk follows a hand or foot that is pulled farther than the limb reaches.</summary>
    public void SwitchFullBody(bool isFull) => fik.Iterations = isFull ? 4 : 0;

    /// <summary>Whether a hand or foot stays where it is while the body moves.</summary>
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
        foreach (var skin in Object.AllBelow<SkinnedRenderer>()) skin.Enabled = isShow;
    }

    /// <summary>The length of the thigh, for everything that is drawn in the figure's size.</summary>
    public float GetFkScaleParam() =>
        GetBindingNode(BonePath.RightUpLeg) is { } hip && GetBindingNode(BonePath.RightLeg) is { } knee ? Vector3.Distance(hip.Position, knee.Position) : 1;
}
