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
    readonly List<Member> members = [];
    ArchiveActor? first;   // to be posed; a member that is locked is not
    Matrix4x4 firstToShared;
    KeptPlaces others = new([]);

    public string Pose => pose;

    /// <summary>The latest figure, if it got a role that it already had.</summary>
    public (int Role, ArchiveActor Actor)? Repeated { get; private set; }

    /// <summary>Returns false if another figure has the role, or this one has another role.</summary>
    public bool TryJoin(int role, ArchiveActor actor)
    {
        members.RemoveAll(static m => m.HasLeft());
        if (!members.Exists(m => m.Actor == first)) first = null;   // The next one that gets its pose stays where it is.
        if (!members.Exists(m => m.Actor == Repeated?.Actor)) Repeated = null;
        var member = members.Find(m => m.Role == role || m.Actor == actor);
        if (member != null && (member.Role != role || member.Actor != actor)) return false;
        Repeated = member != null ? (role, actor) : null;
        if (member == null) members.Add(new(role, actor));
        else member.Posed = null;   // It gets the same pose again.
        return true;
    }

    /// <summary>Whether the others move to this figure.</summary>
    public bool IsLead(ArchiveActor actor) => first == null || first == actor;

    public ArchiveActor? InRole(int role) => members.Find(m => m.Role == role)?.Actor;

    /// <summary>The figures that still wait for their pose, or have not been edited since they got it. The first one comes first.</summary>
    public (int Role, ArchiveActor Actor)[] Unedited() =>
        [.. members.Where(static m => m.Actor.Alive() && !m.IsEdited()).Select(static m => (m.Role, m.Actor))];

    /// <summary>Call this before the figure gets its pose.</summary>
    public void Prepare(ArchiveActor actor)
    {
        members.Find(m => m.Actor == actor)!.Before ??= actor.rig.GetHumanPose();
        others = new(members.Where(m => m.Actor != actor && m.Actor.Alive()).Select(static m => m.Actor.Transform));
    }

    /// <summary>
    /// Moves the figure into position. Call this after its pose has been applied. Others may be tied to it. They stay where they are, and
    /// follow it from there.
    /// </summary>
    public void Align(ArchiveActor actor)
    {
        others.Restore();
        var node = actor.Transform;
        var hips = actor.rig.Hips;
        var hipsToShared = hips.RigidToWorld() * node.RigidToWorld().Inverse();
        var forward = Vector3.TransformNormal(Vector3.UnitZ, hipsToShared);
        var nodeToShared = Matrix4x4.CreateRotationY(MathF.Atan2(forward.X, forward.Z));
        nodeToShared.Translation = hipsToShared.Translation with { Y = 0 };
        first ??= actor;
        if (first == actor) firstToShared = nodeToShared;
        var sharedToWorld = firstToShared.Inverse() * first.Transform.RigidToWorld();
        node.SetRigidToWorld(nodeToShared * sharedToWorld);
        hips.SetRigidToWorld(hipsToShared * sharedToWorld);
        others.Restore();
        foreach (var member in members)
            if (member.Actor.Alive()) ConstraintCom.FindConstraintNode(member.Actor.Transform)?.KeepPlace();
        actor.rig.BodyChanged();
        members.Find(m => m.Actor == actor)!.Posed = actor.rig.GetHumanPose();
    }

    /// <summary>Whether somebody has changed the pose since the figure got it.</summary>
    public static bool IsEdited(ArchiveActor actor, HumanPose posed)
    {
        const float MaxDegrees = 0.5f;
        var now = actor.rig.GetHumanPose();
        return Maths.Angle(now.Rotation, posed.Rotation) > MaxDegrees
            || now.Angles.Zip(posed.Angles).Any(static a => Vector3.Distance(a.First, a.Second) > MaxDegrees);
    }

    sealed record Member(int Role, ArchiveActor Actor)
    {
        /// <summary>The pose that the figure had before it got its role.</summary>
        public HumanPose? Before { get; set; }

        /// <summary>Its part of the group's pose. Null until it gets that.</summary>
        public HumanPose? Posed { get; set; }

        /// <summary>Whether the figure has been deleted, or has its earlier pose again, as after an undo.</summary>
        public bool HasLeft() => !Actor.Alive() || IsEdited() && !GroupPose.IsEdited(Actor, Before!);

        public bool IsEdited() => Posed != null && GroupPose.IsEdited(Actor, Posed);
    }
}
