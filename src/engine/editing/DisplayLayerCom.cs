using VuVOD;

namespace Tovix3;

/// <summary>Display layers.</summary>
public sealed class DisplayLayerCom : ComSingleton<DisplayLayerCom>
{
    /// <summary>The item belongs to a layer that is not shown.</summary>
    public bool IsHideInDisplayLayer(ObjTranInfo item) => false;

    /// <summary>It belongs to a locked one.</summary>
    public bool IsLockInDisplayLayer(ObjTranInfo item) => item.archiveBase is { tranInfo.IsLockInDisplayLayer: true };
}
