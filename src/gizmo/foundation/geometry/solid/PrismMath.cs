/*
 * Builds the six corners of a triangular prism and tests rays and points against it. Every public
 * method starts from LocalCorners, in a frame whose origin is the base center and whose Y axis is
 * the height. The ray test goes through the faces as polygons and keeps the nearest hit, while the
 * point test compares distances to the planes from Faces.
 */
namespace Zarn;

/// <summary>The geometry of a triangular prism that stands on its base center. Its triangles point along the look axis.</summary>
public static class PrismMath
{
    /// <summary>The corners of the base, the top and the three sides, clockwise as seen from outside.</summary>
    static readonly int[][] FaceCorners = [[0, 1, 2], [3, 4, 5], [0, 3, 5, 1], [0, 2, 4, 3], [1, 5, 4, 2]];

    /// <summary>The corners in <see cref="TriangularPrismCorner"/> order.</summary>
    public static List<Vector3> CalcTriangPrismCornerPoints(Vector3 baseCenter, float baseWidth, float baseDepth, float topWidth,
        float topDepth, float height, Quaternion prismRotation)
    {
        List<Vector3> corners = [.. LocalCorners(new(baseWidth, baseDepth), new(topWidth, topDepth), height, stackalloc Vector3[6])];
        return corners.ConvertAll(new RigidFrame(baseCenter, prismRotation).ToWorld);
    }

    public static bool RaycastTriangular(Ray ray, out float t, Vector3 baseCenter, float baseWidth, float baseDepth, float topWidth,
        float topDepth, float height, Quaternion prismRotation)
    {
        t = 0;
        if (baseWidth == 0 || baseDepth == 0 || topWidth == 0 || topDepth == 0 || height == 0) return false;
        var local = new RigidFrame(baseCenter, prismRotation).ToLocal(ray);
        // A negative width or depth would mirror the corners and turn the winding in FaceCorners
        // around, so the absolute sizes are used.
        var corners = LocalCorners(Vector2.Abs(new(baseWidth, baseDepth)), Vector2.Abs(new(topWidth, topDepth)), height,
            stackalloc Vector3[6]);
        Span<Vector3> face = stackalloc Vector3[4];
        var isHit = false;
        // Clipping by the planes of the faces would not do: the sides are twisted if the base and the top have different proportions.
        foreach (var indices in FaceCorners)
        {
            // One buffer of four serves each face in turn, cut to three for the triangles; a
            // stackalloc inside the loop would use more stack on each pass.
            var points = face[..indices.Length];
            for (var i = 0; i < points.Length; i++) points[i] = corners[indices[i]];
            // Uses the first corner and its two neighbours. For a base of width 2 and depth 2 the
            // edges (2, 0, 0) and (1, 0, 2) give (0, -4, 0), which points down and so outward.
            var normal = Maths.Normal(Vector3.Cross(points[1] - points[0], points[^1] - points[0]));
            if (!PolygonMath.Raycast(local, out var toFace, points, false, normal) || (isHit && t <= toFace)) continue;
            t = toFace;
            isHit = true;
        }
        return isHit;
    }

    public static bool ContainsPoint(Vector3 point, Vector3 baseCenter, float baseWidth, float baseDepth, float topWidth, float topDepth,
        float height, Quaternion prismRotation, PrismEpsilon epsilon = default) =>
        Convex.Contains(Faces(new(baseWidth, baseDepth), new(topWidth, topDepth), height, stackalloc Plane[5]),
            new RigidFrame(baseCenter, prismRotation).ToLocal(point), epsilon.PtContainEps);

    /// <summary>
    /// Each corner is stored at its enum value, which the index numbers in FaceCorners and Faces
    /// depend on. The origin lies at half the depth, not at the centroid: a base of (4, 2) has
    /// corners (-2, 0, -1), (2, 0, -1) and (0, 0, 1).
    /// </summary>
    static Span<Vector3> LocalCorners(Vector2 baseSize, Vector2 topSize, float height, Span<Vector3> corners)
    {
        corners[(int)TriangularPrismCorner.BaseLeft] = new(-baseSize.X / 2, 0, -baseSize.Y / 2);
        corners[(int)TriangularPrismCorner.BaseRight] = new(baseSize.X / 2, 0, -baseSize.Y / 2);
        corners[(int)TriangularPrismCorner.BaseForward] = new(0, 0, baseSize.Y / 2);
        corners[(int)TriangularPrismCorner.TopLeft] = new(-topSize.X / 2, height, -topSize.Y / 2);
        corners[(int)TriangularPrismCorner.TopForward] = new(0, height, topSize.Y / 2);
        corners[(int)TriangularPrismCorner.TopRight] = new(topSize.X / 2, height, -topSize.Y / 2);
        return corners;
    }

    static Span<Plane> Faces(Vector2 baseSize, Vector2 topSize, float height, Span<Plane> faces)
    {
        var corners = LocalCorners(baseSize, topSize, height, stackalloc Vector3[6]);
        // The top comes first here, unlike in FaceCorners. With height 3, a point at y = 3.2 lies
        // 0.2 outside this plane.
        faces[0] = new(Vector3.UnitY, -height);
        faces[1] = new(-Vector3.UnitY, 0);
        // The vertex order makes the normal point outward for positive sizes; swapping two
        // vertices would make Convex.Contains reject points inside. CreateFromVertices normalizes,
        // so the tolerance is a true distance.
        faces[2] = Plane.CreateFromVertices(corners[0], corners[2], corners[4]);
        faces[3] = Plane.CreateFromVertices(corners[1], corners[5], corners[4]);
        faces[4] = Plane.CreateFromVertices(corners[1], corners[0], corners[3]);
        return faces;
    }
}
