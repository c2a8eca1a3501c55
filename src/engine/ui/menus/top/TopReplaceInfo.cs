using Tovix.Platform;
using Tovix3;
using static Tovix3.ReplaceObject.Types;

namespace RuruzAdi;

/// <summary>Replaces the selected object with another of its kind. The top bar opens it, but its rows are in the bottom bar.</summary>
public sealed class TopReplaceInfo : Menu
{
    const string KeyPrefix = "MAIN_UI_TopReplaceInfo_";

    public static readonly ClickKey<string> evtKey = new(KeyPrefix + "evtKey");
    static readonly ClickKey<string> updateReplaceUI = new(KeyPrefix + "updateReplaceUI");
    static readonly ClickKey<string> selectReplaceItem = new(KeyPrefix + "selectReplaceItem");
    static readonly ClickKey<string> repLightOrCamera = new(KeyPrefix + "repLightOrCamera");

    /// <summary>Whether the rows in the bottom bar replace the selected object, and do not add another.</summary>
    public static bool IsOpen { get; private set; }

    /// <summary>The library path that was chosen last for each node.</summary>
    readonly Dictionary<int, string> chosen = [];

    /// <summary>The bottom row of the button that was tapped last.</summary>
    int curActorUIRow;

    public TopReplaceInfo()
    {
        LogClicks(evtKey, "btnName :", onlyIfOn: true);
        On(evtKey, OnBtnClick);
        On(new ClickKey<int>(UIEvent.CURRENT_SELETCED_ROW_BOTTOM), (_, row) => curActorUIRow = row);
        On(updateReplaceUI, AddNextRowBottom);
        On(selectReplaceItem, (_, fullPath) => OnReplaceAssetsClick(fullPath));
        OnTap(repLightOrCamera, "平行光", static () => SendReplaceMsg(OperType.ReplaceLight, nameof(TXLightType.Directional)));
        OnTap(repLightOrCamera, "聚光", static () => SendReplaceMsg(OperType.ReplaceLight, nameof(TXLightType.Spot)));
        OnTap(repLightOrCamera, "点光", static () => SendReplaceMsg(OperType.ReplaceLight, nameof(TXLightType.Point)));
        OnTap(repLightOrCamera, "标准摄像机", static () => SendReplaceMsg(OperType.ReplaceNormalCamera));
        OnTap(repLightOrCamera, "目标摄像机", static () => SendReplaceMsg(OperType.ReplaceTargetCamera));
        Bottom.OnClosed(1, static () => IsOpen = false);
    }

    static ButtonParams[] CameraRow() => Row(repLightOrCamera, Push("标准摄像机"), Push("目标摄像机"));
    static ButtonParams[] LightRow() => Row(repLightOrCamera, SmallPush("平行光"), SmallPush("聚光"), SmallPush("点光"));

    static void OnBtnClick(bool isOn, string label)
    {
        Bottom.Remove(1);
        if (!isOn) return;
        switch (label)
        {
            case "替换角色": LibraryRows.OpenSources(updateReplaceUI, "ch", "actor"); break;
            case "替换道具": LibraryRows.OpenSources(updateReplaceUI, "pro", "prop"); break;
            case "替换相机": Bottom.Open(1, true, CameraRow); break;
            case "替换灯光": Bottom.Open(1, true, LightRow); break;
        }
        IsOpen = Bottom.IsOpen(1);
    }

    void AddNextRowBottom(bool isOn, string folder)
    {
        if (!isOn) Bottom.Remove(curActorUIRow + 1);
        else if (LibraryRows.Folder(folder, updateReplaceUI, selectReplaceItem) is { } row) Bottom.Add(curActorUIRow + 1, row);
    }

    void OnReplaceAssetsClick(string fullPath)
    {
        if (ObjSelectCom.Get.ActiveNode is not { } original) return;
        chosen[original.index] = fullPath;
        LabAssetsTools.AddLabAssets(fullPath, (type, file, id) =>
        {
            // The download can take a while. The user may have chosen another package or deleted the object since.
            if (!original.Alive() || chosen[original.index] != fullPath) return;
            if (type == "ch") SendReplaceMsg(OperType.ReplaceActor, id, file, original.index);
            else if (type == "pro") SendReplaceMsg(OperType.ReplaceProp, id, file, original.index);
        });
    }

    static void SendReplaceMsg(OperType operation, string id = "", string path = "", int index = 0) =>
        Send(Method.ReplaceObject, new ReplaceObject { OperType = operation, Id = id, Path = path, Object = index });
}
