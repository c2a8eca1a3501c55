using Google.Protobuf;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>The origin of the last loaded scene. None means that the load failed and the previous scene remains.</summary>
public enum SceneSource { None, New, File }

// Scene loading. The old scene is discarded only after the new file has been parsed.
public sealed partial class ArchiveCom
{
    /// <summary>A restored node, its record, and the group or scene set whose record contained it.</summary>
    readonly record struct RestoredNode(ArchiveBase Node, ArchiveNode Record, ArchiveBase? Container);

    readonly Queue<Action> pendingActions = [];

    // Records that could not be restored, for example because their package is missing or a newer version wrote them. The next save writes
    // them back, so that opening a scene on another machine never loses data. A container is known by its index, because undo can create it
    // anew. At the top level it is 0.
    readonly List<(ArchiveNode Record, int Container)> unrestored = [];

    // The nodes created by the restore in progress; null outside a restore.
    List<RestoredNode>? restored;

    public bool isLoading { get; private set; }
    public SceneSource lastLoad { get; private set; }

    /// <summary>What the file of the open scene stores for the host; null if it stores nothing.</summary>
    public ProjectSettings? LoadedProject { get; private set; }

    /// <summary>Called before a command discards the scene, to write the work in it. If it returns false, the scene stays.</summary>
    public Func<bool> MayDiscard { get; set; } = static () => true;

    /// <summary>True while nodes are being created from records, by a load or by a copy.</summary>
    public bool isRestoring => restored != null;

    /// <summary>Runs the action now, or after the load in progress. A load takes several frames.</summary>
    void RunAfterLoad(Action action)
    {
        if (isLoading) pendingActions.Enqueue(Request.Later(action));
        else action();
    }

    void LoadTovixScene(LoadTovixScene request)
    {
        var scene = request.Path == "" ? NewScene(request.ArchiveUUID) : ReadScene(request.Path);
        if (scene != null && MayDiscard()) Load(scene);
        else
        {
            lastLoad = SceneSource.None;
            ProtocalTools.SendProtocal(Method.LoadTovixSceneFinished, new LoadTovixScene(request) { Error = Request.Problem });
        }
    }

    /// <summary>Loads a new scene with two cameras and a light.</summary>
    public void CreateEmptyScene(string uuid) => Load(NewScene(uuid));

    static TovixScene NewScene(string uuid) => new() { ArchiveUUID = uuid, BaseIndex = 1, IsEmpty = true };

    /// <summary>Parses a scene file. On failure it shows a tip and returns null.</summary>
    static TovixScene? ReadScene(string path)
    {
        var name = Path.GetFileName(path);
        if (!File.Exists(path))
        {
            Log.Error("Cant Find " + path);
            EventManager.Tips($"找不到场景文件 {name}");
            return null;
        }
        // Arbitrary text can parse as a message with only unknown fields, so some content is required.
        if (ProtocalTools.ReadMsgFromFile<TovixScene>(path) is { } scene
            && (scene.Nodes.Count > 0 || scene.BaseIndex != 0 || scene.GiSettings.Count > 0)) return scene;
        Log.Error($"{path} holds no scene: the current scene is kept");
        EventManager.Tips($"{name} 不是完整的场景文件，当前场景保持不变");
        return null;
    }

    void Load(TovixScene scene)
    {
        isLoading = true;
        SceneCom.Get.LoadSceneSync("Tovix3Default", Request.Later(() =>
        {
            try { LoadArchive(scene); }
            catch (Exception e) { Log.Error($"The scene {scene.ArchiveUUID} is not complete", e); }
            finally
            {
                isLoading = false;
                lastLoad = scene.IsEmpty ? SceneSource.New : SceneSource.File;
                LoadedProject = scene.Project;
                ProtocalTools.SendProtocal(Method.LoadTovixSceneFinished,
                    Request.Problem is { Length: > 0 } problem ? new LoadTovixScene { Warning = problem } : null);
                while (!isLoading && pendingActions.TryDequeue(out var next)) next();
            }
        }));
    }

    /// <summary>Fills the cleared scene. Returns the scene set that holds the loaded nodes, or null for a new empty scene.</summary>
    public GoEntity? LoadArchive(TovixScene scene)
    {
        Log.Info("Load Scene : " + scene.ArchiveUUID);
        curArchiveUUID = scene.ArchiveUUID;
        unrestored.Clear();
        DisplayLayerCom.Get.LoadLayers(scene.DisplayLayers);
        if (scene.IsEmpty)
        {
            CameraCom.Get.CreateDefaultCamera();
            LightCom.Get.CreateLightObj(TXLightType.Directional);
            return null;
        }
        NodeNumbers.RemoveDuplicateMembers(scene.Nodes);
        NodeNumbers.MakeCameraNumbersUnique(scene.Nodes);
        NodeNumbers.Renumber(scene.Nodes, AddBaseIndex, isSelfContained: true);
        NodeNumbers.Visit(scene.Nodes, static record => ClearLayerLocks(record.TranInfo));
        var created = Restore(BackgroundsFirst(scene.Nodes));
        Log.Info("Read Nodes Count : " + scene.Nodes.Count);
        LoadGI(scene.GiSettings);
        var set = CreateFileRoot(scene.ArchiveUUID, created.OrderBy(static entity => entity.id));
        CameraCom.Get.CreateDefaultCamera();
        AssetsCom.Get.SendGetProjectInfoMsg();
        var problems = new List<string>();
        if (unrestored.Count > 0)
        {
            Log.Warn("These objects cannot be read: " + string.Join(", ", unrestored.Select(static failed => failed.Record.Name)));
            problems.Add($"有 {unrestored.Count} 个对象无法读取，保存时会原样保留");
        }
        // A file truncated between two records still parses. BaseIndex is serialized after them, so its absence reveals the cut.
        else if (scene.Nodes.Count > 0 && scene.BaseIndex == 0) problems.Add("场景文件可能不完整，请检查后再保存");
        if (FindMissingImages() is { Count: > 0 } missing)
        {
            Log.Warn("These images are missing: " + string.Join(", ", missing));
            problems.Add($"找不到图片 {Path.GetFileName(missing[0])}" + (missing.Count > 1 ? $" 等 {missing.Count} 张" : ""));
        }
        if (problems.Count > 0) EventManager.Tips(string.Join('；', problems));
        return set;
    }

    static List<string> FindMissingImages() =>
    [
        .. SceneObject.All<QuadComponent>(hidden: true).Where(static quad => quad.IsImageMissing)
            .Select(static quad => quad.Get<ArchiveQuad>()!.GetTexPath()).Distinct(),
    ];

    // The display layers lock their members again. Older files have no layers, so the user could never release such a lock.
    static void ClearLayerLocks(TranInfo? info)
    {
        if (info == null) return;
        info.IsLockInDisplayLayer = false;
        foreach (var child in info.Childs) ClearLayerLocks(child);
    }

    /// <summary>Backgrounds set a sky and a view, so they come first and the scene's own settings override them.</summary>
    static IEnumerable<ArchiveNode> BackgroundsFirst(IEnumerable<ArchiveNode> records) =>
        records.OrderBy(static record => record.Type != NodeType.Scene);

    /// <summary>
    /// Creates a node from a record, or returns null on failure. Groups and scene sets call this for their members during a restore and
    /// pass themselves as the container.
    /// </summary>
    public GoEntity? CreateArchiveNode(ArchiveNode record, ArchiveBase? container = null) =>
        isRestoring
            ? Request.Attempt(() => RestoreNode(record, container))   // what cannot be restored is kept as it is
            : CreateDetached([record.Clone()], isSelfContained: false).FirstOrDefault();

    /// <summary>
    /// Creates a node from a record of another scene, with all that is nested in it. References to nodes outside the record are cleared.
    /// </summary>
    public GoEntity? CreateStoredNode(ArchiveNode record)
    {
        var root = record.Clone();
        List<ArchiveNode> records = [root];
        if (root.Type is not (NodeType.Group or NodeType.Scene))
        {
            records.AddRange(root.Nodes);
            root.Nodes.Clear();
        }
        var created = CreateDetached(records, isSelfContained: true);
        if (created.Find(entity => entity.id == root.Index) is { } node) return node;
        foreach (var held in created) Ring.Get.RemoveGoEntity(held, destroy: true);
        return null;
    }

    /// <summary>
    /// Creates nodes from records and gives the records their new indexes. What fails is not kept for the next save, unless it is a member
    /// of a new node.
    /// </summary>
    internal List<GoEntity> CreateDetached(List<ArchiveNode> records, bool isSelfContained)
    {
        if (isSelfContained) NodeNumbers.Visit(records, static r => r.DisplayLayers.Clear());   // the layers of another scene
        NodeNumbers.Visit(records, static r => ClearLayerLocks(r.TranInfo));
        NodeNumbers.Renumber(records, AddBaseIndex, isSelfContained);
        var created = Restore(records);
        unrestored.RemoveAll(failed => records.Contains(failed.Record));
        CameraCom.Get.Current?.Look.Apply();   // a background among them has set its own sky, which would last until the next undo
        return created;
    }

    /// <summary>Copies of the records in a container, or at the top level (0), that could not be restored.</summary>
    internal IEnumerable<ArchiveNode> UnrestoredIn(int container) =>
        unrestored.Where(failed => failed.Container == container).Select(static failed => failed.Record.Clone());

    /// <summary>Deletes a dissolved container, unless it holds records that could not be restored: they have no other place.</summary>
    internal void DeleteDissolved(ArchiveBase container)
    {
        if (!UnrestoredIn(container.index).Any())
        {
            container.Delete();
            return;
        }
        Log.Warn($"{container.Object.Name} stays, because it holds objects that cannot be read");
        EventManager.Tips($"{container.Object.Name}里还有无法读取的对象，所以予以保留");
    }

    /// <summary>Runs an action that creates nodes from records by itself.</summary>
    internal void WhileRestoring(Action restore)
    {
        restored = [];
        try { restore(); }
        finally { restored = null; }
    }

    List<GoEntity> Restore(IEnumerable<ArchiveNode> records)
    {
        var all = restored = [];
        var created = new List<GoEntity>();
        try
        {
            foreach (var record in records)
                if (RestoreNode(record, null) is { } entity) created.Add(entity);
            // Attached objects first: their parents are bones, which have no record. Constraints last: they measure offsets in the scene.
            foreach (var (node, record, _) in all)
                if (node is ArchiveAdsorb && node.Alive()) TryRestore(record, node.ResolveReferences);
            RestoreParents(all);
            foreach (var (node, record, _) in all)
                if (node is not ArchiveAdsorb && node.Alive()) TryRestore(record, node.ResolveReferences);
            // Locks are applied again so that they cover the children attached in the meantime.
            foreach (var (node, _, _) in all)
                if (node.Alive() && node.tranInfo.IsLock) node.SetIsLock(true);
            foreach (var (node, record, _) in all)
                if (node.Alive()) DisplayLayerCom.Get.LoadLayerDatas(node, record.DisplayLayers);
        }
        finally { restored = null; }
        var counts = AssetsCom.Get.GetCurSceneInfo();
        foreach (var (node, _, _) in all)   // hosts expect a report for each new node
            if (node.Alive() && node is not ArchiveNote3D) ProtocalTools.SendProtocal(Method.GetProjectInfo, counts);
        return created.FindAll(static e => e.Alive());
    }

    GoEntity? RestoreNode(ArchiveNode record, ArchiveBase? container)
    {
        Log.Info($"读取到节点[{record.Index}] : {record.Name}({record.Type})");
        if (!FitsItsType(record))
        {
            Log.Warn($"The node \"{record.Name}\" does not fit its type, {record.Type}: its record is kept unchanged");
            unrestored.Add((record, container?.index ?? 0));
            return null;
        }
        GoEntity? entity = null;
        var succeeded = TryRestore(record, () =>
        {
            entity = NodeMakers.Make(record, record.Index);
            if (entity?.Get<ArchiveBase>() is not { } node) return;
            // Parented before unpacking, because the record's transform is relative to the container.
            if (container != null) entity.Transform.SetParent(container.Transform, keepWorld: false);
            restored!.Add(new(node, record, container));
            node.Unpack(record);
        });
        if (succeeded && entity != null) return entity;
        if (entity.Alive())
        {
            Ring.Get.RemoveGoEntity(entity, destroy: false);
            entity.Object.DestroyNow();   // later another camera could not have its number
        }
        unrestored.Add((record, container?.index ?? 0));
        return null;
    }

    // A damaged type can name a kind of node that would drop the children or the settings from the next save, or be dropped itself.
    static bool FitsItsType(ArchiveNode record) => record.Type switch
    {
        NodeType.Group or NodeType.Scene => true,
        NodeType.Path => record is { Nodes.Count: 0, Ext: null, FlatQuad: null },   // older files have no points
        _ => record.Nodes.Count == 0,
    };

    static bool TryRestore(ArchiveNode record, Action restore)
    {
        try
        {
            restore();
            return true;
        }
        catch (Exception e)
        {
            // A damaged record is not a bug in the program, so a stack trace would only be noise.
            if (e is InvalidProtocolBufferException) e = new InvalidDataException(e.Message);
            Log.Error($"The node \"{record.Name}\" ({record.Type}) could not be restored", e);
            return false;
        }
    }

    /// <summary>Reattaches nodes to their saved parents. Adsorbed objects are already attached.</summary>
    static void RestoreParents(List<RestoredNode> all)
    {
        var byIndex = new Dictionary<int, RestoredNode>();
        foreach (var entry in all) byIndex.TryAdd(entry.Record.Index, entry);
        var visited = new HashSet<ArchiveBase>();
        foreach (var entry in all) Attach(entry);

        // Parents come first: older files have no local transforms, and reparenting below a non-uniform scale moves the children.
        void Attach(RestoredNode entry)
        {
            if (!entry.Node.Alive() || !visited.Add(entry.Node) || !byIndex.TryGetValue(entry.Record.Object, out var parent)) return;
            Attach(parent);
            if (!parent.Node.Alive()) return;
            if (entry.Node.Transform.Parent == entry.Container?.Transform)
            {
                var path = entry.Record.ParentPath;
                var bone = path == "" ? parent.Node.Transform : parent.Node.Transform.Child(path);
                entry.Node.Transform.SetParent(bone ?? parent.Node.Transform);
                if (bone == null) return;   // the package has changed, and the local transform is relative to a bone that is gone
            }
            if (entry.Record.Local is { } local) ProtocalTools.SetLocalTransform(local, entry.Node.Transform);
        }
    }

    /// <summary>Puts all loaded nodes except the camera "c_1" into one scene set.</summary>
    static GoEntity? CreateFileRoot(string uuid, IEnumerable<GoEntity> created)
    {
        var item = new SceneObject(uuid);
        var set = item.Add<ArchiveScene>(static s => s.isFileRoot = true);
        if (AssetsCom.Get.CreateEntity(item, set, uuid, -1) is not { } entity) return null;
        foreach (var entry in created)
        {
            var node = entry.Get<ArchiveBase>()!;
            if (entry.Object.Name == "c_1") node.isSceneChild = false;
            else if (entry.Transform.Parent == null) set.AddToScene(node);
            else node.isSceneChild = true;   // already in the set through its parent
        }
        return entity;
    }
}
