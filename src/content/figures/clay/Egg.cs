using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>An ellipsoid: centre, radii and, if wanted, turns in degrees about x, then y, then z.</summary>
sealed class Egg : Form
{
    readonly Vector3 perRadius, perRadius2;
    readonly float thinnest;
    readonly Quaternion? toUpright;

    public Egg(float[] n)
    {
        Center = new(n[0], n[1], n[2]);
        var radii = new Vector3(n[3], n[4], n[5]);
        Reach = MathF.Max(radii.X, MathF.Max(radii.Y, radii.Z));
        thinnest = MathF.Min(radii.X, MathF.Min(radii.Y, radii.Z));
        perRadius = Vector3.One / radii;
        perRadius2 = perRadius * perRadius;
        if (n.Length > 6)
            toUpright = Quaternion.Conjugate(
                Maths.AngleAxis(n[8], Vector3.UnitZ) * Maths.AngleAxis(n[7], Vector3.UnitY) * Maths.AngleAxis(n[6], Vector3.UnitX));
    }

    public override float Distance(Vector3 p)
    {
        p -= Center;
        if (toUpright is { } turn) p = Vector3.Transform(p, turn);
        float k0 = (p * perRadius).Length(), k1 = (p * perRadius2).Length();
        return k1 < 1e-6f ? -thinnest : k0 * (k0 - 1) / k1;
    }
}
