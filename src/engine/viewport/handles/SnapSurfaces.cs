using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Finds the surfaces that a dragged transform can snap to: those of all scene nodes, except what moves with the drag.
/// A hand can snap to the hip of its own figure, but not to its own arm, where each step would lift it toward the camera.
/// </summary>
readonly struct SnapSurfaces(Transform target)
{
    const int BonesPerVertex = 4;
    const float SkipMetres = 0.001f;   // a ray restarts this far behind a skipped triangle
    const int MaxSkippedTriangles = 16;

    readonly Transform moving = MovingRoot(target);

    /// <summary>
    /// Of the usable hits along the ray, the one nearest to <paramref name="position"/>. Of a figure, only the front one counts: the others
    /// are skin below its clothes.
    /// </summary>
    public Hit? GetNearHit(Ray ray, Vector3 position, float maxMetres)
    {
        Hit? nearest = null;
        var nearestDistance = float.MaxValue;
        foreach (var candidate in Physics.RayAll(ray, maxMetres))
        {
            if (!IsUsable(candidate.Object) || SkipMovingSkin(ray, candidate) is not { } hit) continue;
            var distance = Vector3.DistanceSquared(hit.Point, position);
            var isNearer = nearest is { } other && hit.Object.Above<GoEntity>() == other.Object.Above<GoEntity>()
                ? Vector3.DistanceSquared(hit.Point, ray.Origin) < Vector3.DistanceSquared(other.Point, ray.Origin)
                : distance < nearestDistance;
            if (!isNearer) continue;
            nearest = hit;
            nearestDistance = distance;
        }
        return nearest;
    }

    /// <summary>The vertex nearest to the hit point. Measured from the target's depth instead, a hidden corner could win.</summary>
    public Vector3? NearestVertex(Hit hit)
    {
        var skinned = hit.Object.Get<SkinnedRenderer>();
        var mesh = skinned?.Bake() ?? hit.Object.Get<MeshRenderer>()?.Mesh ?? (hit.Collider as MeshCollider)?.Mesh;
        if (mesh == null) return null;
        var meshToWorld = hit.Object.Transform.LocalToWorld;
        Vector3? nearest = null;
        var nearestDistance = float.MaxValue;
        for (var i = 0; i < mesh.Positions.Length; i++)
        {
            var vertex = Vector3.Transform(mesh.Positions[i], meshToWorld);
            var distance = Vector3.DistanceSquared(vertex, hit.Point);
            if (distance >= nearestDistance || skinned != null && IsMoving(skinned, i)) continue;
            nearest = vertex;
            nearestDistance = distance;
        }
        return nearest;
    }

    /// <summary>The topmost transform that the drag moves: for an IK handle, the first bone of its chain.</summary>
    public static Transform MovingRoot(Transform target) => target.Get<IKCtrl>() switch
    {
        { ccd: { } chain } => chain.Bones[0],
        { Kind: HandleKind.End, targetBone.Parent.Parent: { } upperLimb } => upperLimb,
        { Kind: HandleKind.Bend, targetBone.Parent: { } upperLimb } => upperLimb,
        { targetBone: { } bone } => bone,
        _ => target,
    };

    // The target's own node counts only if it is a figure. Any other node, such as a path, moves along with its dragged part.
    bool IsUsable(SceneObject surface) => !ObjSelectCom.Get.IsDraggedAlong(surface.Transform, moving)
        && surface.Above<GoEntity>() is { } entity
        && (entity != target.Object.Above<GoEntity>() || entity.Get<ArchiveActor>() != null);

    /// <summary>A whole body is one collider, so the ray has to continue through the moving limb to find what lies behind it.</summary>
    Hit? SkipMovingSkin(Ray ray, Hit hit)
    {
        if (hit.Object.Get<SkinnedRenderer>() is not { Mesh: { } mesh } skinned || hit.Triangle < 0) return hit;
        for (var i = 0; i < MaxSkippedTriangles; i++)
        {
            if (!IsMoving(skinned, FirstVertex(mesh, hit.Triangle))) return hit;
            if (!Physics.Ray(ray with { Origin = hit.Point + ray.Direction * SkipMetres }, hit.Collider, out hit)) break;
        }
        return null;
    }

    /// <summary>Whether most of the vertex's skin weight is on bones that the drag moves.</summary>
    bool IsMoving(SkinnedRenderer skinned, int vertex)
    {
        if (skinned.Mesh?.Skin is not { } skin) return false;
        var weight = 0f;
        for (var i = vertex * BonesPerVertex; i < (vertex + 1) * BonesPerVertex; i++)
            if (skinned.Bones.ElementAtOrDefault(skin.Bones[i])?.IsWithin(moving) == true) weight += skin.Weights[i];
        return weight > 0.5f;
    }

    static int FirstVertex(Mesh mesh, int triangle)
    {
        foreach (var part in mesh.Parts)
        {
            if (part.Topology != Topology.Triangles) continue;
            if (triangle < part.Indices.Length / 3) return part.Indices[triangle * 3];
            triangle -= part.Indices.Length / 3;
        }
        throw new ArgumentOutOfRangeException(nameof(triangle));
    }
}
