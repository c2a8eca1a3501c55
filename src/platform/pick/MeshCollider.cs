using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Collides with the triangles of a mesh, such as the result of <see cref="SkinnedRenderer.Bake"/>. Only front faces are hit, unless
/// <see cref="TwoSided"/> is set.
/// </summary>
public sealed class MeshCollider : Collider
{
    [Template] public Mesh? Mesh { get; set; }
    [Template] public bool TwoSided { get; set; }

    public override Bounds WorldBounds => Mesh == null ? Bounds.Empty : Mesh.Bounds.Transformed(Transform.LocalToWorld);

    internal override bool Raycast(in Ray ray, float maxDistance, out Hit hit)
    {
        hit = default;
        if (Mesh == null || !ToLocal(ray, out var local)) return false;
        if (!MeshTriangles.Of(Mesh).Nearest(local, TwoSided, maxDistance, out var distance, out var triangle, out var normal)) return false;
        // Facing is decided in local space, because a mirroring transform reverses the winding in world space.
        if (Vector3.Dot(normal, local.Direction) > 0) normal = -normal;
        hit = new(this, ray.At(distance), NormalToWorld(normal), distance, triangle);
        return true;
    }

    /// <inheritdoc cref="MeshTriangles.Touches(in Matrix4x4, Vector3)"/>
    public bool Touches(in Matrix4x4 worldToBox, Vector3 boxExtents) =>
        Mesh != null && MeshTriangles.Of(Mesh).Touches(Transform.LocalToWorld * worldToBox, boxExtents);
}
