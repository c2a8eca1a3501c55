/*
 * Builds the timeline window and keeps the ruler's cursor, the playback time and the objects'
 * poses in step. Steps, typed frames and drags move the ruler first, and ShowCursor derives the
 * time and the pose from it. Playback goes the other way: Play advances the time, poses the
 * objects and moves the ruler to match. Each such movement lies between BeginMotion and EndMotion,
 * which record it for undo and switch the animation IK. The controllers to pose and the target are
 * shared through AnimModel, and OnHide clears them.
 */
using System.Globalization;
using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The keyframe timeline: a ruler, buttons that key and play the selected object, and the channel panel.</summary>
public sealed partial class TimelineView : BaseView
{
    const int Cells = 9;

    /// <summary>The numeric fields, in the order of their captions.</summary>
    enum Setting { StartTime, Length, StartPoint, EndPoint, CurrentFrame }

    /// <summary>
    /// Indexed by the numeric value of Setting, so both must keep the same order and length.
    /// </summary>
    static readonly string[] SettingCaptions = ["起始时间", "长度", "循环起点", "循环终点", "当前帧"];

    readonly Dictionary<Setting, TextInput> inputs = [];
    readonly List<Motion> motions = [];   // of the playback or drag that goes on
    Control[] keyButtons = [];
    Toggle playToggle = null!;
    Toggle autoToggle = null!;
    Label curFrameText = null!;
    Label during = null!;
    Label frames = null!;
    Label timeLength = null!;
    BoxPanel boxPanel = null!;
    Routine? playCoro;
    float playTime;   // seconds

    public TrackControl timeControl { get; private set; } = null!;

    static AnimModel Model => AnimModel.Instance;

    static TimelineView() => Templates.Add(TemplateOf<TimelineView>(), static root => root.Fill().Add<TimelineView>());

    protected override void BindEvent()
    {
        this.Listen(MODEL_EVENT.SELECT_TARGET, OnTargetSelcect);
        this.Listen(MODEL_EVENT.SELECT_OBJECT, OnTargetSelcect);
        this.Listen(MODEL_EVENT.SELECT_BONE_IK, OnSelectBoneOrIK);
        this.Listen(MODEL_EVENT.SELECT_TYPE, _ => FollowSelection());
        this.Listen(AnimateEvent.ADD_CURVE, row => OnAddBoxCurve((BoxDataPanel)row));
        this.Listen(AnimateEvent.GIZMO_CHANGE, OnGizmoChange);
        this.Listen(AnimateEvent.CLIP_CHANGE, OnClipChange);
        ModelSublineCom.Get.onEndOpt += PostGizmoChange;
    }

    protected override void Destroyed()
    {
        // This handler was not added through Listen. Each opening makes a new window, so a handler
        // left behind would post GIZMO_CHANGE once more for every drag.
        ModelSublineCom.Get.onEndOpt -= PostGizmoChange;
        // A hidden window has already ended its session in OnHide. Ending it again could clear the
        // target of a window opened since.
        if (isShowing) EndSession();
    }

    // Deferred, because the rig may finish the drag after this handler.
    static void PostGizmoChange(Transform? target) => Loop.Post(static () => EventManager.Post(AnimateEvent.GIZMO_CHANGE));

    protected override void Init()
    {
        rect.ToFirst();   // Menus and their rows stay in front.
        var bar = rect.New("bar").AsWindow(Vector2.UnitX, new(-Grid.Gap, Grid.Step + Grid.Gap));
        AddHeader(bar);
        AddRuler(bar);
        AddButtons(bar.Row());
        AddSettings(bar.Row());
        boxPanel = rect.New("channels").AsWindow(Vector2.One, new(-Grid.Gap, -2 * Grid.Step)).Add<BoxPanel>();
    }

    void AddHeader(RectNode bar)
    {
        var row = bar.Row();
        row.Title("时间轴", cells: 2, bar);
        during = row.Line("", cells: 2, Align.Middle);
        curFrameText = row.Line("", cells: 1, Align.Middle);
        frames = row.Line("", cells: 2, Align.Middle);
        timeLength = row.Line("", cells: 2, Align.Middle);
    }

    void AddRuler(RectNode bar)
    {
        var back = bar.New("ruler").Fix(Grid.Wide(Cells), Grid.Cell);
        back.AddImage(Look.Black, Look.Corner);
        timeControl = back.New("ticks").Fill(4).Add<TrackControl>(static ruler => ruler.HitTarget = true);
        timeControl.onStartDrag = () =>
        {
            // Playback stops first, so that BtnPlay ends its motions before BeginMotion adds those
            // of the drag to the same list.
            playToggle.IsOn = false;
            BeginMotion();
        };
        timeControl.onDrag = ShowCursor;
        timeControl.onEndDrag = () =>
        {
            // The ruler has just dropped the fraction of its frame, so the objects are posed once
            // more, on the whole frame, before the motion ends.
            ShowCursor();
            EndMotion();
        };
    }

    void AddButtons(RectNode row)
    {
        row.Button("上一帧").Clicked += BtnLast;
        playToggle = row.Toggle("播放");
        playToggle.Changed += BtnPlay;
        row.Button("下一帧").Clicked += BtnNext;
        row.Text("");
        // Kept in an array because SetTarget disables these buttons while there is no target.
        keyButtons = [KeyButton("K帧", BtnKey), KeyButton("K全部", BtnAllKey), KeyButton("删除帧", BtnDelKey)];
        autoToggle = row.Toggle("自动K");
        row.Button("关闭").Clicked += static () => BtnClose(false);

        PushButton KeyButton(string caption, Action click)
        {
            var button = row.Button(caption);
            button.Clicked += click;
            return button;
        }
    }

    void AddSettings(RectNode row)
    {
        // Five widths and the four gaps between them add up to the width of the ruler.
        var width = (Grid.Wide(Cells) + Grid.Gap) / SettingCaptions.Length - Grid.Gap;
        foreach (var setting in Enum.GetValues<Setting>())
        {
            var input = row.Field("", cells: 2);
            var cell = (RectNode)input.Node.Parent!;
            cell.Size = new(width, Grid.Cell);
            input.View!.Node.InsetHigh = new(0, -Grid.Cell / 3);
            var caption = cell.New("caption").Place(0, Grid.Cell / 2, width, Grid.Cell / 2).AddLabel(SettingCaptions[(int)setting]);
            caption.BestFit = null;
            caption.Size = Look.SmallestSize;
            caption.Color = Look.White with { W = 0.6f };
            input.Object.Name = SettingCaptions[(int)setting];
            input.Content = TextContent.Integer;
            input.Ended += text => OnTimeSetting(setting, text);
            inputs[setting] = input;
        }
    }

    public override void OnShow()
    {
        base.OnShow();
        playTime = 0;
        // Clears the target, the controller and auto-keying left from before, then lets the
        // selection set them anew. Both calls do nothing unless the view is showing, so
        // base.OnShow has to come first.
        OnTargetSelcect(null);
        FollowSelection();
        SyncTimeSetting();
    }

    public override void OnHide()
    {
        // Stopping playback poses the objects at the cursor and ends their motions, so it must
        // happen before EndSession empties the controller list.
        playToggle.IsOn = false;
        base.OnHide();
        EndSession();
        EventManager.Tips("");
    }

    static void EndSession()
    {
        OptModelIkCom.Get.SetActive(true);
        Model.animCtrl.Clear();
        Model.animTarget = null;
    }

    public static void BtnClose(bool isOn) => EventManager.Post(AnimateEvent.OPEN_ANIMATE_VIEW, isOn);
    public void BtnLast() => Step(-1);
    public void BtnNext() => Step(1);

    void Step(int frames) => GoToFrame(Math.Clamp(timeControl.currentFrame + frames, 0, TrackControl.rulerCount));

    /// <summary>
    /// Stops playback before it opens a motion of its own, then poses inside that motion so that
    /// undo covers the jump.
    /// </summary>
    void GoToFrame(int frame)
    {
        playToggle.IsOn = false;
        BeginMotion();
        timeControl.SetFrameIndex(frame);
        ShowCursor();
        EndMotion();
    }

    void OnTimeSetting(Setting setting, string text)
    {
        if (!BigInteger.TryParse(text, CultureInfo.InvariantCulture, out var number)) return;
        // Parsing as BigInteger lets a number too long for an int be clamped instead of rejected.
        // The sign is dropped: "-12" gives 12, "0" gives 1 and "5000000" gives 999999.
        var value = (int)BigInteger.Clamp(BigInteger.Abs(number), 1, TrackControl.MaxFrames);
        switch (setting)
        {
            case Setting.StartTime: timeControl.startTime = value; break;
            case Setting.Length: timeControl.SetTimelineLength(value); break;
            case Setting.StartPoint: timeControl.startPoint = value; break;
            case Setting.EndPoint: timeControl.endPoint = value; break;
            // The field counts from 1 and the ruler from 0, so typing 1 goes to frame 0.
            case Setting.CurrentFrame: GoToFrame(value - 1); break;
        }
        // Writes the values back, so that a field shows the clamped number and not what was typed.
        SyncTimeSetting();
    }

    void SyncTimeSetting()
    {
        ShowSetting(Setting.StartTime, timeControl.startTime);
        ShowSetting(Setting.Length, TrackControl.rulerCount);
        ShowSetting(Setting.StartPoint, timeControl.startPoint);
        ShowSetting(Setting.EndPoint, timeControl.endPoint);
        during.Text = $"{timeControl.startTime}/{timeControl.startPoint}";
        frames.Text = $"{timeControl.endPoint}/{TrackControl.rulerCount}";
        ShowFrameNumber();
    }

    void ShowSetting(Setting setting, int value)
    {
        inputs[setting].Follow(value.ToString(CultureInfo.InvariantCulture));
    }

    void ShowFrameNumber()
    {
        ShowSetting(Setting.CurrentFrame, timeControl.currentFrame + 1);
        curFrameText.Text = $"{timeControl.currentFrame + 1}f";
    }

    /// <summary>Poses the objects as they are at the ruler's cursor. Playback continues from there.</summary>
    void ShowCursor()
    {
        // During a drag currentTime has a fraction, so the pose moves smoothly between frames.
        playTime = timeControl.currentTime / AnimationCtrl.FrameRate;
        Pose();
        ShowFrameNumber();
    }

    void Pose()
    {
        foreach (var controller in Model.animCtrl)
            if (controller.Alive()) controller.PlayInTime(playTime);
    }

    /// <summary>The clip is about to overwrite the poses, which undo can bring back.</summary>
    void BeginMotion()
    {
        // Controllers without an ArchiveBase are posed too, but record no motion. Every call needs
        // a matching EndMotion, which closes all motions in the list.
        foreach (var controller in Model.animCtrl)
            if (controller.Alive() && controller.Get<ArchiveBase>() is { } node) motions.Add(OperStackCom.Get.BeginMotion(node));
        AnimationCtrl.SetAnimationIK(true);
    }

    void EndMotion()
    {
        foreach (var motion in motions) motion.End();
        motions.Clear();
        AnimationCtrl.SetAnimationIK(false);
    }

    void BtnPlay(bool isPlay)
    {
        playCoro?.Stop();
        if (isPlay)
        {
            // The motion has to begin before the routine's first Pose, or undo would miss the pose
            // held before playback.
            BeginMotion();
            LogTools.Log("创建播放");
            playCoro = Start(Play());
            return;
        }
        // Playback leaves the ruler on a whole frame, so this moves the time back to that frame.
        // The pose is set before EndMotion to belong to the recorded motion.
        ShowCursor();
        EndMotion();
    }

    IEnumerator<Wait> Play()
    {
        while (true)
        {
            playTime += Loop.FixedSeconds;
            yield return Wait.Fixed;
            // Playback that starts before startPoint runs up into the loop, and one that starts
            // beyond endPoint jumps to startPoint at the first step. If endPoint is not after
            // startPoint, the pose stays at startPoint once the end is passed.
            if (playTime > AnimationCtrl.TimeOf(timeControl.endPoint)) playTime = AnimationCtrl.TimeOf(timeControl.startPoint);
            Pose();
            var frame = AnimationCtrl.FrameOf(playTime);
            // Several fixed steps can fall within one frame. The pose follows each of them, but
            // the ruler and the number change only with the frame.
            if (frame == timeControl.currentFrame) continue;
            timeControl.SetFrameIndex(frame);
            ShowFrameNumber();
        }
    }
}
