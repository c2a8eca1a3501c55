/*
 * Divides motion by the step and cuts the fraction off toward zero, so both directions behave
 * alike and the rest can wait for later motion. The step is the divisor and must not be zero.
 */
namespace Zarn;

public readonly record struct NumSnapSteps(float FltNumSteps)
{
    public float AbsFltNumSteps => Math.Abs(FltNumSteps);
    public int IntNumSteps => (int)FltNumSteps;
    public int AbsIntNumSteps => Math.Abs(IntNumSteps);
    public float AbsFracSteps => AbsFltNumSteps - AbsIntNumSteps;
}

/// <summary>Splits accumulated motion into whole snap steps.</summary>
public static class SnapMath
{
    public static NumSnapSteps CalculateNumSnapSteps(float snapStep, float total) => new(total / snapStep);
    public static bool CanExtractSnap(float snapStep, float accumulated) => snapStep <= Math.Abs(accumulated);
    public static float ExtractSnap(float snapStep, float accumulated) => MathF.Truncate(accumulated / snapStep) * snapStep;

    /// <summary>Leaves the remainder in the accumulator.</summary>
    public static float ExtractSnap(float snapStep, ref float accumulated)
    {
        // With a step of 0.5, an accumulated 1.3 returns 1 and leaves 0.3, while -1.3 returns -1
        // and leaves -0.3.
        var snap = ExtractSnap(snapStep, accumulated);
        accumulated -= snap;
        return snap;
    }
}
