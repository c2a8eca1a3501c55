namespace Zarn;

/// <summary>A bounding sphere. Its radius is never negative.</summary>
public struct Sphere
{
    public Sphere(Vector3 center, float radius)
    {
        Center = center;
        Radius = radius;
    }

    public Sphere(AABB aabb) : this(aabb.Center, aabb.Extents.Length()) { }

    /// <summary>The sphere around the points' box, which is not the smallest possible one.</summary>
    public Sphere(IEnumerable<Vector3> pointCloud) : this(new AABB(pointCloud)) { }

    public Vector3 Center { get; set; }
    public float Radius { get; set => field = Math.Max(value, 0); }

    public readonly bool ContainsPoint(Vector3 point) => SphereMath.ContainsPoint(point, Center, Radius);
    public readonly List<Vector3> GetRightUpExtents(Vector3 right, Vector3 up) => SphereMath.CalcRightUpExtents(Center, Radius, right, up);

    /// <summary>Becomes the smallest sphere that holds both.</summary>
    public void Encapsulate(Sphere sphere)
    {
        var offset = sphere.Center - Center;
        var distance = offset.Length();
        if (distance + sphere.Radius <= Radius) return;
        var radius = (Radius + distance + sphere.Radius) / 2;
        this = distance + Radius <= sphere.Radius ? sphere : new(Center + offset * ((radius - Radius) / distance), radius);
    }
}
