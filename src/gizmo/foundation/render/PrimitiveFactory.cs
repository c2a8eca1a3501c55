namespace Zarn;

/// <summary>
/// Generates the points of outlines. Every method returns a new list, or refills the one passed as <c>into</c>; it is empty for
/// degenerate input. Circles start at the top, run clockwise and end on their first point; closed polygons also list their first point
/// again at the end.
/// </summary>
public static class PrimitiveFactory
{
    public enum PolyBorderDirection { Inward, Outward }

    public static float PolyBorderDirToSign(PolyBorderDirection borderDirection) => borderDirection == PolyBorderDirection.Inward ? -1 : 1;

    public static List<Vector2> Generate2DCircleBorderPointsCW(Vector2 circleCenter, float circleRadius, int numPoints) =>
        Flat.Drop(Generate3DCircleBorderPoints(new(circleCenter, 0), circleRadius, Vector3.UnitX, Vector3.UnitY, numPoints));

    public static List<Vector3> Generate3DCircleBorderPoints(Vector3 circleCenter, float circleRadius, Vector3 circleRight,
        Vector3 circleUp, int numPoints, List<Vector3>? into = null)
    {
        numPoints = Math.Max(numPoints, 4);
        var points = Emptied(into);
        for (var i = 0; i < numPoints; i++)
        {
            var offset = MeshFactory.OnCircle(i, numPoints - 1) * circleRadius;
            points.Add(circleCenter + circleRight * offset.X + circleUp * offset.Y);
        }
        return points;
    }

    /// <summary>The sphere's silhouette. It is empty if a part of it lies behind the camera.</summary>
    public static List<Vector3> GenerateSphereBorderPoints(Camera camera, Vector3 sphereCenter, float sphereRadius, int numPoints,
        List<Vector3>? into = null)
    {
        if (numPoints <= 2) return Emptied(into);
        var eye = camera.Transform;
        var points = Generate3DCircleBorderPoints(sphereCenter, sphereRadius, eye.Right, eye.Up, numPoints, into);
        if (camera.Orthographic) return points;
        for (var i = 0; i < points.Count; i++)
        {
            // Turns the surface normal until it is perpendicular to the line of sight.
            var normal = Maths.Normal(points[i] - sphereCenter);
            var sight = Maths.Normal(points[i] - eye.Position);
            points[i] = sphereCenter + Maths.Normal(normal - sight * Vector3.Dot(normal, sight)) * sphereRadius;
            if (Vector3.Dot(points[i] - eye.Position, eye.Forward) < 0) return Emptied(points);
        }
        return points;
    }

    /// <summary>Positive angles run counter-clockwise.</summary>
    public static List<Vector2> Generate2DArcBorderPoints(Vector2 arcOrigin, Vector2 arcStartPoint, float degreesFromStart,
        bool forceShortestArc, int numPoints) => Flat.Drop(Generate3DArcBorderPoints(new(arcOrigin, 0), new(arcStartPoint, 0),
            new(Vector3.UnitZ, 0), degreesFromStart, forceShortestArc, numPoints));

    /// <summary>The origin and the start point are projected onto the plane first.</summary>
    public static List<Vector3> Generate3DArcBorderPoints(Vector3 arcOrigin, Vector3 arcStartPoint, Plane arcPlane, float degreesFromStart,
        bool forceShortestArc, int numPoints, List<Vector3>? into = null)
    {
        var points = Emptied(into);
        if (numPoints <= 1) return points;
        var origin = PlaneEx.ProjectPoint(arcPlane, arcOrigin);
        var start = PlaneEx.ProjectPoint(arcPlane, arcStartPoint);
        var degrees = degreesFromStart % 360;
        if (forceShortestArc) degrees = ArcMath.ConvertToSh3DArcAngle(origin, start, arcPlane.Normal, degrees);
        for (var i = 0; i < numPoints; i++)
            points.Add(origin + Vector3.Transform(start - origin, Maths.AngleAxis(degrees * i / (numPoints - 1), arcPlane.Normal)));
        return points;
    }

    /// <summary>Moves each point along its ray from the origin onto the polygon. Points whose ray misses it are left out.</summary>
    public static List<Vector2> ProjectArcPointsOnPoly2DBorder(Vector2 arcOrigin, IReadOnlyList<Vector2> arcPoints,
        IReadOnlyList<Vector2> clockwisePolyPoints, List<Vector2>? into = null)
    {
        var projected = Emptied(into);
        if (arcPoints.Count < 2 || clockwisePolyPoints.Count <= 2) return projected;
        for (var i = 0; i < arcPoints.Count; i++)
            if (CastAtPolygon(arcOrigin, (arcPoints[i] - arcOrigin).Normalized(), clockwisePolyPoints) is { } hit) projected.Add(hit);
        return projected;
    }

    /// <summary>The outline that runs beside a clockwise polygon, with one mitred corner for each of its points.</summary>
    public static List<Vector2> Generate2DPolyBorderPointsCW(IReadOnlyList<Vector2> cwPolyPoints, PolyBorderDirection borderDirection,
        float borderThickness, bool isClosed, List<Vector2>? into = null)
    {
        var border = Emptied(into);
        var count = cwPolyPoints.Count;
        if (!HasBorder(count, isClosed)) return border;
        var offset = PolyBorderDirToSign(borderDirection) * borderThickness;
        for (var i = 0; i < count; i++)
        {
            var before = EdgeNormal(i > 0 ? i - 1 : isClosed ? count - 2 : 0);
            var after = EdgeNormal(i < count - 1 ? i : isClosed ? 0 : count - 2);
            // Edges that double back have no mitre. A closed formula, because intersecting nearly parallel lines is unstable.
            var spread = 1 + Vector2.Dot(before, after);
            border.Add(cwPolyPoints[i] + (spread > 1e-5f ? (before + after) / spread : after) * offset);
        }
        return border;

        Vector2 EdgeNormal(int edge) => Vector2Ex.GetNormal(cwPolyPoints[edge + 1] - cwPolyPoints[edge]);
    }

    /// <summary>The clockwise quads between a polygon and its border, four points each.</summary>
    public static List<Vector2> Generate2DPolyBorderQuadsCW(IReadOnlyList<Vector2> cwPolyPoints, IReadOnlyList<Vector2> cwBorderPts,
        PolyBorderDirection borderDirection, bool isClosed, List<Vector2>? into = null)
    {
        var quads = Emptied(into);
        if (cwPolyPoints.Count != cwBorderPts.Count || !HasBorder(cwPolyPoints.Count, isClosed)) return quads;
        for (var i = 0; i < cwPolyPoints.Count - 1; i++)
        {
            if (borderDirection == PolyBorderDirection.Outward)
                quads.AddRange(cwPolyPoints[i], cwBorderPts[i], cwBorderPts[i + 1], cwPolyPoints[i + 1]);
            else quads.AddRange(cwPolyPoints[i], cwPolyPoints[i + 1], cwBorderPts[i + 1], cwBorderPts[i]);
        }
        return quads;
    }

    static Vector2? CastAtPolygon(Vector2 origin, Vector2 direction, IReadOnlyList<Vector2> polygon)
    {
        // Without some slack, a ray through a corner can slip between its two edges.
        const float Slack = 1e-3f;
        for (var i = 0; i < polygon.Count; i++)
        {
            var edge = polygon[(i + 1) % polygon.Count] - polygon[i];
            if (!PlaneMath.Raycast2D(origin, direction, Vector2Ex.GetNormal(edge), polygon[i], out var distance)) continue;
            var hit = origin + direction * distance;
            var along = Vector2.Dot(hit - polygon[i], edge) / edge.LengthSquared();
            if (along is >= -Slack and <= 1 + Slack) return hit;
        }
        return null;
    }

    static List<T> Emptied<T>(List<T>? list)
    {
        list?.Clear();
        return list ?? [];
    }

    static bool HasBorder(int numPoints, bool isClosed) => numPoints >= (isClosed ? 4 : 3);
}
