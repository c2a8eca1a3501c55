using Tovix3;

namespace RuruzAdi;

/// <summary>The list of cameras.</summary>
public sealed class BMCameraInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMCameraInfo_BtnClick";
    public const string subEvtKey = "MAIN_UI_BOTTOM_EVENT_BMCameraInfo_SubBtnClick";

    /// <summary>The camera that its menus change: the live record, not a copy.</summary>
    public static CameraNode? curCameraNode { get; set; }
}
