namespace Zarn;

public static class PlaneMath
{
    /// <summary>Intersects a ray with a line. The distance is in units of the direction's length, and negative behind the origin.</summary>
    public static bool Raycast2D(Vector2 rayOrigin, Vector2 rayDir, Vector2 planeNormal, Vector2 ptOnPlane, out float t)
    {
        t = 0;
        var approach = Vector2.Dot(rayDir, planeNormal);
        if (Math.Abs(approach) < MathEx.Tolerance) return false;
        t = Vector2.Dot(planeNormal, ptOnPlane - rayOrigin) / approach;
        return t >= 0;
    }
}
