namespace Zarn;

public static class ObjectSpawnUtil
{
    static readonly ObjectBounds.QueryConfig BoundsConfig = new(WorldObjectTypeHelper.AllCombined, NoVolumeSize: Vector3.One);
    static readonly SceneRaycastFilter MeshesOnly = new() { AllowedObjectTypes = { WorldObjectType.Mesh } };

    /// <summary>
    /// Copies an object onto the first mesh in the middle of the camera's view. If there is none, the copy floats at the distance where
    /// its diameter is <paramref name="objectSize"/> times that distance. Returns null if the source has no bounds.
    /// </summary>
    public static SceneObject? SpawnInFrontOfCamera(SceneObject source, Camera camera, float objectSize)
    {
        var bounds = ObjectBounds.CalcHierarchyWorldAABB(source, BoundsConfig);
        if (!bounds.IsValid) return null;
        var sphere = new Sphere(bounds);
        var sight = new Ray(camera.Transform.Position, camera.Transform.Forward);
        var distance = Math.Max(camera.Near + sphere.Radius, sphere.Radius / (objectSize / 2));

        var copy = source.Copy();
        copy.Transform.Position = sight.At(distance) + source.Transform.Position - sphere.Center;
        copy.Transform.Rotation = source.Transform.Rotation;
        if (ZarnScene.Get?.Raycast(sight, SceneRaycastPrecision.BestFit, MeshesOnly).ObjectHit is not { } hit) return copy;

        var box = ObjectBounds.CalcHierarchyWorldOBB(copy, BoundsConfig);
        var sitOffset = ObjectSurfaceSnap.CalculateSitOnSurfaceOffset(box with { Center = hit.HitPoint }, hit.HitPlane, 0);
        ObjectSnap.Snap(copy, box.Center, hit.HitPoint + sitOffset);
        return copy;
    }
}
