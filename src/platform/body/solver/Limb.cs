using System.Numerics;

namespace Tovix.Platform;

/// <summary>The settings and solver state of an arm or leg. <see cref="TwoBoneSolver"/> moves it.</summary>
public sealed class Limb
{
    /// <summary>
    /// How much of the IK result is applied. While the effector has no weight, 1 keeps the hand or foot in place as the body moves,
    /// and 0 lets the limb move with the body.
    /// </summary>
    public float BlendWeight { get; set; } = 1;

    /// <summary>
    /// Without a rotation weight, the hand or foot keeps its stored rotation (1) or rotates with the limb (0). A hand keeps it only
    /// within the range of its <see cref="Wrist"/>.
    /// </summary>
    public float KeepRotation { get; set; }

    /// <summary>The world position that the elbow or knee points toward.</summary>
    public Vector3? BendGoal { get; set; }
    public float BendWeight { get; set; } = 1;

    /// <summary>What a dragged hand or foot rests on.</summary>
    public LimbRest? Rest { get; set; }

    internal readonly bool IsLeg;
    internal readonly int Side;   // -1 on the left, where X is negative
    internal readonly Vector3 WorkspaceCentre;   // direction to the middle of the limb's range, in the parent bone's rest frame
    internal Vector3 RestPole;   // direction of the elbow or knee, in the upper bone's rest frame

    internal int Upper = -1;
    internal int Lower;
    internal int End;
    internal int ParentBone;
    internal int CollarBone = -1;   // Legs have none, and nor do some models.
    internal int[] Path = [];   // bone indices from the upper bone to the end
    internal StoredPose Stored = null!;
    internal bool Edited;   // other code has rotated one of its bones since the pose was stored
    internal (Quaternion Before, Quaternion After)? Shrug;   // what CollarBones did to the collar bone

    // The stored pose in model space: the parent's rotation, the direction to the end, and the pole direction.
    internal Quaternion StoredParentRotation;
    internal Vector3 StoredDirection;
    internal Vector3 StoredPole;

    // Inputs of the current solve. A pinned limb keeps its end at the stored position; a planted limb is a leg without a goal.
    internal bool HasTarget;
    internal bool IsPinned;
    internal bool IsPlanted;
    internal Vector3 Goal;
    internal Quaternion StoredRotation;
    internal Quaternion GoalRotation;
    internal float RotationWeight;

    internal Limb(bool isLeg, bool left)
    {
        IsLeg = isLeg;
        Side = left ? -1 : 1;
        WorkspaceCentre = Vector3.Normalize(isLeg ? new(Side * 0.1f, -0.8f, 0.6f) : new(Side * 0.5f, -0.2f, 0.84f));
        RestPole = isLeg ? Vector3.UnitZ : -Vector3.UnitZ;
        KeepRotation = isLeg ? 0 : 1;
    }

    /// <summary>False if the model lacks one of the limb's bones. The solver then skips it.</summary>
    internal bool Exists => Upper >= 0;

    internal void Bind(Skeleton skeleton, int upper, int lower, int end, int collarBone = -1)
    {
        if (upper < 0 || lower < 0 || end < 0) return;
        Upper = upper;
        Lower = lower;
        End = end;
        ParentBone = skeleton.Parent[upper];
        CollarBone = collarBone == ParentBone && collarBone > 0 ? collarBone : -1;
        var path = new List<int>();
        for (var bone = end; bone != ParentBone; bone = skeleton.Parent[bone]) path.Insert(0, bone);
        Path = [.. path];
        Stored = new(skeleton, Path);
        RestPole = PoleAtRest(skeleton);
    }

    /// <summary>
    /// Most models have slightly bent knees at rest. That bend defines the pole; otherwise a leg that was straightened would bend
    /// again with its knee a few degrees to the side.
    /// </summary>
    Vector3 PoleAtRest(Skeleton skeleton)
    {
        Vector3 joint = default;
        Vector3 end = default;
        foreach (var bone in Path.AsSpan(1))
        {
            end += skeleton.LocalPosition[bone].Rotated(skeleton.Rest[skeleton.Parent[bone]]);
            if (bone == Lower) joint = end;
        }
        var bend = joint.ProjectOnPlane(Maths.Normal(end));
        var pole = bend.Length() > 0.003f * end.Length() ? Maths.Normal(bend) : Vector3.Zero;
        return Vector3.Dot(pole, RestPole) > 0.5f ? pole : RestPole;
    }
}
