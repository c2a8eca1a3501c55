using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The direction of a body segment. It eases toward the last one that was seen, so an occluded limb stays where it was.</summary>
sealed class TrackedDirection(Vector3 start)
{
    const float Tolerance = 1e-3f;
    const float GuessToleranceDegrees = 20;
    // A segment that has been hidden for a while may be far from where it was. It sets out slowly when it is seen again.
    const float SlowestEasePerFrame = 0.02f;
    const float MoreEasePerFrame = 0.002f;

    // Not normalized, so that it can pass through zero on its way to the opposite direction.
    Vector3 eased = Maths.Normal(start);
    float easePerFrame = PoseView.EasePerFrame;

    /// <summary>The last direction that was seen or guessed.</summary>
    public Vector3 Goal { get; private set; } = Maths.Normal(start);

    public Vector3 Value => Maths.Normal(eased);

    /// <summary>Whether the goal comes from the latest picture.</summary>
    public bool IsSeen { get; set; } = true;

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
        easePerFrame += IsSeen ? MoreEasePerFrame : -MoreEasePerFrame;
        easePerFrame = Math.Clamp(easePerFrame, SlowestEasePerFrame, PoseView.EasePerFrame);
        if (Vector3.Distance(eased, Goal) < Tolerance) return false;
        eased = Vector3.Lerp(eased, Goal, easePerFrame);
        return true;
    }
}
