/*
 * Leads from the filter button to a category and then to a filter. The root click opens the
 * categories on row 3, a category opens its filters on row 4, and a filter click ends in SetFilter
 * with the filter's key. SetFilter sends the preset as a command and then sends the user's own
 * effects again. The menu stores no current filter but finds it from the camera's volume profile.
 */
using Tovix3;
using Tovix3.Tools;
using static Tovix3.EditCameraPostEffects.Types;

namespace RuruzAdi;

/// <summary>Puts a preset from the filter catalogue on the chosen camera, and keeps the effects that the user has set.</summary>
public sealed class BMCameraFilterInfo : Menu
{
    const string Prefix = "MAIN_UI_BOTTOM_EVENT_BMCameraFilterInfo_";
    const string NoFilter = "无滤镜";

    public static readonly ClickKey<string> evtKey = new(Prefix + "BtnClick");
    static readonly ClickKey<string> subEvtKey = new(Prefix + "SubBtnClick");
    /// <summary>Posted by the filters of every category.</summary>
    static readonly ClickKey<string> blackEvtKey = new(Prefix + "BlackBtnClick");

    // No row posts these five yet.
    static readonly ClickKey<string> styleEvtKey = new(Prefix + "StyleBtnClick");
    static readonly ClickKey<string> filmEvtKey = new(Prefix + "FilmBtnClick");
    static readonly ClickKey<string> retroEvtKey = new(Prefix + "RetroBtnClick");
    static readonly ClickKey<string> cartoonEvtKey = new(Prefix + "CartoonBtnClick");
    public static readonly ValueKey<string> inputKey = new("BMCameraFilterInfo_viewFastEvtKey_inputKey");

    /// <summary>The effects that the grading and effect menus edit.</summary>
    static readonly MsgType[] editableEffects =
    [
        MsgType.CameraColorAdjustments, MsgType.CameraWhiteBalance, MsgType.CameraDepthOfField, MsgType.CameraVignette,
        MsgType.CameraFilmGrain, MsgType.CameraBloom, MsgType.CameraChromaticAberration, MsgType.CameraMotionBlur,
    ];

    public BMCameraFilterInfo()
    {
        On(evtKey, OnRootBtnClick);
        On(subEvtKey, OnSubBtnClick);
        On(blackEvtKey, static (_, filter) => SetFilter(filter));
        // blackEvtKey thus has two handlers: the one above applies the filter, this one only logs
        // the click.
        LogClicks(blackEvtKey, "BlackBtnClick:");
        LogClicks(styleEvtKey, "StyleBtnClick:");
        LogClicks(filmEvtKey, "FilmBtnClick:");
        LogClicks(retroEvtKey, "RetroBtnClick:");
        LogClicks(cartoonEvtKey, "CartoonBtnClick:");
    }

    static ButtonParams[] CategoryRow() =>
    [
        .. FilterTools.GetFilterTitle().Select(static category => Branch(category.title).Posts(subEvtKey, category.key)),
        Push(NoFilter).Posts(subEvtKey),
    ];

    static void OnRootBtnClick(bool isOn, string label)
    {
        if (isOn) ReportClick(label);
        Bottom.Open(3, isOn, CategoryRow);
    }

    /// <summary>
    /// 无滤镜 arrives on the same key as the categories, with its caption as the value. It has no
    /// filters to list, so row 4 is not opened and SetFilter runs at once.
    /// </summary>
    static void OnSubBtnClick(bool isOn, string category)
    {
        if (isOn) ReportClick(category);
        Bottom.Open(4, isOn && category != NoFilter, () => FilterRow(category));
        if (isOn && category == NoFilter) SetFilter("");
    }

    /// <summary>
    /// The row is built anew for the camera chosen at that moment, and the filter whose key matches
    /// its profile is marked as in use. Returns null if the catalogue has no list for the category.
    /// </summary>
    static ButtonParams[]? FilterRow(string category)
    {
        var current = BMCameraInfo.Chosen is { } camera ? FilterTools.FindKey(camera.volumeProfile) : "";
        return FilterTools.GetFilterNameList(new(category, category))?
            .Select(filter => SmallPush(filter.title).InUse(filter.key == current).Posts(blackEvtKey, filter.key)).ToArray();
    }

    // The command replaces all effects. Those that did not come with the previous filter are sent again.
    static void SetFilter(string key)
    {
        if (BMCameraInfo.Chosen is not { } camera) return;
        // Must be sent before the effects below, because it would replace them. The code after it
        // relies on the command not having run yet: the profile has to hold the previous filter
        // still, or the comparison would be made with the new one.
        BMCameraInfo.EditPicture(new() { OperType = EditCameraNode.Types.OperType.SetFilter, OptStr = key });
        var previousFilter = FilterTools.LoadPreset(FilterTools.FindKey(camera.volumeProfile));
        foreach (var type in editableEffects)
        {
            // An effect that is off is not sent again, so the new filter decides about it.
            if (!camera.volumeProfile.Get(CameraPostTools.efNameDic[type]).Active) continue;
            var settings = camera.GetVolumeData(type)!;
            // Equal settings came from the previous filter and go with it. If that filter set a
            // vignette intensity of 0.3 and the user made it 0.5, the vignette is sent again; left
            // at 0.3, it is dropped.
            if (!settings.Equals(CameraPostTools.GetVolumeData(previousFilter, type))) PostEffect.Send(type, settings);
        }
    }
}
