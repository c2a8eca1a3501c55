using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class ConstraintTests
{
    static Transform At(Vector3 position, Quaternion? rotation = null, Transform? parent = null) =>
        new SceneObject("thing", parent) { Transform = { Position = position, Rotation = rotation ?? Quaternion.Identity } }.Transform;

    static T Tie<T>(Transform to, params (Transform Target, float Weight)[] sources) where T : Constraint, new() =>
        to.Add<T>(c => c.Sources = [.. sources.Select(s => new ConstraintSource { Target = s.Target, Weight = s.Weight })]);

    public static TheoryData<Type> Kinds => [typeof(PositionConstraint), typeof(RotationConstraint), typeof(ScaleConstraint), typeof(AimConstraint), typeof(ParentConstraint)];

    [Theory, MemberData(nameof(Kinds))]
    public void After_KeepPlace_switching_on_moves_nothing(Type kind) => Stage.Run(() =>
    {
        var random = new Random(1);
        for (var i = 0; i < 20; i++)
        {
            var parent = At(random.Vector(2), random.Rotation(3));
            parent.LocalScale = new(1.5f);
            var thing = At(random.Vector(2), random.Rotation(3), parent);
            var constraint = (Constraint)thing.Object.Add(kind, c => ((Constraint)c).Active = false);
            for (var k = 0; k < 3; k++)
            {
                var source = At(random.Vector(3), random.Rotation(3));
                source.LocalScale = new(0.5f + k);
                constraint.Sources.Add(new() { Target = source, Weight = 0.2f + k });
            }
            var (at, turn, size) = (thing.Position, thing.Rotation, thing.WorldScale);
            constraint.KeepPlace();
            constraint.Active = true;
            Stage.Frames(2);
            Assert.True((thing.Position - at).Length() < 1e-4f && Maths.Angle(thing.Rotation, turn) < 0.1f && (thing.WorldScale - size).Length() < 1e-4f);
            var version = thing.Version;
            Stage.Frames(3);
            Assert.Equal(version, thing.Version);   // at rest nothing is written anew
            thing.Object.DestroyNow();
        }
    });

    [Fact]
    public void The_weighted_mean_decides_and_the_dead_weigh_nothing() => Stage.Run(() =>
    {
        var (a, b, thing) = (At(default), At(new(2, 0, 0)), At(new(5, 0, 0)));
        var constraint = Tie<PositionConstraint>(thing, (a, 1), (b, 1));
        constraint.KeepPlace();
        Assert.Equal(new Vector3(4, 0, 0), constraint.Offset);
        constraint.Sources[1].Weight = 0.5f;
        Stage.Frames(2);
        Assert.Equal(4 + 2 / 3f, thing.Position.X, 1e-5f);
        b.Object.Destroy();
        Stage.Frames();
        Assert.Equal(4, thing.Position.X, 1e-5f);
        constraint.Sources[0].Weight = 0;
        thing.Position = new(9, 9, 9);
        Stage.Frames();
        Assert.Equal(new Vector3(9, 9, 9), thing.Position);
    });

    [Fact]
    public void A_parent_constraint_carries_its_object_and_leaves_masked_axes_alone() => Stage.Run(() =>
    {
        var random = new Random(2);
        var (hand, sword) = (At(new(1, 2, 3), random.Rotation(3)), At(new(1.2f, 2, 3), random.Rotation(3)));
        hand.LocalScale = new(1, 2, 0.5f);
        var (place, turn) = (hand.ToLocal(sword.Position), Quaternion.Inverse(hand.Rotation) * sword.Rotation);
        var constraint = Tie<ParentConstraint>(sword, (hand, 0.3f));
        constraint.KeepPlace();
        (hand.Position, hand.Rotation) = (new(-4, 1, 0), random.Rotation(3));
        Stage.Frames(2);
        Assert.True((sword.Position - hand.ToWorld(place)).Length() < 1e-4f);
        Assert.True(Maths.Angle(sword.Rotation, hand.Rotation * turn) < 0.1f);

        (constraint.PositionAxes, constraint.RotationAxes) = (Axes.X | Axes.Z, Axes.Y);
        (sword.Position, sword.LocalEuler) = (new(0, 7, 0), new(10, 0, 20));
        Stage.Frames();
        Assert.Equal(7, sword.Position.Y);
        Assert.Equal(hand.ToWorld(place).X, sword.Position.X, 1e-4f);
        Assert.Equal(10, sword.LocalEuler.X, 0.01f);
        Assert.Equal(20, sword.LocalEuler.Z, 0.01f);
    });

    [Fact]
    public void Opposite_quaternions_of_one_rotation_do_not_cancel_out() => Stage.Run(() =>
    {
        var turn = Maths.AngleAxis(100, new(1, 2, 3));
        var thing = At(default);
        Tie<RotationConstraint>(thing, (At(default, turn), 1), (At(default, -turn), 1));
        Stage.Frames(2);
        Assert.True(Maths.Angle(turn, thing.Rotation) < 0.01f);
    });

    [Fact]
    public void Aim_turns_z_to_the_target_and_keeps_upright() => Stage.Run(() =>
    {
        var camera = At(new(1, 1, 1), Maths.AngleAxis(70, Vector3.UnitZ));
        Tie<AimConstraint>(camera, (At(new(1, 3, 4)), 1), (At(new(3, 3, 4)), 1));
        Stage.Frames(2);
        Assert.True(Maths.Angle(camera.Forward, new Vector3(1, 2, 3)) < 0.01f);
        Assert.Equal(0, camera.Right.Y, 1e-5f);
    });
}
