using System.Collections;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using RuruzAdi;
using Tovix3.Tools;
using static Tovix3.SaveTovixPose.Types;

namespace Tovix3;

// Poses and objects that users keep for other scenes.
public sealed partial class ArchiveCom
{
    public DiyPoseData diyPoseData { get; } = new();

    public void ReadLocalDiyPose() => diyPoseData.Read(static target => LabAssetsTools.GetPosePath((int)target));

    /// <summary>False when the file could not be written.</summary>
    public bool SaveDiyPose2Local(OperTarget target) => LabAssetsTools.WritePose2Local(diyPoseData.Store(target).ToByteArray(), (int)target);

    void TovixPoseOpearation(SaveTovixPose request)
    {
        if (!System.Enum.IsDefined(request.OperTarget)) return;
        var list = diyPoseData.List(request.OperTarget);
        if (Change(list, request) && SaveDiyPose2Local(request.OperTarget)) ProtocalTools.SendProtocal(Method.SaveTovixPoseDone, new SaveTovixPoseDone());
    }

    /// <summary>False when there is nothing to take over. A copy or removal of an entry that does not exist changes nothing, and is done.</summary>
    bool Change(IList list, SaveTovixPose request)
    {
        var isEntry = request.Index >= 0 && request.Index < list.Count;
        switch (request.OperType)
        {
            case OperType.Save when request.OperTarget == OperTarget.Scene:
                list.Add(WholeScene(list.Count.ToString()));
                break;
            case OperType.Save:
                if (Selected(request.OperTarget) is not { } made) return false;
                list.Add(made);
                break;
            case OperType.Copy when isEntry:
                list.Add(list[request.Index] is Frame pose ? pose.Clone() : ((ArchiveNode)list[request.Index]!).Clone());
                break;
            case OperType.Delete when isEntry:
                list.RemoveAt(request.Index);
                break;
            case OperType.OverWrite:
                if (!isEntry || Selected(request.OperTarget) is not { } now) return false;
                list[request.Index] = now;
                break;
        }
        return true;
    }

    /// <summary>The selected node, or the pose of the selected figure; null without one.</summary>
    static IMessage? Selected(OperTarget target)
    {
        var node = SelectedNode;
        return DiyPoseData.IsPose(target) ? (node as ArchiveActor)?.rig.ArchivePose(target) : node?.Archive();
    }

    internal static ArchiveBase? SelectedNode => Nodes.LastOrDefault(static n => n.Get<SelectedTarget>() != null);

    /// <summary>A set with everything in it but the working view.</summary>
    ArchiveNode WholeScene(string name)
    {
        var set = new ArchiveNode
        {
            Type = NodeType.Scene,
            Name = name,
            Ext = Any.Pack(new SceneExt { GiSettings = { SaveGI() } }),
            Root = new() { Position = new(), Rotation = new() { W = 1 }, Scale = new() { X = 1, Y = 1, Z = 1 } },
        };
        set.Nodes.Add(new SceneWriter(Nodes).Records.Where(static r => r.Name != "c_0"));
        return set;
    }
}
