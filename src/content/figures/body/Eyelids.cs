using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Lids turn about the level axis through the eyeball, as real ones do. Places are measured from between the eyes, on the right side.</summary>
sealed class Eyelids
{
    const int Steps = 64;
    const float UpperEnd = 62, LowerEnd = -55;   // degrees where the moving skin fades out

    readonly Vector4[] slit;
    readonly Vector3 eye;
    readonly float inner, outer;
    readonly Vector2[] rims = new Vector2[Steps + 1];   // lower and upper height from the inner to the outer corner

    public Eyelids(Vector4[] slit, Vector3 eye)
    {
        (this.slit, this.eye) = (slit, eye);
        (inner, outer) = (slit[0].X - slit[0].W, slit[^1].X + slit[^1].W);
        for (var i = 0; i <= Steps; i++)
        {
            // The rim is the outline of all balls along the chain that cut the slit.
            var x = inner + (outer - inner) * i / Steps;
            var (low, high) = (float.MaxValue, float.MinValue);
            for (var span = 0; span < slit.Length - 1; span++)
                for (var k = 0; k <= 12; k++)
                {
                    var ball = Spline.At(slit, span, k / 12f);
                    var half2 = ball.W * ball.W - (x - ball.X) * (x - ball.X);
                    if (half2 <= 0) continue;
                    (low, high) = (MathF.Min(low, ball.Y - MathF.Sqrt(half2)), MathF.Max(high, ball.Y + MathF.Sqrt(half2)));
                }
            if (low > high) low = high = x < 3 ? slit[0].Y : slit[^1].Y;
            rims[i] = new(low, high);
        }
    }

    /// <summary>How far a point of the skin moves when the lids go these shares of their way to the closed line. Negative ones open wider.</summary>
    public Vector3 Turn(Vector3 p, float upper, float lower)
    {
        var from = p - eye;
        var radius = MathF.Sqrt(from.Y * from.Y + from.Z * from.Z);
        if (MathF.Abs(from.X) > 2 || from.Z < 0.2f || radius > 2.6f) return default;
        var fade = Ease.Soft((2.6f - radius) / 0.7f) * Ease.Soft((2 - MathF.Abs(from.X)) / 0.4f);

        var along = Math.Clamp((p.X - inner) / (outer - inner), 0, 1);
        var place = MathF.Min(along * Steps, Steps - 0.01f);
        var rim = Vector2.Lerp(rims[(int)place], rims[(int)place + 1], place - (int)place);
        var surface = MathF.Max(Depth(p.X), MathF.Sqrt(MathF.Max(0.3f, 1.62f * 1.62f - from.X * from.X)));
        float Degrees(float height) => MathF.Asin(Math.Clamp((height - eye.Y) / surface, -1, 1)) * Maths.Degrees;
        // Closed, the lids meet between the lower rim and the line from corner to corner.
        var corners = slit[0].Y + (slit[^1].Y - slit[0].Y) * along;
        float low = Degrees(rim.X), high = Degrees(rim.Y), closed = Degrees(rim.X * 0.6f + corners * 0.4f);

        var now = MathF.Atan2(from.Y, from.Z) * Maths.Degrees;
        var then = now;
        if (now > (low + high) / 2) then += (closed - high - 3) * upper * (now <= high ? 1 : Ease.Soft((UpperEnd - now) / (UpperEnd - high)));
        else
        {
            var share = now >= low ? 1 : Ease.Soft((now - LowerEnd) / (low - LowerEnd));
            then += (closed - low + 3) * lower * share;
            radius -= 0.1f * MathF.Max(0, lower) * share;   // the lower lid slips under the upper one
        }
        var (sine, cosine) = MathF.SinCos(then * Maths.Radians);
        return new Vector3(0, sine * radius - from.Y, cosine * radius - from.Z) * fade;
    }

    /// <summary>How far the slit stands out before the eye's middle.</summary>
    float Depth(float x)
    {
        var span = 0;
        while (span < slit.Length - 2 && x > slit[span + 1].X) span++;
        return Spline.At(slit, span, Math.Clamp((x - slit[span].X) / (slit[span + 1].X - slit[span].X), 0, 1)).Z - eye.Z;
    }
}
