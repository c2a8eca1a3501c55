using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.EditCameraPostEffects.Types;
using Enum = System.Enum;

namespace Tovix3;

// Serialization of the camera, for scene files, undo and copying.
public sealed partial class ArchiveCamera
{
    int savedTargetIndex;

    public override ArchiveNode Archive() => Write(cameraNode, targetIndex: 0);

    // Runtime state is not written to files.
    internal override ArchiveNode ArchiveForFile() => Write(
        new(cameraNode) { Object = 0, IsCurUse = false, Is3DFocus = false },
        targetTran.Alive() ? targetTran.Get<ArchiveLocator>()!.index : 0);

    ArchiveNode Write(CameraNode node, int targetIndex)
    {
        node.TPos = ProtocalTools.Vector3ToStruct(tPos);
        var ext = new VirtualCameraExt
        {
            Node = node,
            Look = volumeProfile.Write(),
            Mask = new(Mask) { Index = 0 },
            TargetIndex = targetIndex,
        };
        foreach (var effect in Enum.GetValues<MsgType>())
            if (CameraPostTools.ArchiveVolumeData(volumeProfile, effect) is { } data) ext.VolumeList.Add((int)effect, data);
        var record = Record(ext);
        if (HasTarget)
        {
            var body = ProtocalTools.ArchiveLocalTransform(cameraTran);
            var target = ProtocalTools.ArchiveLocalTransform(targetTran!);
            // Relative to the camera, also if the user has given the target another parent.
            if (targetTran!.Parent != Transform) target.Position = ProtocalTools.Vector3ToStruct(Transform.ToLocal(targetTran.Position));
            record.Frame = ProtocalTools.ArchiveFrame([body, target]);
        }
        return record;
    }

    /// <summary>Restores the camera from a record, but keeps its own index and name.</summary>
    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        Object.Name = "c_" + cameraIndex;
        if (ProtocalTools.Unpack<VirtualCameraExt>(nd.Ext, $"The camera {Object.Name}") is not { Node: { } node } ext) return;
        tPos = ProtocalTools.StructToVector3(node.TPos);
        node.Name = Object.Name;
        node.CameraIndex = cameraIndex;
        node.Object = index;
        var isTarget = node.IsTargetCamera;
        node.IsTargetCamera = isTargetCamera;
        cameraNode = node;
        if (ext.Mask is { } mask) OnSetHollowOutMask(mask.IsOn, mask.W, mask.H, mask.Opacity);
        RestoreEffects(ext);
        RestoreTarget(isTarget, nd.Frame);
        savedTargetIndex = ext.TargetIndex;
    }

    /// <summary>Replaces the target made by <see cref="Unpack"/> with the saved one, which has its own parent and constraints.</summary>
    public override void ResolveReferences()
    {
        if (Ring.Get.GetGoEntity(savedTargetIndex)?.Get<ArchiveLocator>() is not { isCameraTarget: false } saved) return;
        if (targetTran.Alive()) Ring.Get.RemoveGoEntity(targetTran.Get<GoEntity>()!, destroy: true);
        saved.isCameraTarget = true;
        targetTran = saved.Transform;
        ShowTarget();
    }

    void RestoreEffects(VirtualCameraExt ext)
    {
        if (ext.VolumeList.Count == 0 && cameraNode.FilterPath != "") SetFilter(cameraNode.FilterPath);
        else volumeProfile = new();
        var exact = ext.Look == "" ? null : VolumeProfile.Read(Object.Name, ext.Look, CameraPostTools.LoadLookup);
        // The lens has no record in the list, and files of older versions know only its type.
        if (exact != null) volumeProfile.Get<LensDistortion>().MergeFrom(exact.Get<LensDistortion>());
        else ApplyLens();
        exact ??= new();
        foreach (var (effect, data) in ext.VolumeList)
            try { CameraPostTools.RestoreVolumeData(volumeProfile, (MsgType)effect, data, exact); }
            catch (Exception e) { Log.Error($"The effect {effect} of the camera {Object.Name} could not be restored: {e.Message}"); }
    }

    // A copy and a camera from an older file come without a locator, so the record holds the place of the target too.
    void RestoreTarget(bool isTarget, Frame? transforms)
    {
        if (!isTarget)
        {
            if (!isTargetCamera) return;
            // The hidden target stays, so that the camera can become a target camera again.
            isTargetCamera = false;
            ShowTarget();
            ResetBody();
            return;
        }
        isTargetCamera = true;
        if (!targetTran.Alive()) MakeTarget(tPos != cameraTran.Position ? tPos : cameraTran.Position + cameraTran.Forward);
        if (transforms is { Nodes: [var body, var target, ..] })
        {
            ProtocalTools.SetLocalTransform(body, cameraTran);
            ProtocalTools.SetLocalTransform(target, targetTran!);
            if (targetTran!.Parent != Transform) targetTran.Position = Transform.ToWorld(targetTran.LocalPosition);
        }
        UpdateCameraAndTargetPos();
    }
}
