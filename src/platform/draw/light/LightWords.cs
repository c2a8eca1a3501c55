namespace Tovix.Platform;

/// <summary>What lit shaders are compiled for; each is a word that light.glsl asks for, in capitals.</summary>
[Flags]
enum LightWords
{
    None = 0,
    /// <summary>Some shadow has a soft edge.</summary>
    Soft = 1,
    /// <summary>There are lights besides the main one.</summary>
    Lamps = 2,
    LampShadows = 4,
    Cookies = 8,
    /// <summary>An effect changes how characters answer light.</summary>
    Looks = 16,
    /// <summary>Houses and walls throw shadows outside of the map near the camera.</summary>
    Far = 32,
}
