/*
 * Posts slider events for fingers, toes and face and checks the bones, the muscle values and the
 * values that the sliders report. A finger or foot slider shifts joints from a rest pose and adds
 * nothing at its own neutral value, and finger sliders that share a joint add up. The events carry
 * the side as a flag but no rig, so each test works with a single figure. Foot sliders get three
 * frames to take effect, while hand sliders are read at once.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;
using OperTarget = Tovix3.SaveTovixPose.Types.OperTarget;

namespace Tovix.Tests;

public sealed class SliderTests : RigTest
{
    const string Spread = "开合度";
    const string Grip = "握合度";
    const string Rotation = "旋转";
    const string HeelUp = "脚后跟";
    const string Tiptoe = "脚尖";
    const string Instep = "脚背";

    static void SetFootSlider(string slider, float value, bool isRight = false)
    {
        EventManager.Post(IKComponent.CHANGE_FOOTGERS, slider, value, isRight);
        Frames(3);
    }

    static void SetHandSlider(FingerType type, float value, bool isRight = false) =>
        EventManager.Post(FKComponet.CHANGE_FINGERS, type, value, isRight);

    /// <summary>
    /// Adding 3 goes from a toe's first joint to its fourth, so these enum values must be
    /// consecutive. Yaw is 0 toward Z and positive toward X: a direction of (0.1, 0, 0.1) gives 45.
    /// </summary>
    static float YawOf(IKComponent rig, BonePath toe)
    {
        var direction = Bone(rig, toe + 3).Position - Bone(rig, toe).Position;
        return MathF.Atan2(direction.X, direction.Z) * Maths.Degrees;
    }

    // The big toe moves inward and the little toe outward, and no toe crosses its neighbour.
    [Fact]
    public void Spread_toes_fan_out_on_one_foot_only() => Run(() =>
    {
        var rig = CreateRig();
        BonePath[] toes = [BonePath.RightFootExtraFinger1, BonePath.RightFootIndex1, BonePath.RightFootMiddle1,
            BonePath.RightFootRing1, BonePath.RightFootPincky1];
        var before = Snapshot(rig);
        var rest = toes.Select(toe => YawOf(rig, toe)).ToArray();
        SetFootSlider(Spread, 10, isRight: true);
        // In the order of the toes above, from the big one to the little one. Negative is toward
        // -X, which is inward on the right foot.
        float[] degrees = [-3, -1, 0, 1, 3];
        for (var i = 0; i < toes.Length; i++) Assert.Equal(degrees[i], YawOf(rig, toes[i]) - rest[i], 0.1f);
        SetFootSlider(Spread, 0);   // the other foot has its own slider value
        AssertLess(MaxDistance(rig, before, BonePath.LeftFoot), 1e-5f, "left foot");
        SetFootSlider(Spread, 0, isRight: true);
        AssertLess(MaxDistance(rig, before), 1e-4f, "after resetting");
    });

    /// <summary>
    /// The second value is where the slider rests: 0 for grip and spread, and 50 for the others,
    /// which can go both ways from there.
    /// </summary>
    [Theory]
    [InlineData(Grip, 0), InlineData(Spread, 0), InlineData(Rotation, 50), InlineData(HeelUp, 50),
        InlineData(Tiptoe, 50), InlineData(Instep, 50)]
    public void Every_foot_slider_moves_the_foot_reversibly(string slider, float middle) => Run(() =>
    {
        var rig = CreateRig();
        var before = Snapshot(rig);
        Assert.Equal(middle, rig.GetDictValue(slider, false));
        SetFootSlider(slider, 90);
        AssertGreater(MaxDistance(rig, before, BonePath.LeftFoot), 0.004f, "foot");
        AssertLess(MaxDistance(rig, before, BonePath.RightUpLeg, BonePath.Spine), Millimetre, "other bones");
        // Goes from 90 to 20 without a stop at rest. For a slider that rests at 50 this crosses to
        // the other side, so its first effect has to be taken back.
        SetFootSlider(slider, 20);
        Drag(rig, IKtype.RightHand, new(0, 0.1f, 0.1f));   // an unrelated edit in between
        Drag(rig, IKtype.RightHand, new(0, -0.1f, -0.1f));
        SetFootSlider(slider, middle);
        AssertLess(MaxDistance(rig, before, BonePath.LeftFoot), Millimetre, "after resetting");
    });

    [Fact]
    public void Tips_go_down_and_back_when_the_toes_grip() => Run(() =>
    {
        var rig = CreateRig();
        var before = Bone(rig, BonePath.LeftFootMiddle4).Position;
        SetFootSlider(Grip, 100);
        AssertGreater(before.Y - Bone(rig, BonePath.LeftFootMiddle4).Position.Y, 0.005f, "down");
    });

    [Fact]
    public void Sliders_of_one_hand_add_up_and_the_middle_is_rest() => Run(() =>
    {
        // Indices into the values of GetHumanPose. The last loop of this test covers the left
        // hand, 55 to 74; the same muscle of the right hand is 20 higher.
        const int IndexJoint = 59;
        const int ThumbSpread = 56;
        var rig = CreateRig();
        var rest = rig.GetHumanPose();
        SetHandSlider((FingerType)(-1), 75);   // no such slider
        SetHandSlider(FingerType.l_index, 75);
        // The slider's distance from 50, in hundredths, times a range that depends on the rest
        // value. With a rest of 0.4 the range is 2.6, and 75 adds 0.25 * 2.6 = 0.65.
        Assert.Equal(rest[IndexJoint] + 0.25f * (Math.Abs(rest[IndexJoint]) * 1.5f + 2), rig.GetHumanPose()[IndexJoint], 1e-3f);
        SetHandSlider(FingerType.l_open_close, 40);
        // The two sliders are summed before the range is applied: 0.25 - 0.10 = 0.15, so a rest of
        // 0.4 becomes 0.79.
        Assert.Equal(rest[IndexJoint] + 0.15f * (Math.Abs(rest[IndexJoint]) * 1.5f + 2), rig.GetHumanPose()[IndexJoint], 1e-3f);
        SetHandSlider(FingerType.l_in_out, 70);
        Assert.True(rig.GetHumanPose()[ThumbSpread] < rest[ThumbSpread]);   // the thumb spreads the other way
        Assert.Equal(rest[IndexJoint + 20], rig.GetHumanPose()[IndexJoint + 20], 1e-4f);
        Assert.Equal((75f, 50f), (rig.fk.GetFingerValue(FingerType.l_index, false), rig.fk.GetFingerValue(FingerType.r_index, true)));

        var before = Snapshot(rig);
        Drag(rig, IKtype.LeftHand, new(0, 0.1f, 0.1f));   // this used to make the bent fingers the rest pose
        // A step of 0.1 adds only 0.001 of the range, so a larger turn would mean that the slider
        // started from a wrong base.
        SetHandSlider(FingerType.l_index, 75.1f);
        AssertLess(Maths.Angle(before[BonePath.LeftHandIndex1].Rotation, Bone(rig, BonePath.LeftHandIndex1).LocalRotation), 1, "jump");
        foreach (var type in new[] { FingerType.l_index, FingerType.l_open_close, FingerType.l_in_out }) SetHandSlider(type, 50);
        for (var muscle = 55; muscle < 75; muscle++) Assert.Equal(rest[muscle], rig.GetHumanPose()[muscle], 1e-3f);
    });

    // What a slider of the last pose did must not be taken back from the next one, which lacks it.
    [Fact]
    public void Another_pose_returns_the_sliders_that_it_overrides() => Run(() =>
    {
        var rig = CreateRig();
        var open = rig.ArchivePose(OperTarget.Pose);
        Drag(rig, IKtype.Body, new(0, -0.2f, 0));
        var lowered = Bone(rig, BonePath.Hips).Position;
        SetHandSlider(FingerType.l_index, 90);
        // Covers the left hand only, so playing it later has to leave the sliders of the right
        // hand and the feet as they are.
        var leftFist = rig.ArchivePose(OperTarget.LeftHand);
        SetHandSlider(FingerType.r_open_close, 95, isRight: true);
        SetFootSlider(HeelUp, 90);
        SetFootSlider(Tiptoe, 80, isRight: true);
        SetFootSlider(Grip, 60);
        rig.PlayPose(leftFist);
        Assert.Equal((90, 95, 90), (rig.fk.GetFingerValue(FingerType.l_index, false), rig.fk.GetFingerValue(FingerType.r_open_close, true),
            rig.GetDictValue(HeelUp, false)));

        rig.PlayPose(open);
        AssertGreater(Bone(rig, BonePath.Hips).Position.Y, lowered.Y + 0.1f, "stands");
        Assert.Empty(rig.GetSliders());
        var before = Snapshot(rig);
        // These sliders go to their middle, where they add nothing; if the old 95 were still
        // remembered, its effect would now be subtracted from the new pose.
        SetHandSlider(FingerType.r_open_close, 50, isRight: true);
        foreach (var slider in new[] { HeelUp, Rotation, Tiptoe, Instep }) SetFootSlider(slider, 50);
        foreach (var slider in new[] { HeelUp, Rotation, Tiptoe, Instep }) SetFootSlider(slider, 50, isRight: true);
        AssertLess(MaxAngle(rig, before), 0.1f, "jump");
        AssertLess((Bone(rig, BonePath.Hips).Position - before[BonePath.Hips].Position).Length(), 1e-5f, "hips");
    });

    [Fact]
    public void A_slider_that_cannot_have_led_to_the_pose_returns_to_the_middle() => Run(() =>
    {
        var rig = CreateRig();
        SetHandSlider(FingerType.l_open_close, 95);
        var finger = Bone(rig, BonePath.LeftHandIndex2);
        // The rotation is written directly, so the edit has to lie between the start and end
        // callbacks. The slider is read right after the end, with no frame between.
        ModelSublineCom.Get.onStartOpt!(finger);
        finger.LocalRotation = Quaternion.Identity;
        ModelSublineCom.Get.onEndOpt!(finger);
        Assert.Equal(50, rig.fk.GetFingerValue(FingerType.l_open_close, false));
    });

    [Fact]
    public void Blend_shapes_move_by_half_the_drag_and_restore_their_saved_weights() => Run(() =>
    {
        var rig = CreateRig();
        var jaw = rig.mpr.shapeDict["jawOpen"];
        var smile = rig.mpr.shapeDict["mouthSmileLeft"];
        Move(-60, "9");   // the jaw opens downward
        Move(60, "10");
        Assert.Equal((30f, 30f), (jaw.GetValue(), smile.GetValue()));
        EventManager.Post(MorphComponent.SAVE_MORPH);
        Move(-250, "9", "10");
        // Half of 250 is 125: the jaw, which counts downward, would reach 155 and stops at 100,
        // while the smile would reach -95 and stops at 0.
        Assert.Equal((100f, 0f), (jaw.GetValue(), smile.GetValue()));
        EventManager.Post(MorphComponent.RESTORE_MORPH);
        Assert.Equal((30f, 30f), (jaw.GetValue(), smile.GetValue()));
        Assert.NotNull(rig.Transform.Child("Body/" + rig.mpr.GetSkinConfig()!["head"].name));
        Assert.Equal("eyeBlinkLeft", rig.mpr.GetFaceDict()["Blink_L"].map_name);

        static void Move(float delta, params string[] shapes) =>
            EventManager.Post(MorphComponent.UPDATE_MORPH, new Vector2(0, delta), shapes.ToList());
    });
}
