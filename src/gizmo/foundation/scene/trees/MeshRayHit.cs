namespace Zarn;

/// <summary>Where a ray meets a mesh, in world space.</summary>
public sealed class MeshRayHit(Ray ray, int hitTriangleIndex, float hitEnter, Vector3 hitNormal)
{
    public int HitTriangleIndex => hitTriangleIndex;
    public float HitEnter { get; } = hitEnter;
    public Vector3 HitPoint { get; } = ray.At(hitEnter);
    public Vector3 HitNormal { get; } = Maths.Normal(hitNormal);
}
