using System.Numerics;
using Tovix.Platform;

namespace Tovix3.Painting;

/// <summary>One of the page kernels. It is compiled at its first run and shared by all pipelines.</summary>
sealed class Kernel
{
    /// <summary>In place of a blend mode: the kernel leaves that layer out.</summary>
    public const int NoLayer = -1;

    readonly string file;
    readonly string name;
    readonly ComputeShader shader;
    readonly int index;
    readonly Dictionary<(int Mode, int Mode2, int Mode3), Kernel> variants = [];

    public Kernel(string file, string name, string constants = "")
    {
        this.file = file;
        this.name = name;
        shader = ComputeShader.Load("Shader/Painting/" + file, constants)!;
        index = shader.Kernel(name);
    }

    public Kernel With(string uniform, params ReadOnlySpan<float> numbers)
    {
        shader.Set(uniform, numbers);
        return this;
    }

    public Kernel With(string uniform, Vector4 value) => With(uniform, value.X, value.Y, value.Z, value.W);

    /// <summary>
    /// The variant for the blend modes of up to three layers. The modes are not uniforms, because a software renderer would evaluate all
    /// formulas for each pixel.
    /// </summary>
    /// <param name="opacity">That of the first layer.</param>
    public Kernel Blending(float opacity, int mode, int mode2 = NoLayer, int mode3 = NoLayer)
    {
        if (!variants.TryGetValue((mode, mode2, mode3), out var variant))
            variants[(mode, mode2, mode3)] = variant =
                new(file, name, $"const int blendMode = {mode}, blendMode2 = {mode2}, blendMode3 = {mode3};");
        return variant.With("opacity", opacity);
    }

    public Kernel At(Rect place) => With("startPos", place.Min.X, place.Min.Y).With("gridSize", place.Size.X, place.Size.Y);

    public void Run(RenderTexture result, Texture? src = null, Texture? dst = null, Texture? mask = null, Texture? src2 = null,
        Texture? src3 = null, Rect? area = null)
    {
        shader.Set("Result", result);
        SetInputs(src, dst, mask, src2, src3);
        shader.Run(index, area);
        SetInputs(null, null, null, null, null);   // a kernel lives on, and would keep the textures of a closed page
    }

    void SetInputs(Texture? src, Texture? dst, Texture? mask, Texture? src2, Texture? src3)
    {
        shader.Set("src", src);
        shader.Set("src2", src2);
        shader.Set("src3", src3);
        shader.Set("dst", dst);
        shader.Set("mask", mask);
    }
}
