using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>Marks the active selected entity, and notifies the host when it is added.</summary>
public sealed class SelectedTarget : Component
{
    public int entityId { get; private set; }

    protected override void Created()
    {
        entityId = Get<GoEntity>()!.id;
        var nodeType = Get<ArchiveBase>()?.nodeType ?? NodeType.None;
        ProtocalTools.SendProtocal(Method.SelectObject, new SelectObject { Object = entityId, NType = nodeType });
    }

    /// <summary>The payload is a SelectObject record, because that is what hosts expect for this method.</summary>
    public void SendUnSelected() => ProtocalTools.SendProtocal(Method.UnSelectObject, new SelectObject { Object = entityId });
}
