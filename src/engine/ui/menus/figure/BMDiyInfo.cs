using Tovix3;
using static Tovix3.SaveTovixPose.Types;

namespace RuruzAdi;

/// <summary>
/// Lists the user's self-made objects of one kind. One can be added to the scene, replace the selected object, or be deleted
/// from the store.
/// </summary>
public sealed class BMDiyInfo : Menu
{
    const string KeyPrefix = "MAIN_UI_BOTTOM_EVENT_BMDiyInfo_";

    public static readonly ClickKey<string> evtKey = new(KeyPrefix + "BtnClick");
    static readonly ClickKey<int> diyEvtKey = new(KeyPrefix + "diyEvtKey");
    static readonly ClickKey<string> diyOperKey = new(KeyPrefix + "diyOperKey");

    OperTarget operTarget;
    /// <summary>The chosen entry of the open list, or -1.</summary>
    int curIndex = -1;

    public BMDiyInfo()
    {
        On(evtKey, "actor", isOn => OpenList(isOn, OperTarget.Actor));
        On(evtKey, "prop", isOn => OpenList(isOn, OperTarget.Prop));
        On(evtKey, "quad", isOn => OpenList(isOn, OperTarget.Quad));
        On(evtKey, "scene", isOn => OpenList(isOn, OperTarget.Scene));
        On(diyEvtKey, OnDiyBtnClick);
        OnTap(diyOperKey, "加载", Load);
        OnTap(diyOperKey, "删除", () => SelfMadeStore.Delete(operTarget, curIndex, actionRow: 3));
    }

    ButtonParams[] EntryRow() =>
        [.. SelfMadeStore.Captions(operTarget).Select(static (caption, i) => Branch(caption).Posts(diyEvtKey, i))];

    void OpenList(bool isOn, OperTarget target)
    {
        operTarget = target;
        Bottom.OpenList(2, isOn, EntryRow, SelfMadeStore.EmptyTip(target));
    }

    void OnDiyBtnClick(bool isOn, int index)
    {
        curIndex = isOn ? index : -1;
        Bottom.Open(3, isOn, static () => Row(diyOperKey, Push("加载").Enabled(), Push("删除").Enabled()));
    }

    void Load()
    {
        if (ArchiveCom.Get.diyPoseData.List(operTarget).OfType<ArchiveNode>().ElementAtOrDefault(curIndex) is not { } record) return;
        ReportClick("加载");
        if (TopReplaceInfo.IsOpen) AssetsCom.Get.ReplaceWithSelfMade(record);
        else AssetsCom.Get.AddSelfMade(record);
    }
}
