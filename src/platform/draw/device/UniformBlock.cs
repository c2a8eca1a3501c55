using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>Values that all shaders share, under a fixed binding.</summary>
sealed class UniformBlock<T>(uint binding) where T : unmanaged
{
    uint buffer;

    public unsafe void Set(in T value)
    {
        var gl = Gpu.Gl;
        if (buffer == 0) buffer = gl.GenBuffer();
        gl.BindBuffer(BufferTargetARB.UniformBuffer, buffer);
        // Anew each time instead of a part of the old: the driver need not wait for draws that still read it.
        fixed (T* at = &value) gl.BufferData(BufferTargetARB.UniformBuffer, (nuint)sizeof(T), at, BufferUsageARB.StreamDraw);
        gl.BindBufferBase(BufferTargetARB.UniformBuffer, binding, buffer);
    }
}
