using System.Numerics;

namespace Tovix.Platform;

/// <summary>What a feature gets to draw with.</summary>
public sealed class CameraFrame
{
    static readonly Properties notWritten = MakeOverrides();

    internal CameraFrame(Camera camera) => Camera = camera;

    public Camera Camera { get; }

    /// <summary>The finished picture, from <see cref="When.AfterPost"/> on.</summary>
    public RenderTexture Target { get => field ?? throw TooEarly(); internal set; } = null!;
    /// <inheritdoc cref="Target"/>
    public Texture Depth { get => field ?? throw TooEarly(); internal set; } = null!;

    /// <summary>What the main light's shadow map covers.</summary>
    internal (ShadowSquare Square, Light Sun)? Sun { get; set; }

    public void Draw(Mesh mesh, Matrix4x4 at, Material material, int part = 0) =>
        Painter.Draw(new(mesh, material, at, part) { Overrides = notWritten });

    static InvalidOperationException TooEarly() => new("Target and Depth stand from AfterPost on");

    static Properties MakeOverrides()
    {
        var overrides = new Properties();
        overrides.Set("_ZWrite", 0);
        return overrides;
    }
}
