using System.Numerics;
using Tovix.Platform;

namespace Tovix3.Painting;

/// <summary>Draws the page below the 3D image.</summary>
/// <param name="images">Further images, which lie on the layers.</param>
public sealed class BlendPagePipeline(params (Texture Image, Vector2 Corner)[] images) : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D root)
    {
        var paper = root.Nodes[0];
        FillTexture(ctx, paper.Visible ? paper.BgColor : null);
        BlendTovixLayers(ctx, LayerTree.SplitAtRender(root).Below);
        CreateMask(ctx, null);
        foreach (var (image, corner) in images) BlendTexOnTexByPos(ctx, image, NormalMode, 1, corner);
        ctx.KeepBottom();
    }
}
