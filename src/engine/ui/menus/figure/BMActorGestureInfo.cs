/*
 * Builds the gesture menu as numbered rows of the bottom bar: source and hand in row 1, packages
 * or self-made gestures in row 2, categories in row 3, clips in row 4, actions in row 5 and target
 * hands in row 6. A library gesture goes from the package through a clip button into selectPose,
 * and PlayPose sends it as a command. A self-made one is kept in diyPose and played by the base
 * class. selectPose decides between the two, so it must be null when a self-made gesture is to be
 * played. isLeftHand picks both the clips of a package and the store.
 */
using Tovix3;
using static Tovix3.PlayPose.Types;
using static Tovix3.SaveTovixPose.Types;

namespace RuruzAdi;

/// <summary>The gesture menu: poses for one hand or both, from the library or self-made.</summary>
public sealed class BMActorGestureInfo : PoseMenu
{
    const string KeyPrefix = "MAIN_UI_BOTTOM_EVENT_BMActorGestureInfo_";
    const string LeftHand = "左手";
    const string RightHand = "右手";

    public static readonly EventKey<bool> evtKey = new(KeyPrefix + "BtnClick");
    static readonly ClickKey<string> subEvtKey = new(KeyPrefix + "subEvtKey");
    static readonly ClickKey<string> byoPackageEvtKey = new(KeyPrefix + "byoPackageEvtKey");
    static readonly ClickKey<string> byoGropEvtKey = new(KeyPrefix + "byoGropEvtKey");
    static readonly ClickKey<ClipInfo> byoActItemEvtKey = new(KeyPrefix + "byoActItemEvtKey");
    static readonly ClickKey<string> byoSubMenuEvtKey = new(KeyPrefix + "byoSubMenuEvtKey");
    static readonly ClickKey<PoseType> byoMixedBtnEvtKey = new(KeyPrefix + "byoMixedBtnEvtKey");
    static readonly ClickKey<Frame> diyEvtKey = new(KeyPrefix + "diyEvtKey");

    readonly PosePackage package;
    /// <summary>The chosen library gesture. Null while the row that lists it is closed.</summary>
    ClipInfo? selectPose;
    bool isLeftHand;

    /// <summary>
    /// The base class already handles use, preview, copy and delete on this key, so only "使用至" and
    /// "刷新" are added to it below.
    /// </summary>
    public BMActorGestureInfo() : base(byoSubMenuEvtKey)
    {
        package = new(byoGropEvtKey, infos => isLeftHand ? infos.lHands : infos.rHands);

        On(evtKey, OnActorGestureBtnClick);
        On(subEvtKey, OnSubBtnClick);
        On(byoPackageEvtKey, package.Open);
        On(byoGropEvtKey, (isOn, category) =>
            Bottom.Open(4, isOn, () => package.ClipRow(category, "手势", byoActItemEvtKey, static clip => clip)));
        On(byoActItemEvtKey, OnByoActItemBtnClick);
        On(diyEvtKey, OnDiyBtnClick);
        On(byoSubMenuEvtKey, "使用至", static isOn => Bottom.Open(ActionRowIndex + 1, isOn, TargetHandRow));
        OnSelfMade(byoSubMenuEvtKey, "刷新", ShowSelfMade);
        On(byoMixedBtnEvtKey, OnByoMixedHandMenuBtnClick);
        // Otherwise choosing a hand for the next figure would apply the old gesture to it.
        Bottom.OnClosed(4, () => selectPose = null);
    }

    /// <summary>
    /// Copy, delete and the stored check in the base class go through this, so they act on the list
    /// of the hand chosen now.
    /// </summary>
    protected override OperTarget Store => isLeftHand ? OperTarget.LeftHand : OperTarget.RightHand;

    ButtonParams[] SourceRow() => Row(subEvtKey,
        Push("随机").WithoutEffect(),
        Push(BuiltIn),
        Push("已购").WithoutEffect(),
        Push(SelfMade),
        Radio(RightHand, !isLeftHand),
        Radio(LeftHand, isLeftHand));

    ButtonParams[] SelfMadeRow() => SelfMadeStore.Row(Store, Push, diyEvtKey);

    /// <summary>
    /// A gesture for both hands gets no plain "使用", because row 6 asks where to apply it. Any other
    /// gesture gets the usual actions, with "刷新" usable only for self-made ones.
    /// </summary>
    ButtonParams[] ActionRow() => selectPose is { isMixedHand: true }
        ? Row(byoSubMenuEvtKey, Branch("使用至"), Toggle("预览", isPreview))
        : Row(byoSubMenuEvtKey, [.. PoseActions(), Push("刷新").Disabled(!IsSelfMade)]);

    static ButtonParams[] TargetHandRow() =>
    [
        Push(RightHand).Posts(byoMixedBtnEvtKey, PoseType.RightHand),
        Push(LeftHand).Posts(byoMixedBtnEvtKey, PoseType.LeftHand),
        Push("双手").Posts(byoMixedBtnEvtKey, PoseType.BothHands),
        Push("右手掌").Posts(byoMixedBtnEvtKey, PoseType.RightPalm),
        Push("左手掌").Posts(byoMixedBtnEvtKey, PoseType.LeftPalm),
    ];

    void OnActorGestureBtnClick(bool isOn)
    {
        // Forgets the earlier source, so IsSelfMade is false until one is picked in the new row.
        actName = "";
        Bottom.Open(1, isOn, SourceRow);
    }

    void OnSubBtnClick(bool isOn, string label)
    {
        // Sources and hands share one key, so the label tells them apart. A hand must not reach
        // actName, or the chosen source would be lost.
        if (label is LeftHand or RightHand)
        {
            if (isOn) OnHandClick(isLeft: label == LeftHand);
            return;
        }
        // Has to come first, since IsSelfMade compares actName with the label of the self-made
        // source.
        actName = label;
        if (IsSelfMade) ShowSelfMade();
        else Bottom.Open(2, true, () => label == BuiltIn ? PosePackage.PackageRow(byoPackageEvtKey) : null);
    }

    void OnHandClick(bool isLeft)
    {
        // Must be set before the list is shown, because Store, and with it the row and its empty
        // tip, depends on it.
        isLeftHand = isLeft;
        // A library gesture that is still chosen is applied to the new hand at once, without
        // another click on the clip.
        if (selectPose != null) PlayPose(isLeft ? PoseType.LeftHand : PoseType.RightHand);
        else if (IsSelfMade) ShowSelfMade();   // Each hand has its own list.
    }

    void ShowSelfMade() => Bottom.OpenList(2, true, SelfMadeRow, SelfMadeStore.EmptyTip(Store));

    void OnByoActItemBtnClick(bool isOn, ClipInfo clip)
    {
        if (!isOn) return;
        ReportClick(clip.icon);
        // ActionRow and PlayPose both read selectPose, so it is set before either runs.
        selectPose = clip;
        Bottom.Open(ActionRowIndex, true, ActionRow);
        // Outside the preview a click only chooses the clip, and "使用" plays it.
        if (isPreview) PlayPose();
    }

    void OnDiyBtnClick(bool isOn, Frame pose)
    {
        if (!isOn) return;
        ReportClick(SelfMade);
        diyPose = pose;
        // The row has no content once the pose is gone from the store, for example after "删除".
        Bottom.Open(ActionRowIndex, true, () => IsStored(pose) ? ActionRow() : null);
        PlayPose();
    }

    void OnByoMixedHandMenuBtnClick(bool isOn, PoseType hands)
    {
        if (!isOn) return;
        // Comes before playing, since a gesture played during the preview would be applied only
        // temporarily.
        EndPreview();
        ReportClick(hands);
        PlayPose(hands);
    }

    /// <summary>A gesture for both hands is played on both, any other on the chosen hand.</summary>
    protected override void PlayPose()
    {
        if (selectPose == null) PlaySelfMade();
        else if (selectPose.isMixedHand) PlayPose(PoseType.BothHands);
        else PlayPose(isLeftHand ? PoseType.LeftPalm : PoseType.RightPalm);
    }

    /// <summary>
    /// Only library gestures pass here. The clip is named by its icon, and the package adds its own
    /// id and file path to the command.
    /// </summary>
    void PlayPose(PoseType hands)
    {
        if (selectPose != null) Send(Method.PlayPose, package.CreateRequest(selectPose.icon, hands));
    }
}
