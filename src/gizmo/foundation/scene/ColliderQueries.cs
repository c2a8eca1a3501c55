namespace Zarn;

/// <summary>The scene queries that are answered by the platform's colliders.</summary>
static class ColliderQueries
{
    static readonly List<Collider> nearby = [];

    public static WorldObjectRayHit? Raycast(Ray ray, Collider? collider) =>
        collider != null && Physics.Ray(ray, collider, out var hit) ? new(hit) : null;

    /// <summary>The normal points up even if the ray comes from below, so that objects are always placed on top.</summary>
    public static WorldObjectRayHit? RaycastTerrain(Ray ray, Collider? collider)
    {
        if (collider == null || !Physics.Ray(ray, collider, out var hit)) return null;
        return new(hit.Normal.PointsSameDir(collider.Transform.Up) ? hit : hit with { Normal = -hit.Normal });
    }

    /// <summary>Lists an object once for each of its colliders that touches the box. Meshes count as surfaces, not as solids.</summary>
    public static bool OverlapBox(OBB box, List<SceneObject> objects)
    {
        objects.Clear();
        Physics.ListNear(Bounds.Around(Vector3.Zero, box.Size).Transformed(box.BoxToWorld), nearby);
        foreach (var collider in nearby)
            if (Touches(collider, box)) objects.Add(collider.Object);
        return objects.Count > 0;
    }

    static bool Touches(Collider collider, OBB box) => collider switch
    {
        BoxCollider other => box.IntersectsOBB(new(new AABB(other.Center, other.Size), other.Transform)),
        SphereCollider { WorldBounds: var bounds } => box.IntersectsSphere(new(bounds.Center, bounds.Extents.X)),
        MeshCollider mesh => mesh.Touches(box.WorldToBox, box.Extents),
        SkinCollider skin => skin.Touches(box.WorldToBox, box.Extents),
        _ => false,
    };
}
