using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Creates cameras, and chooses the one that the other camera menus edit.</summary>
public sealed class BMCameraInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraInfo_BtnClick");
    public static readonly ClickKey<string> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraInfo_SubBtnClick");
    /// <summary>Posted by the cameras in the list, with their camera index.</summary>
    public static readonly ClickKey<int> cameraKey = evtKey.With<int>();

    static ArchiveCamera? chosen;

    public BMCameraInfo()
    {
        On(evtKey.With<object>(), static (_, parameter) => ReportClick(parameter));
        On(subEvtKey, static (_, label) => ReportClick(label));
        On(evtKey, "新建", static isOn => Bottom.Open(2, isOn, CreateRow));
        On(cameraKey, OnCameraBtnClick);
        On(subEvtKey, "功能", static isOn => Bottom.Open(3, isOn, FunctionRow));
        OnTap(subEvtKey, "标准摄像机", static () => OnCreateCameraBtnClick(isTargetCamera: false));
        OnTap(subEvtKey, "目标摄像机", static () => OnCreateCameraBtnClick(isTargetCamera: true));
    }

    /// <summary>The camera that the camera menus edit; null once it has been deleted. The view may look through another one.</summary>
    public static ArchiveCamera? Chosen => chosen.Alive() ? chosen : null;

    /// <summary>The live record of <see cref="Chosen"/>. Do not keep it: restoring a camera replaces its record.</summary>
    public static CameraNode? curCameraNode
    {
        get => Chosen?.cameraNode;
        set => chosen = value == null ? null : CameraCom.FindByIndex(value.CameraIndex);
    }

    /// <summary>Sends an edit to the chosen camera, which is the selected node while its menus are open.</summary>
    public static void Edit(EditCameraNode request)
    {
        if (Chosen == null) return;
        request.CType = EditCameraNode.Types.CameraType.CurFocus;
        Send(Method.EditCameraNode, request);
    }

    /// <summary>Like <see cref="MenuBar.Open(int, bool, Func{ButtonParams[]})"/>, for a row that shows the chosen camera.</summary>
    public static void OpenRow(int row, bool isOn, Func<CameraNode, ButtonParams[]> buttons)
    {
        Bottom.Remove(row);
        if (isOn && curCameraNode is { } node) Bottom.Refresh(row, buttons(node));
    }

    static ButtonParams[] CreateRow() => Row(subEvtKey, Push("标准摄像机"), Push("目标摄像机"));

    static ButtonParams[] FunctionRow() =>
        Row(BMCamFunctionInfo.evtKey, Branch("类型"), Branch("视图"), Branch("遮罩门"), Branch("背景").Posts(BMCamFunctionBgInfo.evtKey));

    static void OnCameraBtnClick(bool isOn, int cameraIndex)
    {
        Bottom.Remove(2);
        if (!isOn) return;
        chosen = CameraCom.FindByIndex(cameraIndex);
        if (chosen == null) return;
        Bottom.Add(2, BottomMenuInfo.CameraFunctionRow());
        SendAndRefresh(Method.SelectObject, new SelectObject { Object = chosen.index }, "OVER_VIEW_UPDATE_SELECT_OnCameraBtnClick",
            static () => EventManager.Post(UIEvent.OVER_VIEW_UPDATE_SELECT));
    }

    static void OnCreateCameraBtnClick(bool isTargetCamera)
    {
        // Usually the new camera is selected at once, which replaces the rows. It is not while the user still has to place it.
        var reopenList = Bottom.WhileOpen(2, static () => EventManager.Post(UIEvent.MAIN_UI_ON_BOTTOM_BUTTON_CLICK, true, "摄像机"));
        SendAndRefresh(Method.CreateCamera, new CreateCamera { IsTargetCamera = isTargetCamera }, "UpdateCameraList", () =>
        {
            reopenList();
            EventManager.Post(UIEvent.OVER_VIEW_REFRESH);
        });
    }
}
