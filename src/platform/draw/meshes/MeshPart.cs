using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>An index list into the vertices of a mesh, drawn with one material.</summary>
public sealed class MeshPart(int[] indices, Topology topology = Topology.Triangles)
{
    uint[] buffers = [];   // one for each level

    public int[] Indices { get; } = indices;
    public Topology Topology { get; } = topology;

    /// <summary>
    /// Shorter lists over the same vertices for small pictures: half, a quarter and a tenth of the triangles.
    /// A file may bring them; a large mesh without them gets them from <see cref="LevelMaker"/>.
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

    /// <summary>For the vertex array that is bound; the number of indices.</summary>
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
