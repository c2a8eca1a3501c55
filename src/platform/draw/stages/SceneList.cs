using System.Numerics;
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>The culled and sorted draw items of one camera. Building it needs no GPU.</summary>
sealed class SceneList
{
    // A crowded view lowers all levels of detail by up to three steps, so that a few figures need not be as coarse as twenty must be.
    const int TriangleBudget = 80_000;
    const int MaxCoarsening = 3;

    readonly List<DrawItem> items = [];
    readonly List<Renderer> seen = [];
    readonly List<DrawItem> large = [];
    float[] depths = [];
    int[] order = [];
    int firstLarge;

    public List<DrawItem> Opaque { get; } = [];
    /// <summary>
    /// Those of <see cref="Opaque"/> that are rooms or other large things that fill the view. Much of them hides other parts of the same
    /// mesh, so their depth is worth drawing first.
    /// </summary>
    public ReadOnlySpan<DrawItem> Large => CollectionsMarshal.AsSpan(Opaque).Slice(firstLarge, large.Count);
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
        Sort(viewPoint.Position, viewPoint.Forward);
        for (var i = 0; i < items.Count; i++)
        {
            var item = items[order[i]];
            (item.Material.Shader?.Queue switch
            {
                Queue.Transparent => Transparent,
                Queue.Overlay => Overlays,
                _ => FillsView(item.Renderer!, viewPoint, camera.SizePx.Y) ? large : Opaque,
            }).Add(item);
        }
        firstLarge = Opaque.Count;
        Opaque.AddRange(large);
        Transparent.Reverse();
    }

    /// <summary>Returns the whole pixels that the objects can cover, or null if one reaches behind the camera.</summary>
    public Rect? FindCovered(in Matrix4x4 worldToClip, Vector2 sizePx)
    {
        const int Margin = 4;   // for outlines, and for pictures of a lower resolution
        var min = sizePx;
        var max = Vector2.Zero;
        foreach (var renderer in seen)
        {
            var (low, high) = renderer.WorldBounds;
            for (var i = 0; i < 8; i++)
            {
                var corner = new Vector3((i & 1) == 0 ? low.X : high.X, (i & 2) == 0 ? low.Y : high.Y, (i & 4) == 0 ? low.Z : high.Z);
                var clip = Vector4.Transform(corner, worldToClip);
                if (clip.W <= 0) return null;
                var pixel = (new Vector2(clip.X, clip.Y) / clip.W + Vector2.One) / 2 * sizePx;
                min = Vector2.Min(min, pixel);
                max = Vector2.Max(max, pixel);
            }
        }
        min = new Vector2(MathF.Floor(min.X), MathF.Floor(min.Y)) - new Vector2(Margin);
        max = new Vector2(MathF.Ceiling(max.X), MathF.Ceiling(max.Y)) + new Vector2(Margin);
        return new Rect(min, Vector2.Max(Vector2.Zero, max - min)).Intersect(new(Vector2.Zero, sizePx));
    }

    // Figures have too many triangles to transform them twice.
    static bool FillsView(Renderer renderer, in ViewPoint from, float viewHeight) =>
        renderer is not SkinnedRenderer && from.Pixels(renderer.WorldBounds.Center, renderer.WorldBounds.Size.Length()) > viewHeight;

    // Sorts front to back so that hidden surfaces fail the depth test before shading. The small offset keeps ties in order.
    void Sort(Vector3 position, Vector3 forward)
    {
        if (depths.Length < items.Count)
        {
            depths = new float[items.Count * 2];
            order = new int[items.Count * 2];
        }
        for (var i = 0; i < items.Count; i++)
        {
            order[i] = i;
            depths[i] = Vector3.Dot(items[i].Renderer!.WorldBounds.Center - position, forward) + i * 1e-6f;
        }
        Array.Sort(depths, order, 0, items.Count);
    }
}
