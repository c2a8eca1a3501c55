using System.Numerics;

namespace Tovix.Content;

/// <summary>A shape in a coordinate system of its own, given by its origin and the directions of its axes.</summary>
sealed class OrientedShape : SdfShape
{
    readonly SdfShape shape;
    readonly Vector3 origin;
    readonly Vector3 x;
    readonly Vector3 y;
    readonly Vector3 z;

    public OrientedShape(SdfShape shape, Vector3 origin, Vector3 x, Vector3 y, Vector3 z)
    {
        this.shape = shape;
        this.origin = origin;
        this.x = x;
        this.y = y;
        this.z = z;
        Center = origin + x * shape.Center.X + y * shape.Center.Y + z * shape.Center.Z;
        BoundingRadius = shape.BoundingRadius;
    }

    public override float Distance(Vector3 p)
    {
        p -= origin;
        return shape.Distance(new(Vector3.Dot(p, x), Vector3.Dot(p, y), Vector3.Dot(p, z)));
    }
}
