namespace Tovix3.Painting;

/// <summary>Draws the whole page without the 3D image.</summary>
public sealed class BlendPagePipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D root)
    {
        var paper = root.Nodes[0];
        FillTexture(ctx, paper.Visible ? paper.BgColor : null);
        foreach (var panel in root.Nodes.Skip(1).Where(static panel => panel.Visible))
        {
            CreateMask(ctx, panel);
            foreach (var layer in LayerTree.ListTovixLayer2D(panel)) BlendTovixLayer(ctx, root, layer);
            // The panel's own image is its border, which reaches beyond the mask.
            CreateDefaultMask(ctx);
            BlendTovixLayer(ctx, root, panel);
        }
    }
}
