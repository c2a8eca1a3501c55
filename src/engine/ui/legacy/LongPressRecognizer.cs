using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Recognises a single finger that rests where it went down.</summary>
public sealed class LongPressRecognizer : Component, IUpdate
{
    const double HoldSeconds = 0.6;
    const float SlackPx = 12;

    enum State { Idle, Waiting, Pressed }

    State state;
    Vector2 startPixel;
    double startTime;

    /// <summary>Raised with true when the finger has rested long enough, and with false when that press ends.</summary>
    public event Action<bool, Vector2>? Changed;

    void IUpdate.Update(in Tick frame)
    {
        if (Input.Touches is not [{ Phase: not (TouchPhase.Ended or TouchPhase.Cancelled) } finger])
        {
            var wasPressed = state == State.Pressed;
            state = State.Idle;
            if (wasPressed) Changed?.Invoke(false, startPixel);
        }
        else if (finger.Phase == TouchPhase.Began)
        {
            state = State.Waiting;
            startPixel = finger.Position;
            startTime = Clock.Now;
        }
        else if (state == State.Waiting) Wait(finger.Position);
    }

    void Wait(Vector2 pixel)
    {
        if (Vector2.Distance(pixel, startPixel) > SlackPx) state = State.Idle;
        else if (Clock.Now - startTime >= HoldSeconds)
        {
            state = State.Pressed;
            Changed?.Invoke(true, pixel);
        }
    }
}
