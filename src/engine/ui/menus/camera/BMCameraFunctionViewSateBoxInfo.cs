using Tovix3;

namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for safe frames.</summary>
public sealed class BMCameraFunctionViewSateBoxInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewSateBoxInfo_BtnClick");
    public static readonly ClickKey<CameraNode.Types.SafeBoxState> subEvtKey =
        new("MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewSateBoxInfo_subEvtKey");
}
