using Tovix3.Tools;

namespace Tovix3.Painting;

public sealed partial class PaintingCom
{
    /// <summary>Turns the active quads of the layer groups directly below and above the 3D image into movable 2D images.</summary>
    public void BlendActiveQuad()
    {
        if (tempPaintingMsg?.TovixLayer is not { } root) return;
        var layers = (IsManga ? root.Nodes[context.activeIndex] : root).Nodes.ToList();
        var render = layers.FindIndex(static layer => layer.LayerType == TovixLayer2D.Types.LayerType.Render);
        if (render < 0) return;
        CreateActiveQuads(layers.ElementAtOrDefault(render - 1), isTop: false);
        CreateActiveQuads(layers.ElementAtOrDefault(render + 1), isTop: true);
    }

    static void CreateActiveQuads(TovixLayer2D? group, bool isTop)
    {
        foreach (var layer in group?.Nodes ?? [])
            if (layer.LayerType == TovixLayer2D.Types.LayerType.QuadActive)
                AssetsCom.Get.CreateQuad(layer.Path, isTop, ProtocalTools.MaskToRect(layer));
    }
}
