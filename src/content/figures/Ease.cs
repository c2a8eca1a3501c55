namespace Tovix.Content;

/// <summary>Easing curves from 0 to 1 with zero slope at both ends. The input is clamped.</summary>
static class Ease
{
    public static float SmoothStep(float x)
    {
        x = Math.Clamp(x, 0, 1);
        return x * x * (3 - 2 * x);
    }

    /// <summary>Also has zero curvature at both ends, so that shading does not reveal where the blend starts.</summary>
    public static float SmootherStep(float x)
    {
        x = Math.Clamp(x, 0, 1);
        return x * x * x * (x * (6 * x - 15) + 10);
    }
}
