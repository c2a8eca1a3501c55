/*
 * Tests the bones drawn over a figure, their handles and picking, the collider of its skin, and
 * the limits of joint angles. Most tests take a rig from CreateRig, change it through the same
 * shared components as the editor does, and read the result after a few frames. Those components
 * and the table of joint limits outlive a single test, so tests that switch or edit them put back
 * a usable state at the end.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class BoneTests : RigTest
{
    static Camera MainCamera => LayerCom.Get.mainCamera;

    /// <summary>
    /// Run has disabled the cameras, but their transforms still count: the frames let the bones
    /// react to the new distance.
    /// </summary>
    static void Look(Vector3 from, Vector3 to)
    {
        MainCamera.Transform.Position = from;
        MainCamera.Transform.LookAt(to);
        Frames(2);
    }

    // Regression test: hiding the handles used to deactivate the hand's object, and with it any held prop.
    [Fact]
    public void Hiding_the_handles_keeps_held_props_visible() => Run(() =>
    {
        var rig = CreateRig();
        var sword = new SceneObject("sword", Bone(rig, BonePath.RightHand));
        OptModelIkCom.Get.SetActive(false);
        Frames(2);
        Assert.True(sword.ActiveInScene);
        OptModelIkCom.Get.SetActive(true);
    });

    [Fact]
    public void Hand_bones_show_only_when_the_camera_is_close() => Run(() =>
    {
        var rig = CreateRig();
        var arm = Drawn(BonePath.LeftArm);
        var finger = Drawn(BonePath.LeftHandIndex1);
        var hand = Bone(rig, BonePath.LeftHand).Position;
        // From 4 m away only the arm is drawn. The second view is about 0.67 m from the hand, the
        // length of (-0.3, 0, 0.6), and brings out the finger with its handle.
        Look(new(0, 1, 4), new(0, 1, 0));
        Assert.Equal((true, false, false), (arm(), finger(), rig.GetIK(IKtype.LeftHandFinger1)!.canShow));
        Look(hand + new Vector3(-0.3f, 0, 0.6f), hand);
        Assert.Equal((true, true, true), (arm(), finger(), rig.GetIK(IKtype.LeftHandFinger1)!.canShow));
        OptModelIkCom.Get.SetTarget(null);
        Assert.Equal((false, false), (arm(), finger()));

        // Returns a function instead of a value, so that each call looks at the renderer anew. A
        // bone without a renderer counts as not drawn.
        Func<bool> Drawn(BonePath path) => () => Bone(rig, path).Get<MeshRenderer>()?.IsOn == true;
    });

    [Fact]
    public void Markers_and_joints_that_cannot_be_picked_get_no_handle() => Run(() =>
    {
        var asset = TovixAsset.LoadFromFile(Path.Combine(Paths.Program, "library", "ch/movable/mira.txb"))!;
        var model = asset.GetModelResource()!.Copy(new SceneObject("node").Transform);
        // The joints must be renamed and moved to the other layer before InitIk creates the
        // handles, which is why this test does not use CreateRig.
        var joints = BonesTools.BoneBinding(model.Transform);
        joints[BonePath.LeftHandIndex1].Object.Name = "Zuobiao_1";
        joints[BonePath.LeftHandRing1].Object.Layer = SceneLayers.NoPick;
        model.Add<TovixActor>().InitData(asset);
        var rig = model.Add<IKComponent>();
        rig.InitIk();
        OptModelIkCom.Get.SetTarget(model.Transform);
        Frames(2);
        Assert.Equal([null, null], [rig.GetIK(IKtype.LeftHandFinger1), rig.GetIK(IKtype.LeftHandFinger4)]);
        Assert.NotNull(rig.GetIK(IKtype.LeftHandFinger2));
        // Losing its handle does not cost a joint its FKBone: the renamed one still has it.
        Assert.NotNull(Bone(rig, BonePath.LeftHandIndex1).Get<FKBone>());
        Assert.Null(Bone(rig, BonePath.LeftHandIndex2).Get<FKBone>());
    });

    [Fact]
    public void The_bone_under_the_pointer_is_picked_and_highlighted_with_its_descendants() => Run(() =>
    {
        var rig = CreateRig();
        Look(new(0, 1, 4), new(0, 1, 0));
        var hip = Bone(rig, BonePath.LeftUpLeg);
        var knee = Bone(rig, BonePath.LeftLeg);
        // The middle of the thigh on the screen. A bone is named by its upper joint, so the answer
        // there is the hip and not the knee.
        var at = MainCamera.ToPixel((hip.Position + knee.Position) / 2);
        Assert.Equal(hip, rig.fk.GetNearestBone(new(at.X, at.Y)));
        rig.fk.UpdateSelectShow(true);
        // The highlight reaches the lower leg as a descendant of the picked thigh, while the arm
        // on the same side keeps its usual material. That makes the two comparable before and
        // after ClearSelect.
        Assert.NotEqual(MaterialOf(BonePath.LeftArm), MaterialOf(BonePath.LeftLeg));
        rig.fk.ClearSelect();
        Assert.Equal(MaterialOf(BonePath.LeftArm), MaterialOf(BonePath.LeftLeg));
        Assert.NotEqual(MaterialOf(BonePath.RightLeg), MaterialOf(BonePath.LeftLeg));   // each side has its colour
        // A pixel in the corner is too far from all bones to pick one.
        Assert.Null(rig.fk.GetNearestBone(new(3, 3)));

        Material MaterialOf(BonePath path) => Bone(rig, path).Get<MeshRenderer>()!.Materials[0];
    });

    [Fact]
    public void The_skin_collider_follows_the_pose() => Run(() =>
    {
        var rig = CreateRig();
        Drag(rig, IKtype.LeftHand, new(0, 0.5f, 0.4f));
        // A copy of the place, not the joint itself: after the second drag it marks where the hand
        // used to be, and the ray must miss there.
        var hand = Bone(rig, BonePath.LeftHandMiddle1).Position;
        Assert.True(Hits(hand));
        Drag(rig, IKtype.LeftHand, new(0, -0.4f, -0.3f));
        Assert.False(Hits(hand));
        rig.isActorLock = true;
        // The spine is inside the body in any pose, so a miss here shows that the lock takes the
        // figure out of picking.
        Assert.False(Hits(Bone(rig, BonePath.Spine1).Position));

        // The ray starts 3 m in front of the position and runs back along Z, so it hits skin
        // anywhere on that line, not just at the position.
        static bool Hits(Vector3 position) =>
            Physics.RayAll(new(position + new Vector3(0, 0, 3), -Vector3.UnitZ)).Any(hit => hit.Collider is SkinCollider);
    });

    [Fact]
    public void Angle_limits_are_switched_for_all_bones_together() => Run(() =>
    {
        var rig = CreateRig();
        var knee = Bone(rig, BonePath.LeftLeg);
        var box = ChannelBoxCom.Get;
        // The knee has to be shown in the channel box first, as its axis is read from there below.
        box.UpdateChannelBoxNodes(new(knee, ObjType.FK));
        EventManager.Post(MODEL_EVENT.SWITCH_ANGLE, true);
        var bend = box.GetChanelBoxAxis(knee)![ChannelAxis.RotateX];
        Assert.Equal((true, true, -10f, 150f), (bend.IsLimitMin, bend.IsLimitMax, bend.MinValue, bend.MaxValue));
        Assert.True(rig.fk.GetBoneInfo(BonePath.RightArm)!.isLimit);   // the channel box has not shown this bone yet
        EventManager.Post(MODEL_EVENT.SWITCH_ANGLE, false);
        Assert.False(bend.IsLimitMax);
    });

    /// <summary>Raised straight ahead, a thigh has large angles about Y and Z, which cancel each other out.</summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(8, 0)]
    [InlineData(8, 15)]
    [InlineData(-5, -15)]
    public void Short_drags_raise_a_thigh_to_its_limit_without_a_jump(float outward, float aside) => Run(() =>
    {
        const float StepDegrees = 3;
        var rig = CreateRig();
        var thigh = Bone(rig, BonePath.LeftUpLeg);
        var knee = Bone(rig, BonePath.LeftLeg);
        EventManager.Post(MODEL_EVENT.SWITCH_ANGLE, true);
        // Starts the thigh turned to the side, and the next line turns the axis of the drag, so
        // the cases approach the limit from different directions.
        Turn(Vector3.UnitZ, -outward);
        var axis = Vector3.Transform(Vector3.UnitX, Maths.AngleAxis(aside, Vector3.UnitY));
        // Sixty steps of 3 degrees ask for 180 in all, far beyond the limit, so the later steps
        // push against it.
        for (var i = 0; i < 60; i++)
        {
            var before = thigh.Rotation;
            Turn(axis, -StepDegrees);
            ChannelBoxCom.Get.UpdateTransformByLimit(thigh, SublineOptMode.Rotate);
            // Twice the step is allowed, because the limit may correct the turn. A jump to another
            // set of equivalent angles would exceed these 6 degrees.
            Assert.InRange(Maths.Angle(before, thigh.Rotation), 0, StepDegrees * 2);
        }
        Assert.InRange(Raised(), 110, 125);
        EventManager.Post(MODEL_EVENT.SWITCH_ANGLE, false);

        void Turn(Vector3 about, float degrees) => thigh.Rotation = Maths.AngleAxis(degrees, about) * thigh.Rotation;
        // The angle from straight down: 0 for a hanging thigh, 90 for a level one.
        float Raised() => Maths.Angle(-Vector3.UnitY, knee.Position - thigh.Position);
    });

    [Fact]
    public void Resetting_to_the_t_pose_resets_every_bone() => Run(() =>
    {
        var rig = CreateRig();
        Drag(rig, IKtype.Body, new(0.1f, -0.2f, 0));
        rig.fk.ResetTpose();
        // In the T-pose, the local rotation of each bone is the identity, whatever the drag and
        // the hanging arms did before.
        Assert.All(rig.fkNodes.Values, bone => AssertLess(Maths.Angle(bone.LocalRotation, Quaternion.Identity), 0.01f, bone.Object.Name));
        AssertLess(rig.GetHumanPose().Position.X, 1e-4f, "hips");
    });

    [Fact]
    public void A_reset_replaces_edited_joint_limits_once_the_table_is_used() => Run(() =>
    {
        var original = LimitJointAngle.GetBoneLimitInfo()[BonePath.Neck];
        var reads = 0;
        LimitJointAngle.SetBoneLimitInfo(BonePath.Neck, new() { path = BonePath.Neck });
        // The reset only stores the callback. The next call of GetBoneLimitInfo runs it, and the
        // one after that does not, which the counter proves: 0 reads after the reset, 1 after two
        // lookups.
        LimitJointAngle.ResetBoneLimitInfo(() =>
        {
            reads++;
            LimitJointAngle.SetBoneLimitInfo(BonePath.Neck, original);
        });
        Assert.Equal(0, reads);
        Assert.Same(original, LimitJointAngle.GetBoneLimitInfo()[BonePath.Neck]);
        Assert.Same(original, LimitJointAngle.GetBoneLimitInfo()[BonePath.Neck]);
        Assert.Equal(1, reads);
    });

    [Fact]
    public void Joint_limits_come_from_one_shared_table() => Run(() =>
    {
        var table = LimitJointAngle.GetBoneLimitInfo();
        Assert.Equal((83, BonePath.Hips, BonePath.RightFootExtraFinger3), (table.Count, table.Keys.First(), table.Keys.Last()));
        var hips = table[BonePath.Hips];
        var foot = table[BonePath.LeftFoot];
        var custom = new BoneLimitInfo { path = BonePath.LeftFoot };
        // Only the third call takes effect, where bone and path agree. The entry of the hips
        // stays, and the finger bone adds no entry, so the count remains 83. The table fetched
        // earlier shows the change, as it is the shared one and not a copy.
        LimitJointAngle.SetBoneLimitInfo(BonePath.Hips, custom);
        LimitJointAngle.SetBoneLimitInfo(BonePath.LeftHandIndex4, custom);
        LimitJointAngle.SetBoneLimitInfo(BonePath.LeftFoot, custom);
        Assert.Equal((hips, custom, 83), (table[BonePath.Hips], table[BonePath.LeftFoot], table.Count));
        LimitJointAngle.SetBoneLimitInfo(BonePath.LeftFoot, foot);

        var rig = CreateRig();
        var knee = Bone(rig, BonePath.LeftLeg);
        var limit = knee.Add<LimitJointAngle>();
        // InitInfo comes after these edits, so the limit starts from the edited values.
        table[BonePath.LeftLeg].upLimit = 0;
        table[BonePath.LeftLeg].leftLimit = 60;
        limit.InitInfo(BonePath.LeftLeg);
        knee.LocalRotation = Maths.FromEuler(new(100, 0, 0));
        limit.UpdateLimit();
        Assert.Equal(100, Maths.Angle(Quaternion.Identity, knee.LocalRotation), 0.1f);   // limits start disabled
        limit.limitScript!.Enabled = true;
        limit.UpdateLimit();
        // The same 100 degrees about X are now cut to the 60 of leftLimit.
        Assert.Equal(60, Maths.Angle(Quaternion.Identity, knee.LocalRotation), 0.1f);
        // The table is shared, so the narrow limits must not stay in it for other tests.
        table[BonePath.LeftLeg].upLimit = 90;
        table[BonePath.LeftLeg].leftLimit = 90;
    });

    [Fact]
    public void Angles_and_distances_are_kept_within_bounds() => Run(() =>
    {
        var bone = new SceneObject("bone");
        bone.Add<FKLimit>(l =>
        {
            l.x_pan = new(-30, 30);
            l.y_pan = new(-45, 45);
            l.z_pan = new(0, 0);
        });
        // 270 degrees equal -90, which the range of Y cuts to -45, read back as 315. X lies within
        // its range, yet 12.5 comes back as the whole number 12.
        bone.Transform.LocalEuler = new(12.5f, 270, 0);
        var item = new SceneObject("item");
        item.Transform.Position = new(0, 5, 0);
        var limiter = item.Add<IKLimiter>(l =>
        {
            l.pivot = bone.Transform;
            l.isUse = true;
            l.hasMin = true;
        });
        // Sets the least and the greatest distance from the pivot. The item at 5 is pulled in to 2
        // along Y; placed at 0.1 along X, it is pushed out to 1, in both cases without a change of
        // direction.
        limiter.UpdateValue(1, 2);
        Frames(2);
        AssertLess((bone.Transform.LocalEuler - new Vector3(12, 315, 0)).Length(), 0.01f, "angles");
        Assert.Equal(2, item.Transform.Position.Y, 1e-4f);
        item.Transform.Position = new(0.1f, 0, 0);
        Frames();
        Assert.Equal(1, item.Transform.Position.X, 1e-4f);
    });
}
