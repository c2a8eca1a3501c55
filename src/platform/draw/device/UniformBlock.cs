using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>A uniform buffer at a fixed binding point, shared by all shaders.</summary>
sealed class UniformBlock<T>(uint binding) where T : unmanaged
{
    uint buffer;

    public unsafe void Set(in T value)
    {
        var gl = Gpu.Gl;
        if (buffer == 0) buffer = gl.GenBuffer();
        gl.BindBuffer(BufferTargetARB.UniformBuffer, buffer);
        // BufferData rather than BufferSubData, so the driver need not wait for draw calls that still read the old contents.
        fixed (T* pointer = &value) gl.BufferData(BufferTargetARB.UniformBuffer, (nuint)sizeof(T), pointer, BufferUsageARB.StreamDraw);
        gl.BindBufferBase(BufferTargetARB.UniformBuffer, binding, buffer);
    }
}
