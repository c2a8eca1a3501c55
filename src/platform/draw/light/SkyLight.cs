using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The diffuse irradiance of a sky as nine spherical harmonics coefficients, already convolved with the cosine lobe. Shaders evaluate
/// them in the same way as <see cref="Evaluate"/>.
/// </summary>
public sealed class SkyLight
{
    /// <summary>The coefficients of 1, x, y, z, xy, yz, 2zx, z² - x² and 3y² - 1 of the surface normal.</summary>
    public Vector3[] Coefficients { get; } = new Vector3[9];

    /// <summary>Projects an equirectangular image centred on +Z.</summary>
    public static SkyLight From(Pixels image)
    {
        var step = Math.Max(1, image.Width / 256);   // a subset of the pixels is accurate enough
        var (width, height) = (image.Width / step, Math.Max(1, image.Height / step));
        var azimuths = new (float Sin, float Cos, float Sin2, float Cos2)[width];
        for (var x = 0; x < width; x++)
        {
            var azimuth = ((x + 0.5f) / width * 2 - 1) * MathF.PI;
            azimuths[x] = (MathF.Sin(azimuth), MathF.Cos(azimuth), MathF.Sin(2 * azimuth), MathF.Cos(2 * azimuth));
        }
        var light = new SkyLight();
        for (var y = 0; y < height; y++)
            light.AddRow(x => ColorSpace.ToLinear(image[x * step + step / 2, Math.Min(y * step + step / 2, image.Height - 1)].AsVector3()),
                azimuths, (y + 0.5f) / height);
        for (var i = 0; i < 9; i++) light.Coefficients[i] *= weights[i] * 2 * MathF.PI / width * MathF.PI / height;
        return light;
    }

    /// <summary>Returns the light that a white diffuse surface with this normal reflects.</summary>
    public Vector3 Evaluate(Vector3 n)
    {
        var k = Coefficients;
        return Vector3.Max(Vector3.Zero, k[0] + k[1] * n.X + k[2] * n.Y + k[3] * n.Z + k[4] * (n.X * n.Y) + k[5] * (n.Y * n.Z)
            + k[6] * (2 * n.Z * n.X) + k[7] * (n.Z * n.Z - n.X * n.X) + k[8] * (3 * n.Y * n.Y - 1));
    }

    /// <summary>Returns a copy that is rotated and scaled like the sky shader's _Rotation and _Exposure.</summary>
    public SkyLight Transformed(float rotationDegrees, float exposure)
    {
        var result = new SkyLight();
        Coefficients.CopyTo(result.Coefficients, 0);
        Rotate(ref result.Coefficients[1], ref result.Coefficients[3], rotationDegrees);
        Rotate(ref result.Coefficients[4], ref result.Coefficients[5], rotationDegrees);
        Rotate(ref result.Coefficients[6], ref result.Coefficients[7], rotationDegrees * 2);
        for (var i = 0; i < 9; i++) result.Coefficients[i] *= exposure;
        return result;
    }

    static void Rotate(ref Vector3 sine, ref Vector3 cosine, float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * Maths.Radians);
        (sine, cosine) = (sine * cos + cosine * sin, cosine * cos - sine * sin);
    }

    // The normalization of the nine basis functions, times the band factors 1, 2/3 and 0.2. The exact last factor is 0.25; a lower one
    // avoids ringing.
    static readonly float[] weights = new[] { 1, 2f, 2f, 2f, 3f, 3f, 0.75f, 0.75f, 0.25f }.Select(w => w / (4 * MathF.PI)).ToArray();

    void AddRow(Func<int, Vector3> lightAt, (float Sin, float Cos, float Sin2, float Cos2)[] azimuths, float v)
    {
        Vector3 sum = default, sin = default, cos = default, sin2 = default, cos2 = default;
        for (var x = 0; x < azimuths.Length; x++)
        {
            var light = lightAt(x);
            sum += light;
            sin += light * azimuths[x].Sin;
            cos += light * azimuths[x].Cos;
            sin2 += light * azimuths[x].Sin2;
            cos2 += light * azimuths[x].Cos2;
        }
        var (sinElevation, cosElevation) = MathF.SinCos((v - 0.5f) * MathF.PI);
        var k = Coefficients;
        k[0] += sum * cosElevation;
        k[1] += sin * (cosElevation * cosElevation);
        k[2] += sum * (cosElevation * sinElevation);
        k[3] += cos * (cosElevation * cosElevation);
        k[4] += sin * (cosElevation * cosElevation * sinElevation);
        k[5] += cos * (cosElevation * cosElevation * sinElevation);
        k[6] += sin2 * (cosElevation * cosElevation * cosElevation);
        k[7] += cos2 * (cosElevation * cosElevation * cosElevation);
        k[8] += sum * (cosElevation * (3 * sinElevation * sinElevation - 1));
    }
}
