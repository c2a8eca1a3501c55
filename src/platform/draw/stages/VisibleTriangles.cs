using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// Selects the triangles that face the camera and cover the centre of a pixel. A software renderer prepares triangles on a single thread,
/// and most of those of a figure are smaller than a pixel. Here other threads look for the rest, between <see cref="Begin"/> and
/// <see cref="End"/>.
/// </summary>
sealed unsafe class VisibleTriangles
{
    const float Tolerance = 1 / 64f;   // pixels; the driver rounds positions to 1/256
    const float MinW = 1e-3f;
    const float MaxSearchedSize = 3;   // pixels
    const int MinTriangles = 8000;   // with fewer, waking the threads takes as long as it saves
    const int ChunkIndices = 3 * 2000;

    /// <summary>
    /// A part of an item's indices, and the number of those that were selected; -1 if the mesh is broken. Plain things have one for each
    /// <see cref="ShadowReach"/>; all others have null there.
    /// </summary>
    record struct Chunk(int Item, ShadowReach? Shadows, int First, int Target, int Selected);

    readonly BackgroundLoop loop;
    Chunk[] chunks = new Chunk[64];
    int chunkCount;
    int[] selected = [];
    List<DrawItem> items = [];
    Matrix4x4 worldToPixels;
    Rect area;
    Vector3 toLight;
    uint buffer;
    int capacity;

    public VisibleTriangles() => loop = new(Select);

    /// <summary>Starts on the items, which must not change until the end.</summary>
    /// <param name="area">The part of the picture that is drawn, in whole pixels.</param>
    public void Begin(List<DrawItem> items, in Matrix4x4 worldToClip, Vector2 size, Rect area)
    {
        if (chunkCount > 0) loop.Join();   // the last picture was abandoned
        this.items = items;
        this.area = area;
        toLight = -(LightSetup.FindMainLight()?.Transform.Forward ?? default);
        Divide();
        if (chunkCount == 0) return;
        worldToPixels = worldToClip * new Matrix4x4(
            size.X / 2, 0, 0, 0,
            0, size.Y / 2, 0, 0,
            0, 0, 1, 0,
            size.X / 2, size.Y / 2, 0, 1);
        loop.Start(chunkCount);
    }

    /// <summary>Restricts the items to their visible triangles.</summary>
    public void End()
    {
        if (chunkCount == 0) return;
        loop.Join();
        Upload();
        chunkCount = 0;
    }

    void Divide()
    {
        chunkCount = 0;
        var length = 0;
        var total = 0;
        for (var i = 0; i < items.Count; i++)
        {
            if (!CanSelect(items[i])) continue;
            var indices = 3 * items[i].Triangles;
            total += indices;
            if (!Painter.IsPlain(items[i])) AddChunks(i, null, indices, ref length);
            else for (var shadows = ShadowReach.All; shadows <= ShadowReach.None; shadows++) AddChunks(i, shadows, indices, ref length);
        }
        if (total < 3 * MinTriangles) chunkCount = 0;
        else if (selected.Length < length) selected = new int[length * 3 / 2];
    }

    void AddChunks(int item, ShadowReach? shadows, int indices, ref int length)
    {
        for (var first = 0; first < indices; first += ChunkIndices)
        {
            if (chunkCount == chunks.Length) Array.Resize(ref chunks, chunkCount * 2);
            chunks[chunkCount++] = new(item, shadows, first, length + first, 0);
        }
        length += indices;
    }

    static bool CanSelect(in DrawItem item) => item is { Part: >= 0, Material.Shader: { IsLit: true, Queue: Queue.Opaque } }
        && item.Mesh.Parts[item.Part].Topology == Topology.Triangles;

    void Select(int index)
    {
        ref var chunk = ref chunks[index];
        try { chunk.Selected = Select(items[chunk.Item], chunk.Shadows, chunk.First, selected.AsSpan(chunk.Target)); }
        catch (IndexOutOfRangeException) { chunk.Selected = -1; }   // the painter draws the mesh as it is, and reports what fails
    }

    int Select(in DrawItem item, ShadowReach? shadows, int first, Span<int> to)
    {
        var toPixels = item.ToWorld * worldToPixels;
        // Positive where front faces wind clockwise on the screen; zero if both sides are drawn.
        var front = Painter.CullMode(item) switch { 0 => 0, 1 => -1, _ => 1 } * (Painter.IsMirrored(item) ? -1 : 1);
        Matrix4x4.Invert(item.ToWorld, out var toObject);
        var toLightInObject = Vector3.TransformNormal(toLight, toObject);
        var count = 0;
        var positions = item.Mesh.Positions;
        var all = item.Mesh.Parts[item.Part].Level(item.Level);
        var end = Math.Min(first + ChunkIndices, all.Length);
        for (var i = first; i + 2 < end; i += 3)
        {
            var (a, b, c) = (all[i], all[i + 1], all[i + 2]);
            if (shadows != null && shadows != FindReach(item, toLightInObject, a, b, c)) continue;
            if (!IsVisible(Transform(positions[a], toPixels), Transform(positions[b], toPixels), Transform(positions[c], toPixels), front))
                continue;
            to[count] = a;
            to[count + 1] = b;
            to[count + 2] = c;
            count += 3;
        }
        return count;
    }

    static ShadowReach FindReach(in DrawItem item, Vector3 toLight, int a, int b, int c)
    {
        const float MaxContactHeight = 0.8f;   // see groundOpenness in light.glsl
        var positions = item.Mesh.Positions;
        var up = new Vector3(item.ToWorld.M12, item.ToWorld.M22, item.ToWorld.M32);
        var lowest = Math.Min(Vector3.Dot(positions[a], up), Math.Min(Vector3.Dot(positions[b], up), Vector3.Dot(positions[c], up)));
        if (lowest + item.ToWorld.M42 < MaxContactHeight) return ShadowReach.All;
        var normals = item.Mesh.Normals;
        if (normals.Length != positions.Length) return ShadowReach.MainLight;
        var isLit = Vector3.Dot(normals[a], toLight) > 0 || Vector3.Dot(normals[b], toLight) > 0 || Vector3.Dot(normals[c], toLight) > 0;
        return isLit ? ShadowReach.MainLight : ShadowReach.None;
    }

    static Vector4 Transform(Vector3 p, in Matrix4x4 matrix) => matrix.X * p.X + matrix.Y * p.Y + matrix.Z * p.Z + matrix.W;

    bool IsVisible(Vector4 a, Vector4 b, Vector4 c, int front)
    {
        if (Math.Min(a.W, Math.Min(b.W, c.W)) < MinW) return true;   // reaches behind the camera
        var (p, q, r) = (a.AsVector2() / a.W, b.AsVector2() / b.W, c.AsVector2() / c.W);
        var (pq, pr) = (q - p, r - p);
        if ((pq.X * pr.Y - pq.Y * pr.X) * front > Tolerance) return false;
        var low = Vector2.MinNative(p, Vector2.MinNative(q, r));
        var high = Vector2.MaxNative(p, Vector2.MaxNative(q, r));
        // The first and last pixel whose centres lie within the bounds.
        var half = new Vector2(0.5f);
        var first = Vector2.Max(low - half - new Vector2(Tolerance), area.Min - half);
        var last = Vector2.Min(high - half + new Vector2(Tolerance), area.Max);
        var (left, bottom) = (MathF.Ceiling(first.X), MathF.Ceiling(first.Y));
        if (left > last.X || bottom > last.Y) return false;
        if (Math.Max(high.X - low.X, high.Y - low.Y) > MaxSearchedSize) return true;
        // A small triangle often misses the few centres within its bounds.
        if (pq.X * pr.Y - pq.Y * pr.X < 0) (q, r) = (r, q);
        for (var y = bottom; y <= last.Y; y++)
            for (var x = left; x <= last.X; x++)
            {
                var center = new Vector2(x, y) + half;
                if (IsLeftOf(p, q, center) && IsLeftOf(q, r, center) && IsLeftOf(r, p, center)) return true;
            }
        return false;
    }

    static bool IsLeftOf(Vector2 start, Vector2 end, Vector2 point)
    {
        var (along, offset) = (end - start, point - start);
        return along.X * offset.Y - along.Y * offset.X >= -Tolerance * (Math.Abs(along.X) + Math.Abs(along.Y));
    }

    void Upload()
    {
        var length = 0;
        foreach (ref readonly var chunk in chunks.AsSpan(0, chunkCount)) length += Math.Max(0, chunk.Selected);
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
        for (var next = 0; next < chunkCount;)
        {
            var item = chunks[next].Item;
            var shadows = chunks[next].Shadows;
            var count = 0;
            var isBroken = false;
            for (; next < chunkCount && chunks[next].Item == item && chunks[next].Shadows == shadows; next++)
            {
                var (_, _, _, from, found) = chunks[next];
                isBroken |= found < 0;
                if (found <= 0) continue;
                selected.AsSpan(from, found).CopyTo(new Span<int>(to + first + count, found));
                count += found;
            }
            if (!isBroken)
            {
                var part = items[item] with { Selection = new(buffer, first, count), Shadows = shadows ?? ShadowReach.All };
                if (part.Shadows == ShadowReach.All) items[item] = part;
                else if (count > 0) items.Add(part);
            }
            first += count;
        }
        if (length > 0) gl.UnmapBuffer(BufferTargetARB.ArrayBuffer);
    }

    ~VisibleTriangles() => Gpu.Free(Gpu.Kind.Buffer, buffer);
}
