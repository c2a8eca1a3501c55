using Tovix.Platform;
using Tovix3.Tools;
using static Tovix3.TovixLayer2D.Types;

namespace Tovix3.Painting;

/// <summary>
/// Queries on the layer tree of a page. The root's children are the panels (grids) in drawing order, and the first of them is the paper.
/// The active panel is the one with the layer that stands for the 3D image.
/// </summary>
public static class LayerTree
{
    /// <summary>The node and all its descendants, parents first, whether visible or not.</summary>
    public static IEnumerable<TovixLayer2D> All(TovixLayer2D node) => node.Nodes.SelectMany(All).Prepend(node);

    /// <summary>The visible leaves in drawing order. An invisible node hides its subtree.</summary>
    public static IEnumerable<TovixLayer2D> ListTovixLayer2D(TovixLayer2D node) =>
        !node.Visible ? [] : node.Nodes.Count == 0 ? [node] : node.Nodes.SelectMany(ListTovixLayer2D);

    /// <summary>The index of the active panel, or 0 if there is none.</summary>
    public static int FindRenderLayerIndex(TovixLayer2D root) =>
        root.Nodes.Index().FirstOrDefault(static p => CheckLayerIsRender(p.Item)).Index;

    static bool CheckLayerIsRender(TovixLayer2D node) => All(node).Any(static layer => layer.LayerType == LayerType.Render);

    /// <summary>Scales every mask of the tree in place.</summary>
    public static void CompressTovixLayerNode(TovixLayer2D root, float scale)
    {
        foreach (var node in All(root))
            for (var i = 0; i < node.Mask.Count; i++) node.Mask[i] *= scale;
    }

    /// <summary>Says why the page cannot be opened, or returns null if it can.</summary>
    public static string? FindFault(OpenPainting page)
    {
        if (SizeFault("pageSize", page.PageSize?.Width ?? 0, page.PageSize?.Height ?? 0) is { } fault) return fault;
        if (!page.IsNeedBlend) return null;
        if (page.TovixLayer is not { Nodes.Count: > 0 } root) return "its layer tree has no panels";
        if (All(root).Any(static node => node is { LayerType: LayerType.QuadStable, Mask.Count: < 2 }))
            return "a QuadStable layer has no position in its mask";
        var panel = root.Nodes[FindRenderLayerIndex(root)];
        if (panel.Mask.Count < 8) return "the panel of the 3D image needs a mask of four corners";
        if (SizeFault("originSize", page.OriginSize?.Width ?? 0, page.OriginSize?.Height ?? 0) is { } originFault) return originFault;
        var size = ProtocalTools.MaskToRect(panel).Size;
        var scaled = size * page.PageSize!.Width / page.OriginSize!.Width;
        return SizeFault("the panel of the 3D image", size.X, size.Y) ?? SizeFault("the scaled panel of the 3D image", scaled.X, scaled.Y);
    }

    static string? SizeFault(string name, float width, float height) =>
        width is >= 1 and <= RenderTexture.MaxSize && height is >= 1 and <= RenderTexture.MaxSize && width * height <= ResCom.MaxPagePixels
            ? null
            : $"{name} is {width} x {height}; sides must be from 1 to {RenderTexture.MaxSize}, with at most {ResCom.MaxPagePixels} pixels";
}
