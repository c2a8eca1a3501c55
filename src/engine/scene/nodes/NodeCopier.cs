using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Copies nodes together with what they hold: the nodes below them, and the objects that are attached to them. The copies are tied to each
/// other as their originals are.
/// </summary>
sealed class NodeCopier
{
    readonly List<ArchiveBase> nodes = [];   // parents first, so that groups claim their members
    readonly HashSet<ArchiveBase> known = [];

    NodeCopier(IEnumerable<ArchiveBase> originals)
    {
        foreach (var original in originals) AddWithContents(original);
        var constraints = Ring.Get.GetGoEntityComs<ArchiveConstraint>();
        AddAttached(constraints);
        nodes.AddRange(constraints.Where(constraint => Has(constraint.targetIndex) && constraint.Sources.Any(s => Has(s.CstIndex))));
        nodes.AddRange(Ring.Get.GetGoEntityComs<ArchiveAdsorb>().Where(adsorb =>
            NodeAt(adsorb.adsorbNode.TargetIndex) is { } target && known.Contains(target) && HasParentOf(target)));
    }

    /// <summary>Returns the copies of those originals that could be copied.</summary>
    public static List<ArchiveBase> Copy(IReadOnlyCollection<ArchiveBase> originals)
    {
        var copier = new NodeCopier(originals);
        var written = SceneWriter.Write(copier.nodes, container: null);
        ArchiveCom.Get.CreateDetached(written.Records, isSelfContained: false);
        foreach (var node in copier.nodes)
            if (!copier.HasParentOf(node) && CopyOf(node) is { } copy) Place(copy, node);
        return [.. originals.Distinct().Select(CopyOf).OfType<ArchiveBase>()];

        ArchiveBase? CopyOf(ArchiveBase node) => written.Find(node) is { } record ? NodeAt(record.Index) : null;
    }

    /// <summary>
    /// The record of a node for the user's own library. Those of what it holds are nested in it. Returns null if it cannot be written.
    /// </summary>
    public static ArchiveNode? Record(ArchiveBase original)
    {
        var written = SceneWriter.Write(new NodeCopier([original]).nodes, container: null);
        if (written.Find(original) is not { } record) return null;
        record.Nodes.Add(written.Records.Where(other => other != record));
        return record;
    }

    static ArchiveBase? NodeAt(int index) => Ring.Get.GetGoEntity(index)?.Get<ArchiveBase>();

    bool Has(int index) => NodeAt(index) is { } node && known.Contains(node);
    bool HasParentOf(ArchiveBase node) => node.ParentNode is { } parent && known.Contains(parent);

    void AddWithContents(ArchiveBase root)
    {
        foreach (var node in root.Object.AllBelow<ArchiveBase>(hidden: true))
        {
            if (node != root && !(HasParentOf(node) && ComesAlong(node, node.ParentNode))) continue;
            if (!known.Add(node)) nodes.Remove(node);   // it was added before its parent
            nodes.Add(node);
        }
    }

    /// <summary>Adds the objects that follow a node as if they lay on it. They can carry others.</summary>
    void AddAttached(List<ArchiveConstraint> constraints)
    {
        for (var count = 0; count < nodes.Count;)
        {
            count = nodes.Count;
            foreach (var constraint in constraints)
                if (constraint.Carriers.Any(s => Has(s.CstIndex)) && NodeAt(constraint.targetIndex) is { } target
                    && !known.Contains(target) && ComesAlong(target, parent: null)) AddWithContents(target);
        }
    }

    /// <summary>False for ties, which are added last, and for a camera that films the object on which it is mounted.</summary>
    static bool ComesAlong(ArchiveBase node, ArchiveBase? parent) => node switch
    {
        ArchiveConstraint or ArchiveAdsorb => false,
        ArchiveCamera => parent is INodeHolder,
        ArchiveLocator { isCameraTarget: true } => parent is INodeHolder or ArchiveCamera,
        _ => true,
    };

    static void Place(ArchiveBase copy, ArchiveBase original)
    {
        copy.Transform.SetParent(original.Transform.Parent, keepWorld: false);
        if (copy.Transform is not RectNode) Placement.Of(original.Transform).ApplyTo(copy.Transform);
        // The copy of an attached object alone is free.
        if (original.ParentNode != null && AdsorbCom.Of(original.index) is { } adsorb) copy.Transform.SetParent(adsorb.FormerParent);
        if (copy.IsInLockedGroup) GroupCom.Detach(copy);   // a locked group stays as it is
    }
}
