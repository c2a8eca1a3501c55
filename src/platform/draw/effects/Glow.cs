using System.Numerics;

namespace Tovix.Platform;

/// <summary>Draws <see cref="Bloom"/>: the bright parts, down a chain of smaller pictures and up again.</summary>
static class Glow
{
    /// <summary>Starts at 1/<paramref name="part"/> of the size.</summary>
    public static RenderTexture Of(Texture light, Bloom effect, int part)
    {
        var bright = Pass.Of("GlowBright");
        bright.Set("_Threshold", effect.Threshold.Value);
        var levels = new RenderTexture[Math.Max(1, BitOperations.Log2((uint)light.Height) - effect.Skip.Value - BitOperations.Log2((uint)part))];
        levels[0] = Pass.Draw(light, light.Width / part, light.Height / part, bright);
        for (var i = 1; i < levels.Length; i++)
            levels[i] = Pass.Draw(levels[i - 1], levels[i - 1].Width / 2, levels[i - 1].Height / 2, Pass.Of("GlowDown"));

        var up = Pass.Of("GlowUp");
        var share = 0.05f + 0.9f * effect.Scatter.Value;
        var result = levels[^1];
        for (var i = levels.Length - 2; i >= 0; i--)
        {
            // One level less below a quarter: its share is taken twice, and both sizes look alike.
            up.Set("_Share", i == 0 && part >= 4 ? share * share : share);
            up.Set("_Smaller", result);
            var wider = Pass.Draw(levels[i], levels[i].Width, levels[i].Height, up);
            result.Release();
            levels[i].Release();
            result = wider;
        }
        return result;
    }
}
