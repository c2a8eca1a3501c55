using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>
/// Rotates the eyelids about the horizontal axis through the eyeball. Positions are on the right side, relative to the point between the
/// eyes.
/// </summary>
sealed class Eyelids
{
    const int Steps = 64;
    const float UpperEnd = 62;   // In degrees: the angles at which the lids' influence fades out.
    const float LowerEnd = -55;

    readonly Vector4[] slit;
    readonly Vector3 eye;
    readonly float inner;
    readonly float outer;
    // The heights of the lower and upper rim, sampled from the inner to the outer corner.
    readonly Vector2[] rims = new Vector2[Steps + 1];

    public Eyelids(Vector4[] slit, Vector3 eye)
    {
        this.slit = slit;
        this.eye = eye;
        inner = slit[0].X - slit[0].W;
        outer = slit[^1].X + slit[^1].W;
        for (var i = 0; i <= Steps; i++)
        {
            // The rim is the envelope of the spheres that cut the eye opening.
            var x = inner + (outer - inner) * i / Steps;
            var low = float.MaxValue;
            var high = float.MinValue;
            for (var span = 0; span < slit.Length - 1; span++)
                for (var k = 0; k <= 12; k++)
                {
                    var sphere = Spline.At(slit, span, k / 12f);
                    var halfHeightSquared = sphere.W * sphere.W - (x - sphere.X) * (x - sphere.X);
                    if (halfHeightSquared <= 0) continue;
                    low = MathF.Min(low, sphere.Y - MathF.Sqrt(halfHeightSquared));
                    high = MathF.Max(high, sphere.Y + MathF.Sqrt(halfHeightSquared));
                }
            if (low > high) low = high = x < 3 ? slit[0].Y : slit[^1].Y;
            rims[i] = new(low, high);
        }
    }

    /// <summary>The offset of a skin point when each lid closes by the given fraction. Negative fractions open the eye wider.</summary>
    public Vector3 Offset(Vector3 p, float upper, float lower)
    {
        var from = p - eye;
        var radius = MathF.Sqrt(from.Y * from.Y + from.Z * from.Z);
        if (MathF.Abs(from.X) > 2 || from.Z < 0.2f || radius > 2.6f) return default;
        var fade = Ease.SmoothStep((2.6f - radius) / 0.7f) * Ease.SmoothStep((2 - MathF.Abs(from.X)) / 0.4f);

        var along = Math.Clamp((p.X - inner) / (outer - inner), 0, 1);
        var sample = MathF.Min(along * Steps, Steps - 0.01f);
        var rim = Vector2.Lerp(rims[(int)sample], rims[(int)sample + 1], sample - (int)sample);
        var surface = MathF.Max(Depth(p.X), MathF.Sqrt(MathF.Max(0.3f, 1.62f * 1.62f - from.X * from.X)));
        float Degrees(float height) => MathF.Asin(Math.Clamp((height - eye.Y) / surface, -1, 1)) * Maths.Degrees;
        // The closed lids meet between the lower rim and the line that joins the corners.
        var cornerLine = slit[0].Y + (slit[^1].Y - slit[0].Y) * along;
        float low = Degrees(rim.X);
        float high = Degrees(rim.Y);
        float closed = Degrees(rim.X * 0.6f + cornerLine * 0.4f);

        var angle = MathF.Atan2(from.Y, from.Z) * Maths.Degrees;
        var newAngle = angle;
        if (angle > (low + high) / 2)
            newAngle += (closed - high - 3) * upper * (angle <= high ? 1 : Ease.SmoothStep((UpperEnd - angle) / (UpperEnd - high)));
        else
        {
            var share = angle >= low ? 1 : Ease.SmoothStep((angle - LowerEnd) / (low - LowerEnd));
            newAngle += (closed - low + 3) * lower * share;
            radius -= 0.1f * MathF.Max(0, lower) * share;   // The lower lid slides under the upper one.
        }
        var (sine, cosine) = MathF.SinCos(newAngle * Maths.Radians);
        return new Vector3(0, sine * radius - from.Y, cosine * radius - from.Z) * fade;
    }

    /// <summary>How far the opening lies in front of the eye's centre.</summary>
    float Depth(float x)
    {
        var span = 0;
        while (span < slit.Length - 2 && x > slit[span + 1].X) span++;
        return Spline.At(slit, span, Math.Clamp((x - slit[span].X) / (slit[span + 1].X - slit[span].X), 0, 1)).Z - eye.Z;
    }
}
