/*
 * Records the overlay draws of one picture as batches over one shared vertex list, so that they
 * can be compared before they are drawn. Record fills the list through Next and the two public Add
 * methods while it is installed as Immediate.Recorder; Draw then replays the batches in the same
 * order. AddChanges pairs the batches of two lists by index and widens a PixelBounds by what
 * differs, so both lists must have been recorded first.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// The overlays of one picture. They are collected before the scene is drawn, so that the part of the picture is known in which they differ
/// from the last ones.
/// </summary>
sealed class OverlayList
{
    sealed class Batch
    {
        public readonly Properties Values = new();
        public Shader? Shader;
        public PrimitiveType Type;
        public Space Space;
        public int First;
        public int Count;
        public Mesh? Mesh;
        public Matrix4x4 ToWorld;
        public int Part;

        /// <summary>
        /// ToWorld and Part are left out, because AddRest adds the whole picture for a mesh batch
        /// anyway.
        /// </summary>
        public bool IsLike(Batch older) => (Shader, Type, Space, Mesh) == (older.Shader, older.Type, older.Space, older.Mesh)
            && Values.IsLike(older.Values);
    }

    /// <summary>
    /// Only the first count batches are valid; those behind them are leftovers kept for reuse.
    /// </summary>
    readonly List<Batch> batches = [];
    readonly List<Immediate.ColoredVertex> vertices = [];
    int count;

    /// <summary>Replaces the contents with what a camera's callbacks draw.</summary>
    public void Record(Camera camera)
    {
        count = 0;
        vertices.Clear();
        Immediate.Recorder = this;
        Drawing.RaiseSceneDrawn(camera);
        Immediate.Recorder = null;
    }

    public void Add(Shader shader, Properties values, PrimitiveType type, Space space, ReadOnlySpan<Immediate.ColoredVertex> added)
    {
        // First must be read from vertices.Count before AddRange, or it would point behind the
        // batch's own vertices.
        var batch = Next(shader, values);
        (batch.Type, batch.Space, batch.First, batch.Count) = (type, space, vertices.Count, added.Length);
        vertices.AddRange(added);
    }

    public void Add(Shader shader, Properties values, Mesh mesh, in Matrix4x4 toWorld, int part)
    {
        var batch = Next(shader, values);
        (batch.Mesh, batch.ToWorld, batch.Part) = (mesh, toWorld, part);
    }

    /// <summary>
    /// A reused batch still holds its old values. Mesh must be cleared, since Draw and AddRest take
    /// any batch with a mesh for a mesh batch.
    /// </summary>
    Batch Next(Shader shader, Properties values)
    {
        if (count == batches.Count) batches.Add(new());
        var batch = batches[count++];
        batch.Shader = shader;
        batch.Values.CopyFrom(values);
        batch.Mesh = null;
        batch.Count = 0;
        return batch;
    }

    public void Draw()
    {
        foreach (var batch in CollectionsMarshal.AsSpan(batches)[..count])
            if (batch.Mesh is { } mesh) Immediate.Draw(batch.Shader!, batch.Values, mesh, batch.ToWorld, batch.Part);
            else Immediate.Draw(batch.Shader!, batch.Values, batch.Type, batch.Space, Vertices.Slice(batch.First, batch.Count));
    }

    ReadOnlySpan<Immediate.ColoredVertex> Vertices => CollectionsMarshal.AsSpan(vertices);

    /// <summary>Finds where they differ from those of an earlier picture.</summary>
    public void AddChanges(OverlayList older, ref PixelBounds to)
    {
        // Runs to the longer list; AddRest ignores an index that its own list lacks.
        for (var i = 0; i < Math.Max(count, older.count); i++)
        {
            var common = i < count && i < older.count ? AddCommon(batches[i], older, older.batches[i], ref to) : 0;
            AddRest(i, common, ref to);
            older.AddRest(i, common, ref to);
        }
    }

    // Compares the lines or triangles of a batch, and returns the number of vertices that belong only to those that both have.
    int AddCommon(Batch batch, OverlayList older, Batch before, ref PixelBounds to)
    {
        if (!batch.IsLike(before)) return 0;
        var unit = batch.Type == PrimitiveType.Lines ? 2 : 3;
        // In a strip each vertex from the third on ends a triangle, so the windows of three
        // overlap and advance by one.
        var step = batch.Type == PrimitiveType.TriangleStrip ? 1 : unit;
        var common = Math.Min(batch.Count, before.Count);
        for (var i = 0; i + unit <= common; i += step)
        {
            var (now, then) = (batch.First + i, before.First + i);
            if (Vertices.Slice(now, unit).SequenceEqual(older.Vertices.Slice(then, unit))) continue;
            // Both places count: the new one must be drawn and the old one cleared.
            Add(Vertices.Slice(now, unit), batch.Space, ref to);
            Add(older.Vertices.Slice(then, unit), batch.Space, ref to);
        }
        // With 5 common strip vertices the loop compares triangles 0 to 2 and this returns 3, so a
        // sixth vertex is added together with 3 and 4, which its triangle shares.
        return Math.Max(0, common - (unit - step));
    }

    void AddRest(int index, int first, ref PixelBounds to)
    {
        if (index >= count) return;
        var batch = batches[index];
        if (batch.Mesh != null) to.AddAll();   // some shaders move the vertices
        else Add(Vertices.Slice(batch.First + first, batch.Count - first), batch.Space, ref to);
    }

    /// <summary>
    /// World positions are projected by PixelBounds; others are taken as fractions of the picture.
    /// AddPart has no check for empty bounds, hence the early return.
    /// </summary>
    static void Add(ReadOnlySpan<Immediate.ColoredVertex> vertices, Space space, ref PixelBounds to)
    {
        var bounds = Bounds.Empty;
        foreach (ref readonly var vertex in vertices) bounds = bounds.With(vertex.Position);
        if (bounds.IsEmpty) return;
        if (space == Space.World) to.Add(bounds);
        else to.AddPart(bounds.Min.AsVector2(), bounds.Max.AsVector2());
    }
}
