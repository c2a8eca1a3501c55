using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The triangles of a mesh where the object stands: a shared mesh, or a posed figure's
/// <see cref="SkinnedRenderer.Bake"/>. Only drawn front faces are hit.
/// </summary>
public sealed class MeshCollider : Collider
{
    [Template] public Mesh? Mesh { get; set; }
    [Template] public bool TwoSided { get; set; }

    public override Bounds WorldBounds => Mesh == null ? Bounds.Empty : Mesh.Bounds.Transformed(Transform.LocalToWorld);

    internal override bool Meets(in Ray ray, float max, out Hit hit)
    {
        hit = default;
        if (Mesh == null || !ToLocal(ray, out var local)) return false;
        if (!MeshRays.Of(Mesh).Nearest(local, TwoSided, max, out var distance, out var triangle, out var normal)) return false;
        // Under a mirroring matrix the drawn fronts change their winding, so the own space decides which side is the front.
        if (Vector3.Dot(normal, local.Direction) > 0) normal = -normal;
        hit = new(this, ray.At(distance), NormalToWorld(normal), distance, triangle);
        return true;
    }
}
