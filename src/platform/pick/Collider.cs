using System.Numerics;

namespace Tovix.Platform;

/// <summary>A shape that rays can hit while its component is on. It follows its object at once.</summary>
public abstract class Collider : Component
{
    static readonly List<Collider> all = [];

    internal static IReadOnlyList<Collider> All => all;

    public abstract Bounds WorldBounds { get; }

    protected override void TurnedOn() => all.Add(this);
    protected override void TurnedOff() => all.Remove(this);

    /// <summary>The nearest point closer than <paramref name="max"/>; the ray's direction has length 1.</summary>
    internal abstract bool Meets(in Ray ray, float max, out Hit hit);

    // Distances stay right without a unit direction: a point so many directions ahead is the same point in both spaces.
    private protected bool ToLocal(in Ray ray, out Ray local)
    {
        local = default;
        if (!Matrix4x4.Invert(Transform.LocalToWorld, out var worldToLocal)) return false;
        local = new(Vector3.Transform(ray.Origin, worldToLocal), Vector3.TransformNormal(ray.Direction, worldToLocal));
        return true;
    }

    /// <summary>Normals turn with the inverse, transposed, or they lean on a stretched surface.</summary>
    private protected Vector3 NormalToWorld(Vector3 normal) =>
        Maths.Normal(Vector3.TransformNormal(normal, Matrix4x4.Transpose(Transform.WorldToLocal)));
}
