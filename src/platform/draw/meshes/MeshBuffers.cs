using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>The vertices of a mesh on the graphics card, a buffer for each kind of value.</summary>
sealed unsafe class MeshBuffers
{
    public const uint Position = 0, Normal = 1, Uv = 2, Uv2 = 3, Color = 4;
    const int Streams = 5;

    sealed class Stream
    {
        public uint Handle;
        public int Length;      // bytes
        public bool Stale = true;
        ~Stream() => Gpu.Free(Gpu.Kind.Buffer, Handle);
    }

    readonly Stream[] streams = new Stream[Streams];
    uint array;
    readonly Stream?[] attached = new Stream?[Streams];
    readonly bool[] on = new bool[Streams];

    public MeshBuffers()
    {
        for (var i = 0; i < Streams; i++) streams[i] = new();
    }

    /// <summary>Own positions and normals; the rest is the other's.</summary>
    public MeshBuffers(MeshBuffers shared)
    {
        shared.streams.CopyTo(streams, 0);
        (streams[Position], streams[Normal]) = (new(), new());
    }

    public void Spoil(uint stream) => streams[stream].Stale = true;

    /// <summary>Sends what was assigned since the last time, and makes it the vertices of the next draw.</summary>
    public void Bind(Mesh mesh)
    {
        var gl = Gpu.Gl;
        if (array == 0) array = gl.GenVertexArray();
        gl.BindVertexArray(array);
        Attach<Vector3>(gl, Position, mesh.Positions, 3);
        Attach<Vector3>(gl, Normal, mesh.Normals, 3);
        Attach<Vector2>(gl, Uv, mesh.Uv, 2);
        Attach<Vector2>(gl, Uv2, mesh.Uv2, 2);
        Attach<Vector4>(gl, Color, mesh.Colors, 4);
    }

    void Attach<T>(GL gl, uint index, T[] values, int parts) where T : unmanaged
    {
        var stream = streams[index];
        if (stream.Stale)
        {
            stream.Stale = false;
            if (stream.Handle == 0 && values.Length > 0) stream.Handle = gl.GenBuffer();
            if (stream.Handle != 0) Send(gl, stream, values);
        }
        var wanted = values.Length > 0;
        if (wanted && attached[index] != stream)
        {
            attached[index] = stream;
            gl.BindBuffer(BufferTargetARB.ArrayBuffer, stream.Handle);
            gl.VertexAttribPointer(index, parts, VertexAttribPointerType.Float, false, 0, null);
        }
        if (wanted == on[index]) return;
        on[index] = wanted;
        if (wanted) gl.EnableVertexAttribArray(index);
        else gl.DisableVertexAttribArray(index);
    }

    static void Send<T>(GL gl, Stream stream, T[] values) where T : unmanaged
    {
        var length = values.Length * sizeof(T);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, stream.Handle);
        fixed (T* from = values)
            if (length == stream.Length) gl.BufferSubData(BufferTargetARB.ArrayBuffer, 0, (nuint)length, from);
            else gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)length, from, BufferUsageARB.DynamicDraw);
        stream.Length = length;
    }

    ~MeshBuffers() => Gpu.Free(Gpu.Kind.VertexArray, array);
}
