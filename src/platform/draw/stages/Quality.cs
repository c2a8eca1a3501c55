namespace Tovix.Platform;

/// <summary>The render quality settings. Render features read these instead of checking the hardware.</summary>
/// <param name="Samples">Multisampling samples per pixel.</param>
/// <param name="ShadowMap">The size of a directional light's shadow map, in pixels.</param>
/// <param name="ShadowTaps">Filter taps per axis for soft shadows.</param>
/// <param name="Blur">Blur effects start at 1/n of the resolution; 0 disables all but a coarse bloom.</param>
/// <param name="AllAbove">The on-screen height in pixels from which a figure is drawn at full detail.</param>
/// <param name="Scale">The render resolution relative to the target.</param>
public sealed record Quality(int Samples, int ShadowMap, int ShadowTaps, int Blur, int AllAbove, float Scale = 1)
{
    /// <summary>For a software renderer while the scene changes.</summary>
    public static readonly Quality Moving = new(1, 1024, 1, 0, 250) { Draft = true };
    /// <summary>For a software renderer once the scene is at rest.</summary>
    public static readonly Quality Still = new(4, 2048, 3, 4, 0);
    /// <summary>For a graphics card, in motion as well as long as it is fast enough.</summary>
    public static readonly Quality Card = new(4, 2048, 3, 2, 0);

    /// <summary>Whether shaders may trade accuracy for speed, where the difference cannot be seen in motion.</summary>
    public bool Draft { get; init; }

    /// <summary>For tests: renders every frame at this quality and disables the adaptation to frame times.</summary>
    public static Quality? Fixed { get; set; }
}
