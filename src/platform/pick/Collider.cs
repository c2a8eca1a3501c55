using System.Numerics;

namespace Tovix.Platform;

/// <summary>A shape that rays can hit while the component is enabled. Transform changes take effect immediately.</summary>
public abstract class Collider : Component
{
    static readonly List<Collider> all = [];

    internal static List<Collider> All => all;

    public abstract Bounds WorldBounds { get; }

    protected override void TurnedOn() => all.Add(this);
    protected override void TurnedOff() => all.Remove(this);

    /// <summary>Finds the nearest hit closer than <paramref name="maxDistance"/>. The ray's direction must be normalized.</summary>
    internal abstract bool Raycast(in Ray ray, float maxDistance, out Hit hit);

    // The local direction is deliberately not normalized, so that a ray parameter means the same point in both spaces.
    private protected bool ToLocal(in Ray ray, out Ray local)
    {
        local = default;
        if (!Matrix4x4.Invert(Transform.LocalToWorld, out var worldToLocal)) return false;
        local = new(Vector3.Transform(ray.Origin, worldToLocal), Vector3.TransformNormal(ray.Direction, worldToLocal));
        return true;
    }

    /// <summary>Uses the inverse transpose, which keeps normals perpendicular under non-uniform scale.</summary>
    private protected Vector3 NormalToWorld(Vector3 normal) =>
        Maths.Normal(Vector3.TransformNormal(normal, Matrix4x4.Transpose(Transform.WorldToLocal)));
}
