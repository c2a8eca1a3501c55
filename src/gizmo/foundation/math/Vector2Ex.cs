namespace Zarn;

public static class Vector2Ex
{
    public static Vector2 FromValue(float value) => new(value);
    public static Vector2 Abs(this Vector2 vector) => Vector2.Abs(vector);
    public static float AbsDot(this Vector2 a, Vector2 b) => Math.Abs(Vector2.Dot(a, b));
    public static Vector3 ToVector3(this Vector2 vector, float z = 0) => new(vector, z);

    /// <summary>Zero for a vector that is too short to have a direction.</summary>
    public static Vector2 Normalized(this Vector2 vector) => Maths.Normal(vector.ToVector3()).AsVector2();

    /// <summary>The direction a quarter turn counter-clockwise.</summary>
    public static Vector2 GetNormal(this Vector2 vector) => new Vector2(-vector.Y, vector.X).Normalized();

    /// <summary>The world offset between two pixels, at the depth of <paramref name="zPos"/>.</summary>
    public static Vector3 ConvertDirTo3D(Vector2 start, Vector2 end, Vector3 zPos, Camera camera)
    {
        var depth = camera.ToPixel(zPos).Z;
        return camera.ToWorld(end, depth) - camera.ToWorld(start, depth);
    }

    public static Vector3 ConvertDirTo3D(Vector2 dir, Vector3 zPos, Camera camera) => ConvertDirTo3D(Vector2.Zero, dir, zPos, camera);

    public static float GetDistanceToSegment(this Vector2 point, Vector2 point0, Vector2 point1) =>
        point.ToVector3().GetDistanceToSegment(point0.ToVector3(), point1.ToVector3());

    public static int GetPointClosestToPoint(IReadOnlyList<Vector2> points, Vector2 pt) =>
        MathEx.IndexOfLowest(points, pt, static (point, pt) => Vector2.DistanceSquared(point, pt));
}
