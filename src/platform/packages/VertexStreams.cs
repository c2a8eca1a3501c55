/*
 * Gathers the vertex data of glTF primitives in two phases. Add gives each new set of positions a
 * block, which is a range of the merged list. Fill and MorphTargets then read the attributes block
 * by block, so all Add calls must come first. The static readers turn one accessor into an array
 * and need no instance. Counts that do not match a block throw InvalidDataException.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using System.Text.Json.Nodes;
using SharpGLTF.Schema2;

namespace Tovix.Platform;

/// <summary>Merges the vertices of a glTF mesh's primitives into one list. Primitives that share an accessor are added only once.</summary>
sealed class VertexStreams
{
    /// <summary>
    /// Blocks lie end to end, so First is the sum of the earlier counts. Primitives with 100 and 50
    /// vertices get First 0 and 100, and the total becomes 150.
    /// </summary>
    readonly List<(MeshPrimitive Primitive, int First, int Count)> blocks = [];

    public int Count { get; private set; }

    /// <summary>Returns the index of the primitive's first vertex in the merged list.</summary>
    public int Add(MeshPrimitive primitive)
    {
        var positions = primitive.GetVertexAccessor("POSITION") ?? throw new InvalidDataException("a mesh has no positions");
        // Primitives that share positions also share a block, so its other attributes are read
        // from the first of them.
        foreach (var block in blocks)
            if (block.Primitive.GetVertexAccessor("POSITION") == positions) return block.First;
        blocks.Add((primitive, Count, positions.Count));
        Count += positions.Count;
        return Count - positions.Count;
    }

    public void Fill(Mesh mesh)
    {
        mesh.Positions = Merge("POSITION", Points) ?? [];
        if (Merge("NORMAL", Points) is { } normals) mesh.Normals = normals;
        if (Merge("TEXCOORD_0", Uvs) is { } uv) mesh.Uv = uv;
        if (Merge("TEXCOORD_1", Uvs) is { } uv2) mesh.Uv2 = uv2;
        if (Merge("COLOR_0", static a => a.AsColorArray(1).ToArray()) is { } colors) mesh.Colors = colors;
        // Skinning needs both joints and weights. The casts flatten four values per vertex, so 2
        // vertices give 8 bone indices and 8 weights.
        if (Merge("JOINTS_0", Bones) is { } bones && Merge("WEIGHTS_0", Weights) is { } weights)
            mesh.Skin = new(MemoryMarshal.Cast<BoneIndices, ushort>(bones).ToArray(), MemoryMarshal.Cast<Vector4, float>(weights).ToArray(),
                []);
    }

    /// <summary>Converts glTF's morph targets, which list all vertices, to blend shapes, which list only those that move.</summary>
    public IEnumerable<BlendShape> MorphTargets(JsonArray? names)
    {
        // Targets with the same index in different primitives feed one shape, so the primitive
        // with the most targets sets the count. With no blocks it is 0.
        var targetCount = blocks.Select(static b => b.Primitive.MorphTargetsCount).DefaultIfEmpty().Max();
        for (var target = 0; target < targetCount; target++)
        {
            var vertices = new List<int>();
            var offsets = new List<Vector3>();
            foreach (var (primitive, first, count) in blocks)
            {
                if (target >= primitive.MorphTargetsCount) continue;
                if (!primitive.GetMorphTargetAccessors(target).TryGetValue("POSITION", out var accessor)) continue;
                if (accessor.Count != count) throw new InvalidDataException("a morph target does not match its mesh");
                foreach (var (i, offset) in Points(accessor).Index())
                {
                    if (offset == Vector3.Zero) continue;
                    vertices.Add(first + i);
                    offsets.Add(offset);
                }
            }
            // A shape is returned even when no vertex moves, so its position in the sequence
            // equals the glTF target index. Without a name it is called by that index, such as
            // "3".
            yield return new((string?)names?.ElementAtOrDefault(target) ?? $"{target}", [.. vertices], [.. offsets]);
        }
    }

    /// <summary>
    /// Also reads normals and morph offsets, so they are mirrored in the same way as positions. The
    /// array is a copy, so changing it in place leaves the file's buffer intact.
    /// </summary>
    public static Vector3[] Points(Accessor accessor)
    {
        var points = ReadArray(accessor, EncodingType.FLOAT, static a => a.AsVector3Array().ToArray());
        for (var i = 0; i < points.Length; i++)
        {
            if (!Maths.IsFinite(points[i])) throw new InvalidDataException("a mesh has non-finite coordinates");
            points[i] = Mirror.Point(points[i]);
        }
        return points;
    }

    public static float[] Numbers(Accessor accessor)
    {
        var numbers = ReadArray(accessor, EncodingType.FLOAT, static a => a.AsScalarArray().ToArray());
        return Array.TrueForAll(numbers, float.IsFinite) ? numbers : throw new InvalidDataException("a mesh has non-finite numbers");
    }

    public static Vector2[] Pairs(Accessor accessor)
    {
        var pairs = ReadArray(accessor, EncodingType.FLOAT, static a => a.AsVector2Array().ToArray());
        return Array.TrueForAll(pairs, static p => float.IsFinite(p.X) && float.IsFinite(p.Y))
            ? pairs
            : throw new InvalidDataException("a mesh has non-finite numbers");
    }

    static Vector2[] Uvs(Accessor accessor) =>
        Array.ConvertAll(ReadArray(accessor, EncodingType.FLOAT, static a => a.AsVector2Array().ToArray()), Mirror.Uv);

    static Vector4[] Weights(Accessor accessor) => ReadArray(accessor, EncodingType.FLOAT, static a => a.AsVector4Array().ToArray());
    static BoneIndices[] Bones(Accessor accessor) => ReadArray(accessor, EncodingType.UNSIGNED_SHORT, static a =>
        Array.ConvertAll(a.AsVector4Array().ToArray(), static b => new BoneIndices((ushort)b.X, (ushort)b.Y, (ushort)b.Z, (ushort)b.W)));

    /// <summary>
    /// Holds one vertex's four joints as a single 8-byte element, so that ReadArray can compare
    /// entry sizes and Merge can count by vertex.
    /// </summary>
    readonly record struct BoneIndices(ushort A, ushort B, ushort C, ushort D);

    /// <summary>
    /// Copies the buffer directly when its layout matches. Otherwise uses <paramref name="convert"/>, which is ten times slower.
    /// </summary>
    public static unsafe T[] ReadArray<T>(Accessor accessor, EncodingType encoding, Func<Accessor, T[]> convert) where T : unmanaged
    {
        // A direct copy needs tightly packed entries: a Vector3 takes 12 bytes, so interleaved
        // data with a stride of 32 goes to convert. Sparse accessors do too, because their
        // replacement values are stored apart from the main view.
        if (accessor.IsSparse || accessor.Encoding != encoding || accessor.Format.ByteSize != sizeof(T)
            || !accessor.TryGetBufferView(out var view) || view.ByteStride != 0 && view.ByteStride != sizeof(T)) return convert(accessor);
        // The checked product throws on overflow instead of wrapping, and AsSpan throws if the
        // range runs past the view.
        return MemoryMarshal.Cast<byte, T>(view.Content.AsSpan(accessor.ByteOffset, checked(accessor.Count * sizeof(T)))).ToArray();
    }

    /// <summary>
    /// Concatenates one attribute of all primitives, with zeros where it is missing. Returns null when no primitive has it.
    /// </summary>
    T[]? Merge<T>(string name, Func<Accessor, T[]> read)
    {
        if (!blocks.Exists(b => b.Primitive.GetVertexAccessor(name) != null)) return null;
        var all = new T[Count];
        foreach (var (primitive, first, count) in blocks)
        {
            if (primitive.GetVertexAccessor(name) is not { } accessor) continue;
            // A longer attribute would spill into the next block, and a shorter one would leave
            // zeros at the end of this one.
            if (accessor.Count != count) throw new InvalidDataException($"{name} has {accessor.Count} entries for {count} vertices");
            read(accessor).CopyTo(all, first);
        }
        return all;
    }
}
