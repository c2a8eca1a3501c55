/*
 * Moves the handles of test figures and checks where the joints end up. The tests run inside Run,
 * build their rigs with CreateRig, and move handles with Drag or, to watch each step of the way,
 * by setting the handle's position between frames. Bones are then compared with an earlier
 * Snapshot or with fixed limits. Drags start from where the handle stands, so consecutive drags
 * add up.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>Tests that dragged hands and hips end in poses that a person could take.</summary>
public sealed class NaturalDragTests : RigTest
{
    static Vector3 At(IKComponent rig, BonePath path) => Bone(rig, path).Position;

    /// <summary>
    /// Zero when the hand lies in line with the forearm; it grows whichever way the hand folds.
    /// </summary>
    static float WristBend(IKComponent rig) => Maths.Angle(At(rig, BonePath.LeftHand) - At(rig, BonePath.LeftForeArm),
        At(rig, BonePath.LeftHandMiddle1) - At(rig, BonePath.LeftHand));

    [Theory]
    [InlineData(0.05f, 1.1f, 0.1f)]   // overhead
    [InlineData(0.05f, 0.5f, 0.45f)]   // straight ahead
    [InlineData(0.35f, 0.45f, 0.2f)]   // across the chest
    [InlineData(-0.4f, 0.8f, 0)]   // up and to the side
    public void A_dragged_hand_gives_way_smoothly_and_comes_back(float x, float y, float z) => Run(() =>
    {
        var rig = CreateRig("tomo");
        var handle = Handle(rig, IKtype.LeftHand);
        var hand = Bone(rig, BonePath.LeftHand);
        var start = handle.Position;
        var before = Snapshot(rig);
        // The start callback runs once and no end callback follows, so the way out and the return
        // are one continuous drag.
        ModelSublineCom.Get.onStartOpt!(handle);
        const int Steps = 200;
        for (var i = 1; i <= Steps; i++)
        {
            var last = hand.Rotation;
            var t = (float)i / Steps;
            // The sine adds a forward bulge that vanishes at both ends: at step 100, t is 0.5 and
            // the handle is half way plus 0.3 forward.
            handle.Position = start + new Vector3(x, y, z) * t + Vector3.UnitZ * (0.3f * MathF.Sin(t * MathF.PI));
            Frames();
            AssertLess(WristBend(rig), 75, $"wrist at step {i}");
            AssertLess(Maths.Angle(last, hand.Rotation), 8, $"jump at step {i}");
        }
        AssertLess(WristBend(rig), 40, "wrist at the end");
        // The way back is one leap instead of 200 steps, so the pose has to follow from the
        // handle's place and not from the path taken.
        handle.Position = start;
        Frames();
        AssertLess(MaxDistance(rig, before), Millimetre, "back at the start");
    });

    [Fact]
    public void The_shoulder_rises_with_a_lifted_hand_and_does_not_sink_below_its_rest() => Run(() =>
    {
        var rig = CreateRig("tomo");
        var atRest = At(rig, BonePath.LeftArm).Y;
        Drag(rig, IKtype.LeftHand, new(0.35f, 0.55f, 0.1f));
        Assert.InRange(At(rig, BonePath.LeftArm).Y - atRest, 0.02f, 0.1f);
        // Adds to the first drag and leaves the hand below its starting height, as 0.55 - 1.1 =
        // -0.55.
        Drag(rig, IKtype.LeftHand, new(0.1f, -1.1f, 0));
        Assert.InRange(At(rig, BonePath.LeftArm).Y - atRest, -0.002f, 0.006f);
    });

    [Fact]
    public void A_hand_keeps_its_direction_in_a_short_drag_and_can_be_rotated_beyond_its_range() => Run(() =>
    {
        var rig = CreateRig();
        Drag(rig, IKtype.LeftHand, new(0, 0.3f, 0.3f));
        var hand = Bone(rig, BonePath.LeftHand);
        var rotation = hand.Rotation;
        Drag(rig, IKtype.LeftHand, new(0.03f, 0.02f, 0.02f));
        AssertLess(Maths.Angle(rotation, hand.Rotation), 0.1f, "short drag");
        Drag(rig, IKtype.LeftHand, default, new(0, 110, 0));
        // Multiplying on the left turns the hand about the world's axes, on top of the rotation it
        // had.
        AssertLess(Maths.Angle(Maths.FromEuler(new(0, 110, 0)) * rotation, hand.Rotation), 0.1f, "rotated");
    });

    [Theory]
    [InlineData("tomo", 0), InlineData("mira", 130), InlineData("piko", -70)]
    public void Lowered_hips_go_back_into_a_squat(string id, float yaw) => Run(() =>
    {
        var rig = CreateRig(id, new(1, 0, 2), yaw);
        var before = Snapshot(rig);
        var leg = At(rig, BonePath.LeftUpLeg).Y - At(rig, BonePath.LeftFoot).Y;
        // The drag is a share of the leg's height, so figures of different size squat equally
        // deep.
        Drag(rig, IKtype.Body, new(0, -0.55f * leg, 0));
        AssertLess(MaxDistance(rig, before, BonePath.LeftFoot, BonePath.RightFoot), Millimetre, "feet");
        AssertLess(Maths.Angle(At(rig, BonePath.LeftLeg) - At(rig, BonePath.LeftFoot), Vector3.UnitY), 45, "shin");
        // Measured from the left ankle along the figure's own forward, in leg lengths, so yaw and
        // size cancel out; with a leg of 0.8, -0.15 is 0.12 behind the ankle.
        float Ahead(BonePath path) => Vector3.Dot(At(rig, path) - At(rig, BonePath.LeftFoot), rig.Transform.Forward) / leg;
        AssertLess(Ahead(BonePath.Hips), -0.15f, "hips behind the ankles");
        AssertGreater(Ahead(BonePath.Neck), 0, "neck over the feet");
        Drag(rig, IKtype.Body, new(0, 0.55f * leg, 0));
        AssertLess(MaxDistance(rig, before), 3 * Millimetre, "standing again");
    });

    [Theory]
    [InlineData(IKtype.Body, 0.05f, -0.4f, 0)]
    [InlineData(IKtype.LeftHand, -0.3f, 0.9f, 0.6f)]   // out of reach, so the trunk follows
    [InlineData(IKtype.LeftArmBend, -0.2f, 0, 0)]
    [InlineData(IKtype.RightFoot, 0.2f, 0.3f, 0.2f)]
    [InlineData(IKtype.spine, 0.1f, 0, 0.1f)]
    public void A_figure_with_a_negative_scale_is_posed_as_the_mirror_image(IKtype type, float x, float y, float z) => Run(() =>
    {
        var plain = PoseAfterDrag(Vector3.One);
        // Both scales negate an odd number of axes, one and three, which makes the figure a mirror
        // image.
        Assert.All(new Vector3[] { new(-1, 1, 1), -Vector3.One }, scale =>
        {
            foreach (var (path, position) in PoseAfterDrag(scale))
                AssertLess(Vector3.Distance(plain[path], position), 3 * Millimetre, $"{path}");
        });

        Dictionary<BonePath, Vector3> PoseAfterDrag(Vector3 scale)
        {
            var rig = CreateRig("tomo", new(1, 0, 2), 40);
            var node = rig.Transform.Parent!;
            node.LocalScale = scale;
            rig.SwitchFullBody(true);
            Frames(2);
            // The offset is given in the node's space. Subtracting the node's position leaves a
            // pure displacement, so an x of 0.05 goes the opposite way in the world once x is
            // negated.
            Drag(rig, type, node.ToWorld(new(x, y, z)) - node.Position);
            return rig.fkNodes.ToDictionary(static n => n.Key, n => node.ToLocal(n.Value.Position));
        }
    });

    [Fact]
    public void The_hips_of_a_seated_figure_go_exactly_where_they_are_dragged() => Run(() =>
    {
        var rig = CreateRig();
        Drag(rig, IKtype.Body, new(0, -0.38f, -0.42f), new(-5, 0, 0));
        var goal = rig.Hips.Position + new Vector3(0, 0.08f, 0);
        var rotation = rig.Hips.Rotation;
        Drag(rig, IKtype.Body, new(0, 0.08f, 0));
        AssertLess(Vector3.Distance(rig.Hips.Position, goal), Millimetre, "position");
        AssertLess(Maths.Angle(rig.Hips.Rotation, rotation), 0.1f, "rotation");
    });
}
