using RuruzAdi;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.Native.NativeBridge;
using static Tovix3.OpenPainting.Types;
using static Tovix3.SetViewMode.Types;

namespace Tovix3;

/// <summary>
/// Helps the built-in host, which begins it and passes it the engine's outgoing commands: it loads the first scene, starts the user
/// interface, and opens sample pages. The lab uses its test commands.
/// </summary>
public sealed partial class Tovix3TestCom : ComSingleton<Tovix3TestCom>
{
    const string Layers = "Tovix3TestRes/Test2dTovixLayers/";

    /// <summary>Layer trees for test pages, by key, in loading order.</summary>
    readonly OrderedDictionary<string, TovixLayer2D> mangaData = [];
    readonly OrderedDictionary<string, TovixLayer2D> normalData = [];
    bool isFirstSceneRequested;

    static string ScenePath => OutputPath("A.tovix3d");

    /// <summary>The type and the key of the sample page that was chosen last.</summary>
    public PaintingType paintingType { get; private set; }
    /// <inheritdoc cref="paintingType"/>
    public string fileKey { get; private set; } = "1";
    /// <summary>True once every listed layer tree has been read.</summary>
    public bool isDataLoaded { get; private set; }
    /// <summary>If set, the current panel is fitted to the window instead of the whole page.</summary>
    public bool forcusMode { get; private set; }
    public string labVersion { get; set; } = "Unkwon";
    /// <summary>Whether the chosen test page is opened again after every scene load. The lab sets it.</summary>
    public bool ReopensPage { get; set; }

    /// <summary>The place of a file that developers exchange with the program.</summary>
    internal static string OutputPath(string name) => Path.GetFullPath($"{Paths.App}/../Output/{name}");

    /// <summary>Call once the services exist, and only if there is no external host.</summary>
    public static void Begin()
    {
        World.Get.AddSingleton<RuruzAdiTestCom>();
        World.Get.AddSingleton<Tovix3TestCom>();
    }

    protected override void Created()
    {
        SceneCom.Get.finLoadScene += OnSceneLoaded;
        PathTools.CheckDirectory(TmpFolder + "/");
        labVersion = VersionViewer.GetTextFromPackagedFiles("version");
        Log.Info("LabVersion : " + labVersion);
        Start(ScanTest2dTovixLayers());
        LabAssetsTools.Init();
        LoadAssets();
    }

    protected override void Destroyed() => SceneCom.Get.finLoadScene -= OnSceneLoaded;

    static void OnSceneLoaded(string name)
    {
        Log.Info("Scene Name : " + name);
        if (name == "Tovix3Default") RuruzAdiTestCom.Get?.Refresh();
    }

    /// <summary>Sends an empty load request; its answer signals that the engine is ready for a scene.</summary>
    public void LoadAssets() => Send(Method.LoadAsset, new LoadAsset());

    /// <summary>Adds a figure of the legacy catalogue from the download cache.</summary>
    public static void AddActor(ResObject resObject) =>
        Send(Method.AddActor, new AddActor { Id = resObject.file_name, Path = resObject.CachePath });

    /// <summary>Handles an outgoing command of the engine. Must not be called from inside the engine's send.</summary>
    public void Recv(Command command)
    {
        if (command.Main != Method.OnTransformChangeBy3D) Log.Info("Send Cmd Method:  " + ProtocalTools.NameOf(command.Main));
        switch (command.Main)
        {
            case Method.LoadAssetFinished when !isFirstSceneRequested:   // later answers must not replace the user's scene
                isFirstSceneRequested = true;
                LoadTovixScene();
                break;
            case Method.LoadTovixSceneFinished:
                OnSceneFinished();
                break;
            case Method.SaveTovixSceneDone:
                Log.Info("SaveTovixSceneDone!!!!");
                break;
            case Method.OnSelectChangeBy3D:
                EventManager.Post(UIEvent.MAIN_UI_SHOW_NOTE3D, false, System.Numerics.Vector2.Zero, "");
                break;
        }
    }

    void OnSceneFinished()
    {
        var isPage = isPageLoading;
        isPageLoading = false;
        if (!ReopensPage || ArchiveCom.Get.lastLoad == SceneSource.None) return;
        // Otherwise the next turn of the page would overwrite the page that this scene has replaced.
        if (!isPage) NumberSceneAsNewPage();
        if (isDataLoaded) Start(ShowTestPage());
    }

    /// <summary>Loads the developer's scene file if it exists, otherwise an empty scene.</summary>
    public static void LoadTovixScene()
    {
        // At the start there is no scene to keep, so a damaged file must not be requested.
        if (File.Exists(ScenePath) && ProtocalTools.ReadMsgFromFile<TovixScene>(ScenePath) == null) ArchiveCom.Get.CreateEmptyScene("");
        else LoadSceneOrEmpty(ScenePath);
    }

    /// <param name="emptySceneId">The id of the scene that stands in for a missing file. The default is a random number.</param>
    internal static void LoadSceneOrEmpty(string path, string? emptySceneId = null)
    {
        var request = new LoadTovixScene { ArchiveUUID = emptySceneId ?? Random.Shared.Next(1, 10000).ToString() };
        if (File.Exists(path))
        {
            Log.Info("TovixTestCom Load Exist Archive : " + path);
            // A damaged file is requested too, so that the engine refuses it and keeps the scene. An empty one would be saved over it.
            request.Path = path;
            if (ProtocalTools.ReadMsgFromFile<TovixScene>(path) is { } scene)
            {
                Log.Info($"{scene.ArchiveUUID} : {scene.Nodes.Count}");
                request.ArchiveUUID = scene.ArchiveUUID;
            }
        }
        Send(Method.LoadTovixScene, request);
    }

    public string GetLabVersion() => labVersion;

    public void SetFocusMode(bool on) => forcusMode = on;

    /// <summary>Toggles between fitting the whole page and fitting the current panel.</summary>
    public void ChangeFocusMode()
    {
        forcusMode = !forcusMode;
        var pageRect = ResizePagesize();
        var mode = LayerCom.Get.curViewMode;
        Log.Info($"ChangeFocusMode : {pageRect}");
        if (mode == ViewMode.Camera) SendViewMode(mode, pageRect, forcusMode);
    }

    public string[] Get2DTestFileList(PaintingType type) => [.. Trees(type).Keys];

    OrderedDictionary<string, TovixLayer2D> Trees(PaintingType type) => type switch
    {
        PaintingType.Normal => normalData,
        PaintingType.Manga => mangaData,
        _ => [],
    };

    public void Set2DTestFile(PaintingType type, string key)
    {
        Log.Info($"Set2DTestFile : {type}");
        paintingType = type;
        fileKey = key;
    }

    // Reads one tree per frame. The list has the form "Manga_1;Normal_2"; the first invalid entry ends the scan.
    IEnumerator<Wait> ScanTest2dTovixLayers()
    {
        var list = PathTools.GetStreamAsset(Layers + "test2d");
        var entries = File.Exists(list) ? File.ReadAllText(list).Trim().Split(';', StringSplitOptions.RemoveEmptyEntries) : [];
        foreach (var entry in entries)
        {
            yield return Wait.Frame;
            if (entry.Split('_') is not [var type, var key, ..]) yield break;
            var path = PathTools.GetStreamAsset($"{Layers}{type}/{key}/OUTPUT.bytes");
            if (ProtocalTools.ReadMsgFromFile<TovixLayer2D>(path) is not { } tree) yield break;
            if (type == "Manga" && !mangaData.TryAdd(key, tree) || type == "Normal" && !normalData.TryAdd(key, tree)) yield break;
        }
        isDataLoaded = true;
    }
}
