/*
 * Packs any number of weighted planes into the ten distinct values of a symmetric 4x4 matrix, so
 * that evaluating a point costs the same however many planes were added up.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>An error quadric: the sum of squared distances from a point to a set of planes.</summary>
readonly record struct Quadric(double XX, double XY, double XZ, double XW, double YY, double YZ, double YW, double ZZ, double ZW, double WW)
{
    public static Quadric Plane(Vector3 normal, Vector3 point, double weight)
    {
        // The normal must have unit length, so that its dot product with a point, plus w, is the
        // signed distance.
        double x = normal.X, y = normal.Y, z = normal.Z, w = -Vector3.Dot(normal, point);
        return new(weight * x * x, weight * x * y, weight * x * z, weight * x * w, weight * y * y,
            weight * y * z, weight * y * w, weight * z * z, weight * z * w, weight * w * w);
    }

    public static Quadric operator +(in Quadric a, in Quadric b) => new(a.XX + b.XX, a.XY + b.XY, a.XZ + b.XZ, a.XW + b.XW,
        a.YY + b.YY, a.YZ + b.YZ, a.YW + b.YW, a.ZZ + b.ZZ, a.ZW + b.ZW, a.WW + b.WW);

    /// <summary>
    /// For the plane y = 2 with weight 3, the point (0, 5, 0) gives 75 + 12 - 60 = 27, which is 3
    /// times 3 squared.
    /// </summary>
    public double At(Vector3 p) =>
        XX * p.X * p.X + YY * p.Y * p.Y + ZZ * p.Z * p.Z + WW
        + 2 * (XY * p.X * p.Y + XZ * p.X * p.Z + YZ * p.Y * p.Z + XW * p.X + YW * p.Y + ZW * p.Z);
}
