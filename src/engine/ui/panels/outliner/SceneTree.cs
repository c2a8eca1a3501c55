using Tovix3;
using VuVOD;

namespace RuruzAdi;

/// <summary>Lists the scene's nodes as the user sees them, depth first.</summary>
/// <remarks>
/// Not built on <see cref="ArchiveCom.SceneTree"/>, which leaves out nodes attached to bones.
/// </remarks>
static class SceneTree
{
    const string WorkingCamera = "c_0";

    /// <summary>Appends the nodes in display order. The descendants of a folded node are left out.</summary>
    public static void Walk(List<(ArchiveBase Node, int Depth)> rows, Predicate<ArchiveBase> isFolded)
    {
        var nodes = Ring.Get.GetGoEntities<ArchiveBase>().Select(static entity => entity.Get<ArchiveBase>()!).ToArray();
        var children = nodes.OrderBy(static node => node.index).ToLookup(static node => node.ParentNode);
        var setMembers = nodes.OfType<ArchiveScene>().SelectMany(MembersOf).ToHashSet();
        foreach (var root in children[null]) Visit(root, 0);

        void Visit(ArchiveBase node, int depth)
        {
            var isListed = node is not ArchiveScene { isFileRoot: true } && node.Object.Name != WorkingCamera && !setMembers.Contains(node);
            if (isListed) rows.Add((node, depth));
            if (!children.Contains(node) || isFolded(node)) return;
            // Members keep their order through saving and loading, whereas their indexes do not.
            foreach (var child in MembersOf(node).Intersect(children[node]).Union(children[node]))
                Visit(child, isListed ? depth + 1 : depth);
        }
    }

    static IReadOnlyList<ArchiveBase> MembersOf(ArchiveBase node) => (node as INodeHolder)?.Members ?? [];
}
