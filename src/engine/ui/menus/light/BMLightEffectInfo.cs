/*
 * Opens placeholder rows in a chain: a click on the entry key opens row 3, whose buttons post the
 * sub key, and the fog button there opens rows 4 and 5. Values are constants rather than engine
 * state, and fog clicks are only logged.
 */
namespace RuruzAdi;

/// <summary>The rows for light fog, glow, halo and flare. The renderer has none of these effects, so the rows send nothing.</summary>
public sealed class BMLightEffectInfo : LightMenu
{
    const string Prefix = "MAIN_UI_BOTTOM_EVENT_BMLightEffectInfo_";

    public static readonly ClickKey<string> evtKey = new(Prefix + "BtnClick");
    public static readonly ClickKey<string> subEvtKey = new(Prefix + "SubBtnClick");
    public static readonly ClickKey<string> fogEvtKey = new(Prefix + "fogEvtKey");
    static readonly ValueKey<string> inputKey = new(Prefix + "inputKey");

    public BMLightEffectInfo()
    {
        On(evtKey, static (_, label) => ReportClick(label));
        On(evtKey, static (isOn, _) => Bottom.Open(3, isOn, EffectRow));
        On(subEvtKey, OnSubBtnClick);
        LogClicks(fogEvtKey, "OnFogBtnClick:", onlyIfOn: true);
    }

    static ButtonParams[] EffectRow() =>
        Row(subEvtKey, Branch("灯光雾"), Branch("辉光").WithoutEffect(), Branch("光晕").Disabled(), Branch("光斑").Disabled());

    static void OnSubBtnClick(bool isOn, string label)
    {
        if (isOn) ReportClick(label);
        // Another label, or fog switched off, makes this false, and both calls below then only
        // close rows.
        var isFog = isOn && label == "灯光雾";
        // Row 4 must come first, because opening it closes all deeper rows and would take row 5
        // with it.
        Bottom.Open(4, isFog, FogRow);
        Bottom.Open(5, isFog, static () => [Setting("半径", Value(100, inputKey, "灯光雾半径").WithoutEffect(), fogEvtKey)]);
    }

    static BaseButtonCombine[] FogRow() =>
    [
        Triple("灯光雾", Toggle("开关").WithoutEffect().Posts(fogEvtKey, "灯光雾开关"), Value(0).Disabled(), KeyButton(fogEvtKey)),
        ColorSetting("阴影颜色", Toggle("编辑").Posts(fogEvtKey, "阴影颜色编辑").Disabled(), fogEvtKey),
        Setting("密度", Value(100, inputKey, "灯光雾密度").WithoutEffect(), fogEvtKey),
    ];
}
