using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>
/// Starts, switches and ends the one motion capture, which poses the selected figure from the camera, a video or a photograph.
/// Nothing of the capture exists until it is started.
/// </summary>
public sealed class MoCapManager : BaseManager
{
    public static readonly EventKey<Image> START_MOCAP = new();   // the preview
    public static readonly EventKey CLOSE_MOCAP = new();
    public static readonly EventKey<MoCapType, bool> SWITCH_TYPE = new();
    public static readonly EventKey MOCAP_TYPE = new();
    public static readonly EventKey MOCAP_PLAY = new();
    /// <summary>Switches from the camera to a file that the user picks, or back.</summary>
    public static readonly EventKey CHANGE_CAM = new();
    /// <summary>Lets the user pick a file, whatever the source is now.</summary>
    public static readonly EventKey CHOOSE_FILE = new();
    /// <summary>True plays the source, false pauses it. The capture posts this, too: it pauses after an undo.</summary>
    public static readonly EventKey<bool> PLAY_PAUSE = new();
    /// <summary>Swaps the sides of the figure and of the preview.</summary>
    public static readonly EventKey FLIP = new();
    /// <summary>Posted by the capture: one line for the user on what it is waiting for or what is wrong. Empty if all is well.</summary>
    public static readonly EventKey<string> MOCAP_STATUS = new();
    /// <summary>Posted by the capture in each frame in which it moves the figure, which happens without any input or command.</summary>
    public static readonly EventKey FIGURE_MOVED = new();

    const string FileExtensions = $"{VideoSource.Extensions};{StaticImageSource.Extensions}";

    TovixBootStrap? bootstrap;
    bool _isMoCapWasInit;
    bool isVideo;   // The source is a file, or one is being picked.

    /// <summary>The running capture, or null.</summary>
    public TovixSolution? solution { get; private set; }

    public override void BindEvent()
    {
        this.Listen(START_MOCAP, InitMocap);
        this.Listen(CLOSE_MOCAP, CloseMocap);
        this.Listen(SWITCH_TYPE, ChangeMocapType);
        this.Listen(CHANGE_CAM, SwitchVideo);
        this.Listen(CHOOSE_FILE, ChooseFile);
        this.Listen(PLAY_PAUSE, OnPlayPause);
        this.Listen(FLIP, () => solution?.Flip());
    }

    /// <summary>
    /// Starts a capture for the selected figure. One that is running restarts with the same source and channels, but first lets another
    /// figure take the pose of its photograph.
    /// </summary>
    void InitMocap(Image image) => InitMocap(image, AssetsCom.SelectedActors.LastOrDefault());

    void InitMocap(Image image, ArchiveActor? figure)
    {
        if (solution is { AfterPhotograph: not null } || solution is { AwaitsPhotograph: true } && figure != solution.targetActor)
        {
            solution.AfterPhotograph += () => InitMocap(image, figure);
            return;
        }
        LogTools.Log("初始化动作捕捉控制");
        if (solution == null)
        {
            solution = new SceneObject(nameof(TovixSolution), Transform).Add<TovixSolution>();
            bootstrap = solution.Add<TovixBootStrap>();
            bootstrap.tovixSolution = solution;
        }
        solution.Stop();
        solution.cameraScreen = image;
        // A photograph poses the figure that it was chosen for. Others, such as a copy of it, may only have been selected to be moved.
        if (solution.IsPhotograph && figure != solution.targetActor) EventManager.Post(PLAY_PAUSE, false);
        solution.targetActor = figure;
        Restart();
    }

    void Play(Action<TovixBootStrap> chooseSource)
    {
        if (solution is not { } capture) return;   // It was closed while this had to wait.
        if (capture.AfterPhotograph != null)
        {
            // This is for the figure that has been selected since, and the change to that one waits, too.
            Action next = () => Play(chooseSource);
            capture.AfterPhotograph += PendingEdit.Begin(cancel: () => capture.AfterPhotograph -= next).Drop;
            capture.AfterPhotograph += next;
            return;
        }
        chooseSource(bootstrap!);
        EventManager.Post(PLAY_PAUSE, true);
        Restart();
    }

    void Restart()
    {
        bootstrap!.Stop();
        bootstrap.Start(_isMoCapWasInit ? bootstrap.RunSolution() : bootstrap.Init());
        _isMoCapWasInit = true;
    }

    /// <summary>Ends the capture. A photograph that has been chosen still poses its figure.</summary>
    void CloseMocap()
    {
        if (solution == null) return;
        if (solution.AwaitsPhotograph || solution.AfterPhotograph != null)
        {
            solution.AfterPhotograph += CloseMocap;
            return;
        }
        LogTools.Log("释放所有动作捕捉数据");
        solution.Stop();
        solution.Object.Destroy();
        solution = null;
        bootstrap = null;
        isVideo = false;
    }

    void ChangeMocapType(MoCapType capType, bool isOn) => solution?.SetChannel(capType, isOn);

    void OnPlayPause(bool isPlay) => solution?.SetPlay(isPlay);

    void SwitchVideo()
    {
        if (solution == null) return;
        isVideo = !isVideo;
        if (isVideo)
        {
            solution.Stop();
            EventManager.Post(MOCAP_STATUS, "请选择视频或照片");
            ChooseFile();
        }
        else Play(static bootstrap => bootstrap._defaultImageSource = ImageSourceType.WebCamera);
    }

    void ChooseFile()
    {
        if (solution is not { } asking) return;
        Dialogs.Open(FileExtensions, path =>
        {
            if (path == null || solution != asking) return;   // The dialog may outlive the capture.
            LogTools.Log("视频加载" + path);
            isVideo = true;
            Play(bootstrap => bootstrap.UseFile(path));
        }, unavailable: static () => EventManager.Post(MOCAP_STATUS, "此系统无法显示文件选择窗口"));
    }
}
