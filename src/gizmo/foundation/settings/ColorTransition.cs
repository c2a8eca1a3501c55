/*
 * Drives a ColorRef from one colour to another over time. BeginFadeIn or BeginFadeOut picks the
 * direction and resets the clock, then the owner calls Update with the seconds passed until the
 * fade finishes and End raises TransitionEnd. Update does nothing while no fade is running.
 */
namespace Zarn;

/// <summary>Fades a shared colour between two values.</summary>
public sealed class ColorTransition(ColorRef colorRef)
{
    public enum State { CompleteFadeIn, CompleteFadeOut, FadingIn, FadingOut, Ready }

    float elapsedSeconds;

    public event Action<ColorTransition>? TransitionBegin;
    public event Action<ColorTransition>? TransitionEnd;

    public State TransitionState { get; private set; } = State.Ready;
    public Vector4 FadeInColor { get; set; } = colorRef.Value;
    public Vector4 FadeOutColor { get; set; } = colorRef.Value;
    public float DurationInSeconds { get; set => field = Math.Max(value, 0); }
    public bool IsActive => TransitionState is State.FadingIn or State.FadingOut;

    public void BeginFadeIn(bool startFromCurrentColor)
    {
        // The current colour overwrites FadeOutColor, so a later fade-out ends there too unless it
        // is set again.
        if (startFromCurrentColor) FadeOutColor = colorRef.Value;
        Begin(State.FadingIn);
    }

    public void BeginFadeOut(bool startFromCurrentColor)
    {
        if (startFromCurrentColor) FadeInColor = colorRef.Value;
        Begin(State.FadingOut);
    }

    public void Update(float seconds)
    {
        if (!IsActive) return;
        elapsedSeconds = Math.Clamp(elapsedSeconds + seconds, 0, DurationInSeconds);
        // With a duration of 2, 0.5 elapsed seconds give 0.25; a duration of 0 counts as finished
        // at once.
        var progress = DurationInSeconds > 0 ? elapsedSeconds / DurationInSeconds : 1;
        var finished = MathEx.AlmostEqual(progress, 1, 1e-4f);
        var (from, to) = TransitionState == State.FadingOut ? (FadeInColor, FadeOutColor) : (FadeOutColor, FadeInColor);
        colorRef.Value = finished ? to : Vector4.Lerp(from, to, progress);
        Drawing.InvalidateOverlays();
        if (finished) End();
    }

    public void End()
    {
        if (!IsActive) return;
        // Set before the event, so a handler sees IsActive false and may begin the next fade.
        TransitionState = TransitionState == State.FadingOut ? State.CompleteFadeOut : State.CompleteFadeIn;
        TransitionEnd?.Invoke(this);
    }

    void Begin(State state)
    {
        TransitionState = state;
        elapsedSeconds = 0;
        TransitionBegin?.Invoke(this);
    }
}
