using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>A set: a background from a package, or nodes that belong together.</summary>
public sealed class ArchiveScene : ArchiveBase, INodeHolder
{
    /// <summary>In the order in which they came; deleted ones stay in the list.</summary>
    public List<ArchiveBase> sceneObjects { get; } = [];

    /// <summary>Backgrounds: the package's file.</summary>
    public string filePath { get; set; } = "";

    /// <summary>Backgrounds: their sun is off, because the scene's main light took its place.</summary>
    public bool isLightTaken { get; set; }

    /// <summary>The set that gathers all that a loaded file brought. It is in no file itself.</summary>
    public bool isFileRoot { get; set; }

    IReadOnlyList<ArchiveBase> INodeHolder.Members => isFileRoot ? [] : sceneObjects;

    public ArchiveScene() => nodeType = NodeType.Scene;

    public override ArchiveNode Archive()
    {
        var record = ArchiveForFile();
        foreach (var member in sceneObjects)
            if (member.Alive() && member.Archive() is { } inner) record.Nodes.Add(inner);
        return record;
    }

    internal override ArchiveNode ArchiveForFile()
    {
        var ext = new SceneExt { FilePath = PackagePaths.ToStored(filePath), IsLightTaken = isLightTaken };
        ext.GiSettings.Add(ArchiveCom.Get.SaveGI());
        var record = Record(ext);
        if (filePath != "") record.Id = id;
        return record;
    }

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        Object.Name = nd.Name;
        Log.Info($"读取到场景 : {nd.Name} ==> {Object.Name}");
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
        foreach (var record in nd.Nodes)
            if (ArchiveCom.Get.CreateArchiveNode(record, this)?.Get<ArchiveBase>() is { } member) AddToScene(member);
        if (ProtocalTools.Unpack<SceneExt>(nd.Ext, nd.Name) is not { } ext) return;
        if (ext.IsLightTaken && !isLightTaken)
        {
            // Restored before the main light, which took it over in its day.
            isLightTaken = true;
            if (AssetsCom.SunOf(Object) is { } sun) sun.Enabled = false;
        }
        ArchiveCom.Get.LoadGI(ext.GiSettings);
    }

    /// <summary>It stays where it is. A second time nothing happens.</summary>
    public void AddToScene(ArchiveBase ar)
    {
        if (sceneObjects.Contains(ar)) return;
        sceneObjects.Add(ar);
        ar.Transform.SetParent(Transform);
        ar.isSceneChild = true;
    }

    /// <summary>Its nodes go free, where they are; then the set is gone.</summary>
    public void RemoveScene()
    {
        var parent = Transform.Parent;
        foreach (var node in Object.AllBelow<ArchiveBase>())
        {
            node.isSceneChild = false;
            node.SetIsLock(false);
            node.Transform.SetParent(parent);
        }
        Ring.Get.RemoveGoEntity(index, destroy: true);
    }
}
