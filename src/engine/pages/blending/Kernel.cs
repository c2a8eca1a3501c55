using System.Numerics;
using Tovix.Platform;

namespace Tovix3.Painting;

/// <summary>One of the page kernels. It is compiled at its first run and shared by all pipelines.</summary>
sealed class Kernel
{
    const int BlendModeCount = 26;

    readonly string file;
    readonly string name;
    readonly ComputeShader shader;
    readonly int index;
    readonly Kernel?[] byBlendMode = new Kernel?[BlendModeCount];

    public Kernel(string file, string name, int blendMode = 0)
    {
        this.file = file;
        this.name = name;
        shader = ComputeShader.Load("Shader/Painting/" + file, $"const int blendMode = {blendMode};")!;
        index = shader.Kernel(name);
    }

    public Kernel With(string uniform, params ReadOnlySpan<float> numbers)
    {
        shader.Set(uniform, numbers);
        return this;
    }

    public Kernel With(string uniform, Vector4 value) => With(uniform, value.X, value.Y, value.Z, value.W);

    /// <summary>
    /// The variant for one blend mode; an unknown mode blends as normal. The mode is not a uniform, because a software renderer would
    /// evaluate all formulas for each pixel.
    /// </summary>
    public Kernel Blending(int blendMode, float opacity)
    {
        if (blendMode is < 0 or >= BlendModeCount) blendMode = 0;
        return (byBlendMode[blendMode] ??= new(file, name, blendMode)).With("opacity", opacity);
    }

    public Kernel At(Rect place) => With("startPos", place.Min.X, place.Min.Y).With("gridSize", place.Size.X, place.Size.Y);

    public void Run(RenderTexture result, Texture? src = null, Texture? dst = null, Texture? mask = null, Texture? src2 = null,
        Rect? area = null)
    {
        shader.Set("Result", result);
        shader.Set("src", src);
        shader.Set("src2", src2);
        shader.Set("dst", dst);
        shader.Set("mask", mask);
        shader.Run(index, area);
    }
}
