/*
 * Moves a hierarchy, and turns it if asked, so that it rests on the surface described by the
 * config. Place picks a route by content, surface type and AlignAxis. Grid, mesh and sphere routes
 * end in SitOn, which rests the box on a plane; terrain routes end in Embed, which sinks the
 * bottom vertices into uneven ground. All share the root's transform: Box is measured anew at each
 * read, so a route must turn the root before measuring.
 */
using static Zarn.ObjectSurfaceSnap;
using SurfaceType = Zarn.ObjectSurfaceSnap.Type;

namespace Zarn;

/// <summary>One call of <see cref="SnapHierarchy"/>, with a method for each kind of surface.</summary>
sealed class SurfacePlacement(SceneObject root, SnapConfig config)
{
    static Vector3 Up => Vector3.UnitY;

    /// <summary>The hierarchy's box where it is now.</summary>
    OBB Box => ObjectBounds.CalcHierarchyWorldOBB(root, ObjectBounds.MeshesAndSprites);

    /// <summary>
    /// Place rules out null before it picks a route that reads this.
    /// </summary>
    SceneObject Surface => config.SurfaceObject!;

    public SnapResult Place()
    {
        if (!root.HierarchyHasMesh() && !root.HierarchyHasSprite()) return PlacePivot();
        if (!Box.IsValid) return default;
        if (config.SurfaceType == SurfaceType.SceneGrid) return OnGrid();
        if (config.SurfaceObject == null) return default;
        return config.SurfaceType switch
        {
            SurfaceType.StageTerrain or SurfaceType.TerrainMesh => config.AlignAxis ? AlignedOnTerrain() : OnTerrain(),
            SurfaceType.Mesh => config.AlignAxis ? AlignedOnMesh() : OnMesh(),
            SurfaceType.SphericalMesh => OnSphere(),
            _ => default,
        };
    }

    SnapResult PlacePivot()
    {
        var onPlane = config.SurfaceHitPlane.ProjectPoint(root.Transform.Position);
        root.Transform.Position = onPlane + config.SurfaceHitNormal * config.OffsetFromSurface;
        return new(config.SurfaceHitPlane, root.Transform.Position);
    }

    SnapResult OnGrid()
    {
        Align(config.SurfaceHitNormal);
        return SitOnHitPlane(Box.Center);
    }

    SnapResult OnMesh()
    {
        var center = Box.Center;
        return Raycast(center, -config.SurfaceHitNormal) is { } hit ? SitOn(hit.HitPlane, hit.HitPoint) : SitOnHitPlane(center);
    }

    SnapResult AlignedOnMesh()
    {
        var normal = config.SurfaceHitNormal;
        Align(normal);
        if (VerticesFacing(-normal) is not { Count: > 0 } underside) return default;
        var center = Vector3Ex.GetPointCloudCenter(underside);
        // Raises the ray's start by the length of the surface box's extents, so that an underside
        // sunk into the mesh does not start it below the face.
        var clearance = ObjectBounds.CalcMeshWorldAABB(Surface).Extents.Length();
        if (Raycast(center + normal * clearance, -normal) is not { } hit) return SitOnHitPlane(center);
        // The slope here can differ from where the caller's ray struck, so the root is turned
        // again before SitOn measures.
        Align(hit.HitNormal);
        return SitOn(hit.HitPlane, hit.HitPoint);
    }

    SnapResult OnSphere()
    {
        var center = Surface.Transform.Position;
        var normal = (root.Transform.Position - center).Normalized();
        // A root exactly at the sphere's centre gives no direction.
        if (normal == Vector3.Zero) normal = config.SurfaceHitNormal;
        Align(normal);
        // Half the largest scale serves as the radius: with scale (4, 4, 4), the centre at the
        // origin and the root at (0, 5, 0), the point is (0, 2, 0).
        var point = center + normal * Surface.Transform.WorldScale.GetMaxAbsComp() / 2;
        return SitOn(PlaneEx.FromNormalAndPoint(normal, point), point);
    }

    SnapResult OnTerrain()
    {
        if (Raycast(Box.Center, -Up) is not { } hit) return default;
        // The offset is 0 because Embed adds it. The vertices are gathered after this move, so
        // they match the new position.
        Move(CalculateSitOnSurfaceOffset(Box, hit.HitPlane, 0));
        return Embed(VerticesFacing(-hit.HitNormal), hit.HitNormal, hit.HitPoint);
    }

    SnapResult AlignedOnTerrain()
    {
        Align(Up);
        if (VerticesFacing(-Up) is not { Count: > 0 } underside) return default;
        if (Raycast(Vector3Ex.GetPointCloudCenter(underside) + Up * 0.001f, -Up) is not { } hit) return default;
        var normal = config.SurfaceType == SurfaceType.StageTerrain && Surface.Get<Terrain>() is { Data: not null } terrain
            ? terrain.GetInterpolatedNormal(hit.HitPoint)
            : hit.HitNormal;
        // The points were gathered before this turn, so they must follow it, and the lift below,
        // or Embed would measure gaps from stale positions.
        Align(normal).RotatePoints(underside, root.Transform.Position);

        // Embedding only moves down, so it starts from a little above the ground.
        var lift = CalculateSitOnSurfaceOffset(Box, PlaneEx.FromNormalAndPoint(Up, hit.HitPoint), 0.1f);
        Move(lift);
        Vector3Ex.OffsetPoints(underside, lift);
        return Embed(underside, normal, hit.HitPoint);
    }

    /// <summary>Lowers the hierarchy until none of the vertices hangs in the air.</summary>
    SnapResult Embed(List<Vector3> underside, Vector3 normal, Vector3 point)
    {
        // The largest gap decides: over flat ground, vertices 0.1 and 0.3 up both go down by 0.3,
        // leaving the first 0.2 beneath.
        Move(CalculateEmbedVector(underside, Surface, -Up, config.SurfaceType) + normal * config.OffsetFromSurface);
        return new(PlaneEx.FromNormalAndPoint(normal, point), point);
    }

    SnapResult SitOnHitPlane(Vector3 above) => SitOn(config.SurfaceHitPlane, config.SurfaceHitPlane.ProjectPoint(above));

    SnapResult SitOn(Plane plane, Vector3 point)
    {
        Move(CalculateSitOnSurfaceOffset(Box, plane, config.OffsetFromSurface));
        return new(plane, point);
    }

    void Move(Vector3 offset) => root.Transform.Position += offset;

    /// <summary>Returns the rotation that was applied.</summary>
    Quaternion Align(Vector3 normal) => config.AlignAxis ? root.Transform.Align(normal, config.AlignmentAxis) : Quaternion.Identity;

    WorldObjectRayHit? Raycast(Vector3 origin, Vector3 direction) =>
        CreateSurfaceRaycaster(config.SurfaceType, Surface, raycastReverse: true)?.Raycast(new(origin, direction));

    List<Vector3> VerticesFacing(Vector3 direction)
    {
        var box = Box;
        var face = BoxMath.GetMostAlignedFace(box.Center, box.Size, box.Rotation, direction);
        // For a box 2 deep along the face's axis, the slab takes 0.002 plus 0.01 on both sides,
        // 0.022 in all.
        return ObjectVertexCollect.CollectHierarchyVerts(root, face, collectBoxScale: 0.001f, collectEps: 0.01f);
    }
}
