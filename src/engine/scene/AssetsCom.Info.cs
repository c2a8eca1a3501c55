/*
 * Filters the registered nodes into one list, derives all the statistics from it and sends them as
 * a GetProjectInfo message; nothing is cached, so each call walks the scene again.
 */
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

// Scene statistics: node counts and triangles.
public sealed partial class AssetsCom
{
    public GetProjectInfo GetCurSceneInfo()
    {
        // Without the set of a loaded file, which the user does not see.
        var nodes = Ring.Get.GetGoEntityComs<ArchiveBase>()
            .FindAll(static node => node is not (ArchiveNote3D or ArchiveScene { isFileRoot: true }));
        // Relation merges two node types, so two constraints and one adsorb give 3. These nodes
        // and groups count in Num but add nothing to Tris.
        return new()
        {
            Num = nodes.Count,
            Actor = Count(NodeType.Actor),
            Prop = Count(NodeType.Prop),
            Camera = Count(NodeType.Camera),
            Light = Count(NodeType.Light),
            Scene = Count(NodeType.Scene),
            Group = Count(NodeType.Group),
            Quad = Count(NodeType.Quad),
            Locator = Count(NodeType.Locator),
            Path = Count(NodeType.Path),
            Relation = Count(NodeType.Constraint) + Count(NodeType.Adsorb),
            Tris = nodes.Where(static node => node is not (ArchiveGroup or ArchiveConstraint or ArchiveAdsorb))
                .Sum(static node => TovixUtils.GetAllTris(node.Transform)),
        };

        // Captures the filtered list, so notes and a loaded file's root set stay out of the
        // per-type numbers as well as Num.
        int Count(NodeType type) => nodes.Count(node => node.nodeType == type);
    }

    public void SendGetProjectInfoMsg() => ProtocalTools.SendProtocal(Method.GetProjectInfo, GetCurSceneInfo());
}
