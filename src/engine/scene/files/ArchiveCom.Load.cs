using RuruzAdi;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>Where a load got its scene from. None: it failed, and the scene before it stays.</summary>
public enum SceneSource { None, New, File }

// The way back from a file. The old scene goes only when the new one has been read.
public sealed partial class ArchiveCom
{
    /// <summary>What a record became; home is the group or set that it stood in.</summary>
    readonly record struct Restored(ArchiveBase Node, ArchiveNode Record, ArchiveBase? Home);

    readonly Queue<Action> waiting = [];
    bool isLoading;

    // Records that could not be restored, because their package is missing or a newer program wrote them. The next save
    // writes them again: whoever opens a scene on the wrong machine must not lose half of it.
    readonly List<(ArchiveNode Record, ArchiveBase? Home)> unread = [];

    // Of the restore that runs now.
    List<Restored>? restored;

    public SceneSource lastLoad { get; private set; }

    /// <summary>Nodes are coming back from records.</summary>
    public bool isRestoring => restored != null;

    /// <summary>Loads take some frames; what concerns the whole scene waits for their end.</summary>
    void InTurn(Action action)
    {
        if (isLoading) waiting.Enqueue(action);
        else action();
    }

    void LoadTovixScene(LoadTovixScene request)
    {
        if (request.Path == "") CreateEmptyScene(request.ArchiveUUID);
        else if (ReadScene(request.Path) is { } scene) Load(scene);
        else
        {
            lastLoad = SceneSource.None;
            ProtocalTools.SendProtocal(Method.LoadTovixSceneFinished);   // nobody must wait for ever
        }
    }

    /// <summary>One with two cameras and a light.</summary>
    public void CreateEmptyScene(string uuid) => Load(new() { ArchiveUUID = uuid, BaseIndex = 1, IsEmpty = true });

    /// <summary>Null when the file holds no scene; the user was told why.</summary>
    static TovixScene? ReadScene(string path)
    {
        var name = Path.GetFileName(path);
        if (!File.Exists(path))
        {
            Log.Error("Cant Find " + path);
            EventManager.Tips($"找不到场景文件 {name}");
            return null;
        }
        // Text can pass for a message without any field that is known.
        if (ProtocalTools.ReadMsgFromFile<TovixScene>(path) is { } scene && (scene.Nodes.Count > 0 || scene.BaseIndex != 0 || scene.GiSettings.Count > 0)) return scene;
        Log.Error($"{path} holds no scene: the present one stays");
        EventManager.Tips($"{name} 不是完整的场景文件，当前场景保持不变");
        return null;
    }

    void Load(TovixScene scene)
    {
        isLoading = true;
        SceneCom.Get.LoadSceneSync("Tovix3Default", () =>
        {
            try { LoadArchive(scene); }
            catch (Exception e) { Log.Error($"The scene {scene.ArchiveUUID} is not complete", e); }
            finally
            {
                isLoading = false;
                lastLoad = scene.IsEmpty ? SceneSource.New : SceneSource.File;
                ProtocalTools.SendProtocal(Method.LoadTovixSceneFinished);
                while (!isLoading && waiting.TryDequeue(out var next)) next();
            }
        });
    }

    /// <summary>Fills the bare scene. The answer is the set that gathers what came; null for a new empty scene.</summary>
    public GoEntity? LoadArchive(TovixScene scene)
    {
        Log.Info("Load Scene : " + scene.ArchiveUUID);
        curArchiveUUID = scene.ArchiveUUID;
        unread.Clear();
        if (scene.IsEmpty)
        {
            CameraCom.Get.CreateDefaultCamera();
            LightCom.Get.CreateLightObj(TXLightType.Directional);
            return null;
        }
        NodeNumbers.DropDoubles(scene.Nodes);
        NodeNumbers.SeparateCameras(scene.Nodes);
        NodeNumbers.Renew(scene.Nodes, AddBaseIndex, isWhole: true);
        NodeNumbers.Visit(scene.Nodes, static record => FreeFromLayers(record.TranInfo));
        var made = Restore([.. BackgroundsFirst(scene.Nodes)]);
        Log.Info("Read Nodes Count : " + scene.Nodes.Count);
        LoadGI(scene.GiSettings);
        var set = Gather(scene.ArchiveUUID, made);
        CameraCom.Get.CreateDefaultCamera();
        AssetsCom.Get.SendGetProjectInfoMsg();
        if (unread.Count > 0) EventManager.Tips($"有 {unread.Count} 个对象无法读取，保存时会原样保留");
        // Cut between two records a file still reads: only what is written after all of them tells.
        else if (scene.Nodes.Count > 0 && scene.BaseIndex == 0) EventManager.Tips("场景文件可能不完整，请检查后再保存");
        return set;
    }

    // Display layers are in no file: nobody could unlock what one of them has locked.
    static void FreeFromLayers(TranInfo? info)
    {
        if (info == null) return;
        info.IsLockInDisplayLayer = false;
        foreach (var child in info.Childs) FreeFromLayers(child);
    }

    /// <summary>They bring a light and a sky, which the scene's own then replace.</summary>
    static IEnumerable<ArchiveNode> BackgroundsFirst(IEnumerable<ArchiveNode> records) => records.OrderBy(static nd => nd.Type != NodeType.Scene);

    /// <summary>
    /// A node with all that its record holds; null when it cannot be made. Restoring several together, groups and sets say
    /// into which of them the node comes.
    /// </summary>
    public GoEntity? CreateArchiveNode(ArchiveNode record, ArchiveBase? home = null) => isRestoring ? Make(record, home) : CreateAlone(record, isWhole: false);

    /// <summary>For records from other scenes: the nodes that they name are not those of the present one.</summary>
    public GoEntity? CreateStoredNode(ArchiveNode record) => CreateAlone(record, isWhole: true);

    GoEntity? CreateAlone(ArchiveNode record, bool isWhole)
    {
        record = record.Clone();
        NodeNumbers.Renew([record], AddBaseIndex, isWhole);
        var known = unread.Count;
        var made = Restore([record]).FirstOrDefault();
        unread.RemoveRange(known, unread.Count - known);   // a copy that fails is no loss
        if (made != null) AssetsCom.Get.SendGetProjectInfoMsg();
        return made;
    }

    List<GoEntity> Restore(ArchiveNode[] records)
    {
        var all = restored = [];
        var made = new List<GoEntity>();
        try
        {
            foreach (var record in records)
                if (Make(record, null) is { } entity) made.Add(entity);
            foreach (var (node, record, _) in all)
                if (node.Alive()) Guard(record, node.Link);
            Rejoin(all);
            // Once more: what is locked locks all that came into it since.
            foreach (var (node, _, _) in all)
                if (node.Alive() && node.tranInfo.IsLock) node.SetIsLock(true);
        }
        finally { restored = null; }
        return made.FindAll(static e => e.Alive());
    }

    GoEntity? Make(ArchiveNode record, ArchiveBase? home)
    {
        Log.Info($"读取到节点[{record.Index}] : {record.Name}({record.Type})");
        if (record.Nodes.Count > 0 && record.Type is not (NodeType.Group or NodeType.Scene))
        {
            // The type is probably damaged. Restoring the node would drop its children from the next save.
            Log.Warn($"The node \"{record.Name}\" has children, which a {record.Type} cannot hold: its record is kept unchanged");
            unread.Add((record, home));
            return null;
        }
        GoEntity? entity = null;
        var isWhole = Guard(record, () =>
        {
            entity = NodeMakers.Make(record, record.Index);
            if (entity?.Get<ArchiveBase>() is not { } node) return;
            // Before it is restored: its place is one in its home.
            if (home != null) entity.Transform.SetParent(home.Transform, keepWorld: false);
            restored!.Add(new(node, record, home));
            node.Unpack(record);
        });
        if (isWhole && entity != null) return entity;
        if (entity.Alive()) Ring.Get.RemoveGoEntity(entity, destroy: true);
        unread.Add((record, home));
        return null;
    }

    static bool Guard(ArchiveNode record, Action restore)
    {
        try
        {
            restore();
            return true;
        }
        catch (Exception e)
        {
            Log.Error($"The node \"{record.Name}\" ({record.Type}) could not be restored", e);
            return false;
        }
    }

    /// <summary>What hung on another node does so again, at its place. Bound things found theirs already.</summary>
    static void Rejoin(List<Restored> all)
    {
        var byIndex = new Dictionary<int, Restored>();
        foreach (var one in all) byIndex.TryAdd(one.Record.Index, one);
        var done = new HashSet<ArchiveBase>();
        foreach (var one in all) Join(one);

        // Parents first: under a stretched one the place of a child depends on where it hangs itself.
        void Join(Restored one)
        {
            if (!one.Node.Alive() || !done.Add(one.Node) || !byIndex.TryGetValue(one.Record.Object, out var parent)) return;
            Join(parent);
            if (parent.Node.Alive() && one.Node.Transform.Parent == one.Home?.Transform) one.Node.Transform.SetParent(parent.Node.Transform);
        }
    }

    /// <summary>All that a file brought stands in one set, but for the camera "c_1".</summary>
    GoEntity? Gather(string uuid, List<GoEntity> made)
    {
        var item = new SceneObject(uuid);
        var set = item.Add<ArchiveScene>(static s => s.isFileRoot = true);
        if (AssetsCom.Get.CreateEntity(item, set, uuid, -1) is not { } entity) return null;
        foreach (var one in made)
        {
            var node = one.Get<ArchiveBase>()!;
            if (one.Object.Name == "c_1") node.isSceneChild = false;
            else if (one.Transform.Parent == null) set.AddToScene(node);
            else node.isSceneChild = true;   // it hangs on another node, which brings it along
        }
        return entity;
    }
}
