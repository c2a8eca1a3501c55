using System.Numerics;

namespace Tovix.Platform;

/// <summary>What throws shadows for cameras with one mask, looked at once before their maps.</summary>
sealed class Casters
{
    public List<Renderer> Items { get; } = [];

    /// <summary>The newest change of a place or a shape among them.</summary>
    public long Version { get; private set; }

    /// <summary>Tells one set of casters from another, whatever was shown and hidden in between.</summary>
    public int Identity { get; private set; }

    public void Gather(uint mask)
    {
        Items.Clear();
        (Version, Identity) = (0, 0);
        foreach (var renderer in Renderer.All)
        {
            if (!renderer.CastShadows || (mask >> renderer.Object.Layer & 1) == 0) continue;
            Items.Add(renderer);
            Identity += HashCode.Combine(renderer.Id);
            Version = Math.Max(Version, renderer.PlaceVersion);
        }
    }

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
            var size = bounds.Size;
            if (bounds.IsEmpty || Math.Max(size.X, Math.Max(size.Y, size.Z)) > distance) continue;
            if (Vector3.Distance(place, Vector3.Clamp(place, bounds.Min, bounds.Max)) > distance) continue;
            around = around.With(bounds.Through(worldToLight));
        }
        return around.IsEmpty && Items.Count > 0 ? Bounds.Around(Vector3.Transform(place, worldToLight), new(distance)) : around;
    }
}
