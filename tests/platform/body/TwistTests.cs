/*
 * Checks the helpers that a Twists component moves along with a bone to spread its rotation. The
 * helpers hang directly under the figure's Model, not under the bone, so whatever they follow
 * comes from the component. A test sets local rotations or scales, usually lets some frames pass,
 * and compares helper and bone in world space.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class TwistTests
{
    /// <summary>Checks the elbow, middle and wrist of a forearm twisted by 60 degrees, whose hand adds another 40.</summary>
    [Fact]
    public void Twist_is_distributed_evenly_from_elbow_to_wrist() => Stage.Run(() =>
    {
        var person = new Person();
        var arm = person["RightForeArm"];
        var hand = person["RightHand"];
        var twists = person.Model.Add<Twists>(t => t.Bones =
        [
            .. new[] { 0, 0.5f, 1 }.Select(share => new TwistBone
            {
                Helper = new SceneObject($"{share}", person.Model.Transform).Transform,
                Bone = arm,
                Next = hand,
                Share = share,
                TakesNext = true,
            }),
        ]);
        // The bend is kept apart from the roll because the helpers take it in full and share only
        // the roll about X. With 60 degrees in the forearm and 40 in the hand, shares of 0, 0.5
        // and 1 give 0, 50 and 100. The hand's own bend about Z must not show.
        var bend = Maths.AngleAxis(70, Vector3.UnitY);
        arm.LocalRotation = bend * Maths.AngleAxis(60, Vector3.UnitX);
        hand.LocalRotation = Maths.AngleAxis(30, Vector3.UnitZ) * Maths.AngleAxis(40, Vector3.UnitX);
        Stage.Frames(2);
        foreach (var (twist, degrees) in twists.Bones.Zip([0f, 50, 100]))
            Assert.True(Maths.Angle(arm.Parent!.Rotation * bend * Maths.AngleAxis(degrees, Vector3.UnitX), twist.Helper!.Rotation) < 0.1f,
                $"{degrees}");

        // Once settled, further frames must not register any change.
        var changes = Changes.Latest;
        Stage.Frames(3);
        Assert.Equal(changes, Changes.Latest);

        // A clip that was recorded from all parts of the figure writes the helpers, too.
        var helper = twists.Bones[2].Helper!;
        var rotation = helper.LocalRotation;
        helper.LocalRotation = Quaternion.Identity;
        Stage.Frames();
        Assert.Equal(rotation, helper.LocalRotation);

        // Posed while hidden, and drawn in the frame in which it is shown again.
        person.Model.Active = false;
        arm.LocalRotation = Quaternion.Identity;
        person.Model.Active = true;
        // No frame runs between showing the model and this check, so the helper has to be up to
        // date already.
        Assert.True(Maths.Angle(arm.Rotation, twists.Bones[0].Helper!.Rotation) < 0.1f);
    });

    [Theory]
    [InlineData("", -1, 1, 1)]
    [InlineData("", 1.6f, 1, 0.7f)]
    [InlineData("Hips", -1.2f, 1.2f, 1.2f)]
    [InlineData("RightArm", 1.3f, 0.8f, 0.8f)]
    public void A_helper_is_stretched_and_mirrored_with_its_bone(string scaled, float x, float y, float z) => Stage.Run(() =>
    {
        var person = new Person();
        var arm = person["RightArm"];
        var helper = new SceneObject("helper", person.Model.Transform).Transform;
        person.Model.Add<Twists>(t => t.Bones = [new() { Helper = helper, Bone = arm, Next = person["RightForeArm"] }]);
        arm.LocalEuler = new(20, -35, -50);
        (scaled == "" ? person.Model.Transform : person[scaled]).LocalScale = new(x, y, z);
        Stage.Frames(2);
        // The point lies off all three axes, so a wrong scale or sign on any of them would shift
        // it.
        var point = new Vector3(0.3f, 0.05f, -0.04f);
        Assert.InRange(Vector3.Distance(arm.ToWorld(point), helper.ToWorld(point)), 0, 1e-4f);
    });

    [Fact]
    public void A_helper_can_take_half_of_the_swing_without_the_twist() => Stage.Run(() =>
    {
        var person = new Person();
        var thigh = person["RightUpLeg"];
        var helper = new SceneObject("helper", person.Model.Transform).Transform;
        person.Model.Add<Twists>(t =>
            t.Bones = [new() { Helper = helper, Bone = thigh, Next = person["RightLeg"], Share = 0, SwingShare = 0.5f }]);
        // Turning the parent as well shows that the swing is measured from the parent and not from
        // the world.
        thigh.Parent!.LocalRotation = Maths.AngleAxis(30, Vector3.UnitZ);
        thigh.LocalRotation = Maths.AngleAxis(-120, Vector3.UnitX) * Maths.AngleAxis(40, Vector3.UnitY);
        Stage.Frames(2);
        // Half of the -120 degree swing remains, -60, and the 40 degree twist about Y is gone.
        Assert.True(Maths.Angle(thigh.Parent.Rotation * Maths.AngleAxis(-60, Vector3.UnitX), helper.Rotation) < 0.1f);
    });
}
