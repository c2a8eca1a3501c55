using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// Selects the triangles that face the camera and cover the centre of a pixel. A software renderer prepares triangles on a single thread,
/// and most of those in a crowd are smaller than a pixel. Here all threads share the work.
/// </summary>
sealed unsafe class VisibleTriangles
{
    const float Tolerance = 1 / 64f;   // pixels; the driver rounds positions to 1/256
    const float MinW = 1e-3f;
    const int MinTriangles = 100_000;   // with fewer, waking the threads takes as long as it saves

    readonly BackgroundLoop loop;
    int[] selected = [];
    (int First, int Count)[] ranges = [];   // per item, in the array above
    List<DrawItem> items = [];
    Matrix4x4 worldToPixels;
    Vector2 size;
    uint buffer;
    int capacity;

    public VisibleTriangles() => loop = new(Select);

    /// <summary>Restricts the items to their visible triangles.</summary>
    public void Select(List<DrawItem> items, in Matrix4x4 worldToClip, Vector2 size)
    {
        if (items.Count == 0) return;
        this.items = items;
        this.size = size;
        if (!Reserve()) return;
        worldToPixels = worldToClip * new Matrix4x4(
            size.X / 2, 0, 0, 0,
            0, size.Y / 2, 0, 0,
            0, 0, 1, 0,
            size.X / 2, size.Y / 2, 0, 1);
        loop.Start(items.Count);
        loop.Join();
        Upload();
    }

    /// <summary>Returns false if there are too few triangles.</summary>
    bool Reserve()
    {
        if (ranges.Length < items.Count) ranges = new (int, int)[items.Count * 2];
        var length = 0;
        for (var i = 0; i < items.Count; i++)
        {
            ranges[i] = (length, -1);
            if (CanSelect(items[i])) length += 3 * items[i].Triangles;
        }
        if (length < 3 * MinTriangles) return false;
        if (selected.Length < length) selected = new int[length * 3 / 2];
        return true;
    }

    static bool CanSelect(in DrawItem item) => item is { Part: >= 0, Material.Shader: { IsLit: true, Queue: Queue.Opaque } }
        && item.Mesh.Parts[item.Part].Topology == Topology.Triangles;

    void Select(int item)
    {
        if (!CanSelect(items[item])) return;
        try { ranges[item].Count = Select(items[item], selected.AsSpan(ranges[item].First)); }
        catch (IndexOutOfRangeException) { }   // a broken mesh: the painter draws it as it is, and reports what fails
    }

    int Select(in DrawItem item, Span<int> to)
    {
        var toPixels = item.ToWorld * worldToPixels;
        // Positive where front faces wind clockwise on the screen; zero if both sides are drawn.
        var front = Painter.CullMode(item) switch { 0 => 0, 1 => -1, _ => 1 } * (Painter.IsMirrored(item) ? -1 : 1);
        var count = 0;
        var positions = item.Mesh.Positions;
        var all = item.Mesh.Parts[item.Part].Level(item.Level);
        for (var i = 0; i + 2 < all.Length; i += 3)
        {
            var (a, b, c) = (all[i], all[i + 1], all[i + 2]);
            if (!IsVisible(Transform(positions[a], toPixels), Transform(positions[b], toPixels), Transform(positions[c], toPixels), front))
                continue;
            to[count] = a;
            to[count + 1] = b;
            to[count + 2] = c;
            count += 3;
        }
        return count;
    }

    static Vector4 Transform(Vector3 p, in Matrix4x4 matrix) => matrix.X * p.X + matrix.Y * p.Y + matrix.Z * p.Z + matrix.W;

    bool IsVisible(Vector4 a, Vector4 b, Vector4 c, int front)
    {
        if (Math.Min(a.W, Math.Min(b.W, c.W)) < MinW) return true;   // reaches behind the camera
        var (p, q, r) = (a.AsVector2() / a.W, b.AsVector2() / b.W, c.AsVector2() / c.W);
        var (pq, pr) = (q - p, r - p);
        if ((pq.X * pr.Y - pq.Y * pr.X) * front > Tolerance) return false;
        // The first and last pixel whose centres lie within the bounds.
        var half = new Vector2(0.5f);
        var first = Vector2.Max(Vector2.MinNative(p, Vector2.MinNative(q, r)) - half - new Vector2(Tolerance), -half);
        var last = Vector2.Min(Vector2.MaxNative(p, Vector2.MaxNative(q, r)) - half + new Vector2(Tolerance), size);
        return MathF.Ceiling(first.X) <= last.X && MathF.Ceiling(first.Y) <= last.Y;
    }

    void Upload()
    {
        var length = 0;
        for (var i = 0; i < items.Count; i++) length += Math.Max(0, ranges[i].Count);
        var gl = Gpu.Gl;
        if (buffer == 0) buffer = gl.GenBuffer();
        gl.BindVertexArray(0);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, buffer);
        if (capacity < length)
        {
            capacity = length * 3 / 2;
            gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)capacity * sizeof(int), null, BufferUsageARB.StreamDraw);
        }
        var to = length == 0 ? null : (int*)gl.MapBufferRange(BufferTargetARB.ArrayBuffer, 0, (nuint)length * sizeof(int),
            MapBufferAccessMask.WriteBit | MapBufferAccessMask.InvalidateBufferBit);
        var first = 0;
        for (var i = 0; i < items.Count; i++)
        {
            var (from, count) = ranges[i];
            if (count < 0) continue;
            selected.AsSpan(from, count).CopyTo(new Span<int>(to + first, count));
            items[i] = items[i] with { Selection = new(buffer, first, count) };
            first += count;
        }
        if (length > 0) gl.UnmapBuffer(BufferTargetARB.ArrayBuffer);
    }

    ~VisibleTriangles() => Gpu.Free(Gpu.Kind.Buffer, buffer);
}
