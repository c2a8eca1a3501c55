using System.Numerics;
using System.Text.RegularExpressions;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// The kernels of one shader file, each marked with "#pragma kernel NAME". A run computes every pixel of the texture "Result", which must
/// not also be an input. They are fragment shaders, because a software renderer takes twice as long for real compute shaders.
/// </summary>
public sealed partial class ComputeShader
{
    readonly string source;
    readonly string[] kernels;
    readonly ShaderProgram?[] programs;
    readonly Properties values = new();
    RenderTexture? result;

    ComputeShader(string name, string source)
    {
        Name = name;
        this.source = source;
        kernels = [.. KernelPragma().Matches(source).Select(m => m.Groups[1].Value)];
        programs = new ShaderProgram?[kernels.Length];
    }

    public string Name { get; }

    /// <summary>Returns null if there is no such file. <paramref name="prefix"/> goes before its text, to define constants.</summary>
    public static ComputeShader? Load(string path, string prefix = "") =>
        ShaderSource.Find(path) is { } file ? new(file.Name, $"{prefix}\n#line 1\n{file.Text}") : null;

    /// <summary>Returns the kernel's index, or -1 if there is none with that name.</summary>
    public int Kernel(string name) => Array.IndexOf(kernels, name);

    public void Set(string name, Texture? texture)
    {
        if (name == "Result")
            result = texture as RenderTexture ?? throw new ArgumentException($"Result must be a render texture, not {texture}");
        else values.Set(name, texture);
    }

    public void Set(string name, int value) => values.Set(name, value);

    /// <summary>Sets a scalar or a vector of up to four components.</summary>
    public void Set(string name, params ReadOnlySpan<float> numbers)
    {
        var value = new Vector4();
        for (var i = 0; i < numbers.Length; i++) value[i] = numbers[i];
        values.Set(name, value);
    }

    /// <param name="area">The part of the result that is written; null for all.</param>
    public void Run(int kernel, Rect? area = null)
    {
        if (result == null) throw new InvalidOperationException($"{Name} has no texture \"Result\" to write");
        foreach (var entry in values.Entries)
            if (entry.Reference == result) throw new InvalidOperationException($"{Name} would read the texture that it writes");
        var size = new Vector2(result.Width, result.Height);
        var first = Vector2.Clamp(area?.Min ?? Vector2.Zero, Vector2.Zero, size);
        var last = Vector2.Clamp(area?.Max ?? size, first, size);
        Set("_ResultSize", size.X, size.Y);
        var program = programs[kernel] ??= ShaderProgram.LinkKernel($"{Name}: {kernels[kernel]}", source, kernels[kernel]);
        var gl = Gpu.Gl;
        result.Bind();
        gl.Viewport((int)first.X, (int)first.Y, (uint)(last.X - first.X), (uint)(last.Y - first.Y));
        program.Use();
        program.Apply(null, values, Painter.Globals);
        Gpu.BindNoBuffers();
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
        gl.Disable(EnableCap.Blend);
        gl.Disable(EnableCap.ScissorTest);
        gl.ColorMask(true, true, true, true);
        gl.PolygonMode(TriangleFace.FrontAndBack, PolygonMode.Fill);
        gl.DrawArrays(PrimitiveType.TriangleStrip, 0, 4);
        result.Touch();
    }

    [GeneratedRegex(@"^#pragma kernel (\w+)", RegexOptions.Multiline)] private static partial Regex KernelPragma();
}
