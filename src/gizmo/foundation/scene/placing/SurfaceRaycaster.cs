namespace Zarn;

/// <summary>Casts rays at one surface object through the <see cref="ZarnScene"/>.</summary>
public abstract class SurfaceRaycaster
{
    public abstract WorldObjectRayHit? Raycast(Ray ray);
}

public sealed class MeshSurfaceRaycaster(SceneObject surfaceObject) : SurfaceRaycaster
{
    public override WorldObjectRayHit? Raycast(Ray ray) => ZarnScene.Get?.RaycastMeshObject(ray, surfaceObject);
}

/// <summary>With <paramref name="raycastReverse"/>, a ray that misses is tried again in the opposite direction.</summary>
public sealed class TerrainSurfaceRaycaster(SceneObject surfaceObject, bool raycastReverse) : SurfaceRaycaster
{
    public override WorldObjectRayHit? Raycast(Ray ray) => raycastReverse
        ? ZarnScene.Get?.RaycastTerrainObjectReverseIfFail(ray, surfaceObject)
        : ZarnScene.Get?.RaycastTerrainObject(ray, surfaceObject);
}
