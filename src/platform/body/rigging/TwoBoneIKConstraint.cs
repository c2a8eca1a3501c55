using System.Numerics;

namespace Tovix.Platform;

/// <summary>Bends an arm or leg so that its tip reaches a target, with the middle joint pointing toward a hint.</summary>
public sealed class TwoBoneIKConstraint : RigConstraint
{
    public Transform? Root { get; set; }
    public Transform? Mid { get; set; }
    public Transform? Tip { get; set; }
    public Transform? Target { get; set; }
    public Transform? Hint { get; set; }

    internal override void Apply()
    {
        if (!Root.Alive() || !Mid.Alive() || !Tip.Alive() || !Target.Alive() || !Hint.Alive()) return;
        var origin = Root.Position;
        var goal = Vector3.Lerp(Tip.Position, Target.Position, Weight);
        var direction = Maths.Normal(goal - origin);
        if (direction == Vector3.Zero) return;

        var upper = Vector3.Distance(origin, Mid.Position);
        var lower = Vector3.Distance(Mid.Position, Tip.Position);
        var reach = Math.Clamp(Vector3.Distance(origin, goal), Math.Abs(upper - lower), upper + lower);
        // By the law of cosines, the middle joint lies on a circle around the line from the root to the goal.
        var along = (reach * reach + upper * upper - lower * lower) / (2 * reach);
        var radius = MathF.Sqrt(Math.Max(upper * upper - along * along, 0));
        var outward = Maths.Normal((Vector3.Lerp(Mid.Position, Hint.Position, Weight) - origin).ProjectOnPlane(direction));
        if (outward == Vector3.Zero) outward = Vector3.UnitY.Rotated(Maths.Look(direction, Vector3.UnitY));

        var tipRotation = Quaternion.Slerp(Tip.Rotation, Target.Rotation, Weight);
        Aim(Root, Mid, origin + direction * along + outward * radius);
        Aim(Mid, Tip, goal);
        Tip.Rotation = tipRotation;
    }

    static void Aim(Transform bone, Transform child, Vector3 point) =>
        bone.Rotation = Quaternion.Normalize(Maths.FromTo(child.Position - bone.Position, point - bone.Position) * bone.Rotation);
}
