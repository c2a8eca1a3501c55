using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>Marks the active selected entity, which may be hidden.</summary>
public sealed class SelectedTarget : Component
{
    public int entityId => Get<GoEntity>()!.id;

    public void SendSelected() => ProtocalTools.SendProtocal(Method.SelectObject,
        new SelectObject { Object = entityId, NType = Get<ArchiveBase>()?.nodeType ?? NodeType.None });

    /// <summary>The payload is a SelectObject record, because that is what hosts expect for this method.</summary>
    public void SendUnSelected() => ProtocalTools.SendProtocal(Method.UnSelectObject, new SelectObject { Object = entityId });
}
