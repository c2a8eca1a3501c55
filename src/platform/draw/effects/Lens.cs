using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Renders <see cref="LensDistortion"/> and <see cref="ChromaticAberration"/> in one pass, and converts places between the picture that is
/// seen and the one that was drawn. Both go from 0 to 1.
/// </summary>
static class Lens
{
    static LensDistortion Distortion => Drawing.Volumes.Get<LensDistortion>();
    static float Aberration => Drawing.Volumes.Get<ChromaticAberration>().Intensity.Value;

    /// <summary>Whether things are seen in other places than they were drawn.</summary>
    public static bool Bends => Distortion.Intensity.Value != 0 || Distortion.Scale.Value != 1;
    public static bool IsEnabled => Aberration > 0 || Bends;

    public static RenderTexture Apply(Texture color) => Apply(color, Aberration, outside: Vector4.UnitW);

    /// <summary>Bends the overlays like the scene, but without coloured fringes.</summary>
    public static RenderTexture ApplyToOverlay(Texture overlay) => Apply(overlay, aberration: 0, outside: Vector4.Zero);

    static RenderTexture Apply(Texture color, float aberration, Vector4 outside)
    {
        var pass = Pass.Of("Lens", aberration > 0 ? "FRINGES" : "");
        pass.Set("_Distortion", Distortion.Intensity.Value);
        pass.Set("_Scale", Distortion.Scale.Value);
        pass.Set("_Vertical", Distortion.Vertical.Value);
        pass.Set("_Fringes", aberration);
        pass.Set("_Outside", outside);
        return Pass.Draw(color, color.Width, color.Height, pass);
    }

    /// <summary>Returns where something was drawn that is seen at a place. Lens.glsl has the same formula.</summary>
    public static Vector2 ToDrawn(Vector2 seen, Vector2 sizePx)
    {
        var offset = seen - new Vector2(0.5f);
        return new Vector2(0.5f) + offset * Factors(Stretch(offset, sizePx, out _)) / Distortion.Scale.Value;
    }

    /// <summary>The inverse of <see cref="ToDrawn"/>.</summary>
    public static Vector2 ToSeen(Vector2 drawn, Vector2 sizePx)
    {
        const int Steps = 8;
        var target = (drawn - new Vector2(0.5f)) * Distortion.Scale.Value;
        var stretch = 1f;
        // Newton's method: the slope says how the result of Stretch depends on the stretch assumed before.
        for (var i = 0; i < Steps; i++)
        {
            var next = Stretch(target / Factors(stretch), sizePx, out var slope);
            stretch = Math.Max((next - slope * stretch) / (1 - slope), 1e-3f);
        }
        return new Vector2(0.5f) + target / Factors(stretch);
    }

    static Vector2 Factors(float stretch) => new(stretch, float.Lerp(1, stretch, Distortion.Vertical.Value));

    static float Stretch(Vector2 offset, Vector2 sizePx, out float slope)
    {
        var k = 0.6f * Math.Abs(Distortion.Intensity.Value);
        var extent = sizePx * new Vector2(1, Distortion.Vertical.Value);
        var bend = k * 4 * (offset * extent).LengthSquared() / extent.LengthSquared();
        var isBarrel = Distortion.Intensity.Value > 0;
        slope = isBarrel ? -2 * bend / (1 + bend) : Math.Min(2 * bend / (1 + bend), 0.9f);
        var shorter = Math.Min(sizePx.X, sizePx.Y);
        return isBarrel ? (1 + bend) / (1 + k) : (1 + k * shorter * shorter / sizePx.LengthSquared()) / (1 + bend);
    }
}
