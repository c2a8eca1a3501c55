/*
 * Tells the vertex snap drag which layers it may snap to and whether grid points and object
 * vertices count; the mask starts as ~0, so a layer counts until its bit is cleared.
 */
namespace Zarn;

public sealed class GizmoObjectVertexSnapSettings : Settings
{
    /// <summary>A layer mask.</summary>
    public int SnapDestinationLayers { get; set; } = ~0;
    public bool CanSnapToGrid { get; set; } = true;
    public bool CanSnapToObjectVerts { get; set; } = true;

    public bool IsLayerSnapDestination(int layer) => LayerEx.IsLayerBitSet(SnapDestinationLayers, layer);

    public void SetLayerSnapDestination(int layer, bool isDestination) =>
        SnapDestinationLayers = LayerEx.WithLayerBit(SnapDestinationLayers, layer, isDestination);

    public void Transfer(GizmoObjectVertexSnapSettings destination) => destination.CopyFrom(this);
}
