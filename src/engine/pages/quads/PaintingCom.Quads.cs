/*
 * Draws the scene's 2D images under the 3D image into the page, and turns active quad layers into
 * movable images. UpdateLowerImages compares the images found now with lowerImages and, only if
 * they differ, stores them before BlendBottom, which reads that field, redraws the page.
 * BlendActiveQuad is a separate path that works from the layer tree alone.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3.Painting;

public sealed partial class PaintingCom
{
    /// <summary>
    /// The images last drawn into the page. Comparison covers texture, version, place and order, so
    /// new contents in the same texture also cause a redraw.
    /// </summary>
    List<PlacedImage> lowerImages = [];

    // The layer stack has only one place for the page, in front of these images, so they are drawn into the page.
    void UpdateLowerImages()
    {
        if (!preLoadTexDone) return;
        var images = FindLowerImages();
        if (images.SequenceEqual(lowerImages)) return;
        lowerImages = images;
        BlendBottom(context, tempPaintingMsg!.TovixLayer);
        context.ReleaseSteps();
        mainView.Invalidate();
        miniView.Invalidate();
        Drawing.InvalidateOverlays();   // runs the front-cover pass, although the scene has not changed
    }

    List<PlacedImage> FindLowerImages()
    {
        // In view mode, places are scaled from node size to page size: a 500-wide node on a
        // 1000-wide page doubles them.
        var view = LayerCom.Get.layers!.curView;
        var page = new Vector2(tempPaintingMsg!.PageSize.Width, tempPaintingMsg.PageSize.Height);
        var scale = LayerCom.Get.IsViewModeCamera ? page / view.Node.Size : Vector2.One;
        var images = new List<PlacedImage>();
        foreach (var child in view.layerBom.Children)
        {
            if (!child.Alive() || !child.Object.Active || child.Get<QuadComponent>() is not { } quad) continue;
            if (child.Get<Image>()?.Texture is { } texture)
                images.Add(new(texture, texture.Version, new(quad.Place.Min * scale, quad.Place.Size * scale)));
        }
        return images;
    }

    void BlendBottom(PipelineContext page, TovixLayer2D root)
    {
        // Page pixels to target pixels: a page width of 999.5 counts as 1000, so a 2000-wide
        // target gives 2.
        var scale = page.width / MathF.Ceiling(tempPaintingMsg!.PageSize.Width);
        new BlendPagePipeline([.. lowerImages.Select(image => (Resized(image, scale), image.Place.Min * scale))]).Blend(page, root);
    }

    static Texture Resized(PlacedImage image, float scale)
    {
        // A side of 0.4 rounds to 0 and is raised to 1, so no side is empty.
        var size = Vector2.Clamp(Vector2.Round(image.Place.Size * scale), Vector2.One, new(RenderTexture.MaxSize));
        return new(image.Texture.Read().Resize((int)size.X, (int)size.Y), name: image.Texture.Name);
    }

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

    /// <summary>
    /// The group is null when the render layer is first or last among its siblings; the loop then
    /// creates nothing.
    /// </summary>
    static void CreateActiveQuads(TovixLayer2D? group, bool isTop)
    {
        foreach (var layer in group?.Nodes ?? [])
            if (layer.LayerType == TovixLayer2D.Types.LayerType.QuadActive)
                AssetsCom.Get.CreateQuad(layer.Path, isTop, ProtocalTools.MaskToRect(layer));
    }
}
