using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>A submesh: a list of indices that is drawn with one material.</summary>
public sealed class MeshPart(int[] indices, Topology topology = Topology.Triangles)
{
    uint[] buffers = [];   // one index buffer per LOD

    public int[] Indices { get; } = indices;
    public Topology Topology { get; } = topology;

    /// <summary>
    /// Index lists for lower levels of detail over the same vertices, with a half, a quarter and a tenth of the triangles. They come
    /// from the model file or, for large meshes, from <see cref="LodGenerator"/>.
    /// </summary>
    public int[][] Lods
    {
        get;
        set
        {
            field = value;
            for (var i = 1; i < buffers.Length; i++) Gpu.Free(Gpu.Kind.Buffer, buffers[i]);
            if (buffers.Length > 1) buffers = buffers[..1];
        }
    } = [];

    internal int[] Level(int level) => level <= 0 || Lods.Length == 0 ? Indices : Lods[Math.Min(level, Lods.Length) - 1];

    /// <summary>Binds a level's index buffer to the current vertex array and returns its index count.</summary>
    internal unsafe int Bind(int level)
    {
        var gl = Gpu.Gl;
        level = Math.Clamp(level, 0, Lods.Length);
        if (buffers.Length <= level) Array.Resize(ref buffers, Lods.Length + 1);
        var list = Level(level);
        if (buffers[level] == 0)
        {
            buffers[level] = gl.GenBuffer();
            gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, buffers[level]);
            fixed (int* from = list)
                gl.BufferData(BufferTargetARB.ElementArrayBuffer, (nuint)list.Length * sizeof(int), from, BufferUsageARB.StaticDraw);
        }
        else gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, buffers[level]);
        return list.Length;
    }

    ~MeshPart()
    {
        foreach (var buffer in buffers) Gpu.Free(Gpu.Kind.Buffer, buffer);
    }
}
