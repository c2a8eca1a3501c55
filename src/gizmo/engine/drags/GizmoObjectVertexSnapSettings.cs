namespace Zarn;

public sealed class GizmoObjectVertexSnapSettings : Settings
{
    /// <summary>A layer mask.</summary>
    public int SnapDestinationLayers { get; set; } = ~0;
    public bool CanSnapToGrid { get; set; } = true;
    public bool CanSnapToObjectVerts { get; set; } = true;

    public bool IsLayerSnapDestination(int layer) => LayerEx.IsLayerBitSet(SnapDestinationLayers, layer);

    public void SetLayerSnapDestination(int layer, bool isDestination) => SnapDestinationLayers =
        isDestination ? LayerEx.SetLayerBit(SnapDestinationLayers, layer) : LayerEx.ClearLayerBit(SnapDestinationLayers, layer);

    public void Transfer(GizmoObjectVertexSnapSettings destination)
    {
        destination.SnapDestinationLayers = SnapDestinationLayers;
        destination.CanSnapToGrid = CanSnapToGrid;
        destination.CanSnapToObjectVerts = CanSnapToObjectVerts;
    }
}
