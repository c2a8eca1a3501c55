using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>An ellipsoid. The numbers are its centre, its radii and optional rotations in degrees about x, then y, then z.</summary>
sealed class Ellipsoid : SdfShape
{
    readonly Vector3 inverseRadii;
    readonly Vector3 inverseRadiiSquared;
    readonly float minRadius;
    readonly Quaternion? toLocal;

    public Ellipsoid(float[] n)
    {
        Center = new(n[0], n[1], n[2]);
        var radii = new Vector3(n[3], n[4], n[5]);
        BoundingRadius = MathF.Max(radii.X, MathF.Max(radii.Y, radii.Z));
        minRadius = MathF.Min(radii.X, MathF.Min(radii.Y, radii.Z));
        BoundingRadius += (BoundingRadius - minRadius) / 2;   // Distance is too small near the ends of a long ellipsoid.
        inverseRadii = Vector3.One / radii;
        inverseRadiiSquared = inverseRadii * inverseRadii;
        if (n.Length > 6)
            toLocal = Quaternion.Conjugate(
                Maths.AngleAxis(n[8], Vector3.UnitZ) * Maths.AngleAxis(n[7], Vector3.UnitY) * Maths.AngleAxis(n[6], Vector3.UnitX));
    }

    public override float Distance(Vector3 p)
    {
        p -= Center;
        if (toLocal is { } rotation) p = Vector3.Transform(p, rotation);
        float k0 = (p * inverseRadii).Length();
        float k1 = (p * inverseRadiiSquared).Length();
        return k1 < 1e-6f ? -minRadius : k0 * (k0 - 1) / k1;
    }
}
