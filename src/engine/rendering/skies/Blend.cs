using System.Runtime.CompilerServices;

namespace Tovix3.Skies;

static class Blend
{
    /// <summary>Smoothstep: 0 at <paramref name="from"/> and 1 at <paramref name="to"/>, which may be the lower of the two.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static float Smooth(float from, float to, float x)
    {
        var t = Math.Clamp((x - from) / (to - from), 0, 1);
        return t * t * (3 - 2 * t);
    }
}
