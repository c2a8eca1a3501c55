using System.Numerics;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3.Tools;
using static Tovix3.EditCameraPostEffects.Types;
using Enum = System.Enum;

namespace Tovix3;

// The camera as a record: in scene files, for undo, and to make a copy.
public sealed partial class ArchiveCamera
{
    const string Lookups = "tovix3/filter/";

    public override ArchiveNode Archive() => Write(cameraNode);

    // What holds only today stays out of files.
    internal override ArchiveNode ArchiveForFile() => Write(new(cameraNode) { Object = 0, IsCurUse = false, Is3DFocus = false });

    ArchiveNode Write(CameraNode node)
    {
        node.TPos = ProtocalTools.Vector3ToStruct(tPos);
        var ext = new VirtualCameraExt { Node = node, Look = volumeProfile.Write() };
        foreach (var effect in Enum.GetValues<MsgType>())
            if (GetVolumeData(effect) is { } data) ext.VolumeList.Add((int)effect, data);
        var record = Record(ext);
        if (HasTarget) record.Frame = ProtocalTools.ArchiveFrame([ProtocalTools.ArchiveLocalTransform(cameraTran), ProtocalTools.ArchiveLocalTransform(targetTran!)]);
        return record;
    }

    /// <summary>The camera keeps its own number and name.</summary>
    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        Object.Name = "c_" + cameraIndex;
        Log.Info($"读取到镜头 : {nd.Name} ==> {Object.Name}");
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
        if (ProtocalTools.Unpack<VirtualCameraExt>(nd.Ext, $"The camera {Object.Name}") is not { Node: { } node } ext) return;
        tPos = ProtocalTools.StructToVector3(node.TPos);
        (node.Name, node.CameraIndex, node.Object) = (Object.Name, cameraIndex, index);
        var isTarget = node.IsTargetCamera;
        node.IsTargetCamera = isTargetCamera;
        cameraNode = node;
        RestoreEffects(ext);
        RestoreTarget(isTarget, nd.Frame);
    }

    static Texture? LoadLookup(string name) => Resources.Load<Texture>(Lookups + name);

    void RestoreEffects(VirtualCameraExt ext)
    {
        var (lens, filter) = (cameraNode.Lens, cameraNode.FilterPath);
        if (ext.VolumeList.Count == 0 && filter != "") SetFilter(filter);
        else volumeProfile = new();
        var exact = ext.Look == "" ? null : VolumeProfile.Read(Object.Name, ext.Look, LoadLookup);
        // The lens has no record in the list, and files of older versions know only its type.
        if (exact != null) volumeProfile.Get<LensDistortion>().MergeFrom(exact.Get<LensDistortion>());
        else SetVolumeData(MsgType.CameraLensType, Any.Pack(new CameraLensType { LType = (CameraLensType.Types.LensType)lens }));
        exact ??= new();
        foreach (var (effect, data) in ext.VolumeList)
            try { CameraPostTools.RestoreVolumeData(volumeProfile, (MsgType)effect, data, exact); }
            catch (Exception e) { Log.Error($"The effect {effect} of the camera {Object.Name} could not be restored", e); }
        (cameraNode.Lens, cameraNode.FilterPath) = (lens, "");
    }

    // The target is no node of the file: it comes and goes with its camera.
    void RestoreTarget(bool isTarget, Frame? places)
    {
        if (!isTarget)
        {
            if (!isTargetCamera) return;
            var (position, rotation) = (Transform.Position, Transform.Rotation);
            SwitchCameraMode(false);
            (Transform.Position, Transform.Rotation) = (position, rotation);
            return;
        }
        isTargetCamera = true;
        if (places is { Nodes: [var body, var target, ..] })
        {
            if (!targetTran.Alive()) MakeTarget(Vector3.UnitZ);
            ProtocalTools.SetLocalTransform(body, cameraTran);
            if (targetTran.Alive()) ProtocalTools.SetLocalTransform(target, targetTran);
        }
        else if (!targetTran.Alive()) MakeTarget(tPos != cameraTran.Position ? tPos : cameraTran.Position + cameraTran.Forward);
        if (!HasTarget) return;
        if (IsCurrent) ShowTarget(false);
        else UpdateCameraAndTargetPos();
    }
}
