using System.Numerics;

namespace Tovix.Platform;

/// <summary>A submesh: a list of indices that is drawn with one material.</summary>
public sealed class MeshPart(int[] indices, Topology topology = Topology.Triangles)
{
    // One for each LOD.
    IndexBuffer?[] buffers = [];
    IndexBuffer?[] largeTriangles = [];
    Vector3? center;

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
            if (buffers.Length > 1) buffers = buffers[..1];
            if (largeTriangles.Length > 1) largeTriangles = largeTriangles[..1];
        }
    } = [];

    /// <summary>The centre of the part when this was first called, to sort it.</summary>
    internal Vector3 CenterIn(Mesh mesh) => center ??= FindCenter(mesh.Positions);

    // A broken mesh must not fail here: the painter reports it.
    Vector3 FindCenter(Vector3[] positions)
    {
        var bounds = Bounds.Empty;
        foreach (var vertex in Indices)
            if ((uint)vertex < positions.Length) bounds = bounds.With(positions[vertex]);
        return bounds.Center;
    }

    internal int[] Level(int level) => level <= 0 || Lods.Length == 0 ? Indices : Lods[Math.Min(level, Lods.Length) - 1];

    /// <summary>Binds a level's index buffer to the current vertex array and returns its index count.</summary>
    internal int Bind(int level) => (At(ref buffers, level) ??= new(Level(level))).Bind();

    /// <summary>Like <see cref="Bind"/>, with only those triangles that are large enough to hide much of the mesh behind them.</summary>
    internal int BindLargeTriangles(int level, Mesh mesh) =>
        (At(ref largeTriangles, level) ??= new(LargeTriangles.Select(Level(level), mesh))).Bind();

    ref IndexBuffer? At(ref IndexBuffer?[] list, int level)
    {
        level = Math.Clamp(level, 0, Lods.Length);
        if (list.Length <= level) Array.Resize(ref list, level + 1);
        return ref list[level];
    }
}
