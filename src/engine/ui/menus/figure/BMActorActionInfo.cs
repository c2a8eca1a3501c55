using Tovix3;
using static RuruzAdi.Menu;
using static Tovix3.Native.NativeBridge;
using static Tovix3.PlayPose.Types;
using static Tovix3.SaveTovixPose.Types;
using Request = Tovix3.PlayPose;

namespace RuruzAdi;

/// <summary>Poses of a figure: from the library, for one or for several together, and those that the user made.</summary>
public sealed class BMActorActionInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorActionInfo_BtnClick");
    public static readonly EventKey<bool, object> saveEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorActionInfo_SaveSelfDIYBtnClick");

    static readonly EventKey<bool, object> byoPackageEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorActionInfo_byoPackageEvtKey");
    static readonly EventKey<bool, object> byoGropEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorActionInfo_byoEvtKey");
    static readonly EventKey<bool, object> byoActItemEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorActionInfo_byoActItemEvtKey");
    static readonly EventKey<bool, object> byoSubMenuEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorActionInfo_byoSubMenuEvtKey");
    static readonly EventKey<bool, object> byoSubMenuMultiActEvtKey =
        new("MAIN_UI_BOTTOM_EVENT_BMActorActionInfo_byoSubMenuMultiActEvtKey");
    static readonly EventKey<bool, object> byoSubMenuMultiActSelEvtKey =
        new("MAIN_UI_BOTTOM_EVENT_BMActorActionInfo_byoSubMenuMultiActSelEvtKey");
    static readonly EventKey<bool, object> diyEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMActorActionInfo_diyEvtKey");

    const string SelfMade = "自制", All = "全部角色";

    static readonly Dictionary<string, OperTarget> targets = new()
    {
        ["保存动作"] = OperTarget.Pose,
        ["保存左手"] = OperTarget.LeftHand,
        ["保存右手"] = OperTarget.RightHand,
        ["保存人偶"] = OperTarget.Actor,
        ["保存道具"] = OperTarget.Prop,
        ["保存面片"] = OperTarget.Quad,
        ["保存场景"] = OperTarget.Scene,
    };

    readonly PosePackage package = new();
    string poseName = "", actName = "";
    int libsIndex, diyPoseIndex;
    bool isPreview;
    Request? wanted;   // the last pose asked for, which may wait for its props

    static IReadOnlyList<Frame> Poses => ArchiveCom.Get.diyPoseData.diyposeList;

    public BMActorActionInfo()
    {
        EventManager.AddEventListener(evtKey, OnRootBtnClick);
        EventManager.AddEventListener(saveEvtKey, OnSaveBtnClick);
        EventManager.AddEventListener(byoGropEvtKey, OnByoGropBtnClick);
        EventManager.AddEventListener(byoPackageEvtKey, OnByoPackageBtnClick);
        EventManager.AddEventListener(byoActItemEvtKey, OnByoActItemBtnClick);
        EventManager.AddEventListener(byoSubMenuEvtKey, OnByoSubMenuBtnClick);
        EventManager.AddEventListener(byoSubMenuMultiActEvtKey, OnMultiActorBtnClick);
        EventManager.AddEventListener(byoSubMenuMultiActSelEvtKey, OnMultiActorSelectedBtnClick);
        EventManager.AddEventListener(UIEvent.CURRENT_SELETCED_ROW_BOTTOM, UpdateBottomIndex);
        EventManager.AddEventListener(diyEvtKey, OnDiyBtnClick);
    }

    void OnRootBtnClick(bool isOn, object label)
    {
        RemoveBottom(2);
        if (!isOn) return;
        actName = (string)label;
        isPreview = AssetsCom.Get.isPlayPreviewPose;
        if (actName == "自带") RefreshBottom(2, PosePackage.OfSelected(byoPackageEvtKey));
        else if (actName == SelfMade) RefreshBottom(2, [.. Poses.Select(static (_, i) => Item($"动作_{i}", false, diyEvtKey, $"{i}"))]);
    }

    void OnByoPackageBtnClick(bool isOn, object id)
    {
        RemoveBottom(3);
        if (isOn) package.Open((string)id, static infos => infos.poses, byoGropEvtKey);
    }

    void OnByoGropBtnClick(bool isOn, object kind)
    {
        RemoveBottom(4);
        if (!isOn) return;
        poseName = "";
        RefreshBottom(4, [.. package.selfPoseDic[(string)kind].Select(static (clip, i) => Item($"动作\n{i + 1}", false, byoActItemEvtKey, clip.icon))]);
    }

    void OnByoActItemBtnClick(bool isOn, object pose)
    {
        RemoveBottom(5);
        if (!isOn) return;
        Tell(pose);
        poseName = (string)pose;
        if (package.poseLib is { isMutiActor: true } together)
        {
            AddMultiActorPoseUsingBtns(together);
            return;
        }
        AddNormalPoseUsingBtns();
        if (isPreview) PlayPose();
    }

    void OnDiyBtnClick(bool isOn, object index)
    {
        if (!isOn) return;
        Tell(index);
        diyPoseIndex = int.Parse((string)index);
        AddNormalPoseUsingBtns();
        if (isPreview) PlayPose();
    }

    void AddNormalPoseUsingBtns()
    {
        var isSelfMade = actName == SelfMade;
        var uses = PosePackage.Uses(byoSubMenuEvtKey, isPreview, isSelfMade);
        RefreshBottom(5, isSelfMade ? [.. uses, PosePackage.Acts("保存覆盖", byoSubMenuEvtKey)] : uses);
    }

    void OnByoSubMenuBtnClick(bool isOn, object label)
    {
        Tell(label);
        switch (label)
        {
            case "使用" when isOn:
                if (isPreview)
                {
                    SetIsPreviewPose(false);
                    AddNormalPoseUsingBtns();
                }
                PlayPose();
                break;
            case "预览": SetIsPreviewPose(isOn); break;
            case "复制": Change(OperType.Copy); break;
            case "删除": Change(OperType.Delete); break;
            case "保存覆盖": Change(OperType.OverWrite); break;
        }
    }

    void Change(OperType how)
    {
        if (actName != SelfMade) return;
        Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = OperTarget.Pose, OperType = how, Index = diyPoseIndex });
        Afterwards("OnDIYRootBtnClick", () => OnRootBtnClick(true, SelfMade));
    }

    void SetIsPreviewPose(bool isOn)
    {
        isPreview = isOn;
        wanted = null;
        PosePackage.SetPreview(isOn);
        if (isOn) PlayPose();
    }

    // Whoever leaves for another menu is done with trying on.
    void UpdateBottomIndex(bool isOn, object row)
    {
        if (row is 0 && isPreview) SetIsPreviewPose(false);
    }

    /// <summary>The chosen one, on all selected figures.</summary>
    void PlayPose()
    {
        if (actName == SelfMade)
        {
            PosePackage.PlaySelfMade(Poses, diyPoseIndex);
            return;
        }
        var request = wanted = package.Request(poseName, PoseType.Body);
        CheckClipPropIsRead(() => { if (wanted == request) Send(Method.PlayPose, request); });
    }

    /// <summary>Goes on when all that the pose gives to hold lies in the cache.</summary>
    void CheckClipPropIsRead(Action then)
    {
        var props = package.poseLib?.poses.Find(clip => clip.stateName == poseName && clip.propInfos.Count > 0)?.propInfos ?? [];
        var missing = props.Count;
        if (missing == 0) then();
        foreach (var prop in props)
            LabAssetsTools.AddLabAssets(LabAssetsTools.GetRelativePathById(prop.id), (_, file, _) =>
            {
                LogTools.Log("加载道具完成" + file);
                if (--missing == 0) then();
            });
    }

    void AddMultiActorPoseUsingBtns(PoseInfos together)
    {
        libsIndex = 0;
        RefreshBottom(5, [.. together.actors.Select(static (_, i) => new ButtonParams($"角色{i + 1}", ButtonType.GroupToggle, ButtonState.UnSelected, newEvent: byoSubMenuMultiActEvtKey, eventParms: i))]);
    }

    void OnMultiActorBtnClick(bool isOn, object role)
    {
        RemoveBottom(6);
        if (!isOn) return;
        Tell(role);
        libsIndex = (int)role;
        RefreshBottom(6,
        [
            .. AssetsCom.Actors.Select(static a => PosePackage.Acts(a.id, byoSubMenuMultiActSelEvtKey, a.index)),
            PosePackage.Acts(All, byoSubMenuMultiActSelEvtKey),
        ]);
    }

    void OnMultiActorSelectedBtnClick(bool isOn, object target)
    {
        if (!isOn) return;
        Tell(target);
        if (target is All) PlayMutilPoseByAllActor();
        else if (target is int index)
        {
            var request = package.Request(poseName, PoseType.Body);
            (request.IsMulti, request.LibsIndex) = (true, libsIndex);
            request.Actors.Add(index);
            Send(Method.PlayPose, request);
        }
    }

    /// <summary>Who is missing comes into the scene, so all of them are fetched first.</summary>
    void PlayMutilPoseByAllActor()
    {
        var request = new Request { Id = package.poseId, Pose = poseName, Type = PoseType.AllMultiActor };
        var missing = package.poseLib!.actors.Count;
        foreach (var actor in package.poseLib.actors)
            LabAssetsTools.AddLabAssets(LabAssetsTools.GetRelativePathById(actor), (_, file, _) =>
            {
                LogTools.Log("加载人偶完成" + file);
                if (--missing == 0) Send(Method.PlayPose, request);
            });
    }

    static void OnSaveBtnClick(bool isOn, object label)
    {
        var target = targets.GetValueOrDefault((string)label);
        var list = ArchiveCom.Get.diyPoseData.List(target);
        var before = list.Count;
        Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = target, OperType = OperType.Save });
        Afterwards((string)label, () => EventManager.Post(UIEvent.IMMEDIATE_COMMAND, label + (list.Count > before ? "  已完成！" : "  失败！")));
    }
}
