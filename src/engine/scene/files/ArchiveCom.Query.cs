/*
 * Replies to messages whose handlers Created registers: a snapshot tree built recursively from the
 * parentless nodes, or a flat list of records. The list handlers fill the request itself and send
 * it back as the reply.
 */
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

// Queries about the scene's nodes, for hosts and menus.
public sealed partial class ArchiveCom
{
    public void SceneSnapshot() => ProtocalTools.SendProtocal(Method.SceneSnapshot, new SceneSnapshot { Root = SceneTree() });

    /// <summary>The node hierarchy as a tree of snapshot records.</summary>
    public ArchiveNode SceneTree() =>
        new() { Nodes = { Nodes.Where(static node => node.Transform.Parent == null).Select(ScanSceneTree) } };

    static ArchiveNode ScanSceneTree(ArchiveBase node)
    {
        var record = node.Snapshot();
        // A child object without a live node is skipped together with everything beneath it, since
        // the recursion descends only through nodes.
        foreach (var child in node.Transform.Children)
            if (child.Object.Get<ArchiveBase>() is { } childNode && childNode.Alive()) record.Nodes.Add(ScanSceneTree(childNode));
        return record;
    }

    static void OnGetArchiveList(GetArchiveNodeList request)
    {
        request.NodeList.Clear();
        // A type outside this inclusive range still gets a reply, with an empty list. OfType drops
        // null records, which a repeated field would reject.
        if (request.NType is >= NodeType.Actor and <= NodeType.Quad)
            request.NodeList.Add(Nodes.Where(n => n.nodeType == request.NType).Select(static n => n.Archive()).OfType<ArchiveNode>());
        ProtocalTools.SendProtocal(Method.GetArchiveNodeList, request);
    }

    static void OnGetCurSelectArchiveNodes(GetCurSelectArchiveNodes request)
    {
        request.NodeList.Add(ObjSelectCom.Get.GetCurSelectList());
        ProtocalTools.SendProtocal(Method.GetCurSelectArchiveNodes, request);
    }
}
