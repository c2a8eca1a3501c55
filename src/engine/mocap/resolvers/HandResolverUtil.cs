using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The geometry of <see cref="HandResolver"/>.</summary>
public static class HandResolverUtil
{
    /// <summary>Removes the component along the triangle's normal. The degenerate triangle of a straight finger has none.</summary>
    public static Vector3 ProjectVecOnPlane(Vector3[] triangle, Vector3 vector)
    {
        var normal = Vector3.Cross(triangle[1] - triangle[0], triangle[2] - triangle[0]);
        return normal.LengthSquared() == 0 ? vector : vector - normal * (Vector3.Dot(vector, normal) / normal.LengthSquared());
    }

    /// <summary>The angle in degrees at each inner vertex of a polyline; 0 means straight.</summary>
    public static float[] JointAngles(Vector3[] points) =>
        [.. Enumerable.Range(1, points.Length - 2).Select(i => Maths.Angle(points[i] - points[i - 1], points[i + 1] - points[i]))];

    /// <summary>The point closest to <paramref name="point"/> on the line through a and b.</summary>
    public static Vector3 ProjectPointOnVector(Vector3 point, Vector3 a, Vector3 b) =>
        a + (b - a) * (Vector3.Dot(point - a, b - a) / (b - a).LengthSquared());

    /// <summary>The plane through the centre that contains the direction and faces the vector as much as it can.</summary>
    public static Plane CreatePlaneAroundVector(Vector3 vector, Vector3 centre, Vector3 direction)
    {
        var corners = CreateTriangleAroundVector(vector, centre, direction);
        var normal = Maths.Normal(Vector3.Cross(corners[1] - corners[0], corners[2] - corners[0]));
        return new(normal, -Vector3.Dot(normal, corners[0]));
    }

    /// <summary>An equilateral triangle in the plane of <see cref="CreatePlaneAroundVector"/>.</summary>
    public static Vector3[] CreateTriangleAroundVector(Vector3 vector, Vector3 centre, Vector3 direction)
    {
        var along = Maths.Normal(direction);
        var across = Maths.Normal(Vector3.Cross(vector, direction)) * MathF.Sqrt(0.75f);
        return [centre - along / 2 - across, centre - along / 2 + across, centre + along];
    }
}
