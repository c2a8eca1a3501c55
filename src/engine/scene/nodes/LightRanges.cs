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

    /// <summary>Lamps need more, because their light falls off with the distance.</summary>
    public static float MaxIntensity(LightKind kind) => kind == LightKind.Directional ? 4 : 20;
}
