/*
 * Turns clicks in the light rows into commands and edits of the current light. Clicking a list
 * entry stores that light in the inherited lightNode and opens row 2; the sub key then leads to
 * the type or lighting rows. Buttons and handlers are matched by key plus label, so a label
 * changed in a row must be changed in the constructor too. Rows read their values from the light,
 * and edits go through EditLight.
 */
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Creates and selects lights, and edits the type and the lighting of the current one.</summary>
public sealed class BMLightInfo : LightMenu
{
    const string Prefix = "MAIN_UI_BOTTOM_EVENT_BMLightInfo_";

    public static readonly ClickKey<string> evtKey = new(Prefix + "BtnClick");
    public static readonly ClickKey<string> subEvtKey = new(Prefix + "SubBtnClick");
    /// <summary>Posted by the lights in the list, with their node index.</summary>
    public static readonly ClickKey<int> lightKey = evtKey.With<int>();
    static readonly ClickKey<string> typeEvtKey = new(Prefix + "typeEvtKey");
    static readonly ClickKey<string> lightEvtKey = new(Prefix + "lightEvtKey");
    static readonly ValueKey<string> inputKey = new(Prefix + "inputKey");

    // In the order in which the creation row offers the types and the type button cycles through them.
    static readonly OrderedDictionary<TXLightType, string> lightNameDic = new()
    {
        [TXLightType.Directional] = "平行光",
        [TXLightType.Spot] = "聚光",
        [TXLightType.Point] = "点光",
    };

    public BMLightInfo()
    {
        On(evtKey, static (_, label) => ReportClick(label));
        On(evtKey, "新建", static isOn => Bottom.Open(2, isOn, static () => Row(subEvtKey, lightNameDic.Values.Select(SmallPush))));
        // Shares its event with evtKey; the parameter's type decides who is called. An index such
        // as 3 reaches only this handler, and a label such as "新建" only those above.
        On(lightKey, OnLigntItemClick);

        On(subEvtKey, static (_, label) => ReportClick(label));
        foreach (var (type, label) in lightNameDic) On(subEvtKey, label, _ => OnCreateLightType(type));
        On(subEvtKey, "类型", static isOn => OpenRow(3, isOn, TypeRow));
        On(subEvtKey, "照明", static isOn =>
        {
            OpenRow(3, isOn, LightingRow);
            // Must follow row 3, since opening that row closes row 4.
            OpenRow(4, isOn, RangeRow);
        });

        OnTap(typeEvtKey, "切换灯光类型", CycleType);
        On(typeEvtKey, "开关", SetActive);
        On(typeEvtKey, "显示", static isOn => Bottom.Open(4, isOn, static () => Row(typeEvtKey, Branch("功能"))));
        On(typeEvtKey, "功能", static isOn => Bottom.Open(5, isOn, DisplayRow));
        On(typeEvtKey, "光照区域", static isOn => EditLight(light => light.IsShowRangeSubline = isOn));

        On(lightEvtKey, "开关", SetActive);
        On(lightEvtKey, "照明颜色编辑", static _ => Log.Info("照明颜色编辑"));
        // The color is read anew on each call, so the board can follow undo; without a light it
        // marks white.
        On(lightEvtKey, "照明颜色编辑",
            static isOn => ColorPick.Show(isOn, static () => ReadLight()?.Color, static color => EditLight(light => light.Color = color)));
        // Slider values arrive as integers from 0 to 100 and are stored unscaled.
        On(inputKey, "照明强度", static value => EditLight(light => light.Intensity = value));
        On(inputKey, "照明衰减", static value => EditLight(light => light.Range = value));
        On(inputKey, "照明角度", static value => EditLight(light => light.SpotAngle = value));
        On(inputKey, "照明硬度", static value => EditLight(light => light.InnerSpotAngle = value));
    }

    static void OnLigntItemClick(bool isOn, int index)
    {
        if (NewRuruzAdiView.RefusesRows()) return;
        ReportClick(index);
        // If the entry is lit but row 2 is closed, a tap posts false and this still yields true:
        // the row opens, but no selection is sent below. If row 2 is open, the same tap closes it.
        var opens = Bottom.Opens(2, isOn);
        // Set before the row opens, so that whatever runs while it is built finds the new light. A
        // closing tap keeps the previous one.
        if (opens) lightNode = LightCom.Get.GetLightNode(index);
        Bottom.Open(2, opens, BottomMenuInfo.LightFunctionRow);
        if (isOn) Send(Method.SelectObject, new SelectObject { Object = index, NType = NodeType.Light });
    }

    /// <summary>
    /// Only queues the command, so the light does not exist yet when this returns.
    /// </summary>
    static void OnCreateLightType(TXLightType type) => Send(Method.CreateLight, new CreateLight { LType = type });

    static BaseButtonCombine[] LightingRow(LightNode light) =>
    [
        Switch("照明", light, lightEvtKey, "照明开关"),
        ColorSetting("照明颜色", Toggle("编辑").Posts(lightEvtKey, "照明颜色编辑"), lightEvtKey),
        Slider("强度", light.Intensity),
    ];

    /// <summary>
    /// Offers only the settings that fit the type. A directional light has neither range nor angles
    /// and yields null, which means no row.
    /// </summary>
    static BaseButtonCombine[]? RangeRow(LightNode light) => light.LType switch
    {
        TXLightType.Point => [Slider("衰减", light.Range)],
        TXLightType.Spot => [Slider("角度", light.SpotAngle), Slider("硬度", light.InnerSpotAngle)],
        _ => null,
    };

    /// <summary>
    /// The light's type must be a key of lightNameDic, or the lookup throws; a new type has to be
    /// added there first.
    /// </summary>
    static BaseButtonCombine[] TypeRow(LightNode light) =>
    [
        Many(Push(lightNameDic[light.LType]).Posts(typeEvtKey, "切换灯光类型")),
        Switch("开启", light, typeEvtKey, "灯光类型"),
        Many(Branch("显示").Posts(typeEvtKey)),
    ];

    /// <summary>
    /// Without a current light the pattern fails and the toggle is shown off.
    /// </summary>
    static ButtonParams[] DisplayRow() => Row(typeEvtKey, Toggle("光照区域", ReadLight() is { IsShowRangeSubline: true }));

    static BaseButtonCombine Switch(string title, LightNode light, ClickKey<string> key, string valueParameter) => Triple(title,
        Toggle("开关", light.Active).Posts(key),
        Value(light.Active ? 1 : 0, inputKey, valueParameter).Disabled(),
        KeyButton(key));

    /// <summary>
    /// The parameter is built from the caption: "强度" posts "照明强度", which the constructor listens
    /// for. The shown value is rounded, so 12.6 appears as 13.
    /// </summary>
    static BaseButtonCombine Slider(string caption, float value) =>
        Setting(caption, Value(value, inputKey, "照明" + caption), lightEvtKey);

    static void SetActive(bool isOn) => EditLight(light => light.Active = isOn);

    static void CycleType() => EditLight(static light =>
    {
        // The remainder wraps the end around: point light has index 2, and (2 + 1) % 3 = 0 gives
        // directional. A type missing from the dictionary has index -1 and also becomes
        // directional.
        var (next, label) = lightNameDic.GetAt((lightNameDic.IndexOf(light.LType) + 1) % lightNameDic.Count);
        light.LType = next;
        EventManager.Tips($"灯光类型已切换为{label}");
    });
}
