/*
 * Tests rays against a sphere whose centre and radius are worked out from the transform on each
 * call, as its bounds are. Ray directions must have unit length, because projections onto them
 * serve as distances.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>A sphere, scaled by the object's largest axis. Rays that start inside it do not hit it.</summary>
public sealed class SphereCollider : Collider
{
    [Template] public Vector3 Center { get; set; }
    [Template] public float Radius { get; set; } = 0.5f;

    float WorldRadius
    {
        get
        {
            var scale = Vector3.Abs(Transform.WorldScale);
            // WorldScale keeps signs, hence the absolute values: radius 0.5 at scale (1, -3, 2)
            // gives 1.5.
            return Math.Abs(Radius) * Math.Max(scale.X, Math.Max(scale.Y, scale.Z));
        }
    }

    public override Bounds WorldBounds => Bounds.Around(Transform.ToWorld(Center), new(2 * WorldRadius));

    internal override bool Raycast(in Ray ray, float maxDistance, out Hit hit)
    {
        hit = default;
        var center = Transform.ToWorld(Center);
        var radius = WorldRadius;
        var toCenter = center - ray.Origin;
        var along = Vector3.Dot(toCenter, ray.Direction);
        var perpendicular = toCenter - ray.Direction * along;   // Stays precise for distant spheres, unlike distance² − along².
        var halfChordSquared = radius * radius - perpendicular.LengthSquared();
        if (halfChordSquared < 0 || toCenter.LengthSquared() <= radius * radius) return false;
        // With radius 0.5, along 5 and a perpendicular offset of 0.3, this is 5 - √0.16 = 4.6.
        var distance = along - MathF.Sqrt(halfChordSquared);
        // A sphere behind the origin gives a negative distance.
        if (distance <= 0 || distance >= maxDistance) return false;
        var point = ray.At(distance);
        // A sphere has no triangle index, so -1 is passed.
        hit = new(this, point, Maths.Normal(point - center), distance, -1);
        return true;
    }
}
