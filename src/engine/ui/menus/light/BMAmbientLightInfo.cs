/*
 * Sets up the inherited background menu for the camera in use by handing the base constructor this
 * menu's keys and row numbers. The handlers added here report or log clicks, open a variant of the
 * inherited sky list in row 4, and close rows when an HDR switch changes.
 */
using Tovix3;
using static Tovix3.EditCameraNode.Types;

namespace RuruzAdi;

/// <summary>The ambient light, which is the background of the camera in use.</summary>
public sealed class BMAmbientLightInfo : BackgroundMenu
{
    const string Prefix = "MAIN_UI_BOTTOM_EVENT_BMAmbientLightInfo_";

    public static readonly ClickKey<string> evtKey = new(Prefix + "BtnClick");
    public static readonly ClickKey<string> subEvtKey = new(Prefix + "SubBtnClick");
    public static readonly ClickKey<string> menuEvtKey = new(Prefix + "MenuBtnClick");
    public static readonly ClickKey<string> hdrLightSubEvtKey = new(Prefix + "hdrLightSubEvtKey");
    static readonly ValueKey<string> inputKey = new(Prefix + "inputKey");

    // No row posts these two yet.
    public static readonly ClickKey<string> hdrLightEvtKey = new(Prefix + "hdrLightEvtKey");
    public static readonly ClickKey<string> hdrShadowEvtKey = new(Prefix + "hdrShadowEvtKey");

    public BMAmbientLightInfo()
        : base(new(evtKey, subEvtKey, menuEvtKey, hdrLightSubEvtKey, inputKey), CameraType.CurUse, choiceRow: 2, skyListRow: 5)
    {
        On(evtKey, static (_, label) => ReportClick(label));
        LogClicks(hdrLightEvtKey, "OnHDRLightBtnClick:");
        LogClicks(hdrShadowEvtKey, "OnHDRShadowBtnClick:", onlyIfOn: true);
        On(hdrLightEvtKey, "选择", isOn => Open(4, isOn, SkyLightRow));
        On(hdrLightEvtKey, "开关", isOn =>
        {
            SetIsShowHdr(isOn);
            // Removing row 3 also closes the deeper ones, so a list opened in row 4 goes too,
            // whether the switch went on or off.
            Bottom.Remove(3);
        });
        On(hdrShadowEvtKey, static (_, _) => Bottom.Remove(4));
    }

    /// <summary>
    /// Swaps the first entry of the inherited row for an add button with its own key. The inherited
    /// row needs at least one entry, as the range throws on an empty one.
    /// </summary>
    ButtonParams[] SkyLightRow(CameraNode node) => [Push("添加").Posts(hdrLightSubEvtKey), .. SkyListRow(node)[1..]];
}
