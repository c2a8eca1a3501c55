/*
 * Opens the main window, its small views, the scene cycle and the camera captures, and supplies
 * what they expect around them. MainView and SmallViews serve the lab's catalogue and close the
 * download window at the end; MainView and SceneCycle call AllowSceneCycle, which restores the
 * screen afterwards. Controls mostly post events for the managers to handle, and an EventLine
 * shows the events that would otherwise leave no trace. Anything that spans several frames runs as
 * a routine started on the lab.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The lab entries for the older main window, its small views, and the managers that go with them.</summary>
static class ShellLab
{
    public static void MainView(LabScene lab)
    {
        AllowSceneCycle(lab);
        ResourceLab.ServeCatalogue(lab);
        var events = new EventLine(lab, "Events that change nothing in the scene appear here");
        events.Watch(ProtoEvent.OPEN_MANGA, ProtoEvent.SAVE_3D, MainEvent.SAVE_SHOT, DOWNLOAD_EVENT.UPDATE_RES_CONFIG);
        events.Watch(UIEvent.SELECT_PAINTING);
        lab.Show<RuruzAdiView>();
        lab.AddSelectedFigure(static _ => { });
        lab.Listen(AnimateEvent.OPEN_ANIMATE_VIEW, static _ => MoveChannelsLeft());
        lab.Closed += CloseDownloads;
    }

    // The timeline puts its channel panel where the main window is.
    static void MoveChannelsLeft()
    {
        foreach (var panel in SceneObject.All<BoxPanel>())
        {
            var window = (RectNode)panel.Transform;
            // With anchors and pivot all at (0, 1), the position below is measured from the upper
            // left corner to the panel's own upper left corner. The cast above requires the panel
            // to sit on a RectNode.
            window.AnchorMin = window.AnchorMax = window.Pivot = Vector2.UnitY;
            window.Anchored = LegacyWindow.BesideToolbar;
        }
    }

    public static void SceneCycle(LabScene lab)
    {
        AllowSceneCycle(lab);
        lab.Panel.Button("Start the cycle", cells: 3).Clicked += static () => RequestScene(TovixSceneManager.CycleStart);
        lab.Panel.Button("Home, in portrait", cells: 3).Clicked += static () => RequestScene(TovixSceneManager.Home);
        lab.Panel.SwitchLine("Timer", cells: 3, isOn: true).Changed += static isOn => EventManager.Post(MainEvent.CHANGE_SCENE_RUN, isOn);

        static void RequestScene(int number) => EventManager.Post(MainEvent.CHANGE_SCENE, number);
    }

    /// <summary>
    /// The cycle loads scenes and may turn the screen. The entry therefore has to persist, and the
    /// orientation is noted on opening: 1080 x 1920 counts as portrait. On closing, the cycle is
    /// stopped before the screen is turned back, so that a later step cannot turn it again.
    /// </summary>
    static void AllowSceneCycle(LabScene lab)
    {
        var wasPortrait = Screen.Size.Y > Screen.Size.X;
        lab.Object.Persistent = true;
        lab.Closed += () =>
        {
            GameModel.GetController<TovixSceneManager>()!.Stop();
            Screen.Turn(wasPortrait);
        };
    }

    /// <summary>
    /// Posts false to the event that opens the download window, which may have been opened from a
    /// view of the entry.
    /// </summary>
    static void CloseDownloads() => EventManager.Post(START_EVENT.OPEN_DOWNLOAD, false);

    public static void SmallViews(LabScene lab)
    {
        var server = ResourceLab.ServeCatalogue(lab);
        var events = new EventLine(lab, "Hold Q for the quick panel, and let go over one of its actions");
        events.Watch(MODEL_EVENT.IK_LOCK, MODEL_EVENT.IK_RESET, START_EVENT.OPEN_GALLERY);
        // Listened to apart from the events above, so that only the event's name is shown and its
        // argument is ignored.
        lab.Listen(MODEL_EVENT.LOAD_MODEL, _ => events.Show($"{MODEL_EVENT.LOAD_MODEL}"));

        // Registered before ShowByEvent, which relies on someone answering this event by showing
        // the view.
        lab.Listen(UIEvent.SHOW_STARTVIEW, GameModel.GetController<MainUIManager>()!.ShowStartView);
        lab.ShowByEvent<StartView>(UIEvent.SHOW_STARTVIEW, "Open start view");
        lab.Closed += CloseDownloads;

        var bar = lab.Show<BottomBar>();
        // Uses the address of the lab's server, so the version comes from the reply in
        // ResourceLab.
        bar.RequestVersion(server);
        bar.ShowTipsView("This message stays", isToon: false);
        lab.Panel.Button("Fading message", cells: 3).Clicked += () => bar.ShowTipsView("This message fades", isToon: true);

        var modal = lab.Show<LoadingView2>();
        // Hidden at once, because Show has already made it visible; the button below brings it
        // back for two seconds.
        modal.OnHide();
        lab.Panel.Button("Wait two seconds", cells: 3).Clicked += () => lab.Start(ShowBriefly(modal));
        lab.Start(ShowWhileKeyIsHeld(lab.Show<ToolPanel>()));
    }

    static IEnumerator<Wait> ShowBriefly(BaseView view)
    {
        view.OnShow();
        yield return Wait.Seconds(2);
        view.OnHide();
    }

    /// <summary>
    /// Hiding comes first in the loop, so one call serves both the start and the release of the
    /// key. The panel opens at the pointer's position at the moment of the press. The loop has no
    /// end of its own and lasts as long as the lab runs it.
    /// </summary>
    static IEnumerator<Wait> ShowWhileKeyIsHeld(ToolPanel panel)
    {
        while (true)
        {
            panel.OnHide();
            yield return Wait.Until(static () => Input.Held(Key.Q));
            panel.OnShow(Input.Pointer);
            yield return Wait.Until(static () => !Input.Held(Key.Q));
        }
    }

    public static void Widgets(LabScene lab)
    {
        new EventLine(lab, "The board tints the square").Watch(CommandTest.DASDS);
        var column = lab.Root.New("rows").AsWindow(Vector2.UnitY, LegacyWindow.BesideToolbar - Vector2.UnitX * Grid.Step / 2);
        // The parent is set while the component is added, so it is in place when CreateGroup makes
        // the first row below.
        var test = lab.Add<CommandTest>(added => added.father = column);
        column.Button("Add a row", cells: 3).Clicked += () => test.CreateGroup();
        test.CreateGroup();

        var square = lab.Root.New("square");
        square.Size = new(Grid.Wide(2));
        square.Anchored = new(0, -Grid.Wide(2));
        square.AddImage(Look.White, Look.Corner);
        square.Add<UITest>();
    }

    public static void Captures(LabScene lab)
    {
        const int Cells = 4;
        (string Caption, Func<Camera, Texture> Capture)[] captures =
        [
            ("Window size", CameraManager.CaputreCameraOrin),
            ("640 x 360", static camera => CameraManager.CaptureCamWithRes(camera, 640, 360)),
            ("From a start point", static camera => CameraManager.Capture(camera, new(200, 500), 1080, 1400)),
            ("Lower half", static camera => CameraManager.CaputreCamera(camera, 1, 0.5f, 300)),
            ("Upper half", static camera => CameraManager.CaputreReverseCamera(camera, 1, 0.5f, 300)),
        ];
        lab.Add<CameraManager>();
        lab.AddFigure(static _ => { });
        var frame = lab.Panel.New("frame").Fix(Grid.Wide(Cells), Grid.Wide(3));
        var picture = frame.New("picture").Fill().AddImage(Look.Dark);
        var caption = lab.Panel.Line("Space saves Temp/test.png", Cells, Align.Middle);
        // The click starts a routine instead of capturing directly, since the capture has to wait
        // for the end of the frame.
        foreach (var (name, capture) in captures) lab.Panel.Button(name, Cells).Slim().Clicked += () => lab.Start(Show(capture));
        lab.Panel.Button("Move the camera", Cells).Slim().Clicked += static () =>
        {
            CameraManager.MoveCamera(new(0, 1.4f, 3));
            CameraManager.RotateCamera(new(8, 180, 0));
        };

        IEnumerator<Wait> Show(Func<Camera, Texture> capture)
        {
            // By then the frame has been drawn, so the capture does not catch a half-finished
            // picture.
            yield return Wait.FrameEnd;
            var texture = picture.Texture = capture(LayerCom.Get.mainCamera);
            var size = new Vector2(texture.Width, texture.Height);
            picture.Color = Look.White;
            // The smaller ratio fits the whole picture into the frame and keeps its shape. In a
            // frame of 300 x 200, a capture of 640 x 360 is scaled by 0.47 to about 300 x 169.
            picture.Node.Size = size * Math.Min(frame.Size.X / size.X, frame.Size.Y / size.Y);
            caption.Text = $"{texture.Width} x {texture.Height}";
        }
    }
}
