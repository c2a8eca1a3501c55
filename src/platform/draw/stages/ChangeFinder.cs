using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>Finds the part of a camera's picture that differs from its last one.</summary>
sealed class ChangeFinder(Camera camera)
{
    const float MaxContactHeight = 0.8f;   // see groundOpenness in light.glsl

    // Of a sky.
    static readonly Bounds ground = new(new(-100, -0.01f, -100), new(100, 0, 100));

    OverlayList overlaysBefore = new();
    // Of the last picture.
    long nextChange;
    LightBlock light;
    (int Triangles, bool GroundFirst) order;

    /// <summary>What has to be drawn over the scene.</summary>
    public OverlayList Overlays { get; private set; } = new();

    /// <summary>Takes note of a picture that is about to be drawn, and returns the part that differs from the last one.</summary>
    /// <param name="onlyObjectsChanged">Whether the view, the lights and the set of objects are still the same.</param>
    /// <param name="groundFirst">Whether the ground is drawn before the objects.</param>
    public Rect Find(SceneList list, bool onlyObjectsChanged, bool groundFirst)
    {
        (Overlays, overlaysBefore) = (overlaysBefore, Overlays);
        Overlays.Record(camera);
        var changes = Drawing.SceneChanges;
        var first = nextChange;
        nextChange = changes.Next;
        var isKnown = onlyObjectsChanged && changes.IsKnownSince(first);
        isKnown &= !HasChanged(ref light, Drawing.Lights.Block);
        // Other levels of detail have other numbers of triangles.
        var newOrder = (list.Triangles, groundFirst);
        isKnown &= order == newOrder;
        order = newOrder;

        var pixels = new PixelBounds(camera.WorldToClip, camera.SizePx);
        if (isKnown)
        {
            for (var i = first; i < nextChange; i++) Add(changes[i], list, ref pixels);
            Overlays.AddChanges(overlaysBefore, ref pixels);
        }
        else pixels.AddAll();
        return pixels.Area;
    }

    static bool HasChanged(ref LightBlock before, LightBlock now)
    {
        now.ToContactMap = default;   // The contact map is fixed to the ground, so its size does not matter.
        var isSame = MemoryMarshal.AsBytes(new ReadOnlySpan<LightBlock>(in before)).SequenceEqual(
            MemoryMarshal.AsBytes(new ReadOnlySpan<LightBlock>(in now)));
        before = now;
        return !isSame;
    }

    static void Add(in SceneChange change, SceneList list, ref PixelBounds pixels)
    {
        pixels.Add(change.Area);
        if (change.Kind == ChangeKind.Object) AddShadows(change.Area, list, ref pixels);
        if (change.Kind == ChangeKind.Ground) AddSides(change.Area, list, ref pixels);
    }

    static void AddShadows(in Bounds bounds, SceneList list, ref PixelBounds pixels)
    {
        foreach (var (light, texel) in Drawing.Lights.ShadowLights)
        {
            var shadow = new ShadowVolume(light, texel, bounds);
            pixels.Add(shadow.PartOf(ground));
            foreach (var renderer in list.Seen) pixels.Add(shadow.PartOf(renderer.WorldBounds));
        }
    }

    // Contact shadows reach up the sides of what stands there.
    static void AddSides(in Bounds area, SceneList list, ref PixelBounds pixels)
    {
        var high = new Bounds(area.Min with { Y = -MaxContactHeight }, area.Max with { Y = MaxContactHeight });
        foreach (var renderer in list.Seen)
            if ((Drawing.CharacterLayers >> renderer.Object.Layer & 1) == 0 && renderer.WorldBounds.Intersects(high))
                pixels.Add(renderer.WorldBounds.Intersect(high));
    }
}
