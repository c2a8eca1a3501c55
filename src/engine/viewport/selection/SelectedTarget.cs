using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>Marks the one entity that is selected, and tells the host.</summary>
public sealed class SelectedTarget : Component
{
    public int entityId { get; private set; }

    protected override void Created()
    {
        entityId = Get<GoEntity>()!.id;
        ProtocalTools.SendProtocal(Method.SelectObject, new SelectObject { Object = entityId, NType = Get<ArchiveBase>()?.nodeType ?? NodeType.None });
    }

    /// <summary>The record is the one of a selection: hosts know no other.</summary>
    public void SendUnSelected() => ProtocalTools.SendProtocal(Method.UnSelectObject, new SelectObject { Object = entityId });
}
