using Tovix3;

namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for cameras.</summary>
public sealed class BMCameraInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraInfo_BtnClick");
    public static readonly ClickKey<string> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraInfo_SubBtnClick");
    /// <summary>Posted by the cameras in the list, with their camera index.</summary>
    public static readonly ClickKey<int> cameraKey = evtKey.With<int>();

    /// <summary>The camera that the camera menus edit. This is the live record, not a copy.</summary>
    public static CameraNode? curCameraNode { get; set; }
}
