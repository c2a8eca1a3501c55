using Tovix3;
using static RuruzAdi.Menu;
using static Tovix3.Native.NativeBridge;
using static Tovix3.PlayPose.Types;
using static Tovix3.SaveTovixPose.Types;

namespace RuruzAdi;

/// <summary>Poses of the hands, for one or both: from the library, and those that the user made.</summary>
public sealed class BMActorGestureInfo
{
    public static readonly EventKey<bool> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorGestureInfo_BtnClick");

    static readonly EventKey<bool, object> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorGestureInfo_subEvtKey");
    static readonly EventKey<bool, object> byoPackageEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorGestureInfo_byoPackageEvtKey");
    static readonly EventKey<bool, object> byoGropEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorGestureInfo_byoGropEvtKey");
    static readonly EventKey<bool, object> byoActItemEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorGestureInfo_byoActItemEvtKey");
    static readonly EventKey<bool, object> byoSubMenuEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorGestureInfo_byoSubMenuEvtKey");
    static readonly EventKey<bool, object> byoMixedBtnEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorGestureInfo_byoMixedBtnEvtKey");
    static readonly EventKey<bool, object> diyEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorGestureInfo_diyEvtKey");

    const string SelfMade = "自制", Left = "左手", Right = "右手";

    readonly PosePackage package = new();
    ClipInfo? selectPose;
    string actName = "";
    int diyPoseIndex;
    bool isPreview, isLeftHand;

    static DiyPoseData Store => ArchiveCom.Get.diyPoseData;
    IReadOnlyList<Frame> Poses => isLeftHand ? Store.diyLeftHandList : Store.diyRightHandList;

    public BMActorGestureInfo()
    {
        EventManager.AddEventListener(evtKey, OnActorGestureBtnClick);
        EventManager.AddEventListener(subEvtKey, OnSubBtnClick);
        EventManager.AddEventListener(byoGropEvtKey, OnByoGropBtnClick);
        EventManager.AddEventListener(byoPackageEvtKey, OnByoPackageBtnClick);
        EventManager.AddEventListener(byoActItemEvtKey, OnByoActItemBtnClick);
        EventManager.AddEventListener(byoSubMenuEvtKey, OnByoSubMenuBtnClick);
        EventManager.AddEventListener(byoMixedBtnEvtKey, OnByoMixedHandMenuBtnClick);
        EventManager.AddEventListener(diyEvtKey, OnDiyBtnClick);
        // A gesture is chosen as long as its row stands: the next figure's hands must not take it by themselves.
        EventManager.AddEventListener(UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM, (int row) => { if (row <= 4) selectPose = null; });
    }

    void OnActorGestureBtnClick(bool isOn)
    {
        RemoveBottom(1);
        if (!isOn) return;
        actName = "";
        RefreshBottom(1,
        [
            .. new[] { "随机", "自带", "已购", SelfMade }.Select(static n => PosePackage.Acts(n, subEvtKey)),
            Hand(Right, !isLeftHand), Hand(Left, isLeftHand),
        ]);
    }

    // One of the two is always on: with none lit nobody could tell which hand is meant.
    static ButtonParams Hand(string name, bool isOn) => new(name, ButtonType.GroupToggle2, StateOf(isOn), newEvent: subEvtKey, eventParms: name);

    void OnSubBtnClick(bool isOn, object label)
    {
        if (label is Left or Right)
        {
            isLeftHand = label is Left == isOn;
            if (selectPose != null) PlayPose(label is Left ? PoseType.LeftHand : PoseType.RightHand);
            else if (actName == SelfMade && isOn) ShowSelfMade();   // each hand has its own
            return;
        }
        RemoveBottom(2);
        actName = (string)label;
        isPreview = AssetsCom.Get.isPlayPreviewPose;
        if (actName == "自带") RefreshBottom(2, PosePackage.OfSelected(byoPackageEvtKey));
        else if (actName == SelfMade) ShowSelfMade();
    }

    void ShowSelfMade()
    {
        RemoveBottom(3);
        RefreshBottom(2, [.. Poses.Select(static (_, i) => PosePackage.Acts($"{i}", diyEvtKey))]);
    }

    void OnByoPackageBtnClick(bool isOn, object id)
    {
        RemoveBottom(3);
        if (isOn) package.Open((string)id, infos => isLeftHand ? infos.lHands : infos.rHands, byoGropEvtKey);
    }

    void OnByoGropBtnClick(bool isOn, object kind)
    {
        RemoveBottom(4);
        if (isOn) RefreshBottom(4, [.. package.selfPoseDic[(string)kind].Select(static (clip, i) => Item($"手势\n{i + 1}", false, byoActItemEvtKey, clip))]);
    }

    void OnByoActItemBtnClick(bool isOn, object clip)
    {
        if (!isOn) return;
        RemoveBottom(5);
        selectPose = (ClipInfo)clip;
        Tell(selectPose.icon);
        ShowUses();
        if (isPreview) PlayPose();
    }

    void OnDiyBtnClick(bool isOn, object index)
    {
        if (!isOn) return;
        Tell(index);
        diyPoseIndex = int.Parse((string)index);
        ShowUses();
        PlayPose();
    }

    void ShowUses()
    {
        if (selectPose is { isMixedHand: true }) RefreshBottom(5, Opens("使用至", byoSubMenuEvtKey), PosePackage.Preview(byoSubMenuEvtKey, isPreview));
        else
        {
            var renew = PosePackage.Acts("刷新", byoSubMenuEvtKey);
            RefreshBottom(5, [.. PosePackage.Uses(byoSubMenuEvtKey, isPreview, actName == SelfMade), actName == SelfMade ? renew : renew.Off()]);
        }
    }

    void OnByoSubMenuBtnClick(bool isOn, object label)
    {
        Tell(label);
        switch (label)
        {
            case "使用" when isOn:
                EndPreview();
                PlayPose();
                break;
            case "使用至":
                RemoveBottom(6);
                if (isOn) RefreshBottom(6, To(Right, PoseType.RightHand), To(Left, PoseType.LeftHand), To("双手", PoseType.BothHands), To("右手掌", PoseType.RightPalm), To("左手掌", PoseType.LeftPalm));
                break;
            case "预览":
                isPreview = isOn;
                PosePackage.SetPreview(isOn);
                if (isOn) PlayPose();
                break;
            case "复制": Change(OperType.Copy); break;
            case "删除": Change(OperType.Delete); break;
            case "刷新" when actName == SelfMade: ShowSelfMade(); break;
        }

        static ButtonParams To(string name, PoseType type) => PosePackage.Acts(name, byoMixedBtnEvtKey, type);
    }

    void Change(OperType how)
    {
        if (actName != SelfMade) return;
        Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = isLeftHand ? OperTarget.LeftHand : OperTarget.RightHand, OperType = how, Index = diyPoseIndex });
        Afterwards(diyEvtKey.Name, ShowSelfMade);
    }

    void OnByoMixedHandMenuBtnClick(bool isOn, object type)
    {
        if (!isOn) return;
        EndPreview();
        Tell(type);
        PlayPose((PoseType)type);
    }

    /// <summary>The figures go back to how they stood; what is used now stays.</summary>
    void EndPreview()
    {
        if (!isPreview) return;
        isPreview = false;
        PosePackage.SetPreview(false);
        RefreshBottomButton(5, "预览", new(null, beginState: ButtonState.UnSelected));
    }

    /// <summary>The chosen one, on the chosen hand. Those for both hands are shown on both.</summary>
    void PlayPose()
    {
        if (selectPose == null) PosePackage.PlaySelfMade(Poses, diyPoseIndex);
        else PlayPose(selectPose.isMixedHand ? PoseType.BothHands : isLeftHand ? PoseType.LeftPalm : PoseType.RightPalm);
    }

    void PlayPose(PoseType type)
    {
        if (selectPose != null) Send(Method.PlayPose, package.Request(selectPose.icon, type));
    }
}
