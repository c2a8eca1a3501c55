namespace Tovix3;

/// <summary>
/// Maps a slider offset to a muscle value relative to a rest value. When something else moves the muscle, the rest value is
/// recomputed, so that the slider continues from the visible pose.
/// </summary>
/// <param name="Slope">How much the slider's range grows with the rest value's distance from 0.</param>
readonly record struct MuscleSlider(float Slope, bool IsLimited)
{
    public static readonly MuscleSlider Finger = new(1.5f, false);
    public static readonly MuscleSlider Foot = new(2, true);

    /// <param name="offset">The slider's distance from its centre, in percent of its range.</param>
    public float Value(float rest, float offset)
    {
        var value = rest + offset / 100 * (Slope * Math.Abs(rest) + 2);
        return IsLimited ? Math.Clamp(value, -1 - Math.Abs(rest), Math.Max(1, rest)) : value;
    }

    /// <summary>
    /// Inverts <see cref="Value"/>: returns the rest value from which the offset gives the current value. Returns null if no joint bends
    /// that far.
    /// </summary>
    public float? Rest(float current, float offset, float lastRest)
    {
        if (Gives(current, offset, lastRest)) return lastRest;
        var fraction = offset / 100;
        foreach (var side in stackalloc[] { 1, -1 })
        {
            var rest = (current - 2 * fraction) / (1 + side * fraction * Slope);
            if (rest * side >= 0 && Math.Abs(rest) <= Math.Max(1, Math.Abs(current)) && Gives(current, offset, rest)) return rest;
        }
        return null;
    }

    /// <summary>Whether the current value is the one to which the offset leads.</summary>
    public bool Gives(float current, float offset, float rest) => Math.Abs(Value(rest, offset) - current) < 1e-3f;
}
