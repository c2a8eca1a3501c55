using System.Numerics;
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>The culled and sorted draw items of one camera. Building it needs no GPU.</summary>
sealed class SceneList
{
    // A crowded view lowers all levels of detail by up to three steps, so that a few figures need not be as coarse as twenty must be.
    const int TriangleBudget = 80_000;
    const int MaxCoarsening = 3;

    // Of the floor below another, in polygon offset units. One would do for flat ones, but paving has joints.
    const int CoplanarOffset = 8;

    readonly List<DrawItem> items = [];
    readonly List<Renderer> seen = [];
    readonly List<DrawItem> large = [];
    readonly List<int> coplanarOrders = [];   // ascending
    float[] depths = [];
    int[] order = [];

    public List<DrawItem> Opaque { get; } = [];
    /// <summary>
    /// Those of <see cref="Opaque"/> that are rooms or other large things that fill the view. Much of them hides other parts of the same
    /// mesh, so their depth is worth drawing first.
    /// </summary>
    public ReadOnlySpan<DrawItem> Large => CollectionsMarshal.AsSpan(large);
    /// <summary>Sorted back to front.</summary>
    public List<DrawItem> Transparent { get; } = [];
    public List<DrawItem> Overlays { get; } = [];
    public List<Renderer> Seen => seen;

    public int Triangles
    {
        get
        {
            var count = 0;
            foreach (var item in items) count += item.Triangles;
            return count;
        }
    }

    public void MarkShownLevels()
    {
        foreach (var item in items) item.Renderer!.ShownLevels |= 1 << item.Level;
    }

    public void Gather(Camera camera, int allAbove)
    {
        Opaque.Clear();
        large.Clear();
        Transparent.Clear();
        Overlays.Clear();
        seen.Clear();
        Span<Plane> planes = stackalloc Plane[6];
        Camera.FillPlanes(camera.WorldToClip, planes);
        var viewPoint = ViewPoint.Of(camera);
        foreach (var renderer in Renderer.All)
            if ((camera.Mask >> renderer.Object.Layer & 1) != 0 && renderer.WorldBounds.Intersects(planes))
                seen.Add(renderer);
        for (var steps = 0; steps <= MaxCoarsening; steps++)
        {
            items.Clear();
            foreach (var renderer in seen) renderer.Collect(viewPoint with { AllAbove = allAbove << steps }, items);
            if (allAbove == 0 || Triangles <= TriangleBudget) break;
        }
        OffsetCoplanarSurfaces();
        Sort(viewPoint.Position, viewPoint.Forward, byPart: allAbove > 0);
        for (var i = 0; i < items.Count; i++)
        {
            var item = items[order[i]];
            (item.Material.Shader?.Queue switch
            {
                Queue.Transparent => Transparent,
                Queue.Overlay => Overlays,
                _ => FillsView(item.Renderer!, viewPoint) ? large : Opaque,
            }).Add(item);
        }
        Opaque.AddRange(large);
        Transparent.Reverse();
    }

    void OffsetCoplanarSurfaces()
    {
        coplanarOrders.Clear();
        foreach (var renderer in seen)
            if (renderer.CoplanarOrder is not 0 and var order && coplanarOrders.BinarySearch(order) is < 0 and var place)
                coplanarOrders.Insert(~place, order);
        if (coplanarOrders.Count < 2) return;
        foreach (ref var item in CollectionsMarshal.AsSpan(items))
            if (item.Renderer!.CoplanarOrder is not 0 and var order)
                item = item with { DepthOffset = CoplanarOffset * (coplanarOrders.Count - 1 - coplanarOrders.BinarySearch(order)) };
    }

    /// <summary>Returns the whole pixels that the objects can cover.</summary>
    public Rect FindCovered(in Matrix4x4 worldToClip, Vector2 sizePx)
    {
        var covered = new PixelBounds(worldToClip, sizePx);
        foreach (var renderer in seen) covered.Add(renderer.WorldBounds);
        return covered.Area;
    }

    /// <summary>Removes the items that lie outside a part of the picture, which is given in pixels.</summary>
    public void Restrict(in Matrix4x4 worldToClip, Vector2 sizePx, Rect part)
    {
        // Enlarges the part to all of the picture.
        var scale = sizePx / part.Size;
        var shift = (sizePx - part.Min - part.Max) / part.Size;
        var clipToPart = Matrix4x4.CreateScale(scale.X, scale.Y, 1) with { M41 = shift.X, M42 = shift.Y };
        Span<Plane> planes = stackalloc Plane[6];
        Camera.FillPlanes(worldToClip * clipToPart, planes);
        Restrict(Opaque, planes);
        Restrict(large, planes);
        Restrict(Transparent, planes);
        Restrict(Overlays, planes);
    }

    static void Restrict(List<DrawItem> items, ReadOnlySpan<Plane> planes)
    {
        var kept = 0;
        foreach (ref readonly var item in CollectionsMarshal.AsSpan(items))
            if (item.Renderer!.WorldBounds.Intersects(planes)) items[kept++] = item;
        items.RemoveRange(kept, items.Count - kept);
    }

    // Figures have too many triangles to transform them twice.
    static bool FillsView(Renderer renderer, in ViewPoint from) =>
        renderer is not SkinnedRenderer && from.IsFilledBy(renderer.WorldBounds);

    // Sorts front to back so that hidden surfaces fail the depth test before shading. The small offset keeps ties in order.
    // The parts of a thing hide each other, too, such as a bed and its quilt. But where two of them meet, their order decides the colour of
    // some pixels, so still pictures keep that of the mesh.
    void Sort(Vector3 position, Vector3 forward, bool byPart)
    {
        if (depths.Length < items.Count)
        {
            depths = new float[items.Count * 2];
            order = new int[items.Count * 2];
        }
        for (var i = 0; i < items.Count; i++)
        {
            order[i] = i;
            var item = items[i];
            var center = byPart && item is { Part: >= 0, Renderer: MeshRenderer, Material.Shader.Queue: Queue.Opaque }
                ? Vector3.Transform(item.Mesh.Parts[item.Part].CenterIn(item.Mesh), item.ToWorld)
                : item.Renderer!.WorldBounds.Center;
            depths[i] = Vector3.Dot(center - position, forward) + i * 1e-6f;
        }
        Array.Sort(depths, order, 0, items.Count);
    }
}
