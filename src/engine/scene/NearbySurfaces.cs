/*
 * Collects the mesh and skin colliders near a space once, on construction, and answers ray and
 * overlap queries against that list alone. The list and the eye point are not refreshed, so a new
 * instance is needed after the camera or the surroundings change.
 */
using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The colliders around a new object, which it may stand on, touch or be hidden by.</summary>
sealed class NearbySurfaces
{
    readonly Vector3 eye = CameraCom.Get.View.Position;

    /// <param name="isIncluded">Selects the nodes whose surfaces count.</param>
    public NearbySurfaces(Bounds space, Predicate<ArchiveBase?> isIncluded)
    {
        Physics.ListNear(space, Colliders);
        // The predicate gets null for a collider with no ArchiveBase above it, and decides about
        // that case too.
        Colliders.RemoveAll(collider =>
            collider is not (MeshCollider or SkinCollider) || !isIncluded(collider.Object.Above<ArchiveBase>()));
    }

    public List<Collider> Colliders { get; } = [];

    public Hit? Below(Vector3 point) => Physics.Ray(new(point, -Vector3.UnitY), Colliders, out var hit) ? hit : null;

    /// <summary>
    /// The ray ends at the point, so surfaces behind it do not count.
    /// </summary>
    public bool Hide(Vector3 point) => Physics.Ray(new(eye, point - eye), Colliders, out _, Vector3.Distance(eye, point));

    public bool Touch(Bounds box)
    {
        // The box is axis-aligned, so moving its center to the origin is enough: with center (2,
        // 1, 0), the point (2.3, 1, 0) becomes (0.3, 0, 0), to be compared with the extents.
        var worldToBox = Matrix4x4.CreateTranslation(-box.Center);
        return Colliders.Exists(collider => collider.WorldBounds.Intersects(box) && collider switch
        {
            MeshCollider mesh => mesh.Touches(worldToBox, box.Extents),
            SkinCollider skin => skin.Touches(worldToBox, box.Extents),
            _ => false,
        });
    }
}
