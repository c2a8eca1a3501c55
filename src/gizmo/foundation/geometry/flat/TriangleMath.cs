namespace Zarn;

/// <summary>
/// Triangle geometry for handles. It takes triangles with sides below a few millimetres for degenerate, so do not use it on meshes.
/// </summary>
public static class TriangleMath
{
    public static float EqTriangleAltFactor => 0.8660254f;

    public static float GetEqTriangleAltitude(float sideLength) => EqTriangleAltFactor * sideLength;
    public static float GetEqTriangleCentroidAltitude(float sideLength) => GetEqTriangleAltitude(sideLength) / 3;
    public static float CalcRATriangleHypotenuse(float side0, float side1) => float.Hypot(side0, side1);
    public static float CalcRATriangleHypotenuse(Vector2 sides) => sides.Length();
    public static float CalcRATriangleAltitude(Vector2 sides) => sides.X * sides.Y / sides.Length();

    /// <summary>The corners in <see cref="EqTrianglePoint"/> order.</summary>
    public static List<Vector3> CalcEqTriangle3DPoints(Vector3 centroid, float sideLength, Quaternion rotation) =>
        [.. Enum.GetValues<EqTrianglePoint>().Select(point => centroid + CalcEqTriangleOffset(point, sideLength, rotation))];

    public static List<Vector2> CalcEqTriangle2DPoints(Vector2 centroid, float sideLength, Quaternion rotation) =>
        Flat.Drop(CalcEqTriangle3DPoints(centroid.ToVector3(), sideLength, rotation));

    /// <summary>The right-angle corner, the end of the Y leg and the end of the X leg.</summary>
    public static List<Vector3> CalcRATriangle3DPoints(Vector3 rightAngleCorner, float xLength, float yLength,
        Quaternion triangleRotation) =>
        [rightAngleCorner, rightAngleCorner + triangleRotation.Up * yLength, rightAngleCorner + triangleRotation.Right * xLength];

    public static List<Vector2> CalcRATriangle2DPoints(Vector2 rightAngleCorner, float xLength, float yLength, float degreeTriRotation) =>
        Flat.Drop(CalcRATriangle3DPoints(rightAngleCorner.ToVector3(), xLength, yLength, RotationAxes.OnScreen(degreeTriRotation)));

    /// <summary>The box that stands in for a triangle seen edge-on. It lies along the longest edge.</summary>
    public static OBB Calc3DTriangleOBB(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 normal, TriangleEpsilon epsilon = default)
    {
        // Of two equally long edges the first is taken, whatever the rounding.
        var first = Vector3.DistanceSquared(p0, p1) + 1e-5f;
        var second = Vector3.DistanceSquared(p1, p2);
        if (Vector3.DistanceSquared(p2, p0) > Math.Max(first, second)) (p0, p1, p2) = (p2, p0, p1);
        else if (second > first) (p0, p1, p2) = (p1, p2, p0);

        var rotation = Maths.Look(p1 - p0, normal);
        var width = Vector3.Dot(p2 - p0, rotation.Right);
        var margin = new Vector3(epsilon.AreaEps, epsilon.ExtrudeEps, epsilon.AreaEps) * 2;
        return new((p0 + p1 + rotation.Right * width) / 2, new Vector3(Math.Abs(width), 0, Vector3.Distance(p0, p1)) + margin, rotation);
    }

    /// <summary>A grazing hit has no distance: <paramref name="t"/> is 0.</summary>
    public static bool Raycast(Ray ray, out float t, Vector3 p0, Vector3 p1, Vector3 p2, TriangleEpsilon epsilon = default) =>
        (Flat.Meets(ray, p0, Normal(p0, p1, p2), out t) && Contains3DPoint(ray.At(t), false, p0, p1, p2, epsilon))
        || Grazes(ray, out t, p0, p1, p2, epsilon);

    public static bool RaycastWire(Ray ray, out float t, Vector3 p0, Vector3 p1, Vector3 p2, TriangleEpsilon epsilon = default) =>
        (Flat.Meets(ray, p0, Normal(p0, p1, p2), out t) && PolygonMath.IsNearEdge(ray.At(t), [p0, p1, p2], epsilon.WireEps))
        || Grazes(ray, out t, p0, p1, p2, epsilon);

    /// <summary>Either winding will do. A degenerate triangle contains every point.</summary>
    public static bool Contains3DPoint(Vector3 point, bool checkOnPlane, Vector3 p0, Vector3 p1, Vector3 p2,
        TriangleEpsilon epsilon = default) =>
        PolygonMath.Contains3DPoint(point, checkOnPlane, [p0, p1, p2], false, Normal(p0, p1, p2),
            new() { AreaEps = epsilon.AreaEps, ExtrudeEps = epsilon.ExtrudeEps });

    public static bool Contains2DPoint(Vector2 point, Vector2 p0, Vector2 p1, Vector2 p2, TriangleEpsilon epsilon = default) =>
        Contains3DPoint(point.ToVector3(), false, p0.ToVector3(), p1.ToVector3(), p2.ToVector3(), epsilon);

    /// <summary>From the centroid of an equilateral triangle to one of its corners.</summary>
    internal static Vector3 CalcEqTriangleOffset(EqTrianglePoint point, float sideLength, Quaternion rotation)
    {
        var toBase = GetEqTriangleCentroidAltitude(sideLength);
        return point == EqTrianglePoint.Top
            ? rotation.Up * toBase * 2
            : rotation.Right * (point == EqTrianglePoint.Left ? -sideLength : sideLength) / 2 - rotation.Up * toBase;
    }

    static Vector3 Normal(Vector3 p0, Vector3 p1, Vector3 p2) => Maths.Normal(Vector3.Cross(p1 - p0, p2 - p0));

    static bool Grazes(Ray ray, out float t, Vector3 p0, Vector3 p1, Vector3 p2, TriangleEpsilon epsilon)
    {
        var normal = Normal(p0, p1, p2);
        return Flat.Grazes(ray, normal, epsilon.ExtrudeEps, out t) && BoxMath.Raycast(ray, Calc3DTriangleOBB(p0, p1, p2, normal, epsilon));
    }
}
