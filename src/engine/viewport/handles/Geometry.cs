using System.Numerics;
using Tovix.Platform;

/// <summary>The closest points of two lines, one on each.</summary>
public readonly record struct IntersectPoints(Vector3 first, Vector3 second);

/// <summary>Intersections and closest points of lines, segments and planes. Lines are infinite in both directions.</summary>
public static class Geometry
{
    /// <summary>The distance to the plane in multiples of the direction's length, or 0 when the line is parallel to the plane.</summary>
    public static float LinePlaneDistance(Vector3 linePoint, Vector3 lineDirection, Vector3 planePoint, Vector3 planeNormal)
    {
        var slope = Vector3.Dot(lineDirection, planeNormal);
        return slope == 0 ? 0 : Vector3.Dot(planePoint - linePoint, planeNormal) / slope;
    }

    /// <summary>The intersection point. Returns zero when the line is parallel to the plane or its point lies on the plane.</summary>
    public static Vector3 LinePlaneIntersect(Vector3 linePoint, Vector3 lineDirection, Vector3 planePoint, Vector3 planeNormal)
    {
        var distance = LinePlaneDistance(linePoint, lineDirection, planePoint, planeNormal);
        return distance == 0 ? Vector3.Zero : linePoint + lineDirection * distance;
    }

    public static IntersectPoints ClosestPointsOnTwoLines(Vector3 point1, Vector3 direction1, Vector3 point2, Vector3 direction2)
    {
        var a = direction1.LengthSquared();
        var b = Vector3.Dot(direction1, direction2);
        var e = direction2.LengthSquared();
        var between = point1 - point2;
        var c = Vector3.Dot(direction1, between);
        var f = Vector3.Dot(direction2, between);
        var determinant = a * e - b * b;
        if (determinant != 0)
            return new(point1 + direction1 * ((b * f - c * e) / determinant), point2 + direction2 * ((a * f - c * b) / determinant));
        return new(point1, e > 0 ? point2 + direction2 * (f / e) : point2);
    }

    /// <summary>Finds the closest points of both infinite lines, then clamps only the first one to the segment.</summary>
    public static IntersectPoints ClosestPointsOnSegmentToLine(Vector3 start, Vector3 end, Vector3 linePoint, Vector3 lineDirection)
    {
        var points = ClosestPointsOnTwoLines(start, end - start, linePoint, lineDirection);
        return points with { first = ClampToSegment(points.first, start, end) };
    }

    /// <summary>Returns the nearer end when the point lies beyond it, and otherwise the point unchanged.</summary>
    public static Vector3 ClampToSegment(Vector3 point, Vector3 start, Vector3 end)
    {
        var along = end - start;
        if (Vector3.Dot(point - start, along) <= 0) return start;
        return Vector3.Dot(point - end, along) > 0 ? end : point;
    }

    public static Mesh CopyMesh(Mesh mesh) => new(mesh.Name)
    {
        Positions = [.. mesh.Positions],
        Normals = [.. mesh.Normals],
        Parts = [.. mesh.Parts.Select(static p => new MeshPart([.. p.Indices], p.Topology))],
    };
}
