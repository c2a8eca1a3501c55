namespace Zarn;

/// <summary>Passes motion on as it comes, or in whole steps while snapping.</summary>
struct Ratchet
{
    float remainder;

    public float Take(float amount, float step, bool snap, float sensitivity = 1)
    {
        if (!snap || step <= 0) return amount * sensitivity;
        remainder += amount;
        return SnapMath.ExtractSnap(step, ref remainder);
    }
}

/// <summary>A running scale. It may pass through zero but never rests on it, since no factor could bring it back.</summary>
struct Growth(float start)
{
    const float LeastScale = 1e-4f;

    float added;

    /// <summary>Returns the scale so far as a factor of the starting scale.</summary>
    public float Grow(float amount)
    {
        added += amount;
        return AwayFromZero(start + added) / AwayFromZero(start);
    }

    static float AwayFromZero(float scale) => MathF.CopySign(Math.Max(Math.Abs(scale), LeastScale), scale);
}

/// <summary>A running angle in degrees, which wraps at a full turn.</summary>
struct Turning
{
    Ratchet ratchet;
    bool wasSnapping;

    public float Total { get; private set; }
    public float Relative { get; private set; }

    public Quaternion Turn(float degrees, Vector3 axis, float step, bool snap, GizmoSnapMode mode)
    {
        Relative = ratchet.Take(degrees, step, snap);
        if (snap && !wasSnapping && mode == GizmoSnapMode.Absolute && step > 0)
            Relative += MathF.Round(Total / step, MidpointRounding.AwayFromZero) * step - Total;
        wasSnapping = snap;
        Total = (Total + Relative) % 360;
        return Maths.AngleAxis(Relative, axis);
    }
}
