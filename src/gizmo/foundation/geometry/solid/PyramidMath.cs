/*
 * Answers ray and containment queries in a frame at the base centre, where the base lies at Y = 0
 * and the apex at Y = height. Both tests share the five outward planes that Faces writes into the
 * caller's stack memory. Corner points are built in world space instead.
 */
namespace Zarn;

/// <summary>The geometry of a pyramid that stands on the center of its rectangular base.</summary>
public static class PyramidMath
{
    /// <summary>The corners in <see cref="PyramidBaseCorner"/> order.</summary>
    public static List<Vector3> CalcBaseCornerPoints(Vector3 baseCenter, float baseWidth, float baseDepth, Quaternion rotation)
    {
        var right = rotation.Right * baseWidth / 2;
        var forward = rotation.Look * baseDepth / 2;
        return Flat.CrossPoints(baseCenter, right + forward, right - forward);
    }

    public static bool Raycast(Ray ray, out float t, Vector3 baseCenter, float baseWidth, float baseDepth, float height,
        Quaternion rotation)
    {
        // A miss on the box skips the call that would set t, so t needs a value here.
        t = 0;
        var local = new RigidFrame(baseCenter, rotation).ToLocal(ray);
        // The box also bounds a pyramid without height, whose sides all lie in one plane.
        return BoxMath.Raycast(local, Vector3.UnitY * height / 2, new(baseWidth, height, baseDepth), Quaternion.Identity)
            && Convex.Raycast(Faces(baseWidth, baseDepth, height, stackalloc Plane[5]), local, out t);
    }

    public static bool ContainsPoint(Vector3 point, Vector3 baseCenter, float baseWidth, float baseDepth, float height,
        Quaternion rotation, PyramidEpsilon epsilon = default) =>
        Convex.Contains(Faces(baseWidth, baseDepth, height, stackalloc Plane[5]), new RigidFrame(baseCenter, rotation).ToLocal(point),
            epsilon.PtContainEps);

    static Span<Plane> Faces(float width, float depth, float height, Span<Plane> faces)
    {
        faces[0] = new(-Vector3.UnitY, 0);
        // Each outward vector is perpendicular to its side: width 2 and height 2 give (2, 1, 0),
        // whose dot product is 2 at both the edge point (1, 0, 0) and the apex (0, 2, 0).
        faces[1] = Side(new(height, width / 2, 0));
        faces[2] = Side(new(-height, width / 2, 0));
        faces[3] = Side(new(0, depth / 2, height));
        faces[4] = Side(new(0, depth / 2, -height));
        return faces;

        Plane Side(Vector3 outward)
        {
            var normal = Maths.Normal(outward);
            // The sides all meet at the apex (0, height, 0), which fixes the offset.
            return new(normal, -normal.Y * height);
        }
    }
}
