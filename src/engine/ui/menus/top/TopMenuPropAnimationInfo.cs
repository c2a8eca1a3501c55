/*
 * Shows the progress and play state of the first selected object's animation in row 1 of the top
 * bar, and sends changes back as requests. Open shows the row, PlaybackRow builds it from the
 * current animation data, and both handlers go through SendForProp.
 */
using Tovix3;
using static Tovix3.PropAnimationOperation.Types;

namespace RuruzAdi;

/// <summary>Plays, pauses and scrubs the animation of the selected prop.</summary>
public sealed class TopMenuPropAnimationInfo : Menu
{
    /// <summary>
    /// While the animation plays, each build of the row starts this timer again; the first build
    /// that finds it paused does not, and the refreshing ends.
    /// </summary>
    const int RefreshMs = 100;

    public static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_PROP_ANIMAITON_EVENT");
    public static readonly ValueKey<string> valueKey = new("MAIN_UI_ON_PROP_ANIMAITON_VALUE");

    public TopMenuPropAnimationInfo()
    {
        On(evtKey, static (isOn, _) => SendForProp(new() { OperTpye = OperType.SetPlaying, IsPlaying = isOn }));
        // The row works in percent and the request in fractions, so 25 is sent as 0.25.
        On(valueKey, static (percent, _) => SendForProp(new() { OperTpye = OperType.SetProgress, Progress = percent * 0.01f }));
    }

    static ArchiveBase? Prop => ObjSelectCom.Get.Selected is [var first, ..] ? first.transform.Get<ArchiveBase>() : null;

    /// <summary>
    /// With no prop selected this is an empty message without an animation, so the row's controls
    /// are disabled.
    /// </summary>
    static PropAnimationOperation Animation => Prop is { } prop ? PropCom.Get.GetAnimationData(prop.GetIndex()) : new();

    internal static void Open(bool isOn)
    {
        if (isOn && !Animation.HasAnimation) EventManager.Tips("该道具无动画");
        Top.Open(1, isOn, PlaybackRow);
    }

    static BaseButtonCombine[] PlaybackRow()
    {
        var animation = Animation;
        // The playback itself reports no changes, so the row asks to be built again.
        if (animation.IsPlaying)
            GlobalTimeCom.Get.AddTimer(nameof(PlaybackRow), RefreshMs, 1, static _ => EventManager.Post(UIEvent.MENU_CHANGED));
        var isMissing = !animation.HasAnimation;
        return
        [
            Titled("道具动画", Value(TimeLineCom.FractionOf(animation.Progress) * 100, valueKey, "播放进度").Disabled(isMissing)),
            Many(Toggle("暂停/播放", animation.IsPlaying).Styled(ButtonDefines.mainUIToggleColor).Posts(evtKey, "播放/暂停")
                .Disabled(isMissing)),
        ];
    }

    /// <summary>
    /// Fills in the index itself, so callers leave it out. With no prop selected nothing is sent.
    /// </summary>
    static void SendForProp(PropAnimationOperation request)
    {
        if (Prop is not { } prop) return;
        request.Index = prop.GetIndex();
        Send(Method.PropAnimationOperation, request);
    }
}
