/*
 * Computes the corners of a rectangle and tests points and rays against it, in 2D and 3D. The 2D
 * methods lift their input to 3D vectors and run the 3D code; overloads that take an angle first
 * turn it into axes. Both raycasts judge the point where the ray meets the quad's plane and, if
 * that fails, let Grazes try a thin box for rays that run along the plane. Axes passed in have to
 * be perpendicular unit vectors, because sizes are compared with plain projections onto them.
 */
namespace Zarn;

/// <summary>The geometry of a rectangle given by its center, size and axes. Corners come in <see cref="QuadCorner"/> order.</summary>
public static class QuadMath
{
    public static void Calc2DQuadRightUp(float degreeRotation, out Vector2 right, out Vector2 up)
    {
        // SinCosPi counts in half turns, hence the division by 180: 90 degrees becomes 0.5, which
        // gives right (0, 1) and up (-1, 0).
        var (sin, cos) = float.SinCosPi(degreeRotation / 180);
        right = new(cos, sin);
        up = new(-sin, cos);
    }

    public static List<Vector2> Calc2DQuadCornerPoints(Vector2 quadCenter, Vector2 quadSize, float degreeRotation)
    {
        Calc2DQuadRightUp(degreeRotation, out var right, out var up);
        return Calc2DQuadCornerPoints(quadCenter, quadSize, right, up);
    }

    /// <summary>
    /// The collection expression copies the corners from stack memory into a list, so the result
    /// does not refer to the buffer.
    /// </summary>
    public static List<Vector2> Calc2DQuadCornerPoints(Vector2 quadCenter, Vector2 quadSize, Vector2 right, Vector2 up) =>
        Flat.Drop([.. Corners(quadCenter.ToVector3(), quadSize, right.ToVector3(), up.ToVector3(), stackalloc Vector3[4])]);

    public static List<Vector3> Calc3DQuadCornerPoints(Vector3 quadCenter, Vector2 quadSize, Quaternion quadRotation) =>
        [.. Corners(quadCenter, quadSize, quadRotation.Right, quadRotation.Up, stackalloc Vector3[4])];

    public static Vector3 Calc3DQuadCorner(Vector3 quadCenter, Vector2 quadSize, Quaternion quadRotation, QuadCorner quadCorner) =>
        Corner(quadCenter, quadSize, quadRotation.Right, quadRotation.Up, quadCorner);

    /// <summary>The box that stands in for a quad seen edge-on.</summary>
    public static OBB Calc3DQuadOBB(Vector3 quadCenter, Vector2 quadSize, Quaternion quadRotation, QuadEpsilon epsilon = default) =>
        new(quadCenter, new Vector3(quadSize + epsilon.SizeEps, 2 * epsilon.ExtrudeEps), quadRotation);

    /// <summary>A grazing hit has no distance: <paramref name="t"/> is 0.</summary>
    public static bool Raycast(Ray ray, out float t, Vector3 quadCenter, float quadWidth, float quadHeight, Vector3 quadRight,
        Vector3 quadUp, QuadEpsilon epsilon = default) =>
        (Flat.Meets(ray, quadCenter, Normal(quadRight, quadUp), out t)
            && Contains3DPoint(ray.At(t), false, quadCenter, quadWidth, quadHeight, quadRight, quadUp, epsilon))
        || Grazes(ray, out t, quadCenter, new(quadWidth, quadHeight), quadRight, quadUp, epsilon);

    /// <summary>
    /// The point on the plane has to lie near an edge, but a grazing ray is tested against the box
    /// of the whole quad. Grazes overwrites t when the first test fails.
    /// </summary>
    public static bool RaycastWire(Ray ray, out float t, Vector3 quadCenter, float quadWidth, float quadHeight, Vector3 quadRight,
        Vector3 quadUp, QuadEpsilon epsilon = default) =>
        (Flat.Meets(ray, quadCenter, Normal(quadRight, quadUp), out t)
            && IsOnBorder(ray.At(t), quadCenter, new(quadWidth, quadHeight), quadRight, quadUp, epsilon))
        || Grazes(ray, out t, quadCenter, new(quadWidth, quadHeight), quadRight, quadUp, epsilon);

    /// <summary>
    /// Compares the offset from the center, projected onto each axis, with half the size. The
    /// tolerances widen the full size, so each side gains half: width 4 with WidthEps 0.2 allows
    /// 2.1 either way, limit included. With checkOnPlane false the distance from the plane is
    /// ignored, which suits Raycast, whose point already comes from the plane.
    /// </summary>
    public static bool Contains3DPoint(Vector3 point, bool checkOnPlane, Vector3 quadCenter, float quadWidth, float quadHeight,
        Vector3 quadRight, Vector3 quadUp, QuadEpsilon epsilon = default) =>
        !(checkOnPlane && Flat.IsOffPlane(point, quadCenter, Normal(quadRight, quadUp), epsilon.ExtrudeEps))
        && Math.Abs(Vector3.Dot(point - quadCenter, quadRight)) <= (quadWidth + epsilon.WidthEps) / 2
        && Math.Abs(Vector3.Dot(point - quadCenter, quadUp)) <= (quadHeight + epsilon.HeightEps) / 2;

    public static bool Contains2DPoint(Vector2 point, Vector2 quadCenter, float quadWidth, float quadHeight, float degreeRotation,
        QuadEpsilon epsilon = default)
    {
        Calc2DQuadRightUp(degreeRotation, out var right, out var up);
        return Contains2DPoint(point, quadCenter, quadWidth, quadHeight, right, up, epsilon);
    }

    public static bool Contains2DPoint(Vector2 point, Vector2 quadCenter, float quadWidth, float quadHeight, Vector2 quadRight,
        Vector2 quadUp, QuadEpsilon epsilon = default) =>
        Contains3DPoint(point.ToVector3(), false, quadCenter.ToVector3(), quadWidth, quadHeight, quadRight.ToVector3(), quadUp.ToVector3(),
            epsilon);

    public static bool Is2DPointOnBorder(Vector2 point, Vector2 quadCenter, float quadWidth, float quadHeight, float degreeRotation,
        QuadEpsilon epsilon = default)
    {
        Calc2DQuadRightUp(degreeRotation, out var right, out var up);
        return Is2DPointOnBorder(point, quadCenter, quadWidth, quadHeight, right, up, epsilon);
    }

    public static bool Is2DPointOnBorder(Vector2 point, Vector2 quadCenter, float quadWidth, float quadHeight, Vector2 quadRight,
        Vector2 quadUp, QuadEpsilon epsilon = default) =>
        IsOnBorder(point.ToVector3(), quadCenter.ToVector3(), new(quadWidth, quadHeight), quadRight.ToVector3(), quadUp.ToVector3(),
            epsilon);

    static Vector3 Normal(Vector3 right, Vector3 up) => Maths.Normal(Vector3.Cross(right, up));

    /// <summary>
    /// A corner not named in a test takes the negative side. Size (4, 2) with TopRight gives x = 4
    /// and y = 2, and the final halving puts the corner 2 along right and 1 along up.
    /// </summary>
    static Vector3 Corner(Vector3 center, Vector2 size, Vector3 right, Vector3 up, QuadCorner corner)
    {
        var x = corner is QuadCorner.TopRight or QuadCorner.BottomRight ? size.X : -size.X;
        var y = corner is QuadCorner.TopLeft or QuadCorner.TopRight ? size.Y : -size.Y;
        return center + (right * x + up * y) / 2;
    }

    static Span<Vector3> Corners(Vector3 center, Vector2 size, Vector3 right, Vector3 up, Span<Vector3> corners)
    {
        // The cast ties each index to the numeric value of QuadCorner, so renumbering the enum
        // would reorder the corners.
        for (var i = 0; i < corners.Length; i++) corners[i] = Corner(center, size, right, up, (QuadCorner)i);
        return corners;
    }

    static bool IsOnBorder(Vector3 point, Vector3 center, Vector2 size, Vector3 right, Vector3 up, QuadEpsilon epsilon) =>
        PolygonMath.IsNearEdge(point, Corners(center, size, right, up, stackalloc Vector3[4]), epsilon.WireEps);

    /// <summary>
    /// Look turns the box so that its thin side, 2 * ExtrudeEps, lies along the normal. The box
    /// test hands back no distance, so t keeps what Flat.Grazes set.
    /// </summary>
    static bool Grazes(Ray ray, out float t, Vector3 center, Vector2 size, Vector3 right, Vector3 up, QuadEpsilon epsilon)
    {
        var normal = Normal(right, up);
        return Flat.Grazes(ray, normal, epsilon.ExtrudeEps, out t)
            && BoxMath.Raycast(ray, Calc3DQuadOBB(center, size, Maths.Look(normal, up), epsilon));
    }
}
