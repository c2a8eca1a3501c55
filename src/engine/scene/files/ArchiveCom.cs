using Google.Protobuf.Collections;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Skies;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>Saves and loads scene files, and allocates node indexes.</summary>
public sealed partial class ArchiveCom : ComSingleton<ArchiveCom>
{
    const int Failed = 1;

    string curArchiveUUID = "";
    int baseIndex;

    /// <summary>The scene that the latest save command wrote. Null if it could not write everything.</summary>
    public TovixScene? lastSaved { get; private set; }

    /// <summary>Raised with the full path of the file when a save command has written everything.</summary>
    public event Action<string>? Saved;

    /// <summary>What a save stores for the host if the request does not say it.</summary>
    public Func<ProjectSettings?> ProjectToSave { get; set; } = static () => null;

    protected override void Created()
    {
        On<LoadTovixScene>(Method.LoadTovixScene, request => RunAfterLoad(() => LoadTovixScene(request)));
        On<SaveTovixScene>(Method.SaveTovixScene, request => RunAfterLoad(() => SaveTovixScene(request)));
        On(Method.SceneSnapshot, SceneSnapshot);
        On<SaveTovixPose>(Method.SaveTovixPose, TovixPoseOpearation);
        On<GetArchiveNodeList>(Method.GetArchiveNodeList, OnGetArchiveList);
        On<GetCurSelectArchiveNodes>(Method.GetCurSelectArchiveNodes, OnGetCurSelectArchiveNodes);
        SceneCom.Get.preLoadScene += static _ => ArchiveBase.ForgetOrigins();
        ReadLocalDiyPose();
    }

    /// <summary>Allocates the index of a new node. Indexes are never reused while the program runs.</summary>
    public int AddBaseIndex()
    {
        Log.Info($"baseIndex : {++baseIndex}");
        return baseIndex;
    }

    /// <summary>Finds a node by its index. Logs an error and returns null if there is none.</summary>
    public ArchiveBase? GetGoEntityByIndex(int index)
    {
        if (Ring.Get.GetGoEntity(index)?.Get<ArchiveBase>() is { } node) return node;
        Log.Error($"There is no node {index}; SceneSnapshot lists them");
        return null;
    }

    /// <summary>All nodes in creation order.</summary>
    static IEnumerable<ArchiveBase> Nodes =>
        Ring.Get.GetGoEntities<ArchiveBase>().Select(static e => e.Get<ArchiveBase>()).OfType<ArchiveBase>();

    void SaveTovixScene(SaveTovixScene request)
    {
        // Saving before the first scene is loaded would overwrite the file with an empty scene.
        var hasScene = LayerCom.Get.layers != null;
        if (!hasScene) Log.Warn("There is no scene to save; LoadTovixScene starts one");
        var isSaved = hasScene && SaveScene(request.Path, project: request.Project ?? ProjectToSave());
        if (isSaved) Saved?.Invoke(Path.GetFullPath(request.Path));
        else lastSaved = null;
        ProtocalTools.SendProtocal(Method.SaveTovixSceneDone, new SaveTovixSceneDone
        {
            ErrCode = isSaved ? 0 : Failed,
            ArchiveUUID = curArchiveUUID,
            Error = isSaved ? "" : Request.Problem,
        });
        if (!isSaved) EventManager.Tips("场景保存失败，请检查保存位置");
    }

    /// <summary>Writes the scene to a file. Returns false if the file or any node could not be written.</summary>
    public bool SaveScene(string path, string? uuid = null, ProjectSettings? project = null)
    {
        var scene = ArchiveAll(out var isComplete);
        lastSaved = scene.Clone();   // records can share messages with the live nodes
        if (uuid != null) scene.ArchiveUUID = uuid;
        scene.Project = project;
        Log.Info("SaveScene : " + scene.ArchiveUUID);
        NodeNumbers.Visit(scene.Nodes, static record => Log.Info($"Save Nd [{record.Index}]: {record.Name}"));
        Log.Info("Write Nodes Count : " + scene.Nodes.Count);
        return ProtocalTools.WriteMsgToFile(path, scene) && isComplete;
    }

    /// <summary>The scene as a file would hold it. Changes nothing.</summary>
    public TovixScene ArchiveAll(out bool isComplete)
    {
        using var own = TemporaryMode.SuspendAll();
        var scene = new TovixScene { ArchiveUUID = curArchiveUUID, BaseIndex = baseIndex };
        var writer = new SceneWriter(Nodes);
        writer.Records.AddRange(UnrestoredIn(0));
        // New cameras have taken the numbers of "c_0" and "c_1" if those could not be restored.
        if (unrestored.Count > 0) NodeNumbers.MakeCameraNumbersUnique(writer.Records);
        scene.Nodes.Add(writer.Records.OrderBy(static record => record.Index));   // loading renumbers the nodes in this order
        NodeNumbers.Visit(scene.Nodes, record =>
        {
            if (record.Id != "" && !scene.Ids.Contains(record.Id)) scene.Ids.Add(record.Id);
        });
        scene.GiSettings.Add(SaveGI());
        scene.DisplayLayers.Add(DisplayLayerCom.Get.GetData());
        isComplete = !writer.HasFailed;
        return scene;
    }

    /// <summary>The ambient lighting and reflection settings as key-value entries.</summary>
    public GIKeyValue[] SaveGI()
    {
        var environment = Drawing.Surroundings;
        return
        [
            .. Ring.Get.GetGoEntities<SceneLine>()
                .Select(static e => new GIKeyValue { Key = "IsGradientBgOn", BoolValue = e.Get<SceneLine>()!.showSk }),
            new() { Key = "DefaultReflectionMode", StrValue = environment.Reflection.ToString() },
            new() { Key = "CustomReflection", StrValue = environment.CustomReflection?.Name ?? "None" },
            new() { Key = "AmbientMode", StrValue = environment.Ambient.ToString() },
            new() { Key = "AmbientColor", ColorValue = ProtocalTools.Color32ToColor256(environment.SkyColor) },
        ];
    }

    /// <summary>
    /// Applies saved lighting settings; those without an entry are unchanged. "IsGradientBgOn" is ignored because each camera has its own
    /// background setting.
    /// </summary>
    public void LoadGI(RepeatedField<GIKeyValue> entries)
    {
        if (entries.Count == 0) return;
        var environment = Drawing.Surroundings;
        if (Member<ReflectionSource>("DefaultReflectionMode") is { } reflection) environment.Reflection = reflection;
        if (Text("CustomReflection") is { } name)
            environment.CustomReflection = name == "None" ? null : Resources.Load<CubeMap>(PaintedSkies.Folder + name);
        if (Member<AmbientMode>("AmbientMode") is { } ambient) environment.Ambient = ambient;
        if (Find("AmbientColor")?.ColorValue is { } color)
        {
            var before = environment.SkyColor;
            environment.SkyColor = ProtocalTools.Color256ToColor(color);
            Log.Info($"AmbientColor : {before} ==> {environment.SkyColor}");
        }
        environment.Refresh();

        GIKeyValue? Find(string key) => entries.LastOrDefault(entry => entry.Key == key);
        string? Text(string key) => Find(key)?.StrValue;
        // TryParse also takes numbers, even those of no member.
        T? Member<T>(string key) where T : struct, Enum =>
            Enum.TryParse<T>(Text(key), out var value) && Enum.GetName(value) == Text(key) ? value : null;
    }
}
