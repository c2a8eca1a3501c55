namespace Tovix3.Painting;

/// <summary>
/// Draws the page without the 3D image. Inside the active panel it also leaves out the layers above that image: the live and final blends
/// add them, and half-transparent ones would darken if they were drawn twice.
/// </summary>
public sealed class BlendPagePipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D root)
    {
        var paper = root.Nodes[0];
        FillTexture(ctx, paper.Visible ? paper.BgColor : null);
        foreach (var (index, panel) in root.Nodes.Index().Skip(1).Where(static entry => entry.Item.Visible))
        {
            var isAbove = ctx.activeIndex > 0 && index > ctx.activeIndex;
            foreach (var layer in LayerTree.ListTovixLayer2D(panel))
            {
                if (isAbove) CreateClippedMask(ctx, root, panel, isOutside: true);
                else CreateMask(ctx, panel);
                BlendTovixLayer(ctx, root, layer);
                isAbove |= layer.LayerType == TovixLayer2D.Types.LayerType.Render;
            }
            // The panel's own image is its border, which reaches beyond the mask.
            CreateDefaultMask(ctx);
            BlendTovixLayer(ctx, root, panel);
        }
    }
}
