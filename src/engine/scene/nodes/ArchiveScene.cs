using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

/// <summary>A scene set: either a background from a package or a container of other nodes.</summary>
public sealed class ArchiveScene() : ArchiveBase(NodeType.Scene, "场景"), INodeHolder
{
    /// <summary>The members in insertion order. Deleted members remain in the list.</summary>
    public List<ArchiveBase> sceneObjects { get; } = [];

    /// <summary>True if the background's own sun is disabled because the scene's main light replaced it.</summary>
    public bool isLightTaken { get; set; }

    /// <summary>True for the set that holds all nodes of a loaded file. This set is not saved itself.</summary>
    public bool isFileRoot { get; set; }

    List<ArchiveBase> INodeHolder.Members => isFileRoot ? [] : sceneObjects;

    public override ArchiveNode Archive()
    {
        var record = ArchiveForFile();
        record.Nodes.Add(SceneWriter.WriteContents(this));
        return record;
    }

    internal override ArchiveNode ArchiveForFile() => Record(
        new SceneExt
        {
            FilePath = PackagePaths.ToStored(filePath),
            IsLightTaken = isLightTaken,
            GiSettings = { ArchiveCom.Get.SaveGI() },
        },
        asset == null ? "" : id);

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        foreach (var record in nd.Nodes)
            if (ArchiveCom.Get.CreateArchiveNode(record, this)?.Get<ArchiveBase>() is { } member) AddToScene(member);
        if (ProtocalTools.Unpack<SceneExt>(nd.Ext, nd.Name) is not { } ext) return;
        filePath = ext.FilePath;
        if (ext.IsLightTaken && !isLightTaken)
        {
            // The main light replaced this sun when the background was first added.
            isLightTaken = true;
            if (AssetsCom.SunOf(Object) is { } sun) sun.Enabled = false;
        }
        ArchiveCom.Get.LoadGI(ext.GiSettings);
    }

    /// <summary>Adds a member, keeping its world placement. Adding it again has no effect.</summary>
    public void AddToScene(ArchiveBase ar)
    {
        if (sceneObjects.Contains(ar)) return;
        sceneObjects.Add(ar);
        ar.Transform.SetParent(Transform);
        ar.isSceneChild = true;
    }

    /// <summary>Dissolves the set: all nodes below it are unlocked and move to its parent, keeping their world placement.</summary>
    public void RemoveScene()
    {
        var parent = Transform.Parent;
        foreach (var node in Object.AllBelow<ArchiveBase>(hidden: true))
        {
            node.isSceneChild = false;
            node.SetIsLock(false);
            // Constraints and camera targets are parts of the node above them.
            if (node is not (ArchiveConstraint or ArchiveLocator { isCameraTarget: true })) node.Transform.SetParent(parent);
        }
        ArchiveCom.Get.DeleteDissolved(this);
    }
}
