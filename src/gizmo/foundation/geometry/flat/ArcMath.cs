/*
 * Answers box, ray and point queries about pie slices without keeping state. Each call builds an
 * Arc, which normalizes the normal and reduces the sweep modulo 360 unless it is exactly 360
 * either way. The Sh calls then switch to its Short form, and the Arc does the work. The 2D calls
 * go through OnScreen, which places the slice at z = 0.
 */
namespace Zarn;

/// <summary>
/// The geometry of a pie slice that sweeps from its start point about a normal; on the screen, positive is counterclockwise.
/// The "Sh" operations take the short way to the end point, and the "Lg" ones honour sweeps beyond 180 degrees.
/// A grazing hit has no distance: t is 0.
/// </summary>
public static class ArcMath
{
    /// <summary>
    /// Beyond 180 degrees the sweep turns the other way: 270 becomes -90 and -200 becomes 160,
    /// while 180 stays. A full 360 becomes 0.
    /// </summary>
    public static float ConvertToSh3DArcAngle(Vector3 arcOrigin, Vector3 arcStartPoint, Vector3 arcPlaneNormal, float degreesFromStart) =>
        new Arc(arcOrigin, arcStartPoint, arcPlaneNormal, degreesFromStart).Short.Degrees;

    public static float ConvertToSh2DArcAngle(Vector2 arcOrigin, Vector2 arcStartPoint, float degreesFromStart) =>
        OnScreen(arcOrigin, arcStartPoint, degreesFromStart).Short.Degrees;

    /// <summary>
    /// The box is as wide as the chord and as deep as the radius: 90 degrees at radius 1 give about
    /// 1.41 by 1. Its height is twice ExtrudeEps.
    /// </summary>
    public static OBB CalcSh3DArcOBB(Vector3 arcOrigin, Vector3 arcStartPoint, Vector3 arcPlaneNormal, float degreesFromStart,
        ArcEpsilon epsilon = default) => new Arc(arcOrigin, arcStartPoint, arcPlaneNormal, degreesFromStart).Short.GetBox(epsilon);

    /// <summary>
    /// Beyond 180 degrees the width is the diameter, and the depth runs from the middle of the
    /// curve to the middle of the chord: 270 degrees at radius 1 give 2 by about 1.71.
    /// </summary>
    public static OBB CalcLg3DArcOBB(Vector3 arcOrigin, Vector3 arcStartPoint, Vector3 arcPlaneNormal, float degreesFromStart,
        ArcEpsilon epsilon = default) => new Arc(arcOrigin, arcStartPoint, arcPlaneNormal, degreesFromStart).GetBox(epsilon);

    /// <summary>
    /// Tries the plane hit first. The box is the fallback for a ray nearly parallel to the plane,
    /// and only if ExtrudeEps is not 0. A miss leaves t at 0.
    /// </summary>
    public static bool RaycastShArc(Ray ray, out float t, Vector3 arcOrigin, Vector3 arcStartPoint, Vector3 arcPlaneNormal,
        float degreesFromStart, ArcEpsilon epsilon = default) =>
        new Arc(arcOrigin, arcStartPoint, arcPlaneNormal, degreesFromStart).Short.Raycast(ray, out t, epsilon);

    public static bool RaycastShArcWire(Ray ray, out float t, Vector3 arcOrigin, Vector3 arcStartPoint, Vector3 arcPlaneNormal,
        float degreesFromStart, ArcEpsilon epsilon = default) =>
        new Arc(arcOrigin, arcStartPoint, arcPlaneNormal, degreesFromStart).Short.RaycastWire(ray, out t, epsilon);

    public static bool RaycastLgArc(Ray ray, out float t, Vector3 arcOrigin, Vector3 arcStartPoint, Vector3 arcPlaneNormal,
        float degreesFromStart, ArcEpsilon epsilon = default) =>
        new Arc(arcOrigin, arcStartPoint, arcPlaneNormal, degreesFromStart).Raycast(ray, out t, epsilon);

    /// <summary>
    /// A plane hit must be near the curve or one of the two end radii, but the grazing fallback
    /// still uses the solid box.
    /// </summary>
    public static bool RaycastLgArcWire(Ray ray, out float t, Vector3 arcOrigin, Vector3 arcStartPoint, Vector3 arcPlaneNormal,
        float degreesFromStart, ArcEpsilon epsilon = default) =>
        new Arc(arcOrigin, arcStartPoint, arcPlaneNormal, degreesFromStart).RaycastWire(ray, out t, epsilon);

    /// <summary>
    /// Without the plane check the point is not projected: its 3D distance from the origin still
    /// has to fit the radius plus AreaEps, so at radius 1 a point 2 above the origin is outside.
    /// </summary>
    public static bool ShArcContains3DPoint(Vector3 point, bool checkOnPlane, Vector3 arcOrigin, Vector3 arcStartPoint,
        Vector3 arcPlaneNormal, float degreesFromStart, ArcEpsilon epsilon = default) =>
        new Arc(arcOrigin, arcStartPoint, arcPlaneNormal, degreesFromStart).Short.Contains(point, checkOnPlane, epsilon);

    public static bool LgArcContains3DPoint(Vector3 point, bool checkOnPlane, Vector3 arcOrigin, Vector3 arcStartPoint,
        Vector3 arcPlaneNormal, float degreesFromStart, ArcEpsilon epsilon = default) =>
        new Arc(arcOrigin, arcStartPoint, arcPlaneNormal, degreesFromStart).Contains(point, checkOnPlane, epsilon);

    public static bool Is3DPointOnShArcWire(Vector3 point, bool checkOnPlane, Vector3 arcOrigin, Vector3 arcStartPoint,
        Vector3 arcPlaneNormal, float degreesFromStart, ArcEpsilon epsilon = default) =>
        new Arc(arcOrigin, arcStartPoint, arcPlaneNormal, degreesFromStart).Short.IsOnWire(point, checkOnPlane, epsilon);

    public static bool Is3DPointOnLgArcWire(Vector3 point, bool checkOnPlane, Vector3 arcOrigin, Vector3 arcStartPoint,
        Vector3 arcPlaneNormal, float degreesFromStart, ArcEpsilon epsilon = default) =>
        new Arc(arcOrigin, arcStartPoint, arcPlaneNormal, degreesFromStart).IsOnWire(point, checkOnPlane, epsilon);

    /// <summary>
    /// The plane check is off because point and slice both lie at z = 0.
    /// </summary>
    public static bool ShArcContains2DPoint(Vector2 point, Vector2 arcOrigin, Vector2 arcStartPoint, float degreesFromStart,
        ArcEpsilon epsilon = default) =>
        OnScreen(arcOrigin, arcStartPoint, degreesFromStart).Short.Contains(point.ToVector3(), false, epsilon);

    public static bool LgArcContains2DPoint(Vector2 point, Vector2 arcOrigin, Vector2 arcStartPoint, float degreesFromStart,
        ArcEpsilon epsilon = default) => OnScreen(arcOrigin, arcStartPoint, degreesFromStart).Contains(point.ToVector3(), false, epsilon);

    static Arc OnScreen(Vector2 origin, Vector2 start, float degrees) => new(origin.ToVector3(), start.ToVector3(), Vector3.UnitZ, degrees);
}
