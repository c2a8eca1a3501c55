namespace Zarn;

/// <summary>The scene queries that are answered by the platform's colliders.</summary>
static class ColliderQueries
{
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
        var bounds = new AABB(box.GetCornerPoints()).ToBounds();
        foreach (var collider in SceneObject.All<Collider>())
        {
            if (!collider.IsOn || (Physics.DefaultLayers & Layers.Mask(collider.Object.Layer)) == 0) continue;
            if (bounds.Intersects(collider.WorldBounds) && Touches(collider, box)) objects.Add(collider.Object);
        }
        return objects.Count > 0;
    }

    static bool Touches(Collider collider, OBB box) => collider switch
    {
        BoxCollider other => box.IntersectsOBB(new(new AABB(other.Center, other.Size), other.Transform)),
        SphereCollider { WorldBounds: var bounds } => box.IntersectsSphere(new(bounds.Center, bounds.Extents.X)),
        MeshCollider { Mesh: { } mesh } => Touches(mesh, collider.Transform, box),
        SkinCollider when collider.Get<SkinnedRenderer>() is { } skin => Touches(skin.Bake(), collider.Transform, box),
        _ => false,
    };

    static bool Touches(Mesh mesh, Transform transform, OBB box)
    {
        var worldToBox = Matrix4x4.CreateTranslation(-box.Center) * Matrix4x4.Transpose(box.RotationMatrix);
        var points = (transform.LocalToWorld * worldToBox).TransformPoints(mesh.Positions);
        return mesh.Parts.Where(part => part.Topology == Topology.Triangles).SelectMany(part => part.Indices.Chunk(3))
            .Any(triangle => triangle is [var a, var b, var c] && TriangleTouchesBox(points[a], points[b], points[c], box.Extents));
    }

    /// <summary>The separating axis test, for an axis-aligned box around the origin.</summary>
    static bool TriangleTouchesBox(Vector3 a, Vector3 b, Vector3 c, Vector3 extents)
    {
        foreach (var axis in (ReadOnlySpan<Vector3>)[Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ])
        {
            if (Separates(axis) || Separates(Vector3.Cross(axis, b - a)) || Separates(Vector3.Cross(axis, c - b))
                || Separates(Vector3.Cross(axis, a - c))) return false;
        }
        return !Separates(Vector3.Cross(b - a, c - a));

        bool Separates(Vector3 axis)
        {
            var along = new Vector3(axis.Dot(a), axis.Dot(b), axis.Dot(c));
            var reach = new Vector3(extents.Dot(axis.Abs()));
            return Vector3.GreaterThanAll(along, reach) || Vector3.LessThanAll(along, -reach);
        }
    }
}
