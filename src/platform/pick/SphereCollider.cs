using System.Numerics;

namespace Tovix.Platform;

/// <summary>A sphere; on a stretched object it takes the longest axis. A ray that begins inside does not hit it.</summary>
public sealed class SphereCollider : Collider
{
    [Template] public Vector3 Center { get; set; }
    [Template] public float Radius { get; set; } = 0.5f;

    float WorldRadius
    {
        get
        {
            var scale = Vector3.Abs(Transform.WorldScale);
            return Math.Abs(Radius) * Math.Max(scale.X, Math.Max(scale.Y, scale.Z));
        }
    }

    public override Bounds WorldBounds => Bounds.Around(Transform.ToWorld(Center), new(2 * WorldRadius));

    internal override bool Meets(in Ray ray, float max, out Hit hit)
    {
        hit = default;
        var (center, radius) = (Transform.ToWorld(Center), WorldRadius);
        var toCenter = center - ray.Origin;
        var along = Vector3.Dot(toCenter, ray.Direction);
        var aside = toCenter - ray.Direction * along;   // exact for far spheres, where d² − along² is not
        var half = radius * radius - aside.LengthSquared();
        if (half < 0 || toCenter.LengthSquared() <= radius * radius) return false;
        var distance = along - MathF.Sqrt(half);
        if (distance <= 0 || distance >= max) return false;
        var point = ray.At(distance);
        hit = new(this, point, Maths.Normal(point - center), distance, -1);
        return true;
    }
}
