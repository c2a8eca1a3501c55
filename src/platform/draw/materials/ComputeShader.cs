using System.Text.RegularExpressions;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// Kernels from a file like the shaders'. "#pragma kernel NAME" marks a function; each run covers the whole texture "Result",
/// which holds half floats and is never also a source.
/// </summary>
public sealed partial class ComputeShader
{
    const int Side = 8;   // threads of a group, along both axes; kernel.glsl says the same

    readonly string source;
    readonly string[] kernels;
    readonly ShaderProgram?[] programs;
    readonly Properties values = new();
    RenderTexture? result;

    ComputeShader(string name, string source)
    {
        (Name, this.source) = (name, source);
        kernels = [.. Mark().Matches(source).Select(m => m.Groups[1].Value)];
        programs = new ShaderProgram?[kernels.Length];
    }

    public string Name { get; }

    /// <summary>Null for an unknown name.</summary>
    public static ComputeShader? Load(string path) => ShaderSource.Find(path) is { } file ? new(file.Name, file.Text) : null;

    /// <summary>-1 for an unknown name.</summary>
    public int Kernel(string name) => Array.IndexOf(kernels, name);

    public void Set(string name, Texture? texture)
    {
        if (name == "Result") result = texture is RenderTexture { Format: Format.Half } target ? target
            : throw new ArgumentException($"Kernels write drawn textures of half floats, not {texture}");
        else values.Set(name, texture);
    }

    public void Set(string name, int value) => values.Set(name, value);

    /// <summary>One to four numbers, as the kernel declares them.</summary>
    public void Set(string name, params ReadOnlySpan<float> numbers)
    {
        var value = new System.Numerics.Vector4();
        for (var i = 0; i < numbers.Length; i++) value[i] = numbers[i];
        values.Set(name, value);
    }

    public void Run(int kernel)
    {
        if (result == null) throw new InvalidOperationException($"{Name} has no texture \"Result\" to write");
        foreach (var entry in values.Entries)
            if (entry.Thing == result) throw new InvalidOperationException($"{Name} would read the texture that it writes");
        var program = programs[kernel] ??= ShaderProgram.LinkKernel($"{Name}: {kernels[kernel]}", source, kernels[kernel]);
        var gl = Gpu.Gl;
        program.Use();
        program.Apply(null, values, Painter.Everywhere);
        gl.BindImageTexture(0, result.Handle, 0, false, 0, BufferAccessARB.WriteOnly, InternalFormat.Rgba16f);
        gl.DispatchCompute((uint)(result.Width + Side - 1) / Side, (uint)(result.Height + Side - 1) / Side, 1);
        gl.MemoryBarrier(MemoryBarrierMask.AllBarrierBits);
        result.Touch();
    }

    [GeneratedRegex(@"^#pragma kernel (\w+)", RegexOptions.Multiline)] private static partial Regex Mark();
}
