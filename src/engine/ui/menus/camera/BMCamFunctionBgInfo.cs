using Tovix3;

namespace RuruzAdi;

/// <summary>The background of the selected camera.</summary>
public sealed class BMCamFunctionBgInfo() : BackgroundMenu(KeysWithPrefix(evtKey, Prefix), choiceRow: 4, skyListRow: 6)
{
    const string Prefix = "MAIN_UI_ON_BOTTOMMENU_BMCamFunctionBgInfo_";

    public static readonly ClickKey<string> evtKey = new(Prefix + "evtKey");

    protected override CameraNode? cameraNode => BMCameraInfo.curCameraNode;
}
