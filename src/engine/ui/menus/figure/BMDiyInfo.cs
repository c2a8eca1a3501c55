/*
 * Shows the stored objects of one kind in row 2 and the actions for the chosen one in row 3. The
 * opening key carries the kind, which is kept in operTarget, and an entry button carries the entry
 * itself, which is kept in chosen. Both actions work on these two fields, the deletion through
 * SelfMadeStore and the loading through AssetsCom.
 */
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
    static readonly ClickKey<ArchiveNode> diyEvtKey = new(KeyPrefix + "diyEvtKey");
    static readonly ClickKey<string> diyOperKey = new(KeyPrefix + "diyOperKey");

    OperTarget operTarget;
    /// <summary>The entry that is switched on.</summary>
    ArchiveNode? chosen;

    public BMDiyInfo()
    {
        On(evtKey, "actor", isOn => OpenList(isOn, OperTarget.Actor));
        On(evtKey, "prop", isOn => OpenList(isOn, OperTarget.Prop));
        On(evtKey, "quad", isOn => OpenList(isOn, OperTarget.Quad));
        On(evtKey, "scene", isOn => OpenList(isOn, OperTarget.Scene));
        On(diyEvtKey, OnDiyBtnClick);
        On(diyOperKey, OnOperBtnClick);
    }

    ButtonParams[] EntryRow() => SelfMadeStore.Row(operTarget, static caption => Branch(caption), diyEvtKey);

    void OpenList(bool isOn, OperTarget target)
    {
        // Switching a kind off leaves operTarget alone, so a late "off" from the old kind cannot
        // undo the choice of a new one.
        if (isOn) operTarget = target;
        Bottom.OpenList(2, isOn, EntryRow, SelfMadeStore.EmptyTip(target));
    }

    void OnDiyBtnClick(bool isOn, ArchiveNode entry)
    {
        chosen = isOn ? entry : null;
        // Gives no buttons when the entry is no longer in the store, so a deleted object offers no
        // actions.
        Bottom.Open(3, isOn, () =>
            SelfMadeStore.Contains(operTarget, entry) ? Row(diyOperKey, Push("加载").Enabled(), Push("删除").Enabled()) : null);
    }

    void OnOperBtnClick(bool isOn, string label)
    {
        if (chosen == null) return;
        // The store asks for confirmation and finds the entry by content. If it has vanished by
        // then, nothing is sent.
        if (label == "删除") SelfMadeStore.Delete(operTarget, chosen);
        if (label == "加载") Load(chosen);
    }

    static void Load(ArchiveNode entry)
    {
        ReportClick("加载");
        if (TopReplaceInfo.IsOpen) AssetsCom.Get.ReplaceWithSelfMade(entry);
        else AssetsCom.Get.AddSelfMade(entry);
    }
}
