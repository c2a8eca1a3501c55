namespace Tovix.Platform;

/// <summary>
/// Finds the part of a picture that differs from the last one, if that was of the same camera and nothing but renderers has changed since.
/// </summary>
sealed class ChangeFinder(Camera camera)
{
    const float MaxContactHeight = 0.8f;   // see groundOpenness in light.glsl

    // Of a sky.
    static readonly Bounds ground = new(new(-100, -0.01f, -100), new(100, 0, 100));

    OverlayList overlaysBefore = new();
    long picture = -1;
    (int Coarsening, int PendingLods, bool GroundFirst) order;

    /// <summary>What has to be drawn over the scene.</summary>
    public OverlayList Overlays { get; private set; } = new();

    /// <summary>Takes note of a picture that is about to be drawn, and returns the part that differs from the last one.</summary>
    /// <param name="changed">The renderers that have changed since; null if anything else has.</param>
    /// <param name="groundFirst">Whether the ground is drawn before the objects.</param>
    public Rect Find(SceneList list, List<Renderer>? changed, bool groundFirst)
    {
        (Overlays, overlaysBefore) = (overlaysBefore, Overlays);
        Overlays.Record(camera);
        var lights = Drawing.Lights;
        var newOrder = (list.Coarsening, LodGenerator.Pending, groundFirst);
        var isKnown = changed != null && lights.Pictures == picture + 1 && !lights.HasChanged && newOrder == order;
        picture = lights.Pictures;
        order = newOrder;

        var pixels = new PixelBounds(camera.WorldToClip, camera.SizePx);
        if (!isKnown)
        {
            foreach (var renderer in Renderer.All) renderer.TakeChange();
            pixels.AddAll();
            return pixels.Area;
        }
        foreach (var renderer in changed!) Add(renderer.TakeChange(), list, ref pixels);
        pixels.Add(lights.ChangedFigures);
        AddGround(lights.ChangedGround, list, ref pixels);
        Overlays.AddChanges(overlaysBefore, ref pixels);
        return pixels.Area;
    }

    static void Add(in Bounds bounds, SceneList list, ref PixelBounds pixels)
    {
        if (bounds.IsEmpty) return;
        pixels.Add(bounds);
        foreach (var (light, texel) in Drawing.Lights.ShadowLights)
        {
            var shadow = new ShadowVolume(light, texel, bounds);
            pixels.Add(shadow.PartOf(ground));
            foreach (var renderer in list.Seen) pixels.Add(shadow.PartOf(renderer.WorldBounds));
        }
    }

    // Contact shadows reach up the sides of what stands there.
    static void AddGround(in Bounds area, SceneList list, ref PixelBounds pixels)
    {
        if (area.IsEmpty) return;
        pixels.Add(area);
        var high = new Bounds(area.Min with { Y = -MaxContactHeight }, area.Max with { Y = MaxContactHeight });
        foreach (var renderer in list.Seen)
            if ((Drawing.CharacterLayers >> renderer.Object.Layer & 1) == 0 && renderer.WorldBounds.Intersects(high))
                pixels.Add(renderer.WorldBounds.Intersect(high));
    }
}
