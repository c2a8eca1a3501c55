namespace Tovix.Platform;

/// <summary>Collides with the <see cref="SkinnedRenderer"/> of the same object, in its current pose.</summary>
public sealed class SkinCollider : Collider
{
    SkinnedRenderer? Skin => field ??= Get<SkinnedRenderer>();

    public override Bounds WorldBounds => Skin is { IsOn: true } skin ? skin.WorldBounds : Bounds.Empty;

    internal override bool Raycast(in Ray ray, float maxDistance, out Hit hit)
    {
        hit = default;
        if (Skin is not { IsOn: true, Posed: { } posed }) return false;
        if (!MeshRays.Of(posed).Nearest(ray, twoSided: false, maxDistance, out var distance, out var triangle, out var normal))
            return false;
        hit = new(this, ray.At(distance), Maths.Normal(normal), distance, triangle);
        return true;
    }
}
