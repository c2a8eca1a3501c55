namespace Tovix.Content;

/// <summary>From 0 to 1 without a kink at either end.</summary>
static class Ease
{
    public static float Soft(float x)
    {
        x = Math.Clamp(x, 0, 1);
        return x * x * (3 - 2 * x);
    }

    /// <summary>Its curvature begins and ends at 0 as well, so that light does not show where it starts.</summary>
    public static float Softer(float x)
    {
        x = Math.Clamp(x, 0, 1);
        return x * x * x * (x * (6 * x - 15) + 10);
    }
}
