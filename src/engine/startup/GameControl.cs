/*
 * Brings up the interface managers in two groups, driven by the START_LOADING event. Started
 * claims the static instance, sets up the first group and posts the CONFIG step. OnStartLoad
 * answers the steps: it adds the second group if it is not there yet, then posts the resource
 * events and marks the game as ready. The static members let code without a component reach this
 * instance and the event manager.
 */
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Starts the user interface by adding its managers to this object, in order. A second instance destroys itself.</summary>
public sealed class GameControl : Component
{
    const int DefaultFrameRate = 120;

    static GameControl? instance;

    /// <summary>Null before the interface has started.</summary>
    public static GameControl? GetInstance() => instance;

    /// <summary>Runs a routine for code that is not a component.</summary>
    public static Routine? StartCorotine(IEnumerator<Wait> steps) => instance?.Start(steps);

    public static void StopCorotine(Routine? routine) => routine?.Stop();

    public static void SendEvent(EventKey message) => EventManager.Post(message);

    protected override void Started()
    {
        if (instance != null)
        {
            Object.Destroy();
            return;
        }
        instance = this;
        Object.Persistent = true;
        GameModel.client = Object;
        // Listening comes before the post below, which would otherwise find no handler here.
        this.Listen(MainEvent.START_LOADING, OnStartLoad);
        PreLoadController();
        EventManager.Post(MainEvent.START_LOADING, LOADING_STEP.CONFIG);
        Pace.FramesPerSecond = ReadFrameRate(Paths.Data + "/frameRate.txt");
    }

    void PreLoadController() => SetUp(
        Add<AnimateManager>(),
        Add<LayerManager>(),
        Add<ResManager>(),
        Add<NetManager>(),
        Add<MainUIManager>(),
        Add<DownloadManager>(),
        Add<ProtobufManager>(),
        Add<MatManager>());

    void InitManagers()
    {
        if (Get<RenderManager>() != null) return;   // the timeline panel posts the loading steps again
        SetUp(
            Add<RenderManager>(),
            Add<ModelManager>(),
            Add<RuruzAdiManager>(),
            Add<ShaderManager>(),
            Add<TovixSceneManager>(),
            Add<MoCapManager>());
        Add<SelectionWatcher>();
    }

    void OnStartLoad(LOADING_STEP step)
    {
        // Steps up to CONTROLLER add the second group and go on to the posts, END only posts, and
        // any other step does nothing.
        if (step <= LOADING_STEP.CONTROLLER) InitManagers();
        else if (step != LOADING_STEP.END) return;
        EventManager.Post(DOWNLOAD_EVENT.UPDATE_RES_CONFIG);
        EventManager.Post(DOWNLOAD_EVENT.UPDATE_BASIC_SHADER);
        GameModel.isGameReady = true;
        LogTools.Log("初始化完成");
        EventManager.Post(MODEL_EVENT.SELECT_TYPE, ObjType.None);
    }

    static void SetUp(params ReadOnlySpan<BaseManager> managers)
    {
        // Two passes, so that the whole group has been told to bind its events before the first
        // Init runs and possibly posts one.
        foreach (var manager in managers) Guard.Run(manager, manager, static m => m.BindEvent());
        foreach (var manager in managers) Guard.Run(manager, manager, static m => m.Init());
    }

    /// <summary>Users edit this file, so it is created if missing and never overwritten.</summary>
    internal static int ReadFrameRate(string path)
    {
        if (!File.Exists(path))
        {
            Files.Write(path, DefaultFrameRate.ToString());
            return DefaultFrameRate;
        }
        var text = Files.Read(path) is { } bytes ? System.Text.Encoding.UTF8.GetString(bytes) : "";
        // GetString keeps a byte order mark, which would make the parse fail. "60" gives 60, while
        // "0", "-5", "abc" or a null read gives 120 and leaves the file as it is.
        if (int.TryParse(text.TrimStart('\uFEFF'), out var rate) && rate > 0) return rate;
        LogTools.LogError($"{path} does not contain a frame rate; using {DefaultFrameRate}");
        return DefaultFrameRate;
    }
}
