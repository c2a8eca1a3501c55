using System.Numerics;

namespace Tovix.Platform;

/// <summary>Renders <see cref="Bloom"/>: extracts the bright areas, downsamples them repeatedly and upsamples them again.</summary>
static class Glow
{
    /// <summary>Returns the bloom texture, at 1/<paramref name="divisor"/> of the source size.</summary>
    public static RenderTexture Of(Texture color, Bloom effect, int divisor)
    {
        var bright = Pass.Of("GlowBright");
        bright.Set("_Threshold", effect.Threshold.Value);
        var levelCount = BitOperations.Log2((uint)color.Height) - effect.Skip.Value - BitOperations.Log2((uint)divisor);
        var levels = new RenderTexture[Math.Max(1, levelCount)];
        levels[0] = Pass.Draw(color, color.Width / divisor, color.Height / divisor, bright);
        for (var i = 1; i < levels.Length; i++)
            levels[i] = Pass.Draw(levels[i - 1], levels[i - 1].Width / 2, levels[i - 1].Height / 2, Pass.Of("GlowDown"));

        var upsample = Pass.Of("GlowUp");
        var weight = 0.05f + 0.9f * effect.Scatter.Value;
        var result = levels[^1];
        for (var i = levels.Length - 2; i >= 0; i--)
        {
            // Starting at a quarter of the size skips one level. Squaring the weight compensates, so both qualities look alike.
            upsample.Set("_Weight", i == 0 && divisor >= 4 ? weight * weight : weight);
            upsample.Set("_Smaller", result);
            var combined = Pass.Draw(levels[i], levels[i].Width, levels[i].Height, upsample);
            result.Release();
            levels[i].Release();
            result = combined;
        }
        return result;
    }
}
