/*
 * Describes the color grading as a table of entries, from which PostEffectMenu makes the menu. An
 * entry joins a caption to an effect message and to the controls for its fields.
 */
using Tovix3;
using static Tovix3.EditCameraPostEffects.Types;

namespace RuruzAdi;

/// <summary>The color grading of the chosen camera.</summary>
public sealed class BMCameraAdjColorInfo() : PostEffectMenu(evtKey, subEvtKey, entries)
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraAdjColorInfo_BtnClick");
    public static readonly ClickKey<string> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraAdjColorInfo_SubBtnClick");

    /// <summary>
    /// Shared by HSB, 对比度 and 曝光, which edit different fields of one message. Must stay above
    /// entries: static fields are initialized in textual order, and Adjustment reads this one.
    /// </summary>
    static readonly PostEffect adjustments = new(MsgType.CameraColorAdjustments, CameraColorAdjustments.Descriptor, "colorAdj");

    static readonly Entry[] entries =
    [
        Adjustment("HSB", ColorEdit("HSB颜色编辑", "colorFilter")),
        Adjustment("对比度", Slider("对比度", "contrast")),
        Adjustment("曝光", Slider("曝光", "postExposure")),
        new("白平衡", new(MsgType.CameraWhiteBalance, CameraWhiteBalance.Descriptor, "wb"),
            new([Master, Switch("温度开关", "温度开关", "temperature"), Slider("温度", "temperature")]),
            new([Switch("色彩开关", "色彩开关", "tint"), Slider("色彩", "tint")])),
        new("色彩叠加"),
        new("色调分离"),
        new("色彩效果"),
    ];

    /// <summary>
    /// The switch covers the fields of the value control: for 曝光 it is named 曝光开关 and acts on
    /// postExposure.
    /// </summary>
    static Entry Adjustment(string label, Control value) =>
        new(label, adjustments, new Group([Master, value, Switch("开关", label + "开关", value.Fields)], Title: label));
}
