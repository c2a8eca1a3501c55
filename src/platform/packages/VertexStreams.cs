using System.Numerics;
using System.Runtime.InteropServices;
using SharpGLTF.Schema2;

namespace Tovix.Platform;

/// <summary>The vertices of a model's mesh, collected from its parts: ours share one list, and parts that share theirs already add it once.</summary>
sealed class VertexStreams
{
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
        if (Join("NORMAL", Points) is { } normals) mesh.Normals = normals;
        if (Join("TEXCOORD_0", Uvs) is { } uv) mesh.Uv = uv;
        if (Join("TEXCOORD_1", Uvs) is { } uv2) mesh.Uv2 = uv2;
        if (Join("COLOR_0", static a => a.AsColorArray(1).ToArray()) is { } colors) mesh.Colors = colors;
        if (Join("JOINTS_0", Bones) is { } bones && Join("WEIGHTS_0", Weights) is { } weights)
            mesh.Skin = new(MemoryMarshal.Cast<FourBones, ushort>(bones).ToArray(), MemoryMarshal.Cast<Vector4, float>(weights).ToArray(), []);
    }

    public static Vector3[] Points(Accessor accessor)
    {
        var points = Items(accessor, EncodingType.FLOAT, static a => a.AsVector3Array().ToArray());
        for (var i = 0; i < points.Length; i++)
        {
            if (!Maths.IsFinite(points[i])) throw new InvalidDataException("a mesh has endless numbers");
            points[i] = Mirror.Point(points[i]);
        }
        return points;
    }

    static Vector2[] Uvs(Accessor accessor) =>
        Array.ConvertAll(Items(accessor, EncodingType.FLOAT, static a => a.AsVector2Array().ToArray()), Mirror.Uv);

    static Vector4[] Weights(Accessor accessor) => Items(accessor, EncodingType.FLOAT, static a => a.AsVector4Array().ToArray());
    static FourBones[] Bones(Accessor accessor) => Items(accessor, EncodingType.UNSIGNED_SHORT, static a =>
        Array.ConvertAll(a.AsVector4Array().ToArray(), static b => new FourBones((ushort)b.X, (ushort)b.Y, (ushort)b.Z, (ushort)b.W)));

    readonly record struct FourBones(ushort A, ushort B, ushort C, ushort D);

    /// <summary>Straight from memory when the numbers lie there as we need them, else one by one, ten times slower.</summary>
    public static unsafe T[] Items<T>(Accessor accessor, EncodingType encoding, Func<Accessor, T[]> slowly) where T : unmanaged
    {
        if (accessor.IsSparse || accessor.Encoding != encoding || accessor.Format.ByteSize != sizeof(T)
            || !accessor.TryGetBufferView(out var view) || view.ByteStride != 0 && view.ByteStride != sizeof(T)) return slowly(accessor);
        return MemoryMarshal.Cast<byte, T>(view.Content.AsSpan(accessor.ByteOffset, checked(accessor.Count * sizeof(T)))).ToArray();
    }

    /// <summary>Null when no part has it; parts without it get zeros.</summary>
    T[]? Join<T>(string name, Func<Accessor, T[]> read)
    {
        if (!blocks.Exists(b => b.Part.GetVertexAccessor(name) != null)) return null;
        var all = new T[Count];
        foreach (var (part, first, count) in blocks)
        {
            if (part.GetVertexAccessor(name) is not { } accessor) continue;
            if (accessor.Count != count) throw new InvalidDataException($"{name} has {accessor.Count} entries for {count} vertices");
            read(accessor).CopyTo(all, first);
        }
        return all;
    }
}
