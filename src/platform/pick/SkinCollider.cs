using System.Numerics;

namespace Tovix.Platform;

/// <summary>Collides with the <see cref="SkinnedRenderer"/> of the same object, in its current pose.</summary>
public sealed class SkinCollider : Collider
{
    SkinnedRenderer? Skin => field ??= Get<SkinnedRenderer>();

    public override Bounds WorldBounds => Skin is { IsOn: true } skin ? skin.WorldBounds : Bounds.Empty;

    internal override bool Raycast(in Ray ray, float maxDistance, out Hit hit)
    {
        hit = default;
        if (Skin is not { IsOn: true } skin || Raycast(skin, ray, maxDistance) is not var (distance, triangle, normal)) return false;
        hit = new(this, ray.At(distance), normal, distance, triangle);
        return true;
    }

    /// <summary>Finds the nearest front face of a skin in its current pose. The skin needs no collider.</summary>
    public static (float Distance, int Triangle, Vector3 Normal)? Raycast(SkinnedRenderer skin, in Ray ray, float maxDistance)
    {
        if (skin.Posed is not { } posed || !Slabs.Intersect(posed.Bounds, ray, out _, out _)) return null;
        return MeshTriangles.Of(posed).Nearest(ray, twoSided: false, maxDistance, out var distance, out var triangle, out var normal)
            ? (distance, triangle, Maths.Normal(normal))
            : null;
    }

    /// <inheritdoc cref="MeshTriangles.Touches(in Matrix4x4, Vector3)"/>
    public bool Touches(in Matrix4x4 worldToBox, Vector3 boxExtents) =>
        Skin is { IsOn: true, Posed: { } posed } && MeshTriangles.Of(posed).Touches(worldToBox, boxExtents);
}
