using System.Numerics;

namespace Tovix.Platform;

/// <summary>Kernels from a file like the shaders'. "#pragma kernel NAME" marks a function; each run covers the whole texture "Result".</summary>
public sealed class ComputeShader
{
    ComputeShader(string name) => Name = name;

    public string Name { get; }

    /// <summary>Null for an unknown name.</summary>
    public static ComputeShader? Load(string path) => ShaderSource.Find(path) is { } file ? new(file.Name) : null;

    /// <summary>-1 for an unknown name.</summary>
    public int Kernel(string name) => throw new NotImplementedException();
    public void Set(string name, Texture? texture) => throw new NotImplementedException();
    public void Set(string name, int value) => throw new NotImplementedException();
    public void Set(string name, params ReadOnlySpan<float> values) => throw new NotImplementedException();
    public void Run(int kernel) => throw new NotImplementedException();
}
