namespace Tovix3.Painting;

/// <summary>Draws the page below the 3D image.</summary>
public sealed class BlendPagePipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D root)
    {
        var paper = root.Nodes[0];
        FillTexture(ctx, paper.Visible ? paper.BgColor : null);
        foreach (var (layer, panel) in LayerTree.SplitAtRender(root).Below)
        {
            CreateMask(ctx, panel);
            BlendTovixLayer(ctx, layer, ModeOf(layer));
        }
        ctx.KeepBottom();
    }
}
