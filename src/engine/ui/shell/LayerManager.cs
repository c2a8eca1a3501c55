namespace RuruzAdi;

/// <summary>Creates the editor canvas and its layers at startup.</summary>
public sealed class LayerManager : BaseManager
{
    public override void Init() => LayerModel.GetLayer(TXUILayer.UI);
}
