using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A rotation that eases toward its goal. It is unset until its first goal, and its bone is left alone until then.</summary>
sealed class TrackedRotation(float easePerFrame)
{
    const float ToleranceDegrees = 0.05f;

    Quaternion RotationGoal;

    public Quaternion LastRotation { get; private set; }
    public bool IsSet => !PoseViewHelper.IsQuaternionInvalid(RotationGoal);

    /// <param name="current">Where the easing starts if this is the first goal.</param>
    public void Track(Quaternion goal, Quaternion current)
    {
        if (!IsSet) LastRotation = current;
        RotationGoal = goal;
    }

    /// <summary>Advances one frame. Returns false once the rotation has arrived.</summary>
    public bool Ease()
    {
        if (!IsSet || Maths.Angle(LastRotation, RotationGoal) < ToleranceDegrees) return false;
        LastRotation = Quaternion.Lerp(LastRotation, RotationGoal, easePerFrame);
        return true;
    }
}
