using System.Diagnostics;

namespace Tovix.Platform;

/// <summary>
/// Has the driver compile what a picture needs before that is drawn, in steps that let the program go on meanwhile. A software renderer
/// compiles in the first draw call with a new combination of shader, textures and state, each for up to 0.3 s. So this makes all draw calls
/// of the picture in advance, with one triangle each, and without touching a pixel.
/// </summary>
sealed class ShaderWarmUp
{
    static ShaderWarmUp? current;

    (LightKeywords, Output) shaders;
    int finished;         // draw calls, in the order of the picture
    int finishedBefore;   // by the steps before this one
    int position;
    long start;

    /// <summary>
    /// A step ends with the draw call that exceeds this time. Offscreen, where scripts could not foresee the number of steps, there is only
    /// one.
    /// </summary>
    public static double StepMs { get; set; } = Window.Offscreen ? double.PositiveInfinity : 5;

    public static bool IsActive => current != null;

    /// <summary>Whether the picture has to wait for further steps.</summary>
    public bool IsPending { get; private set; }

    /// <summary>Forgets the steps so far, because another picture follows.</summary>
    public void Reset()
    {
        finished = 0;
        IsPending = false;
    }

    public void BeginStep(LightKeywords lights, Output output)
    {
        if (shaders != (lights, output)) finished = 0;
        shaders = (lights, output);
        current = this;
        finishedBefore = finished;
        position = 0;
        start = Stopwatch.GetTimestamp();
        IsPending = false;
    }

    public void EndStep() => current = null;

    /// <summary>Whether the next draw call is left out, because an earlier step has made it or a later one will.</summary>
    public static bool Skips() => current is { } step && !step.Takes();

    bool Takes()
    {
        if (position++ < finished) return false;
        IsPending |= finished > finishedBefore && Stopwatch.GetElapsedTime(start).TotalMilliseconds > StepMs;
        if (IsPending) return false;
        finished++;
        return true;
    }
}
