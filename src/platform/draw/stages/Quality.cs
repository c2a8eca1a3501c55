namespace Tovix.Platform;

/// <summary>How fine a picture is drawn. One record decides; no feature asks what it runs on.</summary>
/// <param name="Samples">A pixel, at the edges of things.</param>
/// <param name="ShadowMap">Pixels a side, of a directional light.</param>
/// <param name="ShadowTaps">A side, for soft shadows.</param>
/// <param name="Blur">Blurring effects start at 1/n of the size; 0 leaves them out.</param>
/// <param name="AllAbove">Height in pixels from which a figure has all its triangles.</param>
/// <param name="Scale">Of the picture's sides, before it is stretched over the target.</param>
public sealed record Quality(int Samples, int ShadowMap, int ShadowTaps, int Blur, int AllAbove, float Scale = 1)
{
    /// <summary>In software while something changes, and what follows when it rests; a graphics card draws everything as Card.</summary>
    public static readonly Quality Moving = new(1, 1024, 1, 0, 500), Still = new(4, 2048, 3, 4, 0), Card = new(4, 2048, 3, 2, 0);

    /// <summary>For tests: every frame is drawn like this, and nothing is measured.</summary>
    public static Quality? Fixed { get; set; }
}
