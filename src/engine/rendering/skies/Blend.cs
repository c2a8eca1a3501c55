using System.Runtime.CompilerServices;

namespace Tovix3.Skies;

static class Blend
{
    /// <summary>0 at <paramref name="from"/>, 1 at <paramref name="to"/>, smooth between; <paramref name="to"/> may be the lower one.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static float Smooth(float from, float to, float x)
    {
        var t = Math.Clamp((x - from) / (to - from), 0, 1);
        return t * t * (3 - 2 * t);
    }
}
