using System.Numerics;

namespace Tovix.Platform;

/// <summary>An axis-aligned bounding box. <see cref="Empty"/> contains nothing and is the starting value for unions.</summary>
public readonly record struct Bounds(Vector3 Min, Vector3 Max)
{
    public static readonly Bounds Empty = new(new(float.PositiveInfinity), new(float.NegativeInfinity));

    public bool IsEmpty => Min.X > Max.X;
    public Vector3 Center => (Min + Max) / 2;
    public Vector3 Size => IsEmpty ? Vector3.Zero : Max - Min;
    public Vector3 Extents => Size / 2;

    public static Bounds Around(Vector3 center, Vector3 size) => new(center - size / 2, center + size / 2);

    public static Bounds Of(ReadOnlySpan<Vector3> points)
    {
        var bounds = Empty;
        foreach (var point in points) bounds = bounds.With(point);
        return bounds;
    }

    public Bounds With(Vector3 point) => new(Vector3.Min(Min, point), Vector3.Max(Max, point));
    public Bounds With(Bounds other) => new(Vector3.Min(Min, other.Min), Vector3.Max(Max, other.Max));

    /// <summary>The box, moved by an offset.</summary>
    public static Bounds operator +(Bounds box, Vector3 offset) => new(box.Min + offset, box.Max + offset);

    /// <summary>The box with a margin on all sides.</summary>
    public Bounds Grown(Vector3 margin) => new(Min - margin, Max + margin);

    /// <summary>Returns one of the eight corners.</summary>
    public Vector3 Corner(int index) =>
        new((index & 1) == 0 ? Min.X : Max.X, (index & 2) == 0 ? Min.Y : Max.Y, (index & 4) == 0 ? Min.Z : Max.Z);

    public bool Contains(Vector3 p) => Vector3.Min(p, Min) == Min && Vector3.Max(p, Max) == Max;
    /// <summary>The overlap of two boxes that intersect.</summary>
    public Bounds Intersect(Bounds other) => new(Vector3.Max(Min, other.Min), Vector3.Min(Max, other.Max));

    public bool Intersects(Bounds other) => !IsEmpty && !other.IsEmpty
        && Vector3.Min(Min, other.Max) == Min && Vector3.Max(Max, other.Min) == Max;

    /// <summary>Returns the axis-aligned box that encloses this one after the transformation.</summary>
    public Bounds Transformed(in Matrix4x4 matrix)
    {
        if (IsEmpty) return this;
        var center = Vector3.Transform(Center, matrix);
        var half = Extents;
        var extents = Vector3.Abs(new Vector3(matrix.M11, matrix.M12, matrix.M13)) * half.X
            + Vector3.Abs(new Vector3(matrix.M21, matrix.M22, matrix.M23)) * half.Y
            + Vector3.Abs(new Vector3(matrix.M31, matrix.M32, matrix.M33)) * half.Z;
        return new(center - extents, center + extents);
    }

    /// <summary>Frustum test: returns false if the box lies entirely behind one of the planes.</summary>
    public bool Intersects(ReadOnlySpan<Plane> planes)
    {
        if (IsEmpty) return false;
        var center = Center;
        var extents = Extents;
        foreach (var plane in planes)
            if (Plane.DotCoordinate(plane, center) + Vector3.Dot(Vector3.Abs(plane.Normal), extents) < 0) return false;
        return true;
    }
}
