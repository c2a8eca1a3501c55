using System.Numerics;
using Tovix.Platform;

namespace Tovix3.Painting;

/// <summary>One of the page kernels. It is compiled at its first run and shared by all pipelines.</summary>
sealed class Kernel
{
    readonly ComputeShader shader;
    readonly int index;

    public Kernel(string file, string name)
    {
        shader = ComputeShader.Load("Shader/Painting/" + file)!;
        index = shader.Kernel(name);
    }

    public Kernel With(string name, params ReadOnlySpan<float> numbers)
    {
        shader.Set(name, numbers);
        return this;
    }

    public Kernel With(string name, Vector4 value) => With(name, value.X, value.Y, value.Z, value.W);

    public Kernel Blending(int blendMode, float srcOpacity, float dstOpacity = 1) =>
        With("blendMode", blendMode).With("opacity", srcOpacity, dstOpacity);

    public Kernel At(Rect place) => With("startPos", place.Min.X, place.Min.Y).With("gridSize", place.Size.X, place.Size.Y);

    public void Run(RenderTexture result, Texture? src = null, Texture? dst = null, Texture? mask = null, Texture? src2 = null)
    {
        shader.Set("Result", result);
        shader.Set("src", src);
        shader.Set("src2", src2);
        shader.Set("dst", dst);
        shader.Set("mask", mask);
        shader.Run(index);
    }
}
