namespace Tovix.Platform;

/// <summary>Ray queries over all colliders that are on, where they stand at this moment.</summary>
public static class Physics
{
    /// <summary>All layers but 2, which is hit only when a mask names it.</summary>
    public const uint DefaultLayers = ~(1u << 2);

    /// <summary>The nearest hit. <paramref name="max"/> in metres, whatever the length of the ray's direction.</summary>
    public static bool Ray(Ray ray, out Hit hit, float max = float.PositiveInfinity, uint layers = DefaultLayers)
    {
        hit = default;
        if (!Prepare(ref ray)) return false;
        var found = false;
        foreach (var collider in Collider.All)
        {
            if (!Reaches(collider, ray, max, layers) || !collider.Meets(ray, max, out var nearer)) continue;
            (hit, max, found) = (nearer, nearer.Distance, true);
        }
        return found;
    }

    /// <summary>Where the ray meets this one, whatever stands before it.</summary>
    public static bool Ray(Ray ray, Collider only, out Hit hit)
    {
        hit = default;
        return Prepare(ref ray) && only.IsOn && only.Meets(ray, float.PositiveInfinity, out hit);
    }

    /// <summary>One hit for each collider, the nearest first.</summary>
    public static List<Hit> RayAll(Ray ray, float max = float.PositiveInfinity, uint layers = DefaultLayers)
    {
        var hits = new List<Hit>();
        if (!Prepare(ref ray)) return hits;
        foreach (var collider in Collider.All)
            if (Reaches(collider, ray, max, layers) && collider.Meets(ray, max, out var hit)) hits.Add(hit);
        hits.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
        return hits;
    }

    static bool Prepare(ref Ray ray)
    {
        var direction = Maths.Normal(ray.Direction);
        ray = ray with { Direction = direction };
        return direction != default && Maths.IsFinite(ray.Origin) && Maths.IsFinite(direction);
    }

    static bool Reaches(Collider collider, in Ray ray, float max, uint layers) =>
        (layers >> collider.Object.Layer & 1) != 0 && Slabs.Cross(collider.WorldBounds, ray, out var enter, out _) && enter <= max;
}
