namespace Tovix.Platform;

/// <summary>The surface of the <see cref="SkinnedRenderer"/> on the same object, in the pose in which it stands when a ray comes.</summary>
public sealed class SkinCollider : Collider
{
    SkinnedRenderer? Skin => field ??= Get<SkinnedRenderer>();

    public override Bounds WorldBounds => Skin is { IsOn: true } skin ? skin.WorldBounds : Bounds.Empty;

    internal override bool Meets(in Ray ray, float max, out Hit hit)
    {
        hit = default;
        if (Skin is not { IsOn: true, Posed: { } posed }) return false;
        if (!MeshRays.Of(posed).Nearest(ray, twoSided: false, max, out var distance, out var triangle, out var normal)) return false;
        hit = new(this, ray.At(distance), Maths.Normal(normal), distance, triangle);
        return true;
    }
}
