using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The direction of a body segment. It eases toward the last one that was seen, so an occluded limb stays where it was.</summary>
sealed class TrackedDirection(Vector3 start)
{
    const float Tolerance = 1e-3f;
    const float GuessToleranceDegrees = 20;

    // Not normalized, so that it can pass through zero on its way to the opposite direction.
    Vector3 eased = Maths.Normal(start);

    /// <summary>The last direction that was seen or guessed.</summary>
    public Vector3 Goal { get; private set; } = Maths.Normal(start);

    public Vector3 Value => Maths.Normal(eased);

    public void Track(Vector3 segment)
    {
        if (Maths.Normal(segment) is var direction && direction != Vector3.Zero) Goal = direction;
    }

    /// <summary>
    /// Takes the likely direction of a hidden segment if it clearly differs, as guesses waver from picture to picture. Returns whether it
    /// did.
    /// </summary>
    public bool Guess(Vector3 segment)
    {
        if (Maths.Angle(Goal, segment) < GuessToleranceDegrees) return false;
        Track(segment);
        return true;
    }

    /// <summary>Advances one frame. Returns false once the direction has arrived.</summary>
    public bool Ease()
    {
        if (Vector3.Distance(eased, Goal) < Tolerance) return false;
        eased = Vector3.Lerp(eased, Goal, PoseView.EasePerFrame);
        return true;
    }
}
