/*
 * Builds the shadow rows of the light menu and turns their clicks into edits of the current light.
 * The constructor binds the keys: evtKey opens rows 3 and 4, and subEvtKey and inputKey carry what
 * is posted from inside them. OpenRow reads the light again before a row is built, and EditLight
 * reads it again before a change, so neither works on an old copy.
 */
using Tovix3;
using static Tovix3.LightNode.Types;

namespace RuruzAdi;

/// <summary>Switches the current light's shadow and sets its strength. Shadow color, texture and projection cannot be edited.</summary>
public sealed class BMLightShadowInfo : LightMenu
{
    const string Prefix = "MAIN_UI_BOTTOM_EVENT_BMLightShadowInfo_";

    public static readonly ClickKey<string> evtKey = new(Prefix + "BtnClick");
    public static readonly ClickKey<string> subEvtKey = new(Prefix + "SubBtnClick");
    public static readonly ClickKey<string> selectEvtKey = new(Prefix + "selectEvtKey");
    static readonly ValueKey<string> inputKey = new(Prefix + "inputKey");

    public BMLightShadowInfo()
    {
        On(evtKey, static (isOn, label) =>
        {
            ReportClick(label);
            OpenRow(3, isOn, SwitchRow);
            OpenRow(4, isOn, SettingRow);
        });
        On(subEvtKey, static (_, label) => ReportClick(label));
        LogClicks(subEvtKey, "OnSubBtnClick:", onlyIfOn: true);
        LogClicks(selectEvtKey, "OnTextureSelectBtnClick:", onlyIfOn: true);
        // The label must equal the text that the button in SwitchRow posts, because the handler is
        // found by key and label together.
        On(subEvtKey, "阴影开关", SetShadow);
        On(subEvtKey, "选择", static isOn => Bottom.Open(5, isOn, TextureRow));
        On(inputKey, "硬度", static value => EditLight(light => light.ShadowStrength = value));
    }

    /// <summary>
    /// The switch is lit for any shadow type but None, so a light with hard shadows shows as on.
    /// Switching that light off and on again leaves it with soft shadows.
    /// </summary>
    static BaseButtonCombine[] SwitchRow(LightNode light)
    {
        var activeValue = Value(light.Active ? 1 : 0).Disabled();
        return
        [
            Triple("阴影开关",
                Toggle("开关", light.Shadows != TXLightShadows.None).Posts(subEvtKey, "阴影开关"),
                activeValue,
                KeyButton(subEvtKey)),
            ColorSetting("阴影颜色",
                Toggle("编辑").Disabled() with { newEvent = inputKey.Event, eventParms = "阴影颜色编辑" },
                subEvtKey),
            Triple("阴影纹理", Toggle("开关").Posts(subEvtKey, "阴影纹理开关").Disabled(), activeValue, KeyButton(subEvtKey)),
        ];
    }

    static BaseButtonCombine[] SettingRow(LightNode light) =>
    [
        Setting("硬度", Value(light.ShadowStrength, inputKey, "硬度"), subEvtKey),
        Setting("阴影纹理", Branch("选择").Posts(subEvtKey), subEvtKey),
        Many(Row(subEvtKey, Push("外部投影").Disabled(), Push("内部投影").Disabled())),
    ];

    static ButtonParams[] TextureRow() =>
        [Push("添加").Posts(selectEvtKey).Disabled(), Push("纹理1").Posts(selectEvtKey, "HDR1").Disabled()];

    static void SetShadow(bool isOn)
    {
        // Row 5 is the texture row that “选择” opens. It closes whichever way the shadow is
        // switched.
        Bottom.Remove(5);
        // Soft like the shadow of a new light: no button could make a hard shadow soft again.
        EditLight(light => light.Shadows = isOn ? TXLightShadows.Soft : TXLightShadows.None);
    }
}
