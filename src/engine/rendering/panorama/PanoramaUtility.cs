using Tovix.Platform;

namespace Tovix3;

/// <summary>The names that the projection shaders use.</summary>
public static class PanoramaUtility
{
    /// <summary>The textures of a cube map, in the order of <see cref="CubeFace"/>.</summary>
    public static readonly string[] FaceTextures = ["_RT0", "_RT1", "_RT2", "_RT3", "_RT4", "_RT5"];

    public static Shader? GetShader(ProjecterMode mode, bool isCubemap) => Shader.Find(
        isCubemap ? "Hidden/PanoramaProjecterShaderCubic" : "Hidden/PanoramaProjecterShaderEffect",
        $"MAP_{mode.ToString().ToUpperInvariant()}");
}
