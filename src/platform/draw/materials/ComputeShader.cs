using System.Numerics;
using System.Text.RegularExpressions;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// The compute kernels of one shader file, each marked with "#pragma kernel NAME". A run writes the texture "Result", which must
/// hold half floats and must not also be an input.
/// </summary>
public sealed partial class ComputeShader
{
    const int GroupSize = 8;   // the work group size on both axes; must match kernel.glsl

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
        if (name == "Result") result = texture is RenderTexture { Format: Format.Half } target ? target
            : throw new ArgumentException($"Result must be a half-float render texture, not {texture}");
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

    /// <param name="area">The pixels of the result that must be written; null for all. A few more may be, to fill the groups.</param>
    public void Run(int kernel, Rect? area = null)
    {
        if (result == null) throw new InvalidOperationException($"{Name} has no texture \"Result\" to write");
        foreach (var entry in values.Entries)
            if (entry.Reference == result) throw new InvalidOperationException($"{Name} would read the texture that it writes");
        var size = new Vector2(result.Width, result.Height);
        var first = Vector2.Clamp(area?.Min ?? Vector2.Zero, Vector2.Zero, size);
        var groups = (Vector2.Clamp(area?.Max ?? size, first, size) - first) / GroupSize;
        Set("_FirstPixel", first.X, first.Y);
        var program = programs[kernel] ??= ShaderProgram.LinkKernel($"{Name}: {kernels[kernel]}", source, kernels[kernel]);
        var gl = Gpu.Gl;
        // Before the inputs are bound: the first use of a texture binds it to the active unit, which would displace an input.
        gl.BindImageTexture(0, result.Handle, 0, false, 0, BufferAccessARB.WriteOnly, InternalFormat.Rgba16f);
        program.Use();
        program.Apply(null, values, Painter.Globals);
        gl.DispatchCompute((uint)MathF.Ceiling(groups.X), (uint)MathF.Ceiling(groups.Y), 1);
        gl.MemoryBarrier(MemoryBarrierMask.AllBarrierBits);
        result.Touch();
    }

    [GeneratedRegex(@"^#pragma kernel (\w+)", RegexOptions.Multiline)] private static partial Regex KernelPragma();
}
