namespace Zarn;

/// <summary>The line of all points p with dot(p, normal) = distance.</summary>
public sealed class Plane2D
{
    public Plane2D(Vector2 normal, float distance)
    {
        Normal = normal;
        Distance = distance;
    }

    public Plane2D(Vector2 normal, Vector2 pointOnPlane) : this(normal, Vector2.Dot(normal.Normalized(), pointOnPlane)) { }

    public Vector2 Normal { get; set => field = value.Normalized(); }
    public float Distance { get; set; }

    /// <summary>Positive on the side that the normal points to.</summary>
    public float GetDistanceToPoint(Vector2 point) => Vector2.Dot(point, Normal) - Distance;

    public bool Raycast(Vector2 rayOrigin, Vector2 rayDir, out float t) =>
        PlaneMath.Raycast2D(rayOrigin, rayDir, Normal, Normal * Distance, out t);
}
