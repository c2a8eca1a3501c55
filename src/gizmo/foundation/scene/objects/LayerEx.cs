/*
 * Tests and changes single bits of an int used as a layer mask. The bit methods return a new mask
 * and do not call IsLayerValid.
 */
namespace Zarn;

/// <summary>Layer masks. Layer numbers are taken modulo 32.</summary>
public static class LayerEx
{
    public static int GetMinLayer() => 0;
    public static int GetMaxLayer() => 31;
    public static bool IsLayerValid(int layer) => layer >= GetMinLayer() && layer <= GetMaxLayer();

    /// <summary>
    /// Compared with zero for inequality because bit 31 is the sign bit: 1 &lt;&lt; 31 is negative,
    /// so a test for &gt; 0 would miss layer 31.
    /// </summary>
    public static bool IsLayerBitSet(int layerBits, int layer) => (layerBits & 1 << layer) != 0;
    public static int SetLayerBit(int layerBits, int layer) => layerBits | 1 << layer;
    public static int ClearLayerBit(int layerBits, int layer) => layerBits & ~(1 << layer);

    internal static int WithLayerBit(int layerBits, int layer, bool isSet) =>
        isSet ? SetLayerBit(layerBits, layer) : ClearLayerBit(layerBits, layer);

    /// <summary>
    /// The range takes a count, hence 31 + 1. Unnamed layers are dropped, so a position in the list
    /// is not a layer number.
    /// </summary>
    public static List<string> GetAllLayerNames() =>
        [.. Enumerable.Range(0, GetMaxLayer() + 1).Select(Layers.NameOf).Where(name => name != "")];
}
