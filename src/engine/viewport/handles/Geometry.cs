using System.Numerics;
using Tovix.Platform;

/// <summary>Where two lines come closest to each other: a point on each.</summary>
public readonly record struct IntersectPoints(Vector3 first, Vector3 second);

/// <summary>Lines, segments and planes. Lines have no end on either side: a ray taken for one is also met behind its origin.</summary>
public static class Geometry
{
    /// <summary>In lengths of the direction; 0 when the line runs along the plane.</summary>
    public static float LinePlaneDistance(Vector3 linePoint, Vector3 lineDirection, Vector3 planePoint, Vector3 planeNormal)
    {
        var toward = Vector3.Dot(lineDirection, planeNormal);
        return toward == 0 ? 0 : Vector3.Dot(planePoint - linePoint, planeNormal) / toward;
    }

    /// <summary>Zero when they do not meet, and when the line's point lies on the plane already.</summary>
    public static Vector3 LinePlaneIntersect(Vector3 linePoint, Vector3 lineDirection, Vector3 planePoint, Vector3 planeNormal)
    {
        var distance = LinePlaneDistance(linePoint, lineDirection, planePoint, planeNormal);
        return distance == 0 ? Vector3.Zero : linePoint + lineDirection * distance;
    }

    public static IntersectPoints ClosestPointsOnTwoLines(Vector3 point1, Vector3 direction1, Vector3 point2, Vector3 direction2)
    {
        var (a, b, e) = (direction1.LengthSquared(), Vector3.Dot(direction1, direction2), direction2.LengthSquared());
        var between = point1 - point2;
        var (c, f) = (Vector3.Dot(direction1, between), Vector3.Dot(direction2, between));
        var parting = a * e - b * b;
        if (parting != 0)
            return new(point1 + direction1 * ((b * f - c * e) / parting), point2 + direction2 * ((a * f - c * b) / parting));
        return new(point1, e > 0 ? point2 + direction2 * (f / e) : point2);
    }

    /// <summary>The point on the line belongs to the segment's whole line, also when the other one had to be cut back to the segment.</summary>
    public static IntersectPoints ClosestPointsOnSegmentToLine(Vector3 start, Vector3 end, Vector3 linePoint, Vector3 lineDirection)
    {
        var points = ClosestPointsOnTwoLines(start, end - start, linePoint, lineDirection);
        return points with { first = ClampToSegment(points.first, start, end) };
    }

    /// <summary>An end when the point lies beyond it; beside the segment the point stays where it is.</summary>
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
