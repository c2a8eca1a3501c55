namespace Zarn;

public static class MathEx
{
    /// <summary>Lengths up to this count as zero, and cosines this close to 1 as aligned.</summary>
    public const float Tolerance = 1e-5f;

    public static bool AlmostEqual(float a, float b, float epsilon) => Math.Abs(a - b) < epsilon;
    public static int GetNumDigits(int number) => number == 0 ? 1 : (int)Math.Log10(Math.Abs((double)number)) + 1;

    /// <summary>In radians. Tolerates a cosine that rounding has pushed beyond 1.</summary>
    public static float SafeAcos(float cosine) => MathF.Acos(Math.Clamp(cosine, -1, 1));

    /// <summary>Finds the real roots of a t² + b t + c, the smaller one first.</summary>
    public static bool SolveQuadratic(float a, float b, float c, out float t1, out float t2)
    {
        t1 = t2 = 0;
        var discriminant = (double)b * b - 4.0 * a * c;
        if (discriminant < 0 || a == 0) return false;
        var middle = -b / (2.0 * a);
        var spread = Math.Sqrt(discriminant) / Math.Abs(2.0 * a);
        t1 = (float)(middle - spread);
        t2 = (float)(middle + spread);
        return true;
    }

    /// <summary>The index of the first item with the lowest cost, or -1. Items whose cost is null do not qualify.</summary>
    internal static int IndexOfLowest<TItem, TState>(IReadOnlyList<TItem> items, TState state, Func<TItem, TState, float?> costOf)
    {
        var best = -1;
        var lowest = float.MaxValue;
        for (var i = 0; i < items.Count; i++)
        {
            if (costOf(items[i], state) is not { } cost || !(cost < lowest)) continue;
            best = i;
            lowest = cost;
        }
        return best;
    }
}
