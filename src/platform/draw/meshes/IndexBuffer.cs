using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>A list of indices on the device, uploaded when it is first used.</summary>
sealed unsafe class IndexBuffer(int[] indices)
{
    uint handle;

    /// <summary>Binds the indices to the current vertex array and returns their count.</summary>
    public int Bind()
    {
        var gl = Gpu.Gl;
        var isNew = handle == 0;
        if (isNew) handle = gl.GenBuffer();
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, handle);
        if (!isNew) return indices.Length;
        fixed (int* from = indices)
            gl.BufferData(BufferTargetARB.ElementArrayBuffer, (nuint)indices.Length * sizeof(int), from, BufferUsageARB.StaticDraw);
        return indices.Length;
    }

    ~IndexBuffer() => Gpu.Free(Gpu.Kind.Buffer, handle);
}
