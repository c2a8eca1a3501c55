using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Brings figures together for a pose that they take together. Such poses say how the bodies stand as seen from one place for
/// all. The first figure stays where it is, the others come to it; and each node ends below its own body, or the next pose
/// of one figure would put it inside the other.
/// </summary>
sealed class GroupPose(string pose)
{
    readonly HashSet<int> roles = [];
    ArchiveActor? first;
    Matrix4x4 firstToShared;

    public string Pose => pose;

    /// <summary>False when the role is taken already, or the first figure is gone.</summary>
    public bool TryClaimRole(int role) => (first == null || first.Alive()) && roles.Add(role);

    /// <summary>Once the figure has taken its pose.</summary>
    public void Align(ArchiveActor actor)
    {
        var (node, hips) = (actor.Transform, actor.rig.Hips);
        var hipsToShared = Rigid(hips) * Inverse(Rigid(node));
        var forward = Vector3.TransformNormal(Vector3.UnitZ, hipsToShared);
        var nodeToShared = Matrix4x4.CreateRotationY(MathF.Atan2(forward.X, forward.Z)) with { Translation = hipsToShared.Translation with { Y = 0 } };
        if (first == null || first == actor) (first, firstToShared) = (actor, nodeToShared);
        var sharedToWorld = Inverse(firstToShared) * Rigid(first.Transform);
        SetWorldPose(node, nodeToShared * sharedToWorld);
        SetWorldPose(hips, hipsToShared * sharedToWorld);
        actor.rig.BodyChanged();
    }

    static Matrix4x4 Rigid(Transform t) => Matrix4x4.CreateFromQuaternion(t.Rotation) with { Translation = t.Position };
    static Matrix4x4 Inverse(Matrix4x4 m) => Matrix4x4.Invert(m, out var inverse) ? inverse : Matrix4x4.Identity;
    static void SetWorldPose(Transform t, Matrix4x4 toWorld) => (t.Position, t.Rotation) = (toWorld.Translation, Quaternion.CreateFromRotationMatrix(toWorld));
}
