namespace Tovix3.Painting;

/// <summary>Fills the page with a node's colour, except for the node's quadrilateral, which stays transparent.</summary>
public class BlendHollowOutImage : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D node)
    {
        CreateMask(ctx, node);
        FillTexture(ctx, node.BgColor);
        node.BgColor = new();
        FillTextureMask(ctx, node.BgColor);
    }
}

/// <summary>The same frame, as the mask of a capture.</summary>
public sealed class BlendShotcutWithMask : BlendHollowOutImage;
