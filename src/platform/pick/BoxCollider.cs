using System.Numerics;

namespace Tovix.Platform;

/// <summary>A box in the object's own space. A ray that begins inside does not hit it.</summary>
public sealed class BoxCollider : Collider
{
    [Template] public Vector3 Center { get; set; }
    [Template] public Vector3 Size { get; set; } = Vector3.One;

    Bounds Box => Bounds.Around(Center, Vector3.Abs(Size));

    public override Bounds WorldBounds => Box.Transformed(Transform.LocalToWorld);

    internal override bool Meets(in Ray ray, float max, out Hit hit)
    {
        hit = default;
        if (!ToLocal(ray, out var local) || !Slabs.Cross(Box, local, out var enter, out _) || enter <= 0 || enter >= max) return false;
        var from = (local.At(enter) - Center) / Vector3.Max(Vector3.Abs(Size) / 2, new(1e-9f));
        var reach = Vector3.Abs(from);
        var side = reach.X >= reach.Y && reach.X >= reach.Z ? Vector3.UnitX * MathF.Sign(from.X)
            : reach.Y >= reach.Z ? Vector3.UnitY * MathF.Sign(from.Y) : Vector3.UnitZ * MathF.Sign(from.Z);
        hit = new(this, ray.At(enter), NormalToWorld(side), enter, -1);
        return true;
    }
}
