/*
 * Joins the vertex attributes of several glTF mesh parts into the arrays of one Mesh. Add reserves
 * a range of vertex numbers for a part, and Fill then copies each attribute into those ranges
 * through Join. Add the parts before calling Fill, because Count sets the length of the joined
 * arrays.
 */
using System.Numerics;
using SharpGLTF.Schema2;

namespace Tovix.Platform;

/// <summary>The vertices of a model's mesh, collected from its parts: ours share one list, and parts that share theirs already add it once.</summary>
sealed class VertexStreams
{
    /// <summary>
    /// The ranges follow one another without gaps. Parts of 100 and 50 vertices get First 0 and
    /// 100, and Count becomes 150; a further part with the first one's positions gets 0 again and
    /// adds no block.
    /// </summary>
    readonly List<(MeshPrimitive Part, int First, int Count)> blocks = [];

    public int Count { get; private set; }

    /// <summary>The number of the part's first vertex.</summary>
    public int Add(MeshPrimitive part)
    {
        var positions = part.GetVertexAccessor("POSITION") ?? throw new InvalidDataException("a mesh has no positions");
        foreach (var block in blocks)
            if (block.Part.GetVertexAccessor("POSITION") == positions) return block.First;
        blocks.Add((part, Count, positions.Count));
        Count += positions.Count;
        return Count - positions.Count;
    }

    public void Fill(Mesh mesh)
    {
        mesh.Positions = Join("POSITION", Points) ?? [];
        // An attribute that no part has leaves the mesh's own value untouched.
        if (Join("NORMAL", Points) is { } normals) mesh.Normals = normals;
        if (Join("TEXCOORD_0", Uvs) is { } uv) mesh.Uv = uv;
        if (Join("TEXCOORD_1", Uvs) is { } uv2) mesh.Uv2 = uv2;
        if (Join("COLOR_0", static a => a.AsColorArray(1).ToArray()) is { } colors) mesh.Colors = colors;
        // Skinning needs both joints and weights. Each is flattened to four entries per vertex, so
        // entry 4 * v + i of both arrays belongs to vertex v.
        if (Join("JOINTS_0", Fours) is { } bones && Join("WEIGHTS_0", Fours) is { } weights)
            mesh.Skin = new([.. bones.SelectMany(static b => (ushort[])[(ushort)b.X, (ushort)b.Y, (ushort)b.Z, (ushort)b.W])],
                [.. weights.SelectMany(static w => (float[])[w.X, w.Y, w.Z, w.W])], []);
    }

    public static Vector3[] Points(Accessor accessor)
    {
        var points = accessor.AsVector3Array().ToArray();
        for (var i = 0; i < points.Length; i++)
        {
            if (!Maths.IsFinite(points[i])) throw new InvalidDataException("a mesh has endless numbers");
            points[i] = Mirror.Point(points[i]);
        }
        return points;
    }

    static Vector2[] Uvs(Accessor accessor) => Array.ConvertAll(accessor.AsVector2Array().ToArray(), Mirror.Uv);
    static Vector4[] Fours(Accessor accessor) => accessor.AsVector4Array().ToArray();

    /// <summary>Null when no part has it; parts without it get zeros.</summary>
    T[]? Join<T>(string name, Func<Accessor, T[]> read)
    {
        if (!blocks.Exists(b => b.Part.GetVertexAccessor(name) != null)) return null;
        var all = new T[Count];
        foreach (var (part, first, count) in blocks)
        {
            if (part.GetVertexAccessor(name) is not { } accessor) continue;
            // A longer accessor would run into the next block's range, and a shorter one would
            // leave vertices at zero unnoticed.
            if (accessor.Count != count) throw new InvalidDataException($"{name} has {accessor.Count} entries for {count} vertices");
            read(accessor).CopyTo(all, first);
        }
        return all;
    }
}
