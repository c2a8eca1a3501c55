/*
 * Starts a capture in Show and closes it in Hide, handing the manager the image in which the
 * source appears. Buttons mostly post requests to MoCapManager, while the turn and the vertical
 * flip are applied to the image node here. The play state comes back through the PLAY_PAUSE event,
 * and channelsOff records the channels that are switched off; Refresh draws the switches from
 * both. Update refits the picture on each tick, and a newly installed hand model restarts the
 * capture through Show.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using static RuruzAdi.Menu;

namespace RuruzAdi;

/// <summary>Runs a motion capture for as long as it is shown, with a preview of the source and switches for the channels.</summary>
sealed class ControlPanelMotionCaptureView() : ControlPanelBaseView(KeyName, KeyName), IUpdate
{
    const string KeyName = "CONTROL_PANEL_MOTION_CAPTURE_VIEW_EVENT";
    const float StatusHeight = 64;

    /// <summary>
    /// Several captions share a type, so each switch acts on the whole group: 左手 and 右手 go on and
    /// off together.
    /// </summary>
    static readonly OrderedDictionary<string, MoCapType> Channels = new()
    {
        ["脸部"] = MoCapType.Face,
        ["左手"] = MoCapType.Hand,
        ["右手"] = MoCapType.Hand,
        ["左脚"] = MoCapType.Body,
        ["右脚"] = MoCapType.Body,
        ["全身"] = MoCapType.Body,
    };

    readonly HashSet<MoCapType> channelsOff = [];
    bool isPlaying = true;
    /// <summary>
    /// Clockwise turns, from 0 to 3. Hide does not reset them, so they stay in step with the node's
    /// rotation.
    /// </summary>
    int quarterTurns;

    RectNode screen = null!;
    Image image = null!;
    Label status = null!;
    Label handModelStatus = null!;
    ButtonStrip channelRow = null!;
    ButtonStrip sourceRow = null!;

    public override bool IsExpression => true;

    protected override void Created()
    {
        base.Created();
        var width = round.Size.X;
        // From the bottom up: hand model, channels and sources take one step each, then comes the
        // status line, and the screen gets the rest.
        var screenBottom = 3 * Grid.Step + StatusHeight;
        screen = round.New("screen").Place(0, screenBottom, width, round.Size.Y - screenBottom);
        screen.AddImage(Look.Black, Look.Corner);
        image = screen.New("image").Add<Image>();
        image.Node.AnchorMin = image.Node.AnchorMax = image.Node.Pivot = new(0.5f);
        status = round.New("status").Place(0, 3 * Grid.Step, width, StatusHeight).AddLabel();
        sourceRow = new(round, new(0, 2 * Grid.Step), Vector2.UnitX);
        channelRow = new(round, new(0, Grid.Step), Vector2.UnitX);
        new ButtonStrip(round, Vector2.Zero, Vector2.UnitX).Show(Row(eventKey, Push("手指模型")));
        handModelStatus = round.New("handModel").Place(Grid.Step, 0, width - Grid.Step, Grid.Cell).AddLabel(align: Align.Left);
        this.Listen(MoCapManager.MOCAP_STATUS, line => status.Text = line);
        // The button only posts this event, so isPlaying changes here for whoever posted it.
        this.Listen(MoCapManager.PLAY_PAUSE, isOn =>
        {
            if (!IsOn) return;   // the next capture starts with everything on
            isPlaying = isOn;
            Refresh();
        });
    }

    public override void Show()
    {
        base.Show();
        if (!IsOn) return;   // The window is closed.
        IKFKControlCom.Get.ResumePosing();
        handModelStatus.Text = HandModelFile.IsInstalled ? "已安装手指模型" : HandModelFile.MissingNotice;
        // Sent after the view is active and posing has been resumed. InstallHandModel also comes
        // through here to start the detector again.
        EventManager.Post(MoCapManager.START_MOCAP, image);
    }

    public override void Hide()
    {
        base.Hide();
        EventManager.Post(MoCapManager.CLOSE_MOCAP);
        // The next capture starts with everything on.
        channelsOff.Clear();
        isPlaying = true;
    }

    public override void Refresh()
    {
        channelRow.Show(Row(eventKey, Channels.Select(part => Toggle(part.Key, !channelsOff.Contains(part.Value)))));
        sourceRow.Show(Row(eventKey,
            Toggle("暂停/播放", isPlaying), Push("切换摄像"),
            Push("水平翻转"), Push("垂直翻转"), Push("向右旋转"), Push("选择文件")));
    }

    protected override void LogClick(bool isOn, string name)
    {
        // Logs presses only, without the state.
        if (isOn) LogTools.Log(KeyName + name);
    }

    protected override void OnBtnClick(bool isOn, string name)
    {
        switch (name)
        {
            case "水平翻转" when isOn: EventManager.Post(MoCapManager.FLIP); break;
            // Negating the Y scale mirrors the picture, and a second press restores it. Without
            // the guard, an event with isOn false would undo the flip.
            case "垂直翻转" when isOn: image.Node.LocalScale *= new Vector3(1, -1, 1); break;
            case "向右旋转" when isOn:
                // The remainder takes the fourth turn back to 0.
                quarterTurns = (quarterTurns + 1) % 4;
                image.Node.LocalEuler = new(0, 0, -90 * quarterTurns);   // Positive angles turn left.
                break;
            case "切换摄像" when isOn: EventManager.Post(MoCapManager.CHANGE_CAM); break;
            case "选择文件": EventManager.Post(MoCapManager.CHOOSE_FILE); break;
            case "手指模型": Dialogs.Open(HandModelFile.Extension, InstallHandModel); break;
            case "暂停/播放": EventManager.Post(MoCapManager.PLAY_PAUSE, isOn); break;
            case var _ when Channels.TryGetValue(name, out var channel):
                // Must precede Refresh, which reads the set to draw the switches.
                if (isOn) channelsOff.Remove(channel);
                else channelsOff.Add(channel);
                EventManager.Post(MoCapManager.SWITCH_TYPE, channel, isOn);
                Refresh();   // Several buttons share a channel.
                break;
        }
    }

    /// <summary>Fits the picture, whose size the source decides, into the screen.</summary>
    void IUpdate.Update(in Tick frame)
    {
        // Keeps the image hidden until the source has delivered a texture.
        image.Enabled = image.Texture != null;
        if (image.Texture is not { } texture) return;
        var size = new Vector2(texture.Width, texture.Height);
        // After an odd number of quarter turns the picture covers its height by its width, so the
        // sides are swapped for the comparison. On a 300 by 200 screen, a 400 by 200 texture has
        // ratios 0.75 and 1 when upright, and is drawn at 300 by 150. Turned, the ratios are 1.5
        // and 0.5, so the node becomes 200 by 100 and appears as 100 by 200.
        var fit = screen.Size / (quarterTurns % 2 == 0 ? size : new(size.Y, size.X));
        // The smaller ratio keeps the proportions and lets neither side overflow.
        image.Node.Size = size * Math.Min(fit.X, fit.Y);
    }

    void InstallHandModel(string? path)
    {
        // No file was chosen, so the status stays as it was.
        if (path == null) return;
        handModelStatus.Text = "正在检查手指模型…";
        // The check runs on a worker thread, and Loop.Post brings the result back before the label
        // is touched. Install returns the text of a refusal, or null on success. If the view has
        // been hidden by then, nothing restarts, and the next Show reads the installed state
        // itself.
        Task.Run(() => HandModelFile.Install(path)).ContinueWith(install => Loop.Post(() =>
        {
            if (install.Result is { } refusal) handModelStatus.Text = refusal;
            else if (IsOn) Show();   // The detector loads the model when it starts.
        }));
    }
}
