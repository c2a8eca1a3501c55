using VuVOD;

namespace Tovix3;

/// <summary>Placeholder: display layers are not implemented yet.</summary>
public sealed class DisplayLayerCom : ComSingleton<DisplayLayerCom>
{
    /// <summary>Placeholder: always empty.</summary>
    public List<DisplayLayerInfos> GetData() => [];

    /// <summary>Placeholder: always false.</summary>
    public bool IsHideInDisplayLayer(ObjTranInfo item) => false;

    /// <summary>Whether the item's node is flagged as locked by a display layer.</summary>
    public bool IsLockInDisplayLayer(ObjTranInfo item) => item.archiveBase is { tranInfo.IsLockInDisplayLayer: true };
}
