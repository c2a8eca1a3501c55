using System.Numerics;

namespace Tovix.Platform;

/// <summary>An arm or a leg: how it behaves, and what it wants in this solve. <see cref="TwoBoneSolver"/> moves it.</summary>
public sealed class Limb
{
    /// <summary>How much of the solved limb is taken. While its end has no weight: with 1 a hand stays put as the body moves, with 0 the arm rides along.</summary>
    public float BlendWeight { get; set; } = 1;

    /// <summary>Without a rotation weight the end keeps the rotation it was stored with (1) or is carried along (0).</summary>
    public float KeepRotation { get; set; }

    /// <summary>A place in the world that elbow or knee points to.</summary>
    public Vector3? BendGoal { get; set; }
    public float BendWeight { get; set; } = 1;

    internal readonly bool IsLeg;
    internal readonly Vector3 WorkspaceCentre;     // middle of the working space, seen from the rest pose of the carrier
    internal Vector3 RestPole;            // where elbow or knee points, seen from the rest pose of the upper bone

    internal int Upper = -1, Lower, End, ParentBone;
    internal int[] Path = [];             // from the upper bone to the end
    internal StoredPose Stored = null!;
    internal bool Edited;                 // somebody else has turned a bone of it since the body was stored

    // When the body was stored, relative to the model: the carrier's turn, the way to the end, and where elbow or knee pointed.
    internal Quaternion StoredParentRotation;
    internal Vector3 StoredDirection, StoredPole;

    // Of the present solve.
    internal bool HasTarget, IsPinned, IsPlanted;  // Planted: a foot without a goal
    internal Vector3 Goal;
    internal Quaternion StoredRotation, GoalRotation;
    internal float RotationWeight;

    internal Limb(bool isLeg, bool left)
    {
        IsLeg = isLeg;
        var side = left ? -1 : 1;
        WorkspaceCentre = Vector3.Normalize(isLeg ? new(side * 0.1f, -0.8f, 0.6f) : new(side * 0.5f, -0.2f, 0.84f));
        RestPole = isLeg ? Vector3.UnitZ : -Vector3.UnitZ;
        KeepRotation = isLeg ? 0 : 1;
    }

    /// <summary>False when the model lacks one of its bones: then it is left out.</summary>
    internal bool Exists => Upper >= 0;

    internal void Bind(Skeleton skeleton, int upper, int lower, int end)
    {
        if (upper < 0 || lower < 0 || end < 0) return;
        (Upper, Lower, End, ParentBone) = (upper, lower, end, skeleton.Parent[upper]);
        var path = new List<int>();
        for (var bone = end; bone != ParentBone; bone = skeleton.Parent[bone]) path.Insert(0, bone);
        Path = [.. path];
        Stored = new(skeleton, Path);
        RestPole = PoleAtRest(skeleton);
    }

    /// <summary>
    /// Models stand with knees a little bent. Where they do, that direction counts: a leg that was stretched would else
    /// come back with its knee some degrees aside.
    /// </summary>
    Vector3 PoleAtRest(Skeleton skeleton)
    {
        Vector3 joint = default, end = default;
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
