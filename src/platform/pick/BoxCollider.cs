/*
 * Intersects the ray with the box in local space and returns the hit in world space. The local ray
 * keeps the world ray's parameter, so the entry value is also the world distance.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>A box in the object's local space. Rays that start inside it do not hit it.</summary>
public sealed class BoxCollider : Collider
{
    [Template] public Vector3 Center { get; set; }
    [Template] public Vector3 Size { get; set; } = Vector3.One;

    Bounds Box => Bounds.Around(Center, Vector3.Abs(Size));

    public override Bounds WorldBounds => Box.Transformed(Transform.LocalToWorld);

    internal override bool Raycast(in Ray ray, float maxDistance, out Hit hit)
    {
        hit = default;
        if (!ToLocal(ray, out var local) || !Slabs.Intersect(Box, local, out var enter, out _) || enter <= 0 || enter >= maxDistance)
            return false;
        // In units of half the size, the axis of the face that was hit is largest, near 1 or -1.
        // With Size (2, 4, 2) centred at zero, a hit at (1, 1, 0) gives (1, 0.5, 0), so the normal
        // is +X. The floor avoids dividing by zero.
        var offset = (local.At(enter) - Center) / Vector3.Max(Vector3.Abs(Size) / 2, new(1e-9f));
        var magnitude = Vector3.Abs(offset);
        var normal = magnitude.X >= magnitude.Y && magnitude.X >= magnitude.Z ? Vector3.UnitX * MathF.Sign(offset.X)
            : magnitude.Y >= magnitude.Z ? Vector3.UnitY * MathF.Sign(offset.Y) : Vector3.UnitZ * MathF.Sign(offset.Z);
        hit = new(this, ray.At(enter), NormalToWorld(normal), enter, -1);
        return true;
    }
}
