/*
 * Passes BackgroundMenu its key, the CurFocus camera and rows 4 and 6; Camera is overridden to ask
 * BMCameraInfo.Chosen again at each access.
 */
using Tovix3;
using static Tovix3.EditCameraNode.Types;

namespace RuruzAdi;

/// <summary>The background of the selected camera.</summary>
public sealed class BMCamFunctionBgInfo() : BackgroundMenu(KeysWithPrefix(evtKey, Prefix), CameraType.CurFocus, choiceRow: 4, skyListRow: 6)
{
    const string Prefix = "MAIN_UI_ON_BOTTOMMENU_BMCamFunctionBgInfo_";

    public static readonly ClickKey<string> evtKey = new(Prefix + "evtKey");

    protected override ArchiveCamera? Camera => BMCameraInfo.Chosen;
}
