namespace RuruzAdi;

/// <summary>Makes sure that the interface has its layers.</summary>
public sealed class LayerManager : BaseManager
{
    public override void Init() => LayerModel.GetLayer(TXUILayer.UI);
}
