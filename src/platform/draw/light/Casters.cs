using System.Numerics;

namespace Tovix.Platform;

/// <summary>What throws shadows for cameras with one mask, looked at once before their maps.</summary>
sealed class Casters
{
    const float EndlessFrom = 8;   // times the distance of shadows

    public List<Renderer> Items { get; } = [];

    /// <summary>The newest change of a place or a shape among them.</summary>
    public long Version { get; private set; }

    /// <summary>Tells one set of casters from another, whatever was shown and hidden in between.</summary>
    public int Identity { get; private set; }

    public void Gather(uint mask)
    {
        Clear();
        foreach (var renderer in Renderer.All)
            if (renderer.CastShadows && (mask >> renderer.Object.Layer & 1) != 0) Add(renderer);
    }

    /// <summary>Only the houses and walls among others: too wide for the map near the camera, but no endless grounds.</summary>
    public void GatherWide(Casters all, float distance)
    {
        Clear();
        foreach (var renderer in all.Items)
            if (Width(renderer.WorldBounds) is var width && width > distance && width < distance * EndlessFrom) Add(renderer);
    }

    void Clear()
    {
        Items.Clear();
        (Version, Identity) = (0, 0);
    }

    void Add(Renderer renderer)
    {
        Items.Add(renderer);
        Identity += HashCode.Combine(renderer.Id);
        Version = Math.Max(Version, renderer.PlaceVersion);
    }

    static float Width(in Bounds bounds) => bounds.IsEmpty ? 0 : Math.Max(bounds.Size.X, Math.Max(bounds.Size.Y, bounds.Size.Z));

    /// <summary>
    /// All that stands within a distance of the camera, in the space of a light. What is wider than that, grounds and walls,
    /// does not count: it would spread the map over everything. It still throws its shadow into it.
    /// </summary>
    public Bounds Around(Vector3 place, float distance, in Matrix4x4 worldToLight)
    {
        var around = Bounds.Empty;
        foreach (var renderer in Items)
        {
            var bounds = renderer.WorldBounds;
            if (bounds.IsEmpty || Width(bounds) > distance) continue;
            if (Vector3.Distance(place, Vector3.Clamp(place, bounds.Min, bounds.Max)) > distance) continue;
            around = around.With(bounds.Transformed(worldToLight));
        }
        return around.IsEmpty && Items.Count > 0 ? Bounds.Around(Vector3.Transform(place, worldToLight), new(distance)) : around;
    }

    /// <summary>All of them, wherever the camera is, in the space of a light.</summary>
    public Bounds Whole(in Matrix4x4 worldToLight)
    {
        var whole = Bounds.Empty;
        foreach (var renderer in Items) whole = whole.With(renderer.WorldBounds.Transformed(worldToLight));
        return whole;
    }
}
