/*
 * Passes BackgroundMenu its key, the DefaultView camera and rows 2 and 4, and overrides
 * ValueState, so its value buttons use ButtonState.UnSelected.
 */
using static Tovix3.EditCameraNode.Types;

namespace RuruzAdi;

/// <summary>The background of the default view.</summary>
public sealed class BMAssistBgInfo() : BackgroundMenu(KeysWithPrefix(evtKey, Prefix), CameraType.DefaultView, choiceRow: 2, skyListRow: 4)
{
    const string Prefix = "MAIN_UI_ON_BOTTOMMENU_BMAssistBgInfo_";

    public static readonly ClickKey<string> evtKey = new(Prefix + "evtKey");

    protected override ButtonState ValueState => ButtonState.UnSelected;
}
