using System.Numerics;

namespace Tovix.Platform;

/// <summary>Renders <see cref="Bloom"/>: extracts the bright areas, downsamples them repeatedly and upsamples them again.</summary>
static class Glow
{
    static readonly RenderTexture[] levels = new RenderTexture[16];   // more than the largest texture has

    /// <summary>Returns the bloom texture, at 1/<paramref name="divisor"/> of the source size.</summary>
    public static RenderTexture Of(Texture color, Bloom effect, int divisor)
    {
        var bright = Pass.Of("GlowBright");
        bright.Set("_Threshold", effect.Threshold.Value);
        var firstLevel = BitOperations.Log2((uint)divisor);
        var levelCount = Math.Max(1, BitOperations.Log2((uint)color.Height) - effect.Skip.Value - firstLevel);
        levels[0] = Pass.Draw(color, color.Width / divisor, color.Height / divisor, bright);
        for (var i = 1; i < levelCount; i++)
            levels[i] = Pass.Draw(levels[i - 1], levels[i - 1].Width / 2, levels[i - 1].Height / 2, Pass.Of("GlowDown"));

        var upsample = Pass.Of("GlowUp");
        var weight = 0.05f + 0.9f * effect.Scatter.Value;
        var result = levels[levelCount - 1];
        for (var i = levelCount - 2; i >= 0; i--)
        {
            // The first level also stands for the larger ones that it skips, so that all qualities look alike.
            upsample.Set("_Weight", i == 0 ? MathF.Pow(weight, firstLevel) : weight);
            upsample.Set("_Smaller", result);
            var combined = Pass.Draw(levels[i], levels[i].Width, levels[i].Height, upsample);
            result.Release();
            levels[i].Release();
            result = combined;
        }
        return result;
    }
}
