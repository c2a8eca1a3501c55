/*
 * Checks that figures take the pose that landmarks describe, and that single bone rotations expire
 * and are locked as the settings say. The first tests open an entry of the lab through OpenLab and
 * measure directions between bones of the figure found there. The others call the rotation and
 * settings classes directly, without a scene.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static RuruzAdi.LandmarkIds.Pose;

namespace Tovix.Tests;

public class DriverTests : EngineTest
{
    /// <summary>
    /// Runs 70 frames before it returns, so that the figure has had time to reach the pose of the
    /// entry. Fails unless the scene holds exactly one actor.
    /// </summary>
    static Humanoid OpenLab(string name)
    {
        Lab.Open(name);
        Frames(70);
        return Assert.Single(SceneObject.All<ArchiveActor>()).Object.Below<Humanoid>()!;
    }

    static Vector3 Direction(Humanoid figure, HumanBone from, HumanBone to) => figure.Bone(to)!.Position - figure.Bone(from)!.Position;

    [Theory]
    [InlineData("body-rig"), InlineData("pose-ik"), InlineData("pose-direct")]
    public void The_limbs_follow_the_landmarks(string entry) => Run(() =>
    {
        var figure = OpenLab(entry);
        var body = SyntheticLandmarks.Body(wave: 0.8f, step: 0.6f);
        (HumanBone, HumanBone, int, int)[] limbs =
        [
            (HumanBone.LeftUpperArm, HumanBone.LeftHand, LEFT_SHOULDER, LEFT_WRIST),
            (HumanBone.RightUpperArm, HumanBone.RightHand, RIGHT_SHOULDER, RIGHT_WRIST),
            (HumanBone.RightUpperLeg, HumanBone.RightFoot, RIGHT_HIP, RIGHT_ANKLE),
            (HumanBone.LeftUpperLeg, HumanBone.LeftFoot, LEFT_HIP, LEFT_ANKLE),
        ];
        // The landmarks are subtracted the other way round than the bones, because their axes
        // point opposite to those of the scene.
        foreach (var (root, tip, from, to) in limbs)
            Assert.InRange(Maths.Angle(Direction(figure, root, tip), body[from].Position - body[to].Position), 0, 12);
    });

    [Fact]
    public void Hand_landmarks_curl_the_fingers_toward_the_palm() => Run(() =>
    {
        var figure = OpenLab("hand-rig");
        // Taking the turn of the hand since its rest pose out of the finger's direction makes the
        // result independent of the arm: a curled finger then points down.
        var toHand = figure.Bone(HumanBone.LeftHand)!.Rotation * figure.Rest(figure.Bone(HumanBone.LeftHand)!).Inverse();
        var finger = Direction(figure, HumanBone.LeftMiddleIntermediate, HumanBone.LeftMiddleDistal).Rotated(toHand.Inverse());
        Assert.InRange(Maths.Angle(finger, -Vector3.UnitY), 0, 35);
    });

    [Fact]
    public void A_stale_rotation_returns_to_rest()
    {
        var arm = new DiscreteRotStruct(HumanBone.LeftUpperArm);
        var target = Maths.FromEuler(new(0, 40, 0));
        arm.Add(target, time: 5);
        // The rotation was added at 5, so it still holds after 0.9 seconds and has expired after
        // 1.
        arm.Update(5.9f, frameSeconds: 1);
        Assert.Equal(0, Maths.Angle(target, arm.Current), 0.1f);
        arm.Update(6, frameSeconds: 1);
        Assert.Equal(0, Maths.Angle(BoneSettings.DefaultLeftArm, arm.Current), 0.1f);
    }

    [Fact]
    public void Only_the_bones_of_a_released_group_may_be_modified()
    {
        BoneSettings.Set(BoneSettings.FACE, false);
        // ToArray evaluates the query now; a lazy one would run after the mask, which is shared,
        // has been restored.
        var free = Enum.GetValues<HumanBone>().Where(BoneSettings.CanExternalModify).ToArray();
        Settings.BoneMask = BoneSettings.Default;
        Assert.Equal([HumanBone.LeftEye, HumanBone.RightEye], free);
    }
}
