using RuruzAdi;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.EditCameraNode.Types.CameraType;
using static Tovix3.EditCameraNode.Types.OperType;
using static Tovix3.Native.NativeBridge;
using static Tovix3.OpenPainting.Types;
using static Tovix3.SetViewMode.Types;

namespace Tovix3;

/// <summary>
/// Stands in for the host when the program is used by itself: begins the first scene and the interface, hears what the
/// engine says, and tells the interface.
/// </summary>
public sealed partial class Tovix3TestCom : ComSingleton<Tovix3TestCom>
{
    const string Layers = "Tovix3TestRes/Test2dTovixLayers/";

    /// <summary>Layer trees to try pages with, by their keys, in the order of loading.</summary>
    readonly OrderedDictionary<string, TovixLayer2D> mangaData = [], normalData = [];
    PaintingType paintingType;
    string fileKey = "1";
    bool hasBegun;

    static string ScenePath => Path.GetFullPath(Paths.App + "/../Output/A.tovix3d");

    /// <summary>Every tree on the list was read.</summary>
    public bool isDataLoaded { get; private set; }
    /// <summary>Pages are fitted to the window by the panel that is worked on, not as a whole.</summary>
    public bool forcusMode { get; private set; }
    public string labVersion { get; set; } = "Unkwon";

    /// <summary>When the services stand, and nobody else owns the program.</summary>
    public static void Begin()
    {
        World.Get.AddSingleton<RuruzAdiTestCom>();
        World.Get.AddSingleton<Tovix3TestCom>();
    }

    protected override void Created()
    {
        SceneCom.Get.finLoadScene += static name =>
        {
            Log.Info("Scene Name : " + name);
            if (name == "Tovix3Default") RuruzAdiTestCom.Get.Refresh();
        };
        PathTools.CheckDirectory(Paths.Data + "/Tmp/");
        labVersion = VersionViewer.GetTextFromPackagedFiles("version");
        Start(ScanTest2dTovixLayers());
        LabAssetsTools.Init();
        LoadAssets();
    }

    /// <summary>Nothing to load: the answer tells that the engine is ready for a scene.</summary>
    public void LoadAssets() => Send(Method.LoadAsset, new LoadAsset());

    /// <summary>What the engine tells its host. Never called from within the engine's own call.</summary>
    public void Recv(Command command)
    {
        if (command.Main != Method.OnTransformChangeBy3D) Log.Info("Send Cmd Method:  " + ProtocalTools.NameOf(command.Main));
        switch (command.Main)
        {
            case Method.LoadAssetFinished when !hasBegun:   // later ones must not take the user's scene away
                hasBegun = true;
                LoadTovixScene();
                break;
            case Method.LoadTovixSceneFinished:
                OnSceneFinished();
                break;
            case Method.SaveTovixSceneDone:
                Log.Info("SaveTovixSceneDone!!!!");
                break;
            case Method.OnSelectChangeBy3D:
                EventManager.Post(UIEvent.OVER_VIEW_UPDATE_SELECT);
                EventManager.Post(UIEvent.CHANNEL_BOX_UPDATE_SELECT);
                EventManager.Post(UIEvent.CONTROL_PANEL_REFESH);
                EventManager.Post(UIEvent.CONTROL_PANEL_UPDATE_SELECT);
                EventManager.Post(UIEvent.TIME_LINE_PANEL_REFRESH);
                EventManager.Post(UIEvent.MAIN_UI_SHOW_NOTE3D, false, System.Numerics.Vector2.Zero, "");
                break;
            case Method.OnTransformChangeBy3D:
                EventManager.Post(UIEvent.CHANNEL_BOX_UPDATE_DATA);
                break;
            case Method.GetProjectInfo:
                EventManager.Post(UIEvent.UPDATE_STATISTICS_INFO);
                break;
        }
    }

    // A new camera has a grey background and no grid: good for pages, but an empty scene wants to show its ground and sky.
    static void OnSceneFinished()
    {
        var loaded = ArchiveCom.Get.lastLoad;
        if (loaded == SceneSource.None) return;   // the old scene stays, with the camera that shows it
        // The view stays as it was: one of shots goes on with the first of the new scene.
        Send(Method.SetCamera, new SetCamera { Id = LayerCom.Get.IsViewModeCamera ? "c_1" : "c_0" });
        if (loaded != SceneSource.New) return;
        Send(Method.EditCameraNode, new EditCameraNode { CType = CurUse, OperType = SetIsShowBg });
        Send(Method.EditCameraNode, new EditCameraNode { CType = CurUse, OperType = SetIsShowGrid, OptBool = true });
    }

    /// <summary>The developer's own scene when there is one, else an empty one.</summary>
    public void LoadTovixScene()
    {
        var request = new LoadTovixScene { ArchiveUUID = Random.Shared.Next(1, 10000).ToString() };
        if (File.Exists(ScenePath) && ProtocalTools.ReadMsgFromFile<TovixScene>(ScenePath) is { } scene)
        {
            Log.Info("TovixTestCom Load Exist Archive : " + ScenePath);
            (request.ArchiveUUID, request.Path) = (scene.ArchiveUUID, ScenePath);
        }
        Send(Method.LoadTovixScene, request);
    }

    public void SetFocusMode(bool on) => forcusMode = on;

    /// <summary>Between the whole page and the panel that is worked on.</summary>
    public void ChangeFocusMode()
    {
        forcusMode = !forcusMode;
        var (place, mode) = (ResizePagesize(), LayerCom.Get.curViewMode);
        Log.Info($"ChangeFocusMode : {place}");
        if (mode == ViewMode.Camera) Send(Method.SetViewMode, new SetViewMode
        {
            Mode = mode,
            MixedStartPos = new() { X = place.Min.X, Y = place.Min.Y },
            MixedViewSize = new() { Width = place.Size.X, Height = place.Size.Y },
            FocusMode = forcusMode,
        });
    }

    public string[] Get2DTestFileList(PaintingType type) => type switch
    {
        PaintingType.Normal => [.. normalData.Keys],
        PaintingType.Manga => [.. mangaData.Keys],
        _ => [],
    };

    public void Set2DTestFile(PaintingType type, string key)
    {
        Log.Info($"Set2DTestFile : {type}");
        (paintingType, fileKey) = (type, key);
    }

    // One a frame. The list names them as "Manga_1;Normal_2"; the first that is wrong ends it.
    IEnumerator<Wait> ScanTest2dTovixLayers()
    {
        var list = PathTools.GetStreamAsset(Layers + "test2d");
        var entries = File.Exists(list) ? File.ReadAllText(list).Trim().Split(';', StringSplitOptions.RemoveEmptyEntries) : [];
        foreach (var entry in entries)
        {
            yield return Wait.Frame;
            if (entry.Split('_') is not [var type, var key, ..]) yield break;
            if (ProtocalTools.ReadMsgFromFile<TovixLayer2D>(PathTools.GetStreamAsset($"{Layers}{type}/{key}/OUTPUT.bytes")) is not { } tree) yield break;
            if (type == "Manga" && !mangaData.TryAdd(key, tree) || type == "Normal" && !normalData.TryAdd(key, tree)) yield break;
        }
        isDataLoaded = true;
    }
}
