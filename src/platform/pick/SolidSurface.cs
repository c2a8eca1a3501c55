using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The surface of something solid, such as a body, for what has to stay outside. It refers to the given arrays, which must not change.
/// </summary>
public sealed class SolidSurface(Vector3[] positions, int[] indices)
{
    static readonly Vector3 anyDirection = Vector3.Normalize(new(0.1f, 0.2f, 1));   // not along the edges of a symmetric mesh
    static readonly List<int> nearby = [];

    readonly TriangleTree tree = new(positions, indices);

    /// <summary>The nearest point at which a ray goes in or out.</summary>
    public (float Distance, bool IsExit)? Crossing(in Ray ray, float maxDistance)
    {
        var triangle = -1;
        tree.Nearest(ray, twoSided: true, ref maxDistance, ref triangle);
        return triangle < 0 ? null : (maxDistance, Vector3.Dot(Normal(triangle), ray.Direction) > 0);
    }

    public bool Contains(Vector3 point) => Crossing(new(point, anyDirection), float.MaxValue) is { IsExit: true };

    /// <summary>Whether the surface touches a cube that reaches as far as <paramref name="distance"/> from the point.</summary>
    public bool IsNear(Vector3 point, float distance)
    {
        var extents = new Vector3(distance);
        tree.ListNear(Matrix4x4.CreateTranslation(-point), extents, nearby);
        foreach (var i in nearby)
            if (Triangles.TouchesBox(Corner(i, 0) - point, Corner(i, 1) - point, Corner(i, 2) - point, extents)) return true;
        return false;
    }

    /// <summary>About how far away the surface is, but at most <paramref name="maxDistance"/>.</summary>
    public float DistanceTo(Vector3 point, float maxDistance)
    {
        if (!IsNear(point, maxDistance)) return maxDistance;
        var distance = 0f;
        for (var step = maxDistance / 2; step > maxDistance / 50; step /= 2)
            if (!IsNear(point, distance + step)) distance += step;
        return distance;
    }

    /// <summary>The average normal of what is near a point, or zero.</summary>
    public Vector3 NormalNear(Vector3 point, float distance)
    {
        tree.ListNear(Matrix4x4.CreateTranslation(-point), new(distance), nearby);
        var normal = Vector3.Zero;
        foreach (var i in nearby) normal += Normal(i);
        return Maths.Normal(normal);
    }

    Vector3 Corner(int triangle, int corner) => positions[indices[triangle * 3 + corner]];
    Vector3 Normal(int triangle) => Vector3.Cross(Corner(triangle, 1) - Corner(triangle, 0), Corner(triangle, 2) - Corner(triangle, 0));
}
