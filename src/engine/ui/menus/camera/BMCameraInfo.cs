using Tovix.Platform;
using Tovix3;
using static Tovix3.EditCameraNode.Types;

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
        On(subEvtKey, "功能", static isOn => Bottom.Open(3, isOn, BMCamFunctionInfo.FirstRow));
        On(subEvtKey, "标准摄像机", static _ => OnCreateCameraBtnClick(isTargetCamera: false));
        On(subEvtKey, "目标摄像机", static _ => OnCreateCameraBtnClick(isTargetCamera: true));
    }

    /// <summary>The camera that the camera menus edit; null once it has been deleted. The view may look through another one.</summary>
    public static ArchiveCamera? Chosen => chosen.Alive() ? chosen : null;

    /// <summary>The live record of <see cref="Chosen"/>. Do not keep it: restoring a camera replaces its record.</summary>
    public static CameraNode? curCameraNode
    {
        get => Chosen?.cameraNode;
        set => chosen = value == null ? null : CameraCom.FindByIndex(value.CameraIndex);
    }

    /// <summary>Sends an edit to the chosen camera.</summary>
    public static void Edit(EditCameraNode request) => Edit(Chosen, CameraType.CurFocus, request);

    /// <summary>Sends an edit to a camera. The command names it by its role or, while another camera has that, by its index.</summary>
    public static void Edit(ArchiveCamera? camera, CameraType role, EditCameraNode request)
    {
        if (camera == null) return;
        if (CameraCom.Find(role) == camera) request.CType = role;
        else request.CameraIndex = camera.cameraIndex;
        Send(Method.EditCameraNode, request);
    }

    /// <summary>Like <see cref="Edit(EditCameraNode)"/>, for what only the chosen camera's own view shows.</summary>
    public static void EditPicture(EditCameraNode request)
    {
        if (Chosen is not { } camera) return;
        Edit(request);
        TellWhereToSee(camera.cameraIndex);
    }

    /// <summary>Call this after a change that only the camera's own view shows.</summary>
    public static void TellWhereToSee(int cameraIndex)
    {
        if (CameraCom.FindByIndex(cameraIndex) is not { IsCurrent: false }) return;
        var condition = ObjSelectCom.Get.Selected.Count > 0 ? "取消选择后" : "";   // until then the tools for the object are there
        EventManager.Tips($"仅{LeftPanel.ViewLabel(cameraIndex)}的画面有此效果，{condition}可在左侧“视图”中切换");
    }

    /// <summary>Like <see cref="MenuBar.Open(int, bool, Func{ButtonParams[]})"/>, for a row that shows the chosen camera.</summary>
    public static void OpenRow(int row, bool isOn, Func<CameraNode, ButtonParams[]> buttons) =>
        Bottom.Open(row, isOn, () => curCameraNode is { } node ? buttons(node) : null);

    static ButtonParams[] CreateRow() => Row(subEvtKey, Push("标准摄像机"), Push("目标摄像机"));

    static void OnCameraBtnClick(bool isOn, int cameraIndex)
    {
        if (NewRuruzAdiView.RefusesRows()) return;
        var opens = Bottom.Opens(2, isOn);
        if (opens) chosen = CameraCom.FindByIndex(cameraIndex);
        Bottom.Open(2, opens, BottomMenuInfo.CameraFunctionRow);
        if (isOn && Chosen is { } camera) Send(Method.SelectObject, new SelectObject { Object = camera.index });
    }

    static void OnCreateCameraBtnClick(bool isTargetCamera) =>
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = isTargetCamera });
}
