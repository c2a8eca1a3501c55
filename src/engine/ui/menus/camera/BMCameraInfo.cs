using Tovix3;

namespace RuruzAdi;

/// <summary>The list of cameras.</summary>
public sealed class BMCameraInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraInfo_BtnClick");
    public static readonly EventKey<bool, object> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraInfo_SubBtnClick");

    /// <summary>The camera that its menus change: the live record, not a copy.</summary>
    public static CameraNode? curCameraNode { get; set; }
}
