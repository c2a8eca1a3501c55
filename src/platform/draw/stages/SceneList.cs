using System.Numerics;

namespace Tovix.Platform;

/// <summary>What one camera draws, in order. Can be read without a graphics card.</summary>
sealed class SceneList
{
    readonly List<DrawItem> found = [];
    readonly List<Renderer> seen = [];
    float[] keys = [];
    int[] order = [];

    public List<DrawItem> Opaque { get; } = [];
    /// <summary>The furthest first.</summary>
    public List<DrawItem> Transparent { get; } = [];
    public List<DrawItem> Overlays { get; } = [];
    public IReadOnlyList<Renderer> Seen => seen;

    public void Gather(Camera camera, int allAbove)
    {
        Opaque.Clear();
        Transparent.Clear();
        Overlays.Clear();
        found.Clear();
        seen.Clear();
        Span<Plane> planes = stackalloc Plane[6];
        Camera.FillPlanes(camera.WorldToClip, planes);
        var from = ViewPoint.Of(camera) with { AllAbove = allAbove };
        foreach (var renderer in Renderer.All)
        {
            if ((camera.Mask >> renderer.Object.Layer & 1) == 0 || !DepthDrawing.Sees(planes, renderer.WorldBounds)) continue;
            seen.Add(renderer);
            renderer.Collect(from, found);
        }
        Sort(from.Position, from.Forward);
        for (var i = 0; i < found.Count; i++)
        {
            var item = found[order[i]];
            (item.Material.Shader?.Queue switch { Queue.Transparent => Transparent, Queue.Overlay => Overlays, _ => Opaque }).Add(item);
        }
        Transparent.Reverse();
    }

    // Nearest first, so that what lies behind costs no light; equal ones stay in their order.
    void Sort(Vector3 place, Vector3 forward)
    {
        if (keys.Length < found.Count) (keys, order) = (new float[found.Count * 2], new int[found.Count * 2]);
        for (var i = 0; i < found.Count; i++)
        {
            order[i] = i;
            keys[i] = Vector3.Dot(found[i].Renderer!.WorldBounds.Center - place, forward) + i * 1e-6f;
        }
        Array.Sort(keys, order, 0, found.Count);
    }
}
