/*
 * Describes the lens and film effects as a table, from which PostEffectMenu makes the menu. An
 * entry names the effect message with its descriptor and a short key, and then one or more groups
 * of controls that refer to the message fields by name. A new control therefore needs a field of
 * that name in the message of its entry.
 */
using Tovix3;
using static Tovix3.EditCameraPostEffects.Types;

namespace RuruzAdi;

/// <summary>The lens and film effects of the chosen camera.</summary>
public sealed class BMCameraEffectInfo() : PostEffectMenu(evtKey, subEvtKey, entries)
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraEffectInfo_BtnClick");
    public static readonly ClickKey<string> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraEffectInfo_SubBtnClick");

    /// <summary>
    /// One group for 颗粒, 色差 and 运动模糊. It names only the field and not the effect, so it fits any
    /// message that has an intensity field; a control added here appears in all three. Must stay
    /// above entries, which would otherwise take null from it during static initialization.
    /// </summary>
    static readonly Group intensityOnly = new([Master, .. Setting("强度", "intensity")]);

    /// <summary>
    /// Setting yields several controls for one field and is therefore spread into the list. Fields
    /// that need another form are written out: 中心 is one switch over centerX and centerY with a
    /// slider for each, colors pair a switch with an editor, and 形状 is a switch alone. 景深 has a
    /// second group, which puts the blade rotation on row 5.
    /// </summary>
    static readonly Entry[] entries =
    [
        new("景深", new(MsgType.CameraDepthOfField, CameraDepthOfField.Descriptor, "dof"),
            new(
            [
                Master,
                Switch("焦点距离", "焦点距离", "focusDistance"),
                Decimal("焦点距离", "focusDistance", "exactFocusDistance"),
                .. Setting("焦距", "focalLength", switchSuffix: ""),
                .. Setting("光圈", "aperture", switchSuffix: ""),
                .. Setting("叶片数", "bladeCount", switchSuffix: ""),
                .. Setting("叶片曲率", "bladeCurvature", switchSuffix: ""),
            ]),
            new(Setting("叶片旋转", "bladeRotation", switchSuffix: ""), Row: 5)),
        new("暗角", new(MsgType.CameraVignette, CameraVignette.Descriptor, "vig"), new Group(
        [
            Master,
            Switch("颜色", "颜色开关", "color"),
            ColorEdit("颜色编辑", "color"),
            Switch("中心", "中心开关", "centerX", "centerY"),
            Slider("中心X", "centerX"),
            Slider("中心Y", "centerY"),
            .. Setting("强度", "intensity"),
            .. Setting("软化", "smoothness"),
            Switch("形状", "形状开关", "roundedIson"),
        ])),
        new("颗粒", new(MsgType.CameraFilmGrain, CameraFilmGrain.Descriptor, "fg"), intensityOnly),
        new("泛光", new(MsgType.CameraBloom, CameraBloom.Descriptor, "bloom"), new Group(
        [
            Master,
            .. Setting("阈值", "threshold"),
            .. Setting("强度", "intensity"),
            .. Setting("散射", "scatter"),
            Switch("颜色开关", "颜色开关", "tintColor"),
            ColorEdit("颜色编辑", "tintColor"),
            .. Setting("迭代次数", "skipIterations"),
        ])),
        new("辉光"),
        new("色差", new(MsgType.CameraChromaticAberration, CameraChromaticAberration.Descriptor, "ca"), intensityOnly),
        new("运动模糊", new(MsgType.CameraMotionBlur, CameraMotionBlur.Descriptor, "mb"), intensityOnly),
        new("环境雾"),
        new("环境AO"),
        new("环境反射"),
    ];
}
