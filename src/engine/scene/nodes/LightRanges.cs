using Tovix.Platform;

namespace Tovix3;

/// <summary>The values between which the sliders of a light move. Commands and saved files hold slider positions from 0 to 100.</summary>
static class LightRanges
{
    public const float MaxRange = 9;
    public const float MaxOuterAngle = 178;
    public const float MinInnerAngle = 1;
    public const float MaxInnerAngle = 179;
    public const float MaxCookieSize = 2;

    /// <summary>On a wide scale. Enough for a hard rim of light around somebody five metres away.</summary>
    const float MaxLampIntensity = 200;

    /// <summary>On an even scale. Lamps need more, because their light falls off with the distance.</summary>
    public static float MaxIntensity(LightKind kind) => kind == LightKind.Directional ? 4 : 20;

    public static float IntensityAt(float slider, LightKind kind, bool isWideScale)
    {
        if (!isWideScale || kind == LightKind.Directional) return TovixUtils.ToLerp(slider, 0, MaxIntensity(kind));
        var part = TovixUtils.ToLerp(slider, 0, 1);
        return MaxLampIntensity * part * part * part;
    }

    public static float SliderOf(float intensity, LightKind kind, bool isWideScale) =>
        !isWideScale || kind == LightKind.Directional
            ? TovixUtils.ToOneHundred(intensity, 0, MaxIntensity(kind))
            : TovixUtils.ToOneHundred(MathF.Cbrt(intensity / MaxLampIntensity), 0, 1);
}
