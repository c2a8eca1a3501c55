using System.Numerics;

namespace Tovix.Platform;

/// <summary>The context in which a <see cref="RenderFeature"/> draws.</summary>
public sealed class CameraFrame
{
    static readonly Properties noDepthWrite = MakeOverrides();

    internal CameraFrame(Camera camera) => Camera = camera;

    public Camera Camera { get; }

    /// <summary>The finished image. Available only in <see cref="When.AfterPost"/>.</summary>
    public RenderTexture Target => Finished?.Target ?? throw NotAvailableYet();
    /// <inheritdoc cref="Target"/>
    public Texture Depth => Finished?.Depth ?? throw NotAvailableYet();

    internal GroundCutter Ground { get; } = new();

    internal (RenderTexture Target, Texture Depth)? Finished { get; set; }

    public void Draw(Mesh mesh, Matrix4x4 toWorld, Material material, int part = 0) =>
        Painter.Draw(new(mesh, material, toWorld, part) { Overrides = noDepthWrite });

    /// <summary>Draws a flat mesh with four vertices that lies on the ground, where no floor hides it.</summary>
    public void DrawOnGround(Mesh mesh, Matrix4x4 toWorld, Material material) => Draw(Ground.Apply(mesh, toWorld), toWorld, material);

    static InvalidOperationException NotAvailableYet() => new("Target and Depth are only available in AfterPost");

    static Properties MakeOverrides()
    {
        var overrides = new Properties();
        overrides.Set("_ZWrite", 0);
        return overrides;
    }
}
