/*
 * Leads through a chain of bottom rows, from the source of the poses to the pose itself and then
 * to its actions or, for a pose with several roles, to a role and a figure. Each click stores its
 * choice in a field, and the later handlers build their requests from those fields, so they depend
 * on the rows being used in that order. Library poses go out as PlayPose commands, some only after
 * FetchAll has the needed packages, while self-made poses are left to PlaySelfMade.
 */
using Tovix3;
using static Tovix3.PlayPose.Types;
using static Tovix3.SaveTovixPose.Types;

namespace RuruzAdi;

/// <summary>The pose menu: library poses for one figure or for several together, and self-made poses.</summary>
public sealed class BMActorActionInfo : PoseMenu
{
    const string KeyPrefix = "MAIN_UI_BOTTOM_EVENT_BMActorActionInfo_";
    const string AllActors = "全部角色";

    public static readonly ClickKey<string> evtKey = new(KeyPrefix + "BtnClick");
    public static readonly ClickKey<string> saveEvtKey = new(KeyPrefix + "SaveSelfDIYBtnClick");
    static readonly ClickKey<string> byoPackageEvtKey = new(KeyPrefix + "byoPackageEvtKey");
    static readonly ClickKey<string> byoGropEvtKey = new(KeyPrefix + "byoEvtKey");
    static readonly ClickKey<string> byoActItemEvtKey = new(KeyPrefix + "byoActItemEvtKey");
    static readonly ClickKey<string> byoSubMenuEvtKey = new(KeyPrefix + "byoSubMenuEvtKey");
    static readonly ClickKey<int> byoSubMenuMultiActEvtKey = new(KeyPrefix + "byoSubMenuMultiActEvtKey");
    static readonly ClickKey<int> byoSubMenuMultiActSelEvtKey = new(KeyPrefix + "byoSubMenuMultiActSelEvtKey");
    /// <summary>
    /// Shares the event of the figure buttons but carries text instead of a number, so the entry
    /// for all figures needs no actor index of its own.
    /// </summary>
    static readonly ClickKey<string> allActorsKey = byoSubMenuMultiActSelEvtKey.With<string>();
    static readonly ClickKey<Frame> diyEvtKey = new(KeyPrefix + "diyEvtKey");

    static readonly Dictionary<string, OperTarget> saveTargets = new()
    {
        ["保存动作"] = OperTarget.Pose,
        ["保存左手"] = OperTarget.LeftHand,
        ["保存右手"] = OperTarget.RightHand,
        ["保存人偶"] = OperTarget.Actor,
        ["保存道具"] = OperTarget.Prop,
        ["保存面片"] = OperTarget.Quad,
        ["保存场景"] = OperTarget.Scene,
    };

    readonly PosePackage package = new(byoGropEvtKey, static infos => infos.poses);
    /// <summary>
    /// Set when a library pose is opened and kept when it is closed. It must match a clip's
    /// stateName for the props of the pose to be found.
    /// </summary>
    string poseName = "";
    /// <summary>The chosen role of a pose for several figures.</summary>
    int libsIndex;
    /// <summary>The most recent request, which may still be waiting for its props to be downloaded.</summary>
    PlayPose? latestRequest;

    public BMActorActionInfo() : base(byoSubMenuEvtKey)
    {
        On(evtKey, OnRootBtnClick);
        On(saveEvtKey, OnSaveBtnClick);
        On(byoPackageEvtKey, package.Open);
        On(byoGropEvtKey, (isOn, category) =>
            Bottom.Open(4, isOn, () => package.ClipRow(category, "动作", byoActItemEvtKey, static clip => clip.icon)));
        On(byoActItemEvtKey, OnByoActItemBtnClick);
        On(diyEvtKey, OnDiyBtnClick);
        OnSelfMade(byoSubMenuEvtKey, "保存覆盖", () => SelfMadeStore.Overwrite(Store, diyPose));
        On(byoSubMenuMultiActEvtKey, OnMultiActorBtnClick);
        On(byoSubMenuMultiActSelEvtKey, (isOn, actorIndex) =>
        {
            if (isOn) PlayMutilPose(actorIndex);
        });
        OnTap(allActorsKey, AllActors, PlayMutilPoseByAllActor);
    }

    protected override OperTarget Store => OperTarget.Pose;

    ButtonParams[] SelfMadeRow() => SelfMadeStore.Row(Store, static caption => ListItem(caption), diyEvtKey);

    ButtonParams[] ActionRow() => Row(byoSubMenuEvtKey, IsSelfMade ? [.. PoseActions(), Push("保存覆盖")] : PoseActions());

    /// <summary>
    /// Captions count from 1 but the posted roles from 0: the button 角色1 posts 0, which ends up as
    /// LibsIndex.
    /// </summary>
    static ButtonParams[] RoleRow(PoseInfos poses) =>
        [.. poses.actors.Select(static (_, i) => Choice($"角色{i + 1}").Posts(byoSubMenuMultiActEvtKey, i))];

    static ButtonParams[] ActorRow() =>
    [
        .. AssetsCom.Actors.Select(static actor => Push(actor.id).Posts(byoSubMenuMultiActSelEvtKey, actor.index)),
        Push(AllActors).Posts(allActorsKey),
    ];

    void OnRootBtnClick(bool isOn, string source)
    {
        if (isOn) actName = source;
        // A source that is neither self-made nor built in gives null instead of a row.
        if (source == SelfMade) Bottom.OpenList(2, isOn, SelfMadeRow, SelfMadeStore.EmptyTip(Store));
        else Bottom.Open(2, isOn, () => source == BuiltIn ? PosePackage.PackageRow(byoPackageEvtKey) : null);
    }

    void OnByoActItemBtnClick(bool isOn, string pose)
    {
        // A library for several figures opens its roles instead of the actions, and the click
        // plays nothing even in preview, since a role and a figure must be picked first.
        var roles = package.poseLib is { isMutiActor: true } poses ? poses : null;
        Bottom.Open(ActionRowIndex, isOn, () => roles == null ? ActionRow() : RoleRow(roles));
        if (!isOn) return;
        ReportClick(pose);
        poseName = pose;
        if (roles == null && isPreview) PlayPose();
    }

    void OnDiyBtnClick(bool isOn, Frame pose)
    {
        // The check runs when the row is built, so a pose that is no longer stored gets no
        // actions.
        Bottom.Open(ActionRowIndex, isOn, () => IsStored(pose) ? ActionRow() : null);
        if (!isOn) return;
        ReportClick(SelfMade);
        // Must be set before the preview below, which plays the stored choice.
        diyPose = pose;
        if (isPreview) PlayPose();
    }

    protected override void SetIsPreviewPose(bool isOn)
    {
        // A preview that is still waiting for its props must not be applied for good after the preview has ended.
        latestRequest = null;
        // Comes after the reset, so that a request started from within this call would not be
        // wiped.
        base.SetIsPreviewPose(isOn);
    }

    protected override void PlayPose()
    {
        if (IsSelfMade)
        {
            PlaySelfMade();
            return;
        }
        // Built now rather than in the callback, so a pose clicked during the download cannot
        // change what this request holds.
        var request = package.CreateRequest(poseName, PoseType.Body);
        latestRequest = request;
        CheckClipPropIsRead(() =>
        {
            // Lets only the newest request through: if pose B is clicked while A still waits,
            // latestRequest points to B and the callback of A does nothing.
            if (ReferenceEquals(latestRequest, request)) Send(Method.PlayPose, request);
        });
    }

    /// <summary>Calls back once all props that the chosen pose holds are in the cache.</summary>
    void CheckClipPropIsRead(Action ready)
    {
        // Falls back to an empty list when no library is open or the pose holds no props; FetchAll
        // then calls back at once.
        var props = package.poseLib?.poses.Find(clip => clip.stateName == poseName && clip.propInfos.Count > 0)?.propInfos ?? [];
        FetchAll(props.ConvertAll(static prop => prop.id), "加载道具完成", ready);
    }

    void OnMultiActorBtnClick(bool isOn, int role)
    {
        Bottom.Open(ActionRowIndex + 1, isOn, ActorRow);
        if (!isOn) return;
        ReportClick(role);
        // Kept for PlayMutilPose, which runs when a figure is clicked in the row opened above.
        libsIndex = role;
    }

    /// <summary>Gives one figure the chosen role.</summary>
    void PlayMutilPose(int actorIndex)
    {
        ReportClick(actorIndex);
        var request = package.CreateRequest(poseName, PoseType.Body);
        request.IsMulti = true;
        request.LibsIndex = libsIndex;
        request.Actors.Add(actorIndex);
        Send(Method.PlayPose, request);
    }

    /// <summary>The command adds the figures that the scene lacks, so all of them are fetched first.</summary>
    void PlayMutilPoseByAllActor()
    {
        ReportClick(AllActors);
        var request = new PlayPose { Id = package.poseId, Pose = poseName, Type = PoseType.AllMultiActor };
        // The library is not checked for null, because the button is reached through the role row,
        // which opens only when there is one. Unlike PlayMutilPose, this names neither a role nor
        // figures.
        FetchAll(package.poseLib!.actors, "加载人偶完成", () => Send(Method.PlayPose, request));
    }

    /// <summary>Edits the scene once all packages are in the cache.</summary>
    static void FetchAll(List<string> assetIds, string logPrefix, Action ready)
    {
        // Holds the full count before the first fetch starts, so a callback that comes at once
        // cannot reach zero early. An id listed twice is fetched and counted twice.
        var missing = assetIds.Count;
        // With nothing to fetch no callback would ever come, so the edit is made directly.
        if (missing == 0)
        {
            ready();
            return;
        }
        var edit = PendingEdit.Begin();
        foreach (var id in assetIds)
            LabAssetsTools.FetchLabAssets(LabAssetsTools.GetRelativePathById(id), file =>
            {
                LogTools.Log(logPrefix + file);
                // Files may arrive in any order: with three ids the count goes 2, 1, 0, and only
                // the last arrival makes the edit. A file that never arrives keeps the count above
                // zero.
                if (--missing == 0) edit.Make(ready);
            }, edit.Drop);
    }

    /// <summary>
    /// A label without an entry in saveTargets gives the enum's zero value, not an exception, so a
    /// new save button needs its entry there.
    /// </summary>
    static void OnSaveBtnClick(bool isOn, string label) =>
        SelfMadeStore.Save(saveTargets.GetValueOrDefault(label),
            succeeded => ShowFeedback(label + (succeeded ? "  已完成！" : "  失败！")));
}
