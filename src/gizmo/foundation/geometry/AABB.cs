namespace Zarn;

/// <summary>An axis-aligned box. Unlike <see cref="Bounds"/> it keeps a validity flag and tolerates negative sizes.</summary>
public struct AABB
{
    public AABB(Vector3 center, Vector3 size)
    {
        Center = center;
        Size = size;
        IsValid = true;
    }

    /// <summary>Empty bounds, like an empty point cloud, give an invalid box.</summary>
    public AABB(Bounds bounds) => this = bounds.IsEmpty ? GetInvalid() : new(bounds.Center, bounds.Size);
    public AABB(ReadOnlySpan<Vector3> pointCloud) : this(Bounds.Of(pointCloud)) { }
    public AABB(IEnumerable<Vector3> pointCloud) : this(pointCloud.Aggregate(Bounds.Empty, (bounds, point) => bounds.With(point))) { }
    public AABB(IEnumerable<Vector2> pointCloud) : this(pointCloud.Select(point => new Vector3(point, 0))) { }

    public bool IsValid { get; private set; }
    public Vector3 Center { get; set; }
    public Vector3 Size { get; set; }
    public readonly Vector3 Extents => Size / 2;

    /// <summary>Setting it keeps <see cref="Max"/> in place. An invalid box ignores the value.</summary>
    public Vector3 Min
    {
        readonly get => Center - Extents;
        set
        {
            if (IsValid) RecalculateCenterAndSize(Vector3.Min(value, Max), Max);
        }
    }

    /// <summary>Setting it keeps <see cref="Min"/> in place. An invalid box ignores the value.</summary>
    public Vector3 Max
    {
        readonly get => Center + Extents;
        set
        {
            if (IsValid) RecalculateCenterAndSize(Min, Vector3.Max(value, Min));
        }
    }

    public static AABB GetInvalid() => default;

    public void Inflate(float amount) => Size += new Vector3(amount);
    public void Inflate(Vector3 amount) => Size += amount;

    /// <summary>
    /// An invalid box counts as a point at the origin, so start a union from its first member instead. One that was shrunk to a negative
    /// size counts as the point <see cref="Max"/>.
    /// </summary>
    public void Encapsulate(AABB aabb) =>
        RecalculateCenterAndSize(Vector3.Min(Vector3.Min(Min, Max), aabb.Min), Vector3.Max(Max, aabb.Max));
    public void Encapsulate(Vector3 point) => Encapsulate(new AABB(point, Vector3.Zero));

    public void Encapsulate(IEnumerable<Vector3> points)
    {
        foreach (var point in points) Encapsulate(point);
    }

    public void Transform(Matrix4x4 transformMatrix)
    {
        BoxMath.TransformBox(Center, Size, transformMatrix, out var center, out var size);
        Center = center;
        Size = size;
    }

    /// <summary>An invalid box stays as it is.</summary>
    internal readonly AABB Transformed(in Matrix4x4 matrix)
    {
        var box = this;
        if (IsValid) box.Transform(matrix);
        return box;
    }

    public readonly bool ContainsPoint(Vector3 point) => BoxMath.ContainsPoint(point, Center, Size, Quaternion.Identity);
    public readonly List<Vector3> GetCornerPoints() => BoxMath.CalcBoxCornerPoints(Center, Size, Quaternion.Identity);
    public readonly List<Vector3> GetCenterAndCornerPoints() => [.. GetCornerPoints(), Center];
    public readonly List<Vector2> GetScreenCornerPoints(Camera camera) => camera.ConvertWorldToScreenPoints(GetCornerPoints());
    public readonly List<Vector2> GetScreenCenterAndCornerPoints(Camera camera) =>
        camera.ConvertWorldToScreenPoints(GetCenterAndCornerPoints());
    public readonly Matrix4x4 GetUnitBoxTransform() => Maths.Compose(Center, Quaternion.Identity, Size);
    public readonly Bounds ToBounds() => Bounds.Around(Center, Size);

    public readonly Rect GetScreenRectangle(Camera camera)
    {
        var pixels = Bounds.Empty;
        foreach (var corner in BoxMath.CalcBoxCornerPoints(Center, Size, Quaternion.Identity, stackalloc Vector3[8]))
            pixels = pixels.With(camera.ToPixel(corner));
        return new(pixels.Min.AsVector2(), pixels.Size.AsVector2());
    }

    void RecalculateCenterAndSize(Vector3 min, Vector3 max) => this = new((min + max) / 2, max - min);
}
