using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3.Painting;

/// <summary>
/// Flattens what lies above the 3D image, as far as that gives the same picture: layers in normal mode become one, and any other has to
/// wait for the image below it.
/// </summary>
public sealed class BlendTopPipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D root)
    {
        var place = ActiveRect(ctx, root);
        int? mode = null;
        var coversPanel = false;
        foreach (var (layer, panel) in LayerTree.SplitAtRender(root).Above)
        {
            Log.Info($"渲染图片 : {layer.Path} ==> ");
            if (mode != NormalMode || ModeOf(layer) != NormalMode)
            {
                if (mode is { } previous) ctx.KeepTop(previous, coversPanel);
                FillTexture(ctx, null);
                mode = ModeOf(layer);
                coversPanel = false;
            }
            CreateMask(ctx, panel);
            BlendTovixLayer(ctx, layer, NormalMode);
            coversPanel |= panel == null || ProtocalTools.MaskToRect(panel).Intersect(place).Size is { X: > 0, Y: > 0 };
        }
        if (mode is { } last) ctx.KeepTop(last, coversPanel);
    }
}
