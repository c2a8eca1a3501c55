namespace Tovix3.Painting;

/// <summary>Draws a layer tree into the textures of a context.</summary>
public interface IPipeline
{
    void Blend(PipelineContext ctx, TovixLayer2D root);
}
