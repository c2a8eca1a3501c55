/*
 * Shows the playback state of the first selected object and sends the user's play and scrub
 * actions to the engine as TimeLineOperation messages. UpdateView reads the state into curData,
 * from which the handlers take the index and the poll takes the play flag. The handlers only send,
 * so the widgets change when the state is next read. While the bar is on, a coroutine refreshes it
 * during playback, and Settle keeps it above the open menu rows.
 */
using System.Globalization;
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using static RuruzAdi.Menu;
using static Tovix3.TimeLineOperation.Types;

namespace RuruzAdi;

/// <summary>The bar above the bottom menu that plays, pauses and scrubs the animation of the first selected object.</summary>
public sealed class TimeLineViewNew : BaseView, ISettle
{
    const double PollSeconds = 0.2;

    // Layout, in canvas units. The bar ends before the middle of the view, where a figure's feet are.
    const float Width = 7 * Grid.Step - Grid.Gap;
    const float NameWidth = 150;
    const float SliderLeft = Grid.Step + NameWidth + 2 * Grid.Gap;
    const float SliderWidth = Width - SliderLeft - Grid.Gap;
    const float TimeHeight = 34;
    const float KnobSize = 26;

    static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_TIME_LINE_EVENT");
    static readonly EventKey<float, object> valueKey = new("MAIN_UI_ON_TIME_LINE_VALUE");

    MenuRows bottomRows = null!;
    ButtonStrip playBtn = null!;
    Label assetName = null!;
    Label curTime = null!;
    Label endTime = null!;
    CommonSlider slider = null!;
    /// <summary>
    /// Starts as an empty operation, so that Poll can read IsPlay before the first UpdateView.
    /// </summary>
    TimeLineOperation curData = new();

    static TimeLineViewNew() => Templates.Add("ui/timelineviewnew/timelineviewnew", static root =>
    {
        root.Fix(Width, Grid.Step + Grid.Gap).AddImage(Look.Plate, Look.PlateCorner, hitTarget: true);
        root.Add<TimeLineViewNew>();
    });

    protected override void BindEvent()
    {
        Own(evtKey.AddListener(OnBtnClick));
        this.Listen(valueKey, OnValueChanged);
    }

    protected override void Init()
    {
        // Needs an existing NewRuruzAdiView, hidden or not. Without one the index fails, and
        // InitializeOnce logs the exception and destroys this bar.
        bottomRows = SceneObject.All<NewRuruzAdiView>(hidden: true)[0].BottomRows;
        playBtn = ButtonStrip.Left(rect);
        assetName = rect.New("assetName").Place(Grid.Step + Grid.Gap, Grid.Gap, NameWidth, Grid.Cell).AddLabel();
        slider = AddSlider(rect.New("slider").Place(SliderLeft, Grid.Gap, SliderWidth, Grid.Cell));
        slider.SetEvent(valueKey, "TimelineSlider");
        curTime = AddTime("curTime", Align.Left);
        endTime = AddTime("endTime", Align.Right);
    }

    /// <summary>
    /// Both time labels share one box, told apart by alignment. It is inset by half a knob on each
    /// side, so the texts end where the track ends.
    /// </summary>
    Label AddTime(string name, Align align) =>
        rect.New(name).Place(SliderLeft + KnobSize / 2, Grid.Gap, SliderWidth - KnobSize, TimeHeight).AddLabel(align: align);

    static CommonSlider AddSlider(RectNode area)
    {
        const float TrackHeight = 6;
        // The knob's centre moves by Travel / 2 to either side of the middle. Half a knob is left
        // over at each end, so the knob stays inside the area.
        const float Travel = SliderWidth - KnobSize;
        var node = area.New("touch").Fill();
        // The transparent image takes touches over the whole area, as the track is only 6 units
        // high.
        node.AddImage(Vector4.Zero, hitTarget: true);
        var track = node.New("track");
        track.Size = new(Travel, TrackHeight);
        track.AddImage(Look.Dark, TrackHeight / 2);
        var knob = node.New("knob");
        knob.Size = new(KnobSize);
        knob.AddImage(Look.White, KnobSize / 2);
        track.Anchored = knob.Anchored = new(0, Grid.Gap);
        return node.Add<CommonSlider>(added =>
        {
            added.circle = knob;
            added.minPosX = -Travel / 2;
            added.maxPosX = Travel / 2;
        });
    }

    protected override void TurnedOn()
    {
        PanelFrame.BottomBar = rect;
        Start(Poll());   // It stops by itself when the bar is hidden.
    }

    protected override void TurnedOff() => PanelFrame.BottomBar = null;

    IEnumerator<Wait> Poll()
    {
        while (true)
        {
            yield return Wait.Seconds(PollSeconds);
            // A paused animation is left to the updates that BaseView makes on ENGINE_CHANGED; a
            // playing one is read again five times a second.
            if (curData.IsPlay) UpdateView();
        }
    }

    // The bar rides on the menu's rows as they open and close.
    void ISettle.Settle(in Tick frame)
    {
        var area = bottomRows.Area;
        // With two rows open the bar is raised by 2 * Grid.Step, with none it sits at the area's
        // lower edge. The corner is in the area's own space, hence the conversion to world space.
        var corner = area.Box.Min + new Vector2(Grid.Gap, bottomRows.OpenCount * Grid.Step);
        rect.Position = area.ToWorld(new(corner, 0));
    }

    protected override void UpdateView()
    {
        // A first object without a live archiveBase counts as no selection. The empty operation
        // then has HasAnimate false, which disables button and slider and blanks the times.
        var node = ObjSelectCom.Get.Selected is [var first, ..] && first.archiveBase.Alive() ? first.archiveBase : null;
        curData = node == null ? new() : TimeLineCom.Get.GetAnimationData(node.index);
        assetName.Text = node == null ? "请选择资源" : curData.HasAnimate ? NodeLabel(node.Object.Name) : "该资源\n无动画";
        var fraction = TimeLineCom.FractionOf(curData.Progress);
        playBtn.Show(Toggle("暂停/播放", curData.IsPlay).Posts(evtKey).Disabled(!curData.HasAnimate));
        slider.dragable = curData.HasAnimate;
        // The slider counts in percent: a fraction of 0.25 puts it at 25, and with an EndTime of 8
        // the current time reads 2.00.
        slider.SetValue(fraction * 100);
        curTime.Text = Format(fraction * curData.EndTime);
        endTime.Text = Format(curData.EndTime);
    }

    string Format(float seconds) => curData.HasAnimate ? seconds.ToString("0.00", CultureInfo.InvariantCulture) : "";

    /// <summary>
    /// Addresses the object that the last UpdateView has read, not the selection at the time of the
    /// tap.
    /// </summary>
    void OnBtnClick(bool isOn, string label) =>
        Send(Method.TimeLineOperation, new TimeLineOperation { OperType = OperType.SetPlaying, Index = curData.Index, IsPlay = isOn });

    /// <summary>
    /// Undoes the percent scale of SetValue: 40 on the slider is sent as 0.4.
    /// </summary>
    void OnValueChanged(float percent, object parameter) => Send(Method.TimeLineOperation,
        new TimeLineOperation { OperType = OperType.SetProgress, Index = curData.Index, Progress = percent / 100 });
}
