using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>A point in space: things snap to it, cameras aim at it.</summary>
public sealed class ArchiveLocator : ArchiveBase
{
    const float ViewDistance = 3;

    /// <summary>A camera looks at it, and keeps it in its own record.</summary>
    public bool isCameraTarget { get; set; }

    public ArchiveLocator() => nodeType = NodeType.Locator;

    protected override void Created() => Object.Name = "定位器";

    /// <summary>To the origin, and into the picture.</summary>
    public void Create()
    {
        Transform.Position = Vector3.Zero;
        Select();
    }

    public void Select()
    {
        InputCom.Get.DoLookAt(Transform.Position, ViewDistance);
        InputCom.Get.SelectTargetObject(Get<GoEntity>()!, startOpt: true, isSendSelectEvt: true);
    }

    public override void Delete()
    {
        if (isCameraTarget) Ring.Get.Execute<ArchiveCamera>(camera => { if (camera.targetTran == Transform) camera.DetachTarget(); });
        base.Delete();
    }

    internal override ArchiveNode? ArchiveForFile() => isCameraTarget ? null : base.ArchiveForFile();

    public override ArchiveNode Archive() => Record(ProtocalTools.Vector3ToStruct(Transform.Position));

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        if (nd.Name != "") Object.Name = nd.Name;
        Log.Info($"读取到定位器 : {nd.Name} ==> {Object.Name}");
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
        // It marks a place in the world, wherever its parent has gone since. But what comes back, or is copied, with its
        // group has its place there.
        var isMember = ArchiveCom.Get.isRestoring && Transform.Parent != null;
        if (!isMember && nd.Ext != null && nd.Ext.TryUnpack<Position>(out var place)) Transform.Position = ProtocalTools.StructToVector3(place);
    }
}
