using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Turns a vertical drag of the hips into a squat: they go back as they go down, and the trunk leans forward to balance them. Only the
/// difference from the start of the drag is applied, so nothing jumps, and dragging up again undoes it.
/// </summary>
readonly struct Squat
{
    // Distances are in leg lengths. A depth of 0 is standing; at about 0.6 the thighs are level.
    const float MaxSetBack = 0.23f;
    const float MaxLeanDegrees = 32;
    const float LevelDepth = 0.6f;
    const float MaxDepth = 0.85f;

    // Positions are in the solver's world, in which the figure is never mirrored.
    readonly BodySolver solver;
    readonly Vector3 startPosition;
    readonly Quaternion startRotation;
    readonly Vector3 up;
    readonly Vector3 forward;
    readonly float legLength;
    readonly float startDepth;

    // 1 for a figure that stands or squats on both feet, fading to 0 for one that sits, lies or steps.
    readonly float weight;

    public Squat(IKComponent rig)
    {
        Vector3 At(BonePath path) => rig.fik.Reflect((rig.GetBindingNode(path) ?? rig.Hips).Position);

        solver = rig.fik;
        startPosition = At(BonePath.Hips);
        startRotation = rig.Hips.Rotation;
        up = rig.Transform.Up;
        forward = Maths.Normal(Vector3.Cross(At(BonePath.RightUpLeg) - At(BonePath.LeftUpLeg), up));
        var knee = At(BonePath.LeftLeg);
        legLength = Vector3.Distance(At(BonePath.LeftUpLeg), knee) + Vector3.Distance(knee, At(BonePath.LeftFoot));
        if (legLength < 1e-4f || forward == Vector3.Zero) return;

        var feetToHips = (At(BonePath.LeftUpLeg) + At(BonePath.RightUpLeg) - At(BonePath.LeftFoot) - At(BonePath.RightFoot)) / 2;
        startDepth = 1 - Vector3.Dot(feetToHips, up) / legLength;
        var trunk = At(BonePath.Neck) - startPosition;
        var lean = MathF.Atan2(Vector3.Dot(trunk, forward), Vector3.Dot(trunk, up)) / Maths.Radians;
        var setBack = -Vector3.Dot(feetToHips, forward) / legLength;
        var step = Vector3.Dot(At(BonePath.LeftFoot) - At(BonePath.RightFoot), up) / legLength;
        weight = Near(setBack - SetBack(startDepth), 0.12f) * Near(lean - Lean(startDepth), 15) * Near(step, 0.1f);
    }

    /// <summary>Returns the pose of hips that are dragged to a position.</summary>
    public (Vector3 Position, Quaternion Rotation) PoseAt(Vector3 position)
    {
        if (weight == 0) return (position, startRotation);
        position = solver.Reflect(position);
        var depth = startDepth - Vector3.Dot(position - startPosition, up) / legLength;
        var back = (SetBack(depth) - SetBack(startDepth)) * legLength * weight;
        var lean = (Lean(depth) - Lean(startDepth)) * Maths.Radians * weight;
        return (solver.Reflect(position - forward * back), RotationMaths.AxisAngle(Vector3.Cross(up, forward), lean) * startRotation);
    }

    static float SetBack(float depth) => MaxSetBack * Arc(Math.Clamp(depth, 0, MaxDepth));
    static float Lean(float depth) => MaxLeanDegrees * Arc(Math.Clamp(depth, 0, LevelDepth));
    static float Arc(float depth) => MathF.Sin(depth / LevelDepth * MathF.PI / 2);

    /// <summary>Returns 1 for an error within the tolerance, and 0 from twice the tolerance.</summary>
    static float Near(float error, float tolerance) => 1 - Maths.SmoothStep(tolerance, 2 * tolerance, Math.Abs(error));
}
