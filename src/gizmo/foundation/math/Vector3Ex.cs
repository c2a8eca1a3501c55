/*
 * Supplies vector arithmetic, angles, segment distances and searches over lists of vectors.
 * Directions are normalized through Maths.Normal, which gives zero for very short input, so the
 * segment methods also work when both ends coincide. The searches hand a cost to
 * MathEx.IndexOfLowest and return an index, with the earliest item winning a tie and -1 for an
 * empty list.
 */
namespace Zarn;

public static class Vector3Ex
{
    public static Vector3 FromValue(float value) => new(value);
    public static Vector3 Abs(this Vector3 vector) => Vector3.Abs(vector);
    public static float Dot(this Vector3 a, Vector3 b) => Vector3.Dot(a, b);
    public static float AbsDot(this Vector3 a, Vector3 b) => Math.Abs(Vector3.Dot(a, b));
    internal static bool IsSame(this Vector3 a, Vector3 b) => Vector3.Distance(a, b) < MathEx.Tolerance;
    /// <summary>
    /// Works per component; a zero component becomes infinite.
    /// </summary>
    public static Vector3 GetInverse(this Vector3 vector) => Vector3.One / vector;
    /// <summary>
    /// Perpendicular and zero vectors give false.
    /// </summary>
    public static bool PointsSameDir(this Vector3 vector, Vector3 other) => vector.Dot(other) > 0;
    public static float GetMaxAbsComp(this Vector3 v) => Math.Max(Math.Abs(v.X), Math.Max(Math.Abs(v.Y), Math.Abs(v.Z)));

    /// <summary>Zero for a vector that is too short to have a direction.</summary>
    public static Vector3 Normalized(this Vector3 vector) => Maths.Normal(vector);

    /// <summary>Zero counts as positive.</summary>
    public static Vector3 GetSignVector(this Vector3 v) => new(v.X >= 0 ? 1 : -1, v.Y >= 0 ? 1 : -1, v.Z >= 0 ? 1 : -1);

    public static void OffsetPoints(IList<Vector3> points, Vector3 offset)
    {
        for (var i = 0; i < points.Count; i++) points[i] += offset;
    }

    /// <summary>
    /// Subtracts pixel positions and drops the depth.
    /// </summary>
    public static Vector2 ConvertDirTo2D(Vector3 start, Vector3 end, Camera camera) =>
        (camera.ToPixel(end) - camera.ToPixel(start)).AsVector2();

    /// <summary>In degrees. Opposite vectors give +180.</summary>
    public static float SignedAngle(Vector3 from, Vector3 to, Vector3 axis)
    {
        from = from.Normalized();
        to = to.Normalized();
        var cosine = from.Dot(to);
        if (1 - cosine < MathEx.Tolerance) return 0;
        // The cross product vanishes for opposite vectors and could not supply a reliable sign.
        if (cosine + 1 < MathEx.Tolerance) return 180;
        var degrees = MathEx.SafeAcos(cosine) * Maths.Degrees;
        // The axis only decides the sign: from X to Y gives 90 about +Z and -90 about -Z. An axis
        // perpendicular to the cross product gives a positive angle.
        return Vector3.Cross(from, to).Dot(axis) < 0 ? -degrees : degrees;
    }

    public static float GetDistanceToSegment(this Vector3 point, Vector3 point0, Vector3 point1)
    {
        var direction = (point1 - point0).Normalized();
        // Clamping keeps the nearest point between the ends: for a segment from (0, 0, 0) to (3,
        // 0, 0) and point (5, 1, 0), 5 becomes 3 and the distance is √5.
        var along = Math.Clamp(direction.Dot(point - point0), 0, Vector3.Distance(point0, point1));
        return Vector3.Distance(point, point0 + direction * along);
    }

    /// <summary>Projects onto the infinite line through the segment.</summary>
    public static Vector3 ProjectOnSegment(this Vector3 point, Vector3 point0, Vector3 point1)
    {
        // With coinciding ends the direction is zero and the result is point0.
        var direction = (point1 - point0).Normalized();
        return point0 + direction * direction.Dot(point - point0);
    }

    /// <summary>
    /// Squared distances rank the points in the same order and save the square root.
    /// </summary>
    public static int GetPointClosestToPoint(IReadOnlyList<Vector3> points, Vector3 pt) =>
        MathEx.IndexOfLowest(points, pt, static (point, pt) => Vector3.DistanceSquared(point, pt));

    /// <summary>The centre of the points' bounding box.</summary>
    public static Vector3 GetPointCloudCenter(IEnumerable<Vector3> points) => new AABB(points).Center;

    /// <summary>Expects unit vectors.</summary>
    public static bool IsAligned(this Vector3 vector, Vector3 other, bool checkSameDirection) =>
        MathEx.AlmostEqual(checkSameDirection ? vector.Dot(other) : vector.AbsDot(other), 1, MathEx.Tolerance);

    /// <summary>
    /// Vectors are not normalized, so longer ones score higher. For direction X and the vectors
    /// (0.6, 0.8, 0) and (-1, 0, 0), the same-direction search picks index 0 and the other picks 1.
    /// The same-direction search returns -1 if no vector points that way.
    /// </summary>
    public static int GetMostAligned(IReadOnlyList<Vector3> vectors, Vector3 dir, bool checkSameDirection) => checkSameDirection
        ? MathEx.IndexOfLowest(vectors, dir, static (vector, dir) => vector.PointsSameDir(dir) ? -vector.Dot(dir) : null)
        : MathEx.IndexOfLowest(vectors, dir, static (vector, dir) => -vector.AbsDot(dir));
}
