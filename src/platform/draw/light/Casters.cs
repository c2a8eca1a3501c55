using System.Numerics;

namespace Tovix.Platform;

/// <summary>The shadow casters for one culling mask, collected once before the shadow maps are rendered.</summary>
sealed class Casters
{
    const float GroundPlaneWidth = 8;   // in multiples of the shadow distance

    public List<Renderer> Items { get; } = [];

    /// <summary>The version of the latest transform or geometry change among the casters.</summary>
    public long Version { get; private set; }

    /// <summary>An order-independent hash of the set, so hiding and showing a caster again gives the same value.</summary>
    public int Identity { get; private set; }

    public void Gather(uint mask)
    {
        Clear();
        foreach (var renderer in Renderer.All)
            if (renderer.CastShadows && (mask >> renderer.Object.Layer & 1) != 0 && !renderer.WorldBounds.IsEmpty) Add(renderer);
    }

    /// <summary>Collects only large casters such as buildings: too wide for the near shadow map, but smaller than ground planes.</summary>
    public void GatherWide(Casters all, float distance)
    {
        Clear();
        foreach (var renderer in all.Items)
            if (Width(renderer.WorldBounds) is var width && width > distance && width < distance * GroundPlaneWidth) Add(renderer);
    }

    /// <summary>Collects the casters that have changed after a version, or those that have not.</summary>
    public void GatherChanged(Casters all, long since, bool changed)
    {
        Clear();
        foreach (var renderer in all.Items)
            if (VersionOf(renderer) > since == changed) Add(renderer);
    }

    void Clear()
    {
        Items.Clear();
        Version = 0;
        Identity = 0;
    }

    void Add(Renderer renderer)
    {
        Items.Add(renderer);
        Identity += HashCode.Combine(renderer.Id);
        Version = Math.Max(Version, VersionOf(renderer));
    }

    static long VersionOf(Renderer renderer) => Math.Max(renderer.GeometryVersion, renderer.MaterialsVersion);

    static float Width(in Bounds bounds) => Math.Max(bounds.Size.X, Math.Max(bounds.Size.Y, bounds.Size.Z));

    /// <summary>
    /// The light-space bounds of the casters within a distance of the camera. Casters wider than that distance (ground, walls) are left
    /// out because they would dilute the map's resolution; they still cast shadows into it.
    /// </summary>
    public Bounds Around(Vector3 position, float distance, in Matrix4x4 worldToLight)
    {
        var nearby = Bounds.Empty;
        foreach (var renderer in Items)
        {
            var bounds = renderer.WorldBounds;
            if (Width(bounds) > distance) continue;
            if (Vector3.Distance(position, Vector3.Clamp(position, bounds.Min, bounds.Max)) > distance) continue;
            nearby = nearby.With(bounds.Transformed(worldToLight));
        }
        return nearby.IsEmpty && Items.Count > 0 ? Bounds.Around(Vector3.Transform(position, worldToLight), new(distance)) : nearby;
    }

    /// <summary>The light-space bounds of all casters.</summary>
    public Bounds Whole(in Matrix4x4 worldToLight)
    {
        var total = Bounds.Empty;
        foreach (var renderer in Items) total = total.With(renderer.WorldBounds.Transformed(worldToLight));
        return total;
    }
}
