/*
 * Checks constraints that place, turn, scale or aim an object by the weighted mean of its sources.
 * Objects come from CreateObject and are mostly tied by Constrain; KeepPlace records the present
 * offset where an object should not jump to its source. A test then moves or changes a source and
 * reads the object after Stage.Frames. Where several constraints depend on each other, they are
 * added in an awkward order on purpose, because the result must be right within a single frame
 * regardless of it.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class ConstraintTests
{
    /// <summary>
    /// Position and rotation are world values assigned after the parent is set. A child created at
    /// the origin under a parent at (0, 0, 1) therefore gets the local position (0, 0, -1).
    /// </summary>
    static Transform CreateObject(Vector3 position, Quaternion? rotation = null, Transform? parent = null) =>
        new SceneObject("thing", parent) { Transform = { Position = position, Rotation = rotation ?? Quaternion.Identity } }.Transform;

    static T Constrain<T>(Transform constrained, params (Transform Target, float Weight)[] sources) where T : Constraint, new() =>
        constrained.Add<T>(c => c.Sources = [.. sources.Select(s => new ConstraintSource { Target = s.Target, Weight = s.Weight })]);

    /// <summary>
    /// The kinds are runtime types, so the test adds them through the non-generic Add instead of
    /// Constrain.
    /// </summary>
    public static TheoryData<Type> Kinds =>
        [typeof(PositionConstraint), typeof(RotationConstraint), typeof(ScaleConstraint), typeof(AimConstraint), typeof(ParentConstraint)];

    [Theory, MemberData(nameof(Kinds))]
    public void Activating_after_KeepPlace_does_not_move_the_object(Type kind) => Stage.Run(() =>
    {
        var random = new Random(1);
        for (var i = 0; i < 20; i++)
        {
            var parent = CreateObject(random.Vector(2), random.Rotation(3));
            parent.LocalScale = new(1.5f);
            var item = CreateObject(random.Vector(2), random.Rotation(3), parent);
            // Added inactive, so it can't move the item before its sources are listed and
            // KeepPlace has recorded the offsets.
            var constraint = (Constraint)item.Object.Add(kind, c => ((Constraint)c).Active = false);
            for (var k = 0; k < 3; k++)
            {
                var source = CreateObject(random.Vector(3), random.Rotation(3));
                source.LocalScale = new(0.5f + k);
                // The weights 0.2, 1.2 and 2.2 add up to 3.6, so they have to be divided by their
                // sum.
                constraint.Sources.Add(new() { Target = source, Weight = 0.2f + k });
            }
            var at = item.Position;
            var rotation = item.Rotation;
            var size = item.WorldScale;
            // This must come before activation; with no offsets recorded, the item would jump to
            // the mean of its sources.
            constraint.KeepPlace();
            constraint.Active = true;
            Stage.Frames(2);
            Assert.True((item.Position - at).Length() < 1e-4f && Maths.Angle(item.Rotation, rotation) < 0.1f
                && (item.WorldScale - size).Length() < 1e-4f);
            var version = item.Version;
            Stage.Frames(3);
            Assert.Equal(version, item.Version);   // nothing is written at rest
            item.Object.DestroyNow();
        }
    });

    [Fact]
    public void Sources_are_averaged_by_weight_and_destroyed_ones_are_ignored() => Stage.Run(() =>
    {
        var a = CreateObject(default);
        var b = CreateObject(new(2, 0, 0));
        var item = CreateObject(new(5, 0, 0));
        var constraint = Constrain<PositionConstraint>(item, (a, 1), (b, 1));
        constraint.KeepPlace();
        // Sources at 0 and 2 with equal weights have their mean at 1, and the item is at 5, hence
        // the offset 4.
        Assert.Equal(new Vector3(4, 0, 0), constraint.Offset);
        // The offset stays 4 while the mean becomes 2 * 0.5 / 1.5 = 2/3.
        constraint.Sources[1].Weight = 0.5f;
        Stage.Frames(2);
        Assert.Equal(4 + 2 / 3f, item.Position.X, 1e-5f);
        b.Object.Destroy();
        Stage.Frames();
        Assert.Equal(4, item.Position.X, 1e-5f);
        // With a total weight of zero there is no mean to follow, so the item has to stay wherever
        // it is put.
        constraint.Sources[0].Weight = 0;
        item.Position = new(9, 9, 9);
        Stage.Frames();
        Assert.Equal(new Vector3(9, 9, 9), item.Position);
    });

    [Fact]
    public void An_object_follows_its_source_in_the_same_frame_whichever_was_constrained_first() => Stage.Run(() =>
    {
        var (leader, follower, last) = (CreateObject(default), CreateObject(default), CreateObject(default));
        // The chain runs from leader to follower to the follower's child to last. Its final link
        // is added first, so solving in the order of adding would leave last a frame behind.
        Constrain<PositionConstraint>(last, (CreateObject(default, parent: follower), 1));
        Constrain<PositionConstraint>(follower, (leader, 1));
        Stage.Frames(2);
        leader.Position = Vector3.UnitX;
        Stage.Frames();
        Assert.Equal(Vector3.UnitX, last.Position);
    });

    [Fact]
    public void An_object_stays_on_its_source_when_its_parent_follows_another_whichever_was_constrained_first() => Stage.Run(() =>
    {
        var (leader, parent) = (CreateObject(default), CreateObject(default));
        var item = CreateObject(default, parent: parent);
        // The item is added before its parent's constraint. If it were also solved first, the
        // parent's later move along x would carry it off its source.
        Constrain<PositionConstraint>(item, (CreateObject(Vector3.UnitY), 1));
        Constrain<PositionConstraint>(parent, (leader, 1));
        Stage.Frames(2);
        leader.Position = Vector3.UnitX;
        Stage.Frames();
        Assert.Equal(Vector3.UnitX, parent.Position);
        Assert.Equal(Vector3.UnitY, item.Position);
    });

    // The ring is closed by a parent: the chair carries the stool's source.
    [Theory, InlineData(0), InlineData(1)]
    public void Objects_that_follow_each_other_in_a_ring_do_not_run_away(int first) => Stage.Run(() =>
    {
        var (stool, table) = (CreateObject(Vector3.UnitX), CreateObject(Vector3.UnitZ));
        // The chair follows nothing itself but moves with the table, the table follows the stool,
        // and the stool follows the chair.
        var chair = CreateObject(default, parent: table);
        (Transform Follower, Transform Source)[] ties = [(stool, chair), (table, stool)];
        foreach (var (follower, source) in first == 0 ? ties : ties.Reverse())
            Constrain<ParentConstraint>(follower, (source, 1)).KeepPlace();
        Stage.Frames();
        // The push may travel round the ring for two frames. After that the places must be exactly
        // equal five frames later, which a push added again on each round would prevent.
        chair.Position += Vector3.UnitY;
        Stage.Frames(2);
        var places = (stool.Position, table.Position, chair.Position);
        Stage.Frames(5);
        Assert.Equal(places, (stool.Position, table.Position, chair.Position));
    });

    [Fact]
    public void An_object_stays_in_place_when_its_source_leaves_it() => Stage.Run(() =>
    {
        var item = CreateObject(new(5, 0, 0));
        var source = CreateObject(new(2, 0, 0), parent: item);
        Constrain<PositionConstraint>(item, (source, 1)).KeepPlace();
        Stage.Frames();
        // While the source was a child of the item, their distance of 3 was fixed. Detached, it
        // keeps its world place, so the item must stay at x = 5 and follow only the next move.
        source.SetParent(null);
        Stage.Frames();
        Assert.Equal(new Vector3(5, 0, 0), item.Position);
        source.Position += Vector3.UnitY;
        Stage.Frames();
        Assert.Equal(new Vector3(5, 1, 0), item.Position);
    });

    [Fact]
    public void A_parent_constraint_carries_its_object_and_leaves_masked_axes_alone() => Stage.Run(() =>
    {
        var random = new Random(2);
        var hand = CreateObject(new(1, 2, 3), random.Rotation(3));
        var sword = CreateObject(new(1.2f, 2, 3), random.Rotation(3));
        // Scaled before the offset is measured, so the expected position includes the uneven
        // scale.
        hand.LocalScale = new(1, 2, 0.5f);
        var position = hand.ToLocal(sword.Position);
        var rotation = Quaternion.Inverse(hand.Rotation) * sword.Rotation;
        // A single source is followed in full even with weight 0.3, because only the ratio of
        // weights counts.
        var constraint = Constrain<ParentConstraint>(sword, (hand, 0.3f));
        constraint.KeepPlace();
        hand.Position = new(-4, 1, 0);
        hand.Rotation = random.Rotation(3);
        Stage.Frames(2);
        Assert.True((sword.Position - hand.ToWorld(position)).Length() < 1e-4f);
        Assert.True(Maths.Angle(sword.Rotation, hand.Rotation * rotation) < 0.1f);

        // From here only x and z of the position and y of the rotation are driven. The values set
        // by hand on the other axes, 7 for the height and 10 and 20 for the angles, must survive
        // the frame.
        constraint.PositionAxes = Axes.X | Axes.Z;
        constraint.RotationAxes = Axes.Y;
        sword.Position = new(0, 7, 0);
        sword.LocalEuler = new(10, 0, 20);
        Stage.Frames();
        Assert.Equal(7, sword.Position.Y);
        Assert.Equal(hand.ToWorld(position).X, sword.Position.X, 1e-4f);
        Assert.Equal(10, sword.LocalEuler.X, 0.01f);
        Assert.Equal(20, sword.LocalEuler.Z, 0.01f);
    });

    [Fact]
    public void Opposite_quaternions_of_one_rotation_do_not_cancel_out() => Stage.Run(() =>
    {
        var rotation = Maths.AngleAxis(100, new(1, 2, 3));
        var item = CreateObject(default);
        // q and -q describe the same rotation, but their plain sum is zero. One sign has to be
        // turned round before averaging.
        Constrain<RotationConstraint>(item, (CreateObject(default, rotation), 1), (CreateObject(default, -rotation), 1));
        Stage.Frames(2);
        Assert.True(Maths.Angle(rotation, item.Rotation) < 0.01f);
    });

    [Fact]
    public void Aim_turns_z_to_the_target_and_keeps_upright() => Stage.Run(() =>
    {
        var camera = CreateObject(new(1, 1, 1), Maths.AngleAxis(70, Vector3.UnitZ));
        // The targets' mean is (2, 3, 4), seen from (1, 1, 1) in the direction (1, 2, 3). The
        // camera starts rolled by 70 degrees; a level right axis shows that the roll is gone.
        Constrain<AimConstraint>(camera, (CreateObject(new(1, 3, 4)), 1), (CreateObject(new(3, 3, 4)), 1));
        Stage.Frames(2);
        Assert.True(Maths.Angle(camera.Forward, new Vector3(1, 2, 3)) < 0.01f);
        Assert.Equal(0, camera.Right.Y, 1e-5f);
    });
}
