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

    /// <summary>The leaves in drawing order, and whether each is visible. An invisible node hides its subtree.</summary>
    static IEnumerable<(TovixLayer2D Layer, bool IsVisible)> ListTovixLayer2D(TovixLayer2D node, bool isVisible = true)
    {
        isVisible &= node.Visible;
        return node.Nodes.Count == 0 ? [(node, isVisible)] : node.Nodes.SelectMany(child => ListTovixLayer2D(child, isVisible));
    }

    /// <summary>
    /// Everything that is drawn below and above the 3D image, in order and once each. Without a layer for it, the image lies on the paper.
    /// The colour of the paper is not included.
    /// </summary>
    public static (List<PageLayer> Below, List<PageLayer> Above) SplitAtRender(TovixLayer2D root)
    {
        var below = new List<PageLayer>();
        var above = new List<PageLayer>();
        var current = below;
        var hasRender = All(root).Any(IsRender);
        foreach (var (index, panel) in root.Nodes.Index())
        {
            // A panel without layers of its own is a layer of the page, and its mask does not cut it.
            var isLayer = panel.Nodes.Count == 0;
            var isPaper = index == 0;
            if (!isLayer && !isPaper && panel.Path == "") Add(panel, panel, panel.Visible);
            foreach (var (layer, isVisible) in isLayer ? [] : ListTovixLayer2D(panel))
            {
                Add(layer, panel, isVisible);
                if (IsRender(layer)) current = above;
            }
            // The panel's own image is its border, which reaches beyond the mask.
            if (panel.Path != "" || isLayer && !isPaper) Add(panel, null, panel.Visible);
            if (IsRender(panel) || isPaper && !hasRender) current = above;
        }
        return (below, above);

        void Add(TovixLayer2D layer, TovixLayer2D? panel, bool isVisible)
        {
            if (isVisible && (layer.Path == "" ? layer.BgColor != null : !IsRender(layer))) current.Add(new(layer, panel));
        }
    }

    /// <summary>The index of the active panel, or 0 if there is none.</summary>
    public static int FindRenderLayerIndex(TovixLayer2D root) =>
        root.Nodes.Index().FirstOrDefault(static p => All(p.Item).Any(IsRender)).Index;

    static bool IsRender(TovixLayer2D node) => node.LayerType == LayerType.Render;

    /// <summary>Scales every mask of the tree in place.</summary>
    public static void CompressTovixLayerNode(TovixLayer2D root, float scale)
    {
        foreach (var node in All(root))
            for (var i = 0; i < node.Mask.Count; i++) node.Mask[i] *= scale;
    }

    /// <summary>Says why the page cannot be opened, or returns null if it can.</summary>
    /// <param name="sizeName">What the sender calls the size of the page.</param>
    public static string? FindFault(OpenPainting page, string sizeName = "pageSize")
    {
        if (SizeFault(sizeName, page.PageSize?.Width ?? 0, page.PageSize?.Height ?? 0) is { } fault) return fault;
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
