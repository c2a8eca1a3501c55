using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The light that a sky picture sends from all sides, as nine numbers a colour (spherical harmonics, already blurred by the cosine).
/// A shader reads them as <see cref="On"/> does; what it gets is what a white surface sends back.
/// </summary>
public sealed class SkyLight
{
    /// <summary>Factors of 1, x, y, z, xy, yz, 2zx, z² - x², 3y² - 1 of the surface normal.</summary>
    public Vector3[] Numbers { get; } = new Vector3[9];

    /// <summary>From an equirectangular picture, its middle at +Z.</summary>
    public static SkyLight From(Pixels picture)
    {
        var step = Math.Max(1, picture.Width / 256);   // some of the pixels tell enough
        var (width, height) = (picture.Width / step, Math.Max(1, picture.Height / step));
        var around = new (float Sin, float Cos, float Sin2, float Cos2)[width];
        for (var x = 0; x < width; x++)
        {
            var azimuth = ((x + 0.5f) / width * 2 - 1) * MathF.PI;
            around[x] = (MathF.Sin(azimuth), MathF.Cos(azimuth), MathF.Sin(2 * azimuth), MathF.Cos(2 * azimuth));
        }
        var light = new SkyLight();
        for (var y = 0; y < height; y++)
            light.AddRow(x => ColorSpace.ToLight(picture[x * step + step / 2, Math.Min(y * step + step / 2, picture.Height - 1)].AsVector3()), around, (y + 0.5f) / height);
        for (var i = 0; i < 9; i++) light.Numbers[i] *= Weights[i] * 2 * MathF.PI / width * MathF.PI / height;
        return light;
    }

    /// <summary>What a white surface with this normal sends back.</summary>
    public Vector3 On(Vector3 n)
    {
        var k = Numbers;
        return Vector3.Max(Vector3.Zero, k[0] + k[1] * n.X + k[2] * n.Y + k[3] * n.Z + k[4] * (n.X * n.Y) + k[5] * (n.Y * n.Z)
            + k[6] * (2 * n.Z * n.X) + k[7] * (n.Z * n.Z - n.X * n.X) + k[8] * (3 * n.Y * n.Y - 1));
    }

    /// <summary>The same sky, turned and made brighter as the sky shader's _Rotation and _Exposure do.</summary>
    public SkyLight Shown(float rotationDegrees, float exposure)
    {
        var shown = new SkyLight();
        Numbers.CopyTo(shown.Numbers, 0);
        Turn(ref shown.Numbers[1], ref shown.Numbers[3], rotationDegrees);
        Turn(ref shown.Numbers[4], ref shown.Numbers[5], rotationDegrees);
        Turn(ref shown.Numbers[6], ref shown.Numbers[7], rotationDegrees * 2);
        for (var i = 0; i < 9; i++) shown.Numbers[i] *= exposure;
        return shown;
    }

    static void Turn(ref Vector3 sine, ref Vector3 cosine, float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * Maths.Radians);
        (sine, cosine) = (sine * cos + cosine * sin, cosine * cos - sine * sin);
    }

    // The squared norms of the nine functions, by band times 1, 2/3 and 0.2. The cosine asks for 0.25: less avoids dark rings.
    static readonly float[] Weights = new[] { 1, 2f, 2f, 2f, 3f, 3f, 0.75f, 0.75f, 0.25f }.Select(w => w / (4 * MathF.PI)).ToArray();

    void AddRow(Func<int, Vector3> lightAt, (float Sin, float Cos, float Sin2, float Cos2)[] around, float up)
    {
        Vector3 all = default, sin = default, cos = default, sin2 = default, cos2 = default;
        for (var x = 0; x < around.Length; x++)
        {
            var light = lightAt(x);
            all += light;
            sin += light * around[x].Sin;
            cos += light * around[x].Cos;
            sin2 += light * around[x].Sin2;
            cos2 += light * around[x].Cos2;
        }
        var (high, flat) = MathF.SinCos((up - 0.5f) * MathF.PI);
        var k = Numbers;
        k[0] += all * flat;
        k[1] += sin * (flat * flat);
        k[2] += all * (flat * high);
        k[3] += cos * (flat * flat);
        k[4] += sin * (flat * flat * high);
        k[5] += cos * (flat * flat * high);
        k[6] += sin2 * (flat * flat * flat);
        k[7] += cos2 * (flat * flat * flat);
        k[8] += all * (flat * (3 * high * high - 1));
    }
}
