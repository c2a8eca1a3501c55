/*
 * Holds a GPU buffer for each vertex attribute of a mesh, and the vertex array that reads from
 * them. Invalidate only marks a stream as stale; the next Bind uploads it, so several edits
 * between two draws cost one upload. Posed copies share some of the streams, so what describes a
 * buffer is kept in its stream, while the other fields describe this object's own vertex array.
 */
using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>The GPU vertex buffers of a mesh, one per attribute.</summary>
sealed unsafe class MeshBuffers
{
    /// <summary>
    /// Each number is both an index into the arrays below and the attribute location given to GL,
    /// so the shaders must agree with it.
    /// </summary>
    public const uint Position = 0;
    public const uint Normal = 1;
    public const uint Uv = 2;
    public const uint Uv2 = 3;
    public const uint Color = 4;
    public const uint Occlusion = 5;
    public const uint Mark = 6;
    public const uint FoldLine = 7;
    const int Streams = 8;

    sealed class Stream
    {
        public uint Handle;
        public int Length;      // bytes
        public bool Stale = true;
        /// <summary>
        /// A shared stream lives as long as any of its users, so its buffer is not freed while
        /// another mesh still refers to it.
        /// </summary>
        ~Stream() => Gpu.Free(Gpu.Kind.Buffer, Handle);
    }

    readonly Stream[] streams = new Stream[Streams];
    uint vertexArray;
    readonly Stream?[] attached = new Stream?[Streams];
    readonly bool[] enabled = new bool[Streams];

    public MeshBuffers()
    {
        for (var i = 0; i < Streams; i++) streams[i] = new();
    }

    /// <summary>Creates new buffers for what depends on the pose, and shares the others with <paramref name="shared"/>.</summary>
    public MeshBuffers(MeshBuffers shared)
    {
        shared.streams.CopyTo(streams, 0);
        streams[Position] = new();
        streams[Normal] = new();
        streams[Occlusion] = new();
        streams[FoldLine] = new();
    }

    public void Invalidate(uint stream) => streams[stream].Stale = true;

    /// <summary>Uploads the changed attributes and binds the vertex array for the next draw call.</summary>
    public void Bind(Mesh mesh)
    {
        var gl = Gpu.Gl;
        var isNew = vertexArray == 0;
        if (isNew) vertexArray = gl.GenVertexArray();
        gl.BindVertexArray(vertexArray);
        // GL creates the object only when it is first bound, so the label has to come after the
        // binding.
        if (isNew) Gpu.Label(ObjectIdentifier.VertexArray, vertexArray, mesh.Name);
        Attach<Vector3>(gl, Position, mesh.Positions, 3);
        Attach<Vector3>(gl, Normal, mesh.Normals, 3);
        Attach<Vector2>(gl, Uv, mesh.Uv, 2);
        Attach<Vector2>(gl, Uv2, mesh.Uv2, 2);
        Attach<Vector4>(gl, Color, mesh.Colors, 4);
        // Reading the occlusion can refine it and mark the stream as stale. That happens before
        // Attach looks at the flag, so the new values go up in this same draw.
        Attach<float>(gl, Occlusion, mesh.Occlusion, 1);
        Attach<Vector2>(gl, FoldLine, mesh.FoldLines, 2);
        // Not HasFlag: until the runtime has optimized this method, that would allocate for each object in each frame.
        if ((Shader.Lights & LightKeywords.Marks) == 0) return;
        Attach<Vector3>(gl, Mark, mesh.Marks, 3);
    }

    void Attach<T>(GL gl, uint index, T[] values, int components) where T : unmanaged
    {
        var stream = streams[index];
        if (stream.Stale)
        {
            stream.Stale = false;
            if (stream.Handle == 0 && values.Length > 0) stream.Handle = gl.GenBuffer();
            if (stream.Handle != 0) Upload(gl, stream, values);
        }
        var hasValues = values.Length > 0;
        // The vertex array remembers the buffer, so new contents under the same handle need no new
        // pointer.
        if (hasValues && attached[index] != stream)
        {
            attached[index] = stream;
            gl.BindBuffer(BufferTargetARB.ArrayBuffer, stream.Handle);
            gl.VertexAttribPointer(index, components, VertexAttribPointerType.Float, false, 0, null);
        }
        if (hasValues == enabled[index]) return;
        enabled[index] = hasValues;
        if (hasValues) gl.EnableVertexAttribArray(index);
        else gl.DisableVertexAttribArray(index);
    }

    static void Upload<T>(GL gl, Stream stream, T[] values) where T : unmanaged
    {
        // 100 Vector3 values are 1200 bytes. An equal length overwrites the buffer in place; any
        // other allocates its storage anew.
        var length = values.Length * sizeof(T);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, stream.Handle);
        fixed (T* from = values)
            if (length == stream.Length) gl.BufferSubData(BufferTargetARB.ArrayBuffer, 0, (nuint)length, from);
            else gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)length, from, BufferUsageARB.DynamicDraw);
        stream.Length = length;
    }

    ~MeshBuffers() => Gpu.Free(Gpu.Kind.VertexArray, vertexArray);
}
