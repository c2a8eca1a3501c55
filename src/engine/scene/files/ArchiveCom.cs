using Google.Protobuf.Collections;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Skies;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>Scene files: what is in the scene becomes one, and comes back from it. Also gives nodes their indexes.</summary>
public sealed partial class ArchiveCom : ComSingleton<ArchiveCom>
{
    const int Failed = 1;

    string curArchiveUUID = "";
    int baseIndex;

    protected override void Created()
    {
        On<LoadTovixScene>(Method.LoadTovixScene, request => InTurn(() => LoadTovixScene(request)));
        On<SaveTovixScene>(Method.SaveTovixScene, request => InTurn(() => SaveTovixScene(request)));
        On(Method.SceneSnapshot, SceneSnapshot);
        On<SaveTovixPose>(Method.SaveTovixPose, TovixPoseOpearation);
        On<GetArchiveNodeList>(Method.GetArchiveNodeList, OnGetArchiveList);
        On<GetCurSelectArchiveNodes>(Method.GetCurSelectArchiveNodes, OnGetCurSelectArchiveNodes);
        ReadLocalDiyPose();
    }

    /// <summary>The index of a new node. None is given out twice while the program runs.</summary>
    public int AddBaseIndex()
    {
        Log.Info($"baseIndex : {++baseIndex}");
        return baseIndex;
    }

    /// <summary>Null, with a line in the log, when there is no such node.</summary>
    public ArchiveBase? GetGoEntityByIndex(int index)
    {
        if (Ring.Get.GetGoEntity(index)?.Get<ArchiveBase>() is { } node) return node;
        Log.Error("添加的对象为空，请检查");
        return null;
    }

    /// <summary>All nodes in the order in which they came into the scene.</summary>
    static IEnumerable<ArchiveBase> Nodes => Ring.Get.GetGoEntities<ArchiveBase>().Select(static e => e.Get<ArchiveBase>()).OfType<ArchiveBase>();

    void SaveTovixScene(SaveTovixScene request)
    {
        // Before any scene stands there is nothing to save, but perhaps a file to lose.
        var isSaved = LayerCom.Get.layers != null && SaveScene(request.Path);
        ProtocalTools.SendProtocal(Method.SaveTovixSceneDone, new SaveTovixSceneDone { ErrCode = isSaved ? 0 : Failed, ArchiveUUID = curArchiveUUID });
        if (!isSaved) EventManager.Tips("场景保存失败，请检查保存位置");
    }

    /// <summary>False when the file, or a node in it, could not be written.</summary>
    public bool SaveScene(string path, string? uuid = null)
    {
        var scene = new TovixScene { ArchiveUUID = uuid ?? curArchiveUUID, BaseIndex = baseIndex };
        Log.Info("SaveScene : " + scene.ArchiveUUID);
        var writer = new SceneWriter(Nodes);
        foreach (var (record, home) in unread) writer.Keep(record.Clone(), home);
        scene.Nodes.Add(BackgroundsFirst(writer.Records));
        NodeNumbers.Visit(scene.Nodes, record =>
        {
            if (record.Id != "" && !scene.Ids.Contains(record.Id)) scene.Ids.Add(record.Id);
        });
        scene.GiSettings.Add(SaveGI());
        Log.Info("Write Nodes Count : " + scene.Nodes.Count);
        return ProtocalTools.WriteMsgToFile(path, scene) && !writer.HasFailed;
    }

    /// <summary>The light and reflections of the surroundings.</summary>
    public GIKeyValue[] SaveGI()
    {
        var around = Drawing.Surroundings;
        return
        [
            .. Ring.Get.GetGoEntities<SceneLine>().Select(static e => new GIKeyValue { Key = "IsGradientBgOn", BoolValue = e.Get<SceneLine>()!.showSk }),
            new() { Key = "DefaultReflectionMode", StrValue = around.Reflection.ToString() },
            new() { Key = "CustomReflection", StrValue = around.CustomReflection?.Name ?? "None" },
            new() { Key = "AmbientMode", StrValue = around.Ambient.ToString() },
            new() { Key = "AmbientColor", ColorValue = ProtocalTools.Color32ToColor256(around.SkyColor) },
        ];
    }

    /// <summary>What no entry names stays as it is. The background's switch is not among what comes back: cameras decide it.</summary>
    public void LoadGI(RepeatedField<GIKeyValue> entries)
    {
        if (entries.Count == 0) return;
        var settings = new Dictionary<string, GIKeyValue>();
        foreach (var entry in entries) settings[entry.Key] = entry;
        var around = Drawing.Surroundings;
        if (Text("DefaultReflectionMode") is { } source && Enum.TryParse<ReflectionSource>(source, out var reflection)) around.Reflection = reflection;
        if (Text("CustomReflection") is { } name) around.CustomReflection = name == "None" ? null : Resources.Load<CubeMap>(PaintedSkies.Folder + name);
        if (Text("AmbientMode") is { } mode && Enum.TryParse<AmbientMode>(mode, out var ambient)) around.Ambient = ambient;
        if (settings.GetValueOrDefault("AmbientColor")?.ColorValue is { } color)
        {
            var before = around.SkyColor;
            around.SkyColor = ProtocalTools.Color256ToColor(color);
            Log.Info($"AmbientColor : {before} ==> {around.SkyColor}");
        }
        around.Refresh();

        string? Text(string key) => settings.GetValueOrDefault(key)?.StrValue;
    }
}
