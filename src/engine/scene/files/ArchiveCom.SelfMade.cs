using System.Collections;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using static Tovix3.SaveTovixPose.Types;

namespace Tovix3;

// The store of self-made poses and nodes, which users reuse across scenes.
public sealed partial class ArchiveCom
{
    public DiyPoseData diyPoseData { get; } = new();

    /// <summary>Reads all stores again. Those without a file become empty.</summary>
    public void ReadLocalDiyPose()
    {
        foreach (var target in System.Enum.GetValues<OperTarget>())
        {
            diyPoseData.List(target).Clear();
            ReadStore(target);
        }
    }

    void ReadStore(OperTarget target) => diyPoseData.Read(target, LabAssetsTools.GetPosePath((int)target));

    /// <summary>Writes one store to its file. Returns false on failure.</summary>
    public bool SaveDiyPose2Local(OperTarget target) => LabAssetsTools.WritePose2Local(diyPoseData.Serialize(target), (int)target);

    void TovixPoseOpearation(SaveTovixPose request)
    {
        using var own = DiyPoseData.IsPose(request.OperTarget) ? null : TemporaryMode.SuspendAll();   // poses are kept as they are seen
        var isStored = EditAndWrite(request);
        if (request.OperType == OperType.Save) EventManager.Post(SaveEvent.SELF_MADE_SAVED, request.OperTarget, isStored);
    }

    /// <summary>
    /// Applies the request to what the file holds now, because another copy of the program may have saved since. If the file cannot be
    /// written, the edit is rolled back so that the menus do not list what was never stored.
    /// </summary>
    bool EditAndWrite(SaveTovixPose request)
    {
        using var shared = DataLock.Take();
        var known = diyPoseData.List(request.OperTarget);
        var entry = request.Index >= 0 && request.Index < known.Count ? (IMessage)known[request.Index]! : null;
        ReadStore(request.OperTarget);
        var list = diyPoseData.List(request.OperTarget);
        var before = list.Cast<object>().ToArray();
        if (!ApplyEdit(list, request, entry)) return false;
        diyPoseData.NameEntries(request.OperTarget);
        var isWritten = SaveDiyPose2Local(request.OperTarget);
        if (!isWritten)
        {
            list.Clear();
            foreach (var previous in before) list.Add(previous);
            EventManager.Tips("自制内容保存失败，请检查磁盘空间和保存位置");
        }
        var isMissing = entry == null && request.OperType is OperType.Copy or OperType.Delete;
        if (isMissing) Log.Warn($"The store {request.OperTarget} has no entry {request.Index}");
        ProtocalTools.SendProtocal(Method.SaveTovixPoseDone,
            isWritten && !isMissing ? new SaveTovixPoseDone() : new SaveTovixPoseDone { ErrCode = Failed, Error = Request.Problem });
        return isWritten;
    }

    /// <summary>
    /// Applies the request to the list. Returns false if there is nothing to store. Copying or deleting a missing entry changes nothing,
    /// but the file is written all the same.
    /// </summary>
    /// <param name="entry">The entry that the request's index stood for. Another copy of the program may have moved or deleted it.</param>
    bool ApplyEdit(IList list, SaveTovixPose request, IMessage? entry)
    {
        var index = list.IndexOf(entry);
        switch (request.OperType)
        {
            case OperType.Save when request.OperTarget == OperTarget.Scene:
                list.Add(ArchiveWholeScene());
                break;
            case OperType.Save:
                if (ArchiveSelection(request.OperTarget) is not { } added) return false;
                list.Add(added);
                break;
            case OperType.Copy when entry != null:
                list.Add(entry is Frame pose ? new Frame(pose) { Name = "" } : ((ArchiveNode)entry).Clone());
                break;
            case OperType.Delete when index >= 0:
                list.RemoveAt(index);
                break;
            case OperType.OverWrite:
                if (entry == null || ArchiveSelection(request.OperTarget) is not { } replacement) return false;
                if (replacement is Frame posed) posed.Name = DiyPoseData.NameOf(entry);
                if (index >= 0) list[index] = replacement;
                else list.Add(replacement);
                break;
        }
        return true;
    }

    /// <summary>The record of the selected node or the pose of the selected figure. Null without a suitable selection.</summary>
    static IMessage? ArchiveSelection(OperTarget target)
    {
        var node = SelectedNode;
        if (!DiyPoseData.IsPose(target)) return node is null or INodeHolder ? node?.Archive() : NodeCopier.Record(node);
        if (node is not ArchiveActor figure) return null;
        var pose = figure.rig.ArchivePose(target);
        if (target == OperTarget.Pose) pose.Props.Add(ConstraintCom.Get.PoseProps(figure));
        return pose;
    }

    internal static ArchiveBase? SelectedNode =>
        Nodes.LastOrDefault(static n => n.Get<SelectedTarget>() != null) ?? ObjSelectCom.Get.ActiveNode;

    /// <summary>A scene set record that holds every node except the working camera.</summary>
    ArchiveNode ArchiveWholeScene() => new()
    {
        Type = NodeType.Scene,
        Ext = Any.Pack(new SceneExt { GiSettings = { SaveGI() } }),
        Root = Placement.Identity.ToRecord(),
        Nodes = { new SceneWriter(Nodes).Records.Where(static r => r.Name != "c_0") },
    };
}
