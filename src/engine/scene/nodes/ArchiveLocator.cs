using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>A point in space that objects can snap to and cameras can aim at.</summary>
public sealed class ArchiveLocator() : ArchiveBase(NodeType.Locator, "定位器")
{
    const float ViewDistance = 3;

    /// <summary>True for a camera's look-at target.</summary>
    public bool isCameraTarget { get; set; }

    /// <summary>Whether the view looks here, through a target camera.</summary>
    internal bool IsViewTarget => isCameraTarget && CameraCom.Get.Current?.targetTran == Transform;

    protected override void Created() => Object.Name = "定位器";

    /// <summary>Moves a new locator to the origin, brings it into view and selects it.</summary>
    public void Create()
    {
        Transform.Position = Vector3.Zero;
        Framing.Reveal(TovixUtils.CalculateBounds(Transform));
        InputCom.Get.SelectTargetObject(Get<GoEntity>()!, startOpt: true, isSendSelectEvt: true);
    }

    /// <summary>Selects the locator and looks at it from close by.</summary>
    public void Select()
    {
        Framing.LookAt(Transform.Position, ViewDistance, Bounds.Around(Transform.Position, Vector3.Zero));
        InputCom.Get.SelectTargetObject(Get<GoEntity>()!, startOpt: true, isSendSelectEvt: true);
    }

    /// <summary>The camera that looks here, if this is the target of one.</summary>
    ArchiveCamera? Viewer =>
        isCameraTarget ? Ring.Get.GetGoEntityComs<ArchiveCamera>().Find(camera => camera.targetTran == Transform) : null;

    public override void Delete()
    {
        Viewer?.DetachTarget();
        base.Delete();
    }

    public override ArchiveNode Archive() => Record(ProtocalTools.Vector3ToStruct(Transform.Position));

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        // A locator keeps its saved world position even if its parent has moved. The exception is one that is loaded or copied as a member
        // of a group, which keeps its position within the group.
        var isMember = ArchiveCom.Get.isRestoring && Transform.Parent != null;
        if (!isMember && nd.Ext != null && nd.Ext.TryUnpack<Position>(out var position))
            Transform.Position = ProtocalTools.StructToVector3(position);
    }

    // Not the record but the camera decides whether its target is visible.
    public override void ResolveReferences() => Viewer?.ShowTarget();
}
