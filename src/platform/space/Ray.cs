using System.Numerics;

namespace Tovix.Platform;

public readonly record struct Ray(Vector3 Origin, Vector3 Direction)
{
    public Vector3 At(float distance) => Origin + Direction * distance;

    /// <summary>The distance along the ray to a plane. Returns null when the plane is parallel to the ray or behind its origin.</summary>
    public float? ToPlane(Vector3 point, Vector3 normal)
    {
        var along = Vector3.Dot(Direction, normal);
        if (Math.Abs(along) < 1e-7f) return null;
        var distance = Vector3.Dot(point - Origin, normal) / along;
        return distance >= 0 ? distance : null;
    }
}
