namespace Zarn;

/// <summary>Sets a hierarchy down on a surface that the caller's ray has hit.</summary>
public static class ObjectSurfaceSnap
{
    public enum Type { StageTerrain, Mesh, TerrainMesh, SphericalMesh, SceneGrid }

    public record struct SnapConfig
    {
        /// <summary>Whether the root is turned so that its <see cref="AlignmentAxis"/> follows the surface normal.</summary>
        public bool AlignAxis { get; set; }
        public TransformAxis AlignmentAxis { get; set; }
        public Type SurfaceType { get; set; }
        public float OffsetFromSurface { get; set; }
        public Vector3 SurfaceHitPoint { get; set; }
        public Vector3 SurfaceHitNormal { get; set; }
        public Plane SurfaceHitPlane { get; set; }

        /// <summary>Null for the scene grid.</summary>
        public SceneObject? SurfaceObject { get; set; }

        public readonly bool IsSurfaceMesh => SurfaceType is Type.Mesh or Type.TerrainMesh or Type.SphericalMesh;
    }

    /// <summary>The default value is the failure.</summary>
    public readonly record struct SnapResult(Plane SittingPlane, Vector3 SittingPoint)
    {
        public bool Success { get; } = true;
    }

    /// <summary>Moves the root along the surface's normal, not to the hit point. It may have been turned even if the snap fails.</summary>
    public static SnapResult SnapHierarchy(SceneObject root, SnapConfig config) => new SurfacePlacement(root, config).Place();

    /// <inheritdoc cref="CalculateSitOnSurfaceOffset(OBB, Plane, float)"/>
    public static Vector3 CalculateSitOnSurfaceOffset(AABB box, Plane surfacePlane, float offsetFromSurface) =>
        CalculateSitOnSurfaceOffset(new OBB(box), surfacePlane, offsetFromSurface);

    /// <summary>The movement after which the box's lowest corner lies <paramref name="offsetFromSurface"/> above the plane.</summary>
    public static Vector3 CalculateSitOnSurfaceOffset(OBB box, Plane surfacePlane, float offsetFromSurface) =>
        surfacePlane.Normal * (offsetFromSurface - box.GetCornerPoints().Min(corner => surfacePlane.GetDistanceToPoint(corner)));

    /// <summary>The movement along the direction after which none of the points is left above the surface.</summary>
    public static Vector3 CalculateEmbedVector(IEnumerable<Vector3> points, SceneObject surfaceObject, Vector3 embedDirection,
        Type surfaceType)
    {
        if (CreateSurfaceRaycaster(surfaceType, surfaceObject, raycastReverse: false) is not { } surface) return Vector3.Zero;
        var largestGap = 0f;
        foreach (var point in points)
        {
            var isBeneath = surface.Raycast(new(point, -embedDirection)) != null;
            if (!isBeneath && surface.Raycast(new(point, embedDirection)) is { } hit)
                largestGap = Math.Max(largestGap, Vector3.Distance(point, hit.HitPoint));
        }
        return embedDirection * largestGap;
    }

    /// <summary>Null for the scene grid, which is no object.</summary>
    public static SurfaceRaycaster? CreateSurfaceRaycaster(Type surfaceType, SceneObject surfaceObject, bool raycastReverse) =>
        surfaceType switch
        {
            Type.Mesh or Type.TerrainMesh or Type.SphericalMesh => new MeshSurfaceRaycaster(surfaceObject),
            Type.StageTerrain => new TerrainSurfaceRaycaster(surfaceObject, raycastReverse),
            _ => null,
        };
}
