namespace Tovix.Platform;

/// <summary>Raycasts against all enabled colliders at their current transforms.</summary>
public static class Physics
{
    /// <summary>All layers except 2, which is hit only when a mask includes it explicitly.</summary>
    public const uint DefaultLayers = ~(1u << 2);

    /// <summary>Finds the nearest hit. <paramref name="max"/> is in metres, regardless of the length of the ray's direction.</summary>
    public static bool Ray(Ray ray, out Hit hit, float max = float.PositiveInfinity, uint layers = DefaultLayers) =>
        Ray(ray, Collider.All, out hit, max, layers);

    /// <summary>Finds the nearest hit among some colliders, such as those of <see cref="ListNear"/>.</summary>
    public static bool Ray(
        Ray ray, List<Collider> among, out Hit hit, float max = float.PositiveInfinity, uint layers = DefaultLayers)
    {
        hit = default;
        if (!TryNormalize(ref ray)) return false;
        var found = false;
        foreach (var collider in among)
        {
            if (!PassesBroadPhase(collider, ray, max, layers) || !collider.Raycast(ray, max, out var nearer)) continue;
            hit = nearer;
            max = nearer.Distance;
            found = true;
        }
        return found;
    }

    /// <summary>Tests a single collider, ignoring anything in front of it.</summary>
    public static bool Ray(Ray ray, Collider only, out Hit hit)
    {
        hit = default;
        return TryNormalize(ref ray) && only.IsOn && only.Raycast(ray, float.PositiveInfinity, out hit);
    }

    /// <summary>Returns one hit per collider, nearest first.</summary>
    public static List<Hit> RayAll(Ray ray, float max = float.PositiveInfinity, uint layers = DefaultLayers)
    {
        var hits = new List<Hit>();
        if (!TryNormalize(ref ray)) return hits;
        foreach (var collider in Collider.All)
            if (PassesBroadPhase(collider, ray, max, layers) && collider.Raycast(ray, max, out var hit)) hits.Add(hit);
        hits.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
        return hits;
    }

    /// <summary>Replaces the list's contents with the enabled colliders whose bounds touch a box.</summary>
    public static void ListNear(Bounds box, List<Collider> colliders, uint layers = DefaultLayers)
    {
        colliders.Clear();
        foreach (var collider in Collider.All)
            if (IsOnLayers(collider, layers) && box.Intersects(collider.WorldBounds)) colliders.Add(collider);
    }

    static bool TryNormalize(ref Ray ray)
    {
        var direction = Maths.Normal(ray.Direction);
        ray = ray with { Direction = direction };
        return direction != default && Maths.IsFinite(ray.Origin) && Maths.IsFinite(direction);
    }

    static bool PassesBroadPhase(Collider collider, in Ray ray, float max, uint layers) =>
        IsOnLayers(collider, layers) && Slabs.Intersect(collider.WorldBounds, ray, out var enter, out _) && enter <= max;

    static bool IsOnLayers(Collider collider, uint layers) => (layers >> collider.Object.Layer & 1) != 0;
}
