using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

// Scene statistics: node counts and triangles.
public sealed partial class AssetsCom
{
    public GetProjectInfo GetCurSceneInfo()
    {
        var info = new GetProjectInfo();
        Ring.Get.Execute<ArchiveBase>(node => Count(node, info));
        return info;
    }

    public void SendGetProjectInfoMsg() => ProtocalTools.SendProtocal(Method.GetProjectInfo, GetCurSceneInfo());

    // While a scene is being restored, a single report is sent at the end instead.
    void ReportProjectInfo()
    {
        if (!ArchiveCom.Get.isRestoring) SendGetProjectInfoMsg();
    }

    static void Count(ArchiveBase node, GetProjectInfo info)
    {
        if (node is ArchiveScene { isFileRoot: true }) return;   // the user does not see it, and its child nodes are counted individually
        switch (node.nodeType)
        {
            case NodeType.None or NodeType.Note3D: return;
            case NodeType.Actor: info.Actor++; break;
            case NodeType.Prop: info.Prop++; break;
            case NodeType.Camera: info.Camera++; break;
            case NodeType.Light: info.Light++; break;
            case NodeType.Scene: info.Scene++; break;
            case NodeType.Group: info.Group++; break;
            case NodeType.Quad: info.Quad++; break;
            case NodeType.Locator: info.Locator++; break;
            case NodeType.Effect: info.Effect++; break;
            case NodeType.Path: info.Path++; break;
            case NodeType.Constraint or NodeType.Adsorb: info.Relation++; break;
        }
        info.Num++;
        if (node.nodeType is not (NodeType.Group or NodeType.Constraint or NodeType.Adsorb))
            info.Tris += TovixUtils.GetAllTris(node.Transform);
    }
}
