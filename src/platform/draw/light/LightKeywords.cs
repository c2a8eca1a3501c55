namespace Tovix.Platform;

/// <summary>The shader keywords that select a variant of the lit shaders. light.glsl tests them in upper case.</summary>
[Flags]
enum LightKeywords
{
    None = 0,
    /// <summary>At least one light casts soft shadows.</summary>
    Soft = 1,
    /// <summary>There are lights besides the main light.</summary>
    Lamps = 2,
    LampShadows = 4,
    Cookies = 8,
    /// <summary>An effect changes the shading of characters.</summary>
    Looks = 16,
    /// <summary>Large objects cast shadows beyond the near shadow map.</summary>
    Far = 32,
    /// <summary>Surfaces are marked for the outlines.</summary>
    Marks = 64,
}
