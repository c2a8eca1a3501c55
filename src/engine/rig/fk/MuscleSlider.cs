namespace Tovix3;

/// <summary>
/// Sliders add to a muscle from where it rests without them. When somebody else has moved the muscle meanwhile, the rest is
/// found anew, so that the next touch of a slider goes on from what is seen.
/// </summary>
/// <param name="Slope">How much wider a muscle swings that rests away from 0.</param>
readonly record struct MuscleSlider(float Slope, bool IsLimited)
{
    public static readonly MuscleSlider Finger = new(1.5f, false), Foot = new(2, true);

    /// <param name="offset">Of the slider from its middle, in percent of its way.</param>
    public float Value(float rest, float offset)
    {
        var value = rest + offset / 100 * (Slope * Math.Abs(rest) + 2);
        return IsLimited ? Math.Clamp(value, -1 - Math.Abs(rest), Math.Max(1, rest)) : value;
    }

    /// <summary>From which the sliders lead to the present value.</summary>
    public float Rest(float current, float offset, float lastRest)
    {
        if (Math.Abs(Value(lastRest, offset) - current) < 1e-3f) return lastRest;
        var fraction = offset / 100;
        foreach (var side in stackalloc[] { 1, -1 })
        {
            var rest = (current - 2 * fraction) / (1 + side * fraction * Slope);
            if (rest * side >= 0 && Math.Abs(Value(rest, offset) - current) < 1e-3f) return rest;
        }
        return current;
    }
}
