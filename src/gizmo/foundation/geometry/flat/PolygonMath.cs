/*
 * Tests points and rays against convex polygons by walking their edges. CountEdges and Next absorb
 * the difference between closed and open lists, and IsPolygon turns away lists with fewer than
 * three edges. Containment fails as soon as the point lies beyond one edge, while the border tests
 * succeed as soon as it is near one. Raycast finds the point on the plane and then asks for
 * containment.
 */
namespace Zarn;

/// <summary>
/// The geometry of a convex polygon with clockwise corners. A closed list repeats its first point at the end; in an open one the
/// closing edge is implied.
/// </summary>
public static class PolygonMath
{
    public static bool Raycast(Ray ray, out float t, ReadOnlySpan<Vector3> cwPolyPoints, bool isClosed, Vector3 polyNormal,
        PolygonEpsilon epsilon = default)
    {
        // The edge count comes first, so an empty list never reaches cwPolyPoints[0]. The hit is
        // on the plane by construction, so containment skips that check.
        if (IsPolygon(cwPolyPoints, isClosed) && Flat.Meets(ray, cwPolyPoints[0], polyNormal, out t)
            && Contains3DPoint(ray.At(t), false, cwPolyPoints, isClosed, polyNormal, epsilon)) return true;
        // Meets may have set t before containment failed.
        t = 0;
        return false;
    }

    /// <summary>
    /// Without the plane check, height along the normal has no effect, so this tests an endless
    /// prism.
    /// </summary>
    public static bool Contains3DPoint(Vector3 point, bool checkOnPlane, ReadOnlySpan<Vector3> cwPolyPoints, bool isClosed,
        Vector3 polyNormal, PolygonEpsilon epsilon = default)
    {
        if (!IsPolygon(cwPolyPoints, isClosed)) return false;
        polyNormal = polyNormal.Normalized();
        if (checkOnPlane && Flat.IsOffPlane(point, cwPolyPoints[0], polyNormal, epsilon.ExtrudeEps)) return false;
        for (var i = 0; i < CountEdges(cwPolyPoints, isClosed); i++)
        {
            // Points outward only if corner order and normal agree: an edge along +X with normal
            // +Z gives -Y, so the polygon has to lie on the +Y side.
            var outward = Maths.Normal(Vector3.Cross(Next(cwPolyPoints, i) - cwPolyPoints[i], polyNormal));
            // Each edge line moves out by AreaEps and corners stay sharp: on a unit square, 0.1
            // accepts (1.1, 1.1), about 0.14 from the corner.
            if (Vector3.Dot(outward, point - cwPolyPoints[i]) > epsilon.AreaEps) return false;
        }
        return true;
    }

    /// <summary>A list without edges contains every point.</summary>
    public static bool Contains2DPoint(Vector2 point, ReadOnlySpan<Vector2> polyPoints, bool isClosed, PolygonEpsilon epsilon = default)
    {
        for (var i = 0; i < CountEdges(polyPoints, isClosed); i++)
            if (Vector2.Dot((Next(polyPoints, i) - polyPoints[i]).GetNormal(), point - polyPoints[i]) > epsilon.AreaEps) return false;
        return true;
    }

    /// <summary>Without the plane check, the point is projected onto the polygon's plane first.</summary>
    public static bool Is3DPointOnBorder(Vector3 point, bool checkOnPlane, ReadOnlySpan<Vector3> cwPolyPoints, bool isClosed,
        Vector3 polyNormal, PolygonEpsilon epsilon = default)
    {
        if (!IsPolygon(cwPolyPoints, isClosed)) return false;
        polyNormal = polyNormal.Normalized();
        if (!checkOnPlane) point -= polyNormal * Vector3.Dot(point - cwPolyPoints[0], polyNormal);
        else if (Flat.IsOffPlane(point, cwPolyPoints[0], polyNormal, epsilon.ExtrudeEps)) return false;
        return IsNearEdge(point, cwPolyPoints, epsilon.WireEps, isClosed);
    }

    public static bool Is2DPointOnBorder(Vector2 point, ReadOnlySpan<Vector2> polyPoints, bool isClosed, PolygonEpsilon epsilon = default)
    {
        if (!IsPolygon(polyPoints, isClosed)) return false;
        for (var i = 0; i < CountEdges(polyPoints, isClosed); i++)
            if (point.GetDistanceToSegment(polyPoints[i], Next(polyPoints, i)) <= epsilon.WireEps) return true;
        return false;
    }

    /// <summary>Tests the band between the corners and their border points. An implied closing edge has no band.</summary>
    public static bool Is2DPointOnThickBorder(Vector2 point, ReadOnlySpan<Vector2> polyPoints, ReadOnlySpan<Vector2> thickBorderPoints,
        bool isClosed, Shape2DBorderDirection borderDirection, PolygonEpsilon epsilon = default)
    {
        if (polyPoints.Length != thickBorderPoints.Length || !IsPolygon(polyPoints, isClosed)) return false;
        var isOutward = borderDirection == Shape2DBorderDirection.Outward;
        // Swapping the roles gives the quads below the same winding for both directions, which the
        // one-sided edge test in Contains2DPoint depends on.
        var inner = isOutward ? polyPoints : thickBorderPoints;
        var outer = isOutward ? thickBorderPoints : polyPoints;
        var quadEpsilon = new PolygonEpsilon { AreaEps = epsilon.ThickWireEps };
        // Pairs each corner with the next without wrapping: a closed square has 5 points and 4
        // bands, an open one 4 points and 3 bands.
        for (var i = 0; i < polyPoints.Length - 1; i++)
            if (Contains2DPoint(point, [inner[i], outer[i], outer[i + 1], inner[i + 1]], false, quadEpsilon)) return true;
        return false;
    }

    /// <summary>
    /// Sets no minimum count: an empty list gives false. By default the last corner connects back
    /// to the first.
    /// </summary>
    internal static bool IsNearEdge(Vector3 point, ReadOnlySpan<Vector3> corners, float wireEps, bool isClosed = false)
    {
        for (var i = 0; i < CountEdges(corners, isClosed); i++)
            if (point.GetDistanceToSegment(corners[i], Next(corners, i)) <= wireEps) return true;
        return false;
    }

    static int CountEdges<T>(ReadOnlySpan<T> points, bool isClosed) => isClosed ? points.Length - 1 : points.Length;
    /// <summary>
    /// A closed triangle therefore needs 4 points, an open one 3.
    /// </summary>
    static bool IsPolygon<T>(ReadOnlySpan<T> points, bool isClosed) => CountEdges(points, isClosed) >= 3;
    /// <summary>
    /// The index wraps only for the implied closing edge of an open list.
    /// </summary>
    static T Next<T>(ReadOnlySpan<T> points, int index) => points[(index + 1) % points.Length];
}
