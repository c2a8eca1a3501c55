using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Aligns the figures of a multi-figure pose, which gives all bodies in one shared space. The first figure stays where it is and
/// the others move to it. Each figure's node ends up below its own body; otherwise the next single pose would put one figure inside
/// another.
/// </summary>
sealed class GroupPose(string pose)
{
    readonly HashSet<int> roles = [];
    ArchiveActor? first;
    Matrix4x4 firstToShared;

    public string Pose => pose;

    /// <summary>Returns false if the role is already taken or the first figure has been deleted.</summary>
    public bool TryClaimRole(int role) => (first == null || first.Alive()) && roles.Add(role);

    /// <summary>Moves the figure into position. Call this after its pose has been applied.</summary>
    public void Align(ArchiveActor actor)
    {
        var node = actor.Transform;
        var hips = actor.rig.Hips;
        var hipsToShared = Rigid(hips) * Inverse(Rigid(node));
        var forward = Vector3.TransformNormal(Vector3.UnitZ, hipsToShared);
        var nodeToShared = Matrix4x4.CreateRotationY(MathF.Atan2(forward.X, forward.Z));
        nodeToShared.Translation = hipsToShared.Translation with { Y = 0 };
        if (first == null || first == actor)
        {
            first = actor;
            firstToShared = nodeToShared;
        }
        var sharedToWorld = Inverse(firstToShared) * Rigid(first.Transform);
        SetWorldPose(node, nodeToShared * sharedToWorld);
        SetWorldPose(hips, hipsToShared * sharedToWorld);
        actor.rig.BodyChanged();
    }

    static Matrix4x4 Rigid(Transform t) => Matrix4x4.CreateFromQuaternion(t.Rotation) with { Translation = t.Position };
    static Matrix4x4 Inverse(Matrix4x4 m) => Matrix4x4.Invert(m, out var inverse) ? inverse : Matrix4x4.Identity;
    static void SetWorldPose(Transform t, Matrix4x4 toWorld)
    {
        t.Position = toWorld.Translation;
        t.Rotation = Quaternion.CreateFromRotationMatrix(toWorld);
    }
}
