/*
 * Checks how a figure copies a person from a photograph or a film, what it does with limbs that
 * are not seen, and how captured poses get along with undo, saving and selection. Two figures take
 * part: the model is posed and its landmarks are handed to the performer as what the detector
 * sees, and the actor is the selected figure that copies them. RunWithCapture opens the view with
 * a photograph and then runs the test. Follow and its variants pose the model, wait for the
 * detector and let the actor ease into the pose, after which the two are compared as mirror
 * images.
 */
using System.Diagnostics;
using System.Numerics;
using RuruzAdi;
using Tovix.Benchmarks;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;
using static Tovix.Platform.HumanBone;

namespace Tovix.Tests;

/// <summary>Operates the capture view by pointer, with a <see cref="Performer"/> in place of the networks.</summary>
public sealed class MotionCaptureTests : MenuTest
{
    /// <summary>
    /// Frames that the figure gets to ease into a new result before it is measured.
    /// </summary>
    const int EasingFrames = 45;

    readonly Performer performer = new();
    /// <summary>
    /// Both figures are set by RunWithCapture before the test body runs; tests without it must not
    /// use them.
    /// </summary>
    ArchiveActor model = null!;
    ArchiveActor actor = null!;

    static ControlPanelMainView Panel => Assert.Single(SceneObject.All<ControlPanelMainView>());
    /// <summary>
    /// Null while no capture runs, which is how tests see that one has ended. Looked up anew at
    /// each use, as a capture can end and start within a test.
    /// </summary>
    static TovixSolution? Solution => Assert.Single(SceneObject.All<MoCapManager>()).solution;
    static string Status => Node("status").Get<Label>()!.Text;

    /// <summary>
    /// Sets up a running capture of a photograph for the actor and runs the test on it. The
    /// detector factory and the cameras are shared with other tests, so they are put back even if
    /// the test fails.
    /// </summary>
    void RunWithCapture(Action test) => Run(() =>
    {
        var networks = LandmarkDetector.FinderFactory;
        // Cameras of the interface are left out and stay enabled, as the tests work through the
        // panel.
        var cameras = SceneObject.All<Camera>().FindAll(static camera => !camera.Interface);
        // Has to be replaced before the photograph is chosen, since that is when a detector asks
        // for its finder. Later detectors get the same performer and so see the same person.
        LandmarkDetector.FinderFactory = _ => performer;
        try
        {
            model = AddActor("tomo");
            // The actor stands away from the origin and is turned by 70 degrees, so that a capture
            // which forgets the place or direction of its figure fails.
            actor = AddActor(at: new(2, 0, 1));
            actor.Transform.Euler = new(0, 70, 0);
            // The capture poses the selected figure, so the selection comes before the view is
            // opened.
            Select(actor);
            Settle();
            Tap("控制面板");
            foreach (var camera in cameras) camera.Enabled = false;   // Drawing would take most of the time.
            Click("动作捕捉");
            Choose(Photograph());
            test();
        }
        finally
        {
            // Closes the view first, so that the capture has ended when the real factory returns.
            ControlPanelMainView.eventKey.Post(true, "关闭");
            LandmarkDetector.FinderFactory = networks;
            foreach (var camera in cameras) camera.Enabled = true;
        }
    });

    /// <summary>
    /// Writes an empty picture and gives its path. The person in it comes from the performer, so
    /// choosing the same file again counts as a new photograph of whoever is performing then.
    /// </summary>
    static string Photograph()
    {
        var picture = new Pixels((int)Performer.PictureSize.X, (int)Performer.PictureSize.Y);
        System.IO.File.WriteAllBytes(File("photo.png"), picture.ToPng());
        return File("photo.png");
    }

    static RectNode Node(string name) => Panel.Object.AllBelow<RectNode>().First(node => node.Object.Name == name);

    static void Click(params string[] names)
    {
        foreach (var name in names)
        {
            Ui.Tap(Node(name).Middle());
            Settle();
        }
    }

    /// <summary>
    /// The answer is given before the click, because the click opens the dialog that takes it.
    /// </summary>
    static void Choose(string path)
    {
        Dialogs.Answer(path);
        Click("选择文件");
    }

    /// <summary>
    /// The message is a function, so it can tell the status at the time the wait fails rather than
    /// at its start.
    /// </summary>
    static void StepUntil(Func<bool> condition) => Stage.StepUntil(condition, static () => $"The status is \"{Status}\"");

    /// <summary>Lets the detector see the model as it is now, and the figure catch up.</summary>
    void Follow(float mouth = 0)
    {
        performer.Perform(model, mouth);
        CatchUp();
    }

    /// <summary>
    /// Waits for a look that began after the call, then for the easing. With 7 pictures done and
    /// another under way, which may still show the old landmarks, it waits for the ninth. It needs
    /// a running detector, and relies on a photograph being looked at again and again.
    /// </summary>
    static void CatchUp()
    {
        var detector = Solution!.graphRunner!;
        var done = detector.PicturesDone + 2;   // One picture may already have been under way.
        StepUntil(() => detector.PicturesDone >= done);
        Frames(EasingFrames);
    }

    void Follow(string pose)
    {
        Play(pose, actors: model);
        Follow();
    }

    /// <summary>The same while the left point and the right one are hidden, and only guessed. No hands are seen either.</summary>
    void FollowWithout(BodyPoint left, string pose) => FollowPart(left, 2, visibility: 0, pose);

    /// <summary>The same with a picture that ends above these joints, of which only the likely places are known.</summary>
    void FollowAbove(BodyPoint left, string pose)
    {
        // The range runs to the last joint of the same pair of limbs. From the elbows it covers
        // elbows and hands, 4 joints; from the hips it covers hips, knees and feet, 6.
        var last = left < BodyPoint.LeftUpperLeg ? BodyPoint.RightHand : BodyPoint.RightFoot;
        FollowPart(left, last - left + 1, visibility: -1, pose);
    }

    void FollowPart(BodyPoint first, int hiddenJoints, float visibility, string pose)
    {
        PerformPart(first, hiddenJoints, visibility, pose);
        CatchUp();
    }

    /// <summary>
    /// Poses the model and shows it with some joints unseen, without waiting, so that a test can
    /// move joints before it calls CatchUp. Left and right joints alternate, so 2 joints from a
    /// left one are a pair. A visibility of 0 means hidden within the picture, and -1 outside it.
    /// Hands are left out, as their landmarks would give the wrists away.
    /// </summary>
    void PerformPart(BodyPoint first, int hiddenJoints, float visibility, string pose)
    {
        Play(pose, actors: model);
        var seen = Performer.LandmarksOf(model);   // the detector must never see the hidden joints, not even for a moment
        foreach (ref var joint in seen.Body.AsSpan((int)first, hiddenJoints)) joint = joint with { Visibility = visibility };
        performer.Seen = seen with { LeftHand = null, RightHand = null };
    }

    /// <summary>
    /// The library is loaded first, since its poses can't be looked up before. The caller picks the
    /// kind, such as whole poses or hand gestures.
    /// </summary>
    static string[] LibraryPoses(Func<PoseInfos, List<ClipInfo>> kind)
    {
        AssetsCom.Get.LoadAsset("basic", "pose/ch/movable/basic");
        return [.. kind(AssetsCom.Get.GetPoseInfoByID("basic")!).Select(static clip => clip.stateName)];
    }

    /// <summary>
    /// Takes the lower bone of the pair, so a single foot that sinks into the floor is noticed.
    /// </summary>
    static float Height(ArchiveActor figure, HumanBone left) =>
        Math.Min(figure.rig.fk.GetBone(left)!.Position.Y, figure.rig.fk.GetBone(left.Mirrored())!.Position.Y);

    /// <summary>The directions of the two bones of both arms or both legs.</summary>
    Vector3[] Limbs(HumanBone left) => [.. Performer.Range(left, 4).Select(bone =>
        actor.rig.fk.GetBone(bone + 2)!.Position - actor.rig.fk.GetBone(bone)!.Position)];

    /// <summary>
    /// Entries at the same index must be the same bone. Limbs gives the two upper bones first and
    /// then the two lower ones, so its first two entries are the upper arms or thighs.
    /// </summary>
    static float LargestTurn(Vector3[] before, Vector3[] after) => before.Zip(after, Maths.Angle).Max();

    /// <summary>
    /// Relative to the rig, so that figures which face different ways can be compared.
    /// </summary>
    static Quaternion InModel(ArchiveActor figure, HumanBone bone) =>
        Quaternion.Inverse(figure.rig.Transform.Rotation) * figure.rig.fk.GetBone(bone)!.Rotation;

    /// <summary>
    /// Negating Y and Z of a quaternion mirrors its rotation left to right. The result is compared
    /// with the bone on the other side of the actor. The pattern matches in any case and just names
    /// the value, so the default is not reached.
    /// </summary>
    float RotationError(HumanBone bone) =>
        Maths.Angle(InModel(model, bone) is var q ? new(q.X, -q.Y, -q.Z, q.W) : default, InModel(actor, bone.Mirrored()));

    [Fact]
    public void The_figure_mirrors_every_library_pose_in_its_own_place() => RunWithCapture(() =>
    {
        OpenLibrary();
        // Read before the first capture, as the figure has to stay above this spot in each of the
        // poses.
        var hips = Bone(actor, BonePath.Hips).Position;
        Follow("walking");
        var poses = LibraryPoses(static library => library.poses);
        // Assert.All passes on an empty list, so this makes sure that the library was found.
        Assert.True(poses.Length >= 20);
        Assert.All(poses, pose =>
        {
            Follow(pose);
            // The hand with the mug goes all the way to the mouth, and those with the book rest on the belly.
            Assert.InRange(Performer.LimbError(model, actor), 0, pose switch { "drinking" => 13, "reading" => 8, _ => 6 });
            Assert.InRange(RotationError(Head), 0, 3);
            // Heights are left out, because the hips sink when a pose sits or lies.
            Near(hips with { Y = 0 }, Bone(actor, BonePath.Hips).Position with { Y = 0 });
        });
    });

    [Fact]
    public void The_feet_stay_on_the_floor_when_the_performer_bends_the_knees() => RunWithCapture(() =>
    {
        var standing = Height(actor, LeftFoot);
        var hips = Bone(actor, BonePath.Hips).Position.Y;
        Follow("onChair");
        Assert.InRange(Height(actor, LeftFoot) - standing, -0.015f, 0.015f);
        // Without this, a figure that simply went on standing would pass.
        Assert.True(Bone(actor, BonePath.Hips).Position.Y < hips - 0.2f);
    });

    [Fact]
    public void Somebody_who_jumps_lands_on_the_tips_of_the_toes() => RunWithCapture(() =>
    {
        Follow("jumping");
        // The lowest of the hips and the bones below them, down to the tips of the toes, must be
        // within 3 centimetres above the floor.
        Assert.InRange(Lowest(Bone(actor, BonePath.Hips)), 0, 0.03f);

        static float Lowest(Transform bone) => bone.Children.Select(Lowest).Append(bone.Position.Y).Min();
    });

    [Fact]
    public void Somebody_who_sits_stands_on_the_floor_with_feet_that_are_not_in_the_picture() => RunWithCapture(() =>
    {
        var standing = Height(actor, LeftFoot);
        FollowWithout(BodyPoint.LeftFoot, "onChair");
        Assert.InRange(Height(actor, LeftFoot) - standing, -0.015f, 0.015f);
        // The thighs are seen and must still be copied, though the feet are put where they stand.
        Assert.InRange(Performer.BoneError(model, actor, LeftUpperLeg, LeftLowerLeg), 0, 6);
    });

    [Fact]
    public void Crossed_legs_sit_though_one_of_them_seems_to_hang() => RunWithCapture(() =>
    {
        PerformPart(BodyPoint.LeftFoot, 2, visibility: 0, "onChair");
        ref var knee = ref performer.Seen.Body![(int)BodyPoint.LeftLowerLeg];
        // Y points down in landmarks, so this lowers one knee by 0.3 metres and makes its thigh
        // seem to hang.
        knee = knee with { Position = knee.Position + new Vector3(0, 0.3f, 0) };
        CatchUp();
        // A hanging thigh would have a Y of -1. The range allows about 20 degrees below level and
        // 30 above it.
        foreach (var thigh in Limbs(LeftUpperLeg)[..2]) Assert.InRange(Maths.Normal(thigh).Y, -0.35f, 0.5f);
    });

    [Fact]
    public void Somebody_whose_knees_are_drawn_up_sits_on_the_ground() => RunWithCapture(() =>
    {
        PerformPart(BodyPoint.LeftFoot, 2, visibility: 0, "kneesHugged");
        var body = performer.Seen.Body!;
        // Joint + 2 is the next one on the same side, here the foot. It is put 0.4 metres straight
        // below its knee, as if guessed for somebody on a chair, and must not lift the figure off
        // the ground.
        foreach (var knee in new[] { BodyPoint.LeftLowerLeg, BodyPoint.RightLowerLeg })
            body[(int)knee + 2] = new(body[(int)knee].Position + new Vector3(0, 0.4f, 0), Visibility: 0);
        CatchUp();
        Assert.InRange(Height(actor, LeftUpperLeg), 0.1f, 0.13f);
        Assert.InRange(Height(actor, LeftFoot), 0, 0.13f);
    });

    [Fact]
    public void Somebody_whose_knees_seem_a_little_too_high_sits_on_a_chair() => RunWithCapture(() =>
    {
        var standing = Height(actor, LeftFoot);
        PerformPart(BodyPoint.LeftFoot, 2, visibility: 0, "onChair");
        var body = performer.Seen.Body!;
        // Subtracting from Y raises the knees. At 0.25 metres they look a little like knees drawn
        // up, but the hips must stay at the height of a chair, 0.4 to 0.6, and not drop to the
        // ground.
        foreach (var knee in new[] { BodyPoint.LeftLowerLeg, BodyPoint.RightLowerLeg })
            body[(int)knee] = body[(int)knee] with { Position = body[(int)knee].Position - new Vector3(0, 0.25f, 0) };
        CatchUp();
        Assert.InRange(Height(actor, LeftFoot) - standing, -0.015f, 0.015f);
        Assert.InRange(Height(actor, LeftUpperLeg), 0.4f, 0.6f);
    });

    [Fact]
    public void Somebody_who_lies_keeps_the_shins_on_the_ground_though_the_feet_are_hidden() => RunWithCapture(() =>
    {
        FollowWithout(BodyPoint.LeftFoot, "lyingSide");
        // The limit is wide, since the direction of a shin with a hidden foot is an estimate.
        Assert.InRange(Performer.BoneError(model, actor, LeftLowerLeg, LeftFoot), 0, 25);
        Assert.InRange(Performer.BoneError(model, actor, RightLowerLeg, RightFoot), 0, 25);
    });

    /// <summary>An arm that covers the lens looks like somebody lying.</summary>
    [Fact]
    public void Hidden_legs_of_somebody_lying_lie_too_unless_the_body_was_upright_before() => RunWithCapture(() =>
    {
        var legs = Limbs(LeftUpperLeg);
        // Seen upright first, the person is then taken to be upright still, so the legs of the
        // standing figure stay as they were.
        FollowWithoutLegs("relaxed");
        FollowWithoutLegs("lyingSide");
        Assert.InRange(LargestTurn(legs, Limbs(LeftUpperLeg)), 0, 1);

        // A new photograph forgets the upright body. The performer still shows the same landmarks,
        // and this time the legs must lie.
        Choose(Photograph());
        CatchUp();
        Assert.InRange(Performer.BoneError(model, actor, LeftUpperLeg, LeftLowerLeg), 0, 25);
        Assert.InRange(Performer.BoneError(model, actor, RightUpperLeg, RightLowerLeg), 0, 25);

        void FollowWithoutLegs(string pose) => FollowPart(BodyPoint.LeftLowerLeg, 4, visibility: 0, pose);
    });

    [Theory]
    [InlineData(-1)]   // below the picture
    [InlineData(0)]   // behind a table
    public void Hidden_knees_leave_the_legs_as_they_were(float visibility) => RunWithCapture(() =>
    {
        // Two very different poses follow, and neither may move the legs from where they were at
        // the start.
        var legs = Limbs(LeftUpperLeg);
        foreach (var pose in new[] { "walking", "onChair" })
        {
            FollowPart(BodyPoint.LeftLowerLeg, 4, visibility, pose);
            Assert.InRange(LargestTurn(legs, Limbs(LeftUpperLeg)), 0, 1);
        }
    });

    /// <summary>The guesses behind an arm before the lens look like somebody who sits.</summary>
    [Fact]
    public void Legs_of_which_one_knee_has_been_seen_stay_when_both_are_hidden() => RunWithCapture(() =>
    {
        // Three joints from the right knee on are the right knee and both feet, so the left knee
        // is the one that is seen.
        FollowPart(BodyPoint.RightLowerLeg, 3, visibility: 0, "relaxed");
        var legs = Limbs(LeftUpperLeg);
        FollowPart(BodyPoint.LeftLowerLeg, 4, visibility: 0, "onChair");
        Assert.InRange(LargestTurn(legs, Limbs(LeftUpperLeg)), 0, 1);
    });

    [Fact]
    public void Limbs_below_the_picture_stay_and_so_do_the_feet_of_a_figure_that_leans() => RunWithCapture(() =>
    {
        var feet = Feet();
        FollowAbove(BodyPoint.LeftUpperLeg, "bowing");
        // Makes sure that the body has bowed. Otherwise feet that stay within 2 centimetres would
        // prove nothing.
        Assert.True(Maths.Angle(Vector3.UnitY, Bone(actor, BonePath.Neck).Position - Bone(actor, BonePath.Hips).Position) > 15);
        Assert.All(feet.Zip(Feet()), static foot => Assert.InRange(Vector3.Distance(foot.First, foot.Second), 0, 0.02f));

        // Starts afresh for the second half, so the arms are measured when the legs and the bow
        // are no longer remembered.
        Choose(Photograph());
        CatchUp();
        var arms = Limbs(LeftUpperArm);
        FollowAbove(BodyPoint.LeftLowerArm, "cheering");
        Assert.InRange(LargestTurn(arms, Limbs(LeftUpperArm)), 0, 2);

        Vector3[] Feet() => [Bone(actor, BonePath.LeftFoot).Position, Bone(actor, BonePath.RightFoot).Position];
    });

    [Fact]
    public void Hidden_hips_and_limbs_turn_with_shoulders_that_turn_further_than_a_spine_can() => RunWithCapture(() =>
    {
        const int HiddenJoints = BodyPoint.RightFoot - BodyPoint.LeftLowerArm + 1;
        // The actor sits, unlike the performer, so limbs that stay hidden can be told from limbs
        // that were copied.
        Play("onChair", actors: actor);
        var limbs = ArmsAndThighs();
        PerformPart(BodyPoint.LeftLowerArm, HiddenJoints, visibility: -1, "relaxed");
        // Changing the signs of X and Z turns the body by 180 degrees about the vertical axis.
        foreach (ref var joint in performer.Seen.Body.AsSpan()) joint = joint with { Position = joint.Position * new Vector3(-1, 1, -1) };
        // The face was not turned with the body, so it is taken away.
        performer.Seen = performer.Seen with { Face = null };
        Choose(Photograph());
        CatchUp();
        var shoulders = Bone(actor, BonePath.RightArm).Position - Bone(actor, BonePath.LeftArm).Position;
        var hips = Bone(actor, BonePath.RightUpLeg).Position - Bone(actor, BonePath.LeftUpLeg).Position;
        Assert.InRange(Maths.Angle(shoulders, hips), 0, 15);
        // Near 180 degrees means that the shoulders have turned round; unturned ones would be near
        // 0.
        Assert.InRange(Maths.Angle(shoulders, actor.Transform.Right), 150, 180);
        // The limbs from before get the same half turn. It is about the vertical axis, so it fits
        // whichever way the actor faces.
        var turned = Array.ConvertAll(limbs, static limb => limb * new Vector3(-1, 1, -1));
        Assert.InRange(LargestTurn(turned, ArmsAndThighs()), 0, 15);

        // The next photograph finds them as they were before this one.
        PerformPart(BodyPoint.LeftLowerArm, HiddenJoints, visibility: -1, "relaxed");
        Choose(Photograph());
        CatchUp();
        Assert.InRange(LargestTurn(limbs, ArmsAndThighs()), 0, 6);   // the shoulders give way a little

        Vector3[] ArmsAndThighs() => [.. Limbs(LeftUpperArm), .. Limbs(LeftUpperLeg)[..2]];
    });

    [Fact]
    public void The_next_photograph_finds_limbs_that_it_does_not_show_as_they_were_before_the_first() => RunWithCapture(() =>
    {
        var legs = Limbs(LeftUpperLeg);
        Follow("throwing");
        // The first photograph must have moved the legs, or finding them unmoved later would mean
        // nothing.
        Assert.True(LargestTurn(legs, Limbs(LeftUpperLeg)) > 20);
        // The legs are hidden in the second photograph, so they must go back to the pose before
        // the first, not stay as thrown.
        PerformPart(BodyPoint.LeftLowerLeg, 4, visibility: 0, "waving");
        Choose(Photograph());
        CatchUp();
        Assert.InRange(Performer.BoneError(model, actor, LeftUpperArm, LeftLowerArm), 0, 6);
        Assert.InRange(LargestTurn(legs, Limbs(LeftUpperLeg)), 0, 1);

        // Paused, so that the pose set by hand is kept. It then takes the place of the earlier
        // pose as what later photographs fall back on.
        Click("暂停/播放");
        Play("onChair", actors: actor);   // by hand, so these legs stay
        legs = Limbs(LeftUpperLeg);
        var arms = Limbs(LeftUpperArm);
        Choose(Photograph());
        CatchUp();
        Assert.InRange(LargestTurn(legs, Limbs(LeftUpperLeg)), 0, 1);

        // Now the arms are unseen instead. They must return to the sitting pose, although the
        // photograph before had them waving.
        PerformPart(BodyPoint.LeftLowerArm, 4, visibility: -1, "waving");
        Choose(Photograph());
        CatchUp();
        Assert.InRange(LargestTurn(arms, Limbs(LeftUpperArm)), 0, 10);   // the shoulders give way a little
    });

    [Fact]
    public void A_photograph_leaves_the_body_of_the_one_before_if_that_channel_is_off() => RunWithCapture(() =>
    {
        Follow("throwing");
        Vector3[] limbs = [.. Limbs(LeftUpperArm), .. Limbs(LeftUpperLeg)];
        // Switches the channel of the whole body off after the first pose has been copied.
        Click("全身");
        Play("dancing", actors: model);
        performer.Perform(model);
        Choose(Photograph());
        CatchUp();
        // The arms give way a little to the hands, which are still copied.
        Assert.InRange(LargestTurn(limbs, [.. Limbs(LeftUpperArm), .. Limbs(LeftUpperLeg)]), 0, 3);
    });

    [Fact]
    public void A_photograph_is_copied_to_the_end_though_another_figure_is_selected_meanwhile() => RunWithCapture(() =>
    {
        Follow("relaxed");
        Play("throwing", actors: model);
        // Nobody is in the picture at first, so the actor stays still and the moment when it
        // begins to move can be caught.
        performer.Seen = new();
        Choose(Photograph());
        var before = JointRotations(actor);
        performer.Perform(model);
        // Stops as soon as a joint has turned by more than a degree. The check below confirms that
        // most of the way is still ahead when the selection changes.
        StepUntil(() => before.Any(joint => Maths.Angle(joint.Value, JointRotations(actor)[joint.Key]) > 1));
        Assert.True(Performer.LimbError(model, actor) > 10);
        Select(model);
        Settle();
        // The rest of the movement must be finished at once or during Settle, though the capture
        // now belongs to another figure.
        Assert.InRange(Performer.LimbError(model, actor), 0, 6);
    });

    [Fact]
    public void Whichever_of_an_animation_and_a_capture_was_started_last_moves_the_figure() => RunWithCapture(() =>
    {
        actor.isPlaying = true;
        Frames(5);
        // The photograph is chosen after the animation was started, so it stops the animation.
        Choose(Photograph());
        Follow("throwing");
        Assert.False(actor.isPlaying);
        Assert.InRange(Performer.LimbError(model, actor), 0, 6);

        // Started the other way round, the animation runs on and the capture reports that it is
        // paused.
        actor.isPlaying = true;
        Frames(30);
        Assert.True(actor.isPlaying);
        Assert.StartsWith("已暂停", Status);
    });

    [Fact]
    public void A_photograph_without_a_face_gives_the_same_head_whatever_was_captured_before() => RunWithCapture(() =>
    {
        Play("sleeping", actors: actor);
        Play("waving", actors: model);
        var faceless = Performer.LandmarksOf(model) with { Face = null };
        performer.Seen = faceless;
        CatchUp();
        // The result of the first faceless photograph is the reference: the pose, and the face
        // that belongs to the pose the user chose.
        var (pose, face) = (JointRotations(actor), actor.rig.mpr.Posed);
        Assert.NotEmpty(face);

        foreach (var earlier in new[] { "crying", "throwing" })
        {
            Choose(Photograph());
            Play(earlier, actors: model);
            // The capture in between opens the mouth and smiles, and so leaves traces in head and
            // face that the next photograph has to remove.
            performer.Seen = Performer.LandmarksOf(model, mouth: 0.6f) with
            {
                Expression = new(new Dictionary<string, float> { ["mouthSmileLeft"] = 1 }),
            };
            CatchUp();
            Assert.Equal(60, actor.rig.mpr.GetWeights()["jawOpen"], 0.5f);
            // The left half of the performer's face appears on the right half of the figure, as in
            // a mirror. Weights run to 100 where expressions run to 1.
            Assert.Equal(100, actor.rig.mpr.GetWeights()["mouthSmileRight"]);
            AssertPoseChanged(pose, actor);
            performer.Seen = faceless;
            Choose(Photograph());
            CatchUp();
            foreach (var joint in new[] { "Neck", "Head" })
                Assert.InRange(Maths.Angle(pose[joint], JointRotations(actor)[joint]), 0, 0.5f);
            Assert.Equal(face, actor.rig.mpr.Posed);
            // No captured weights may remain, so that the posed face shows again.
            Assert.Empty(actor.rig.mpr.GetWeights());
        }
    });

    [Theory]
    [InlineData("thinking"), InlineData("crying")]
    public void A_hand_on_the_head_is_on_the_head_of_a_figure_with_other_proportions(string pose) => RunWithCapture(() =>
    {
        Follow(pose);
        // First confirms that the model itself touches its head, with the right hand. The actor
        // mirrors it and must do so with the left.
        Assert.InRange(FigureSkin.Gap(model, RightHand, Head), 0, 0.01f);
        Assert.InRange(FigureSkin.Gap(actor, LeftHand, Head), 0, 0.02f);
    });

    /// <summary>Errors of depth put hands within whatever they rest on.</summary>
    [Theory]
    [InlineData("onChair"), InlineData("handsOnHips")]
    public void A_hand_that_seems_to_be_within_the_body_rests_on_it(string pose) => RunWithCapture(() =>
    {
        PerformPart(BodyPoint.LeftFoot, 2, visibility: 0, pose);
        foreach (var hand in new[] { BodyPoint.LeftHand, BodyPoint.RightHand })
        {
            ref var landmark = ref performer.Seen.Body![(int)hand];
            // Eight joints after a hand comes the hip of the same side, and ten after it the knee.
            var hip = performer.Seen.Body[(int)hand + 8].Position;
            var knee = performer.Seen.Body[(int)hand + 10].Position;
            var inside = pose == "onChair" ? (hip + knee) / 2 : hip;
            // Moves the hand nine tenths of the way into the thigh or the hip. The reference
            // writes into the array that the performer shows.
            landmark = landmark with { Position = Vector3.Lerp(landmark.Position, inside, 0.9f) };
        }
        CatchUp();
        foreach (var hand in new[] { LeftHand, RightHand }) Assert.InRange(FigureSkin.Depth(actor, hand), -0.05f, 0.03f);
    });

    [Fact]
    public void Hands_that_seem_to_be_below_the_ground_lie_flat_on_it_and_leave_the_hips_there() => RunWithCapture(() =>
    {
        PerformPart(BodyPoint.LeftFoot, 2, visibility: 1, "leaningBack");
        foreach (var hand in new[] { BodyPoint.LeftHand, BodyPoint.RightHand })
        {
            ref var landmark = ref performer.Seen.Body![(int)hand];
            // Puts both hands 0.12 metres lower than they are, as Y points down, and so below the
            // ground that the body sits on.
            landmark = landmark with { Position = landmark.Position + new Vector3(0, 0.12f, 0) };
        }
        CatchUp();
        Assert.InRange(FigureSkin.LowestY(actor), -0.03f, 0.01f);
        foreach (var hand in new[] { LeftHand, RightHand }) Assert.InRange(actor.rig.Figure.Bone(hand)!.Position.Y, 0.01f, 0.06f);
        // Hips at most 13 centimetres up show that the figure still sits on the ground and was not
        // lifted by its hands.
        Assert.InRange(Height(actor, LeftUpperLeg), 0, 0.13f);
    });

    [Fact]
    public void Somebody_who_lies_on_an_elbow_with_a_hand_at_the_head_lies_on_the_ground() => RunWithCapture(() =>
    {
        PerformPart(BodyPoint.LeftFoot, 2, visibility: 1, "lyingSide");
        var body = performer.Seen.Body!;
        // A larger Y is lower, so this picks the elbow that the body leans on.
        var elbow = body[(int)BodyPoint.LeftLowerArm].Position.Y > body[(int)BodyPoint.RightLowerArm].Position.Y
            ? BodyPoint.LeftLowerArm
            : BodyPoint.RightLowerArm;
        var ears = (body[(int)BodyPoint.LeftEar].Position + body[(int)BodyPoint.RightEar].Position) / 2;
        // The elbow is pushed a further 0.1 metres down, and its hand is put just below the ears,
        // as if it held the head.
        body[(int)elbow] = new(body[(int)elbow].Position + new Vector3(0, 0.1f, 0));
        body[(int)elbow + 2] = new(ears + new Vector3(0, 0.12f, 0));
        CatchUp();
        Assert.InRange(FigureSkin.LowestY(actor), -0.03f, 0.015f);
    });

    [Fact]
    public void A_hand_that_the_head_hides_lies_behind_it() => RunWithCapture(() =>
    {
        PerformPart(BodyPoint.LeftFoot, 2, visibility: 0, "relaxed");
        var body = performer.Seen.Body!;
        var head = (body[(int)BodyPoint.LeftEar].Position + body[(int)BodyPoint.RightEar].Position) / 2;
        // The depth is a little wrong, as in most photographs: the hand would come out of the forehead.
        body[(int)BodyPoint.RightLowerArm] = new(head + new Vector3(-0.36f, 0.2f, -0.05f));
        body[(int)BodyPoint.RightHand] = new(head + new Vector3(-0.15f, 0.05f, -0.08f));
        CatchUp();
        var skull = Bone(actor, BonePath.Head);
        // The performer's right hand is the figure's left one. In the space of the head, a
        // negative Z is behind it, and the distance limit keeps the hand close.
        var hand = skull.ToLocal(actor.rig.Figure.Bone(LeftMiddleProximal)!.Position);
        Assert.InRange(hand.Length(), 0, 0.2f);
        Assert.InRange(hand.Z, -0.2f, -0.04f);
    });

    [Fact]
    public void Fingers_follow_every_gesture_of_a_turned_hand() => RunWithCapture(() =>
    {
        Follow("dancing");
        Assert.All(LibraryPoses(static library => library.lHands), gesture =>
        {
            Play(gesture, PlayPose.Types.PoseType.BothHands, actors: model);
            Follow();
            // Ten fingers have three bones each. The last one of each finger is left out, since
            // the bone that follows it in the enum belongs to another finger.
            var bones = Performer.Range(LeftThumbProximal, 30).Where(static bone => (int)bone % 3 != 2);
            // An average over the fingers, so a single bone may be further off.
            Assert.InRange(bones.Average(bone => Performer.BoneError(model, actor, bone, bone + 1)), 0, 6);
            Assert.InRange(RotationError(LeftHand), 0, 10);
        });
    });

    [Theory]
    [InlineData(null, true)]
    [InlineData("fist", false)]
    public void Fingers_that_are_not_seen_relax_unless_the_user_has_posed_them(string? gesture, bool relax) => RunWithCapture(() =>
    {
        OpenLibrary();
        // The actor's fingers are posed by the user in one case only; in the other they may be
        // relaxed.
        if (gesture != null) Play(gesture, PlayPose.Types.PoseType.BothHands, actors: actor);
        Play("relaxed", actors: model);
        var before = Finger();
        performer.Seen = Performer.LandmarksOf(model) with { LeftHand = null, RightHand = null };
        CatchUp();
        // Relaxing must turn the finger visibly, by 10 to 50 degrees, while a finger that was
        // posed must keep within half a degree.
        Assert.InRange(Maths.Angle(before, Finger()), relax ? 10 : 0, relax ? 50 : 0.5f);

        Quaternion Finger() => actor.rig.fk.GetBone(LeftIndexIntermediate)!.LocalRotation;
    });

    [Theory]
    [InlineData("全身", "LeftUpLeg")]
    [InlineData("右脚", "LeftUpLeg")]
    [InlineData("左手", "LeftHandIndex2")]
    [InlineData("脸部", "Head")]
    public void A_channel_that_is_off_holds_its_part_while_the_others_follow(string button, string held) => RunWithCapture(() =>
    {
        // One joint each from a leg, a hand and the head. Switching a channel off must hold
        // exactly the one named in the data.
        string[] joints = ["LeftUpLeg", "LeftHandIndex2", "Head"];
        Follow("walking");
        Click(button);
        var before = JointRotations(actor);
        // Turns parts of the model by 30 degrees on its right side, which the figure shows on its
        // left, so that a channel which is on has to move its joint by more than the limit of 5.
        foreach (var path in new[] { BonePath.RightUpLeg, BonePath.Head, Enum.Parse<BonePath>("RightHandIndex2") })
            Bone(model, path).Turn(Vector3.UnitZ, 30);
        Follow();
        Assert.Equal([held], joints.Where(IsUnchanged));
        Click(button);
        Follow();
        Assert.False(IsUnchanged(held));

        bool IsUnchanged(string joint) => Maths.Angle(before[joint], JointRotations(actor)[joint]) < 5;
    });

    [Fact]
    public void A_pause_holds_the_figure_and_hidden_limbs_keep_their_direction() => RunWithCapture(() =>
    {
        Follow("walking");
        Click("暂停/播放");
        // The pose to compare with is read after this, so the end of the easing isn't mistaken for
        // movement during the pause.
        Frames(EasingFrames);   // the figure may still be easing toward the last result
        var walking = JointRotations(actor);
        var legs = Legs();
        Play("dancing", actors: model);
        performer.Perform(model);
        Frames(EasingFrames);
        AssertSamePose(walking, actor);
        Assert.Equal("已暂停", Status);

        // Clears the knees and feet of the landmarks in place. A zero visibility makes them
        // hidden, so the legs have to stay as they walked.
        performer.Seen.Body.AsSpan((int)BodyPoint.LeftLowerLeg, 4).Clear();
        Click("暂停/播放");
        // The arms are seen, so their arrival shows that the capture runs again and that the legs
        // had their chance to move.
        StepUntil(() => Performer.BoneError(model, actor, LeftUpperArm, LeftLowerArm) < 3);
        Assert.All(legs.Zip(Legs()), static leg => Assert.InRange(Maths.Angle(leg.First, leg.Second), 0, 1));

        Vector3[] Legs() => Array.ConvertAll(new[] { LeftUpperLeg, RightLowerLeg }, bone =>
            actor.rig.fk.GetBone(bone + 2)!.Position - actor.rig.fk.GetBone(bone)!.Position);
    });

    [Fact]
    public void Flipping_turns_the_figure_and_the_preview_even_during_a_pause() => RunWithCapture(() =>
    {
        Follow("throwing");
        Assert.InRange(Performer.LimbError(model, actor), 0, 6);
        Assert.True(IsPreviewMirrored());
        // The last result has to be applied again the other way round, as a paused capture brings
        // no new one.
        Click("暂停/播放", "水平翻转");
        Frames(EasingFrames);
        Assert.InRange(Performer.UnmirroredLimbError(model, actor), 0, 6);
        // Compares the same bone without mirroring, unlike RotationError.
        Assert.InRange(Maths.Angle(InModel(model, Head), InModel(actor, Head)), 0, 3);
        Assert.False(IsPreviewMirrored());

        Click("暂停/播放");
        // The choice must outlast a new photograph.
        Choose(Photograph());
        Follow("dancing");
        Assert.InRange(Performer.UnmirroredLimbError(model, actor), 0, 6);
        Assert.False(IsPreviewMirrored());
        Click("水平翻转");
        Frames(EasingFrames);
        Assert.InRange(Performer.LimbError(model, actor), 0, 6);
        Assert.True(IsPreviewMirrored());

        // A negative width of the region draws the picture mirrored.
        static bool IsPreviewMirrored() => Node("image").Get<Image>()!.Region is { Size.X: < 0 };
    });

    /// <summary>At a desk, hands are often below the picture.</summary>
    [Fact]
    public void An_arm_without_a_visible_hand_follows_its_elbow_and_its_forearm_takes_a_likely_place_until_it_has_been_seen() =>
        RunWithCapture(() =>
    {
        FollowWithout(BodyPoint.LeftHand, "handsOnHips");
        // The hands have not been seen yet, so the forearms follow the guessed places.
        Assert.InRange(Performer.LimbError(model, actor), 0, 6);
        Follow("waving");
        var waving = Forearm();
        // Once a hand has been seen, its forearm keeps the direction it had when waving, while the
        // upper arm goes on following the elbow.
        FollowWithout(BodyPoint.LeftHand, "handsOnHips");
        Assert.InRange(Performer.BoneError(model, actor, LeftUpperArm, LeftLowerArm), 0, 6);
        Assert.InRange(Maths.Angle(waving, Forearm()), 0, 5);   // the hand gives way to the body

        Vector3 Forearm() => Bone(actor, BonePath.RightHand).Position - Bone(actor, BonePath.RightForeArm).Position;
    });

    [Fact]
    public void An_arm_follows_its_hand_though_its_elbow_is_outside_the_picture() => RunWithCapture(() =>
    {
        // The hands remain visible, and together with the shoulders they must suffice to place the
        // arms.
        FollowPart(BodyPoint.LeftLowerArm, 2, visibility: -1, "cheering");
        Assert.InRange(Performer.LimbError(model, actor), 0, 6);
    });

    [Fact]
    public void A_forearm_hangs_if_its_hand_is_below_the_picture_but_not_if_it_is_above() => RunWithCapture(() =>
    {
        FollowPart(BodyPoint.LeftHand, 2, visibility: -1, "handsOnHips");
        // The last two entries are the forearms, which have to hang within 25 degrees of straight
        // down.
        Assert.All(Limbs(LeftUpperArm)[2..], static forearm => Assert.InRange(Maths.Angle(forearm, -Vector3.UnitY), 0, 25));
        // A new photograph, so that the hanging forearms are not remembered. Above the picture,
        // the guessed place of the hand is used.
        Choose(Photograph());
        FollowPart(BodyPoint.LeftHand, 2, visibility: -1, "cheering");
        Assert.InRange(Performer.LimbError(model, actor), 0, 6);
    });

    [Fact]
    public void An_arm_that_comes_back_into_the_picture_does_not_jump() => RunWithCapture(() =>
    {
        Follow("handsOnHips");
        // Leaves the arms somewhere else than the performer has them, so that they have a way to
        // go when they return.
        FollowAbove(BodyPoint.LeftLowerArm, "cheering");
        Frames(EasingFrames);
        performer.Perform(model);
        var largestStep = 0f;
        StepUntil(() =>
        {
            var before = Bone(actor, BonePath.RightHand).Position;
            Frames(1);
            largestStep = Math.Max(largestStep, Vector3.Distance(before, Bone(actor, BonePath.RightHand).Position));
            return Performer.LimbError(model, actor) < 6;
        });
        // The largest step within one frame may be 5 centimetres. The lower limit shows that the
        // hand moved at all.
        Assert.InRange(largestStep, 0.005f, 0.05f);
    });

    /// <summary>The guess of the network would raise it, as it hardly knows what hides arms.</summary>
    [Fact]
    public void An_arm_that_something_hides_hangs() => RunWithCapture(() =>
    {
        FollowPart(BodyPoint.LeftLowerArm, 4, visibility: 0, "cheering");
        Assert.All(Limbs(LeftUpperArm), static bone => Assert.InRange(Maths.Angle(bone, -Vector3.UnitY), 0, 25));
    });

    /// <summary>Otherwise somebody who sits down behind it would stay halfway.</summary>
    [Fact]
    public void Legs_bend_on_when_a_desk_hides_the_hips() => RunWithCapture(() =>
    {
        Follow("relaxed");
        // The knees are still seen and must pull the legs into the sitting pose, though the hips
        // are guessed.
        FollowWithout(BodyPoint.LeftUpperLeg, "onChair");
        Assert.InRange(Performer.BoneError(model, actor, LeftUpperLeg, LeftLowerLeg), 0, 6);
    });

    [FfmpegFact]
    public void Arms_that_a_film_does_not_show_when_it_starts_again_return_to_the_pose_of_the_figure() => RunWithCapture(() =>
    {
        // A test pattern of half a second, short enough to start again while the test runs.
        string[] arguments = ["-nostdin", "-y", "-v", "error", "-f", "lavfi", "-i", "testsrc=s=64x32:d=0.5", File("film.mkv")];
        // The file has to be complete before it is chosen.
        using (var ffmpeg = Process.Start("ffmpeg", arguments)) ffmpeg.WaitForExit();
        var arms = Limbs(LeftUpperArm);
        Choose(File("film.mkv"));
        Follow("cheering");
        StepUntil(() => LargestTurn(arms, Limbs(LeftUpperArm)) > 45);
        performer.Seen = new();   // until somebody is found again
        Frames(2 * EasingFrames);
        // While nobody is found, the arms hold the last pose: more than 45 degrees from where they
        // began.
        Assert.InRange(LargestTurn(arms, Limbs(LeftUpperArm)), 45, 180);
        // Now somebody is found whose arms are outside the picture, so they return to the pose the
        // figure had before the film.
        PerformPart(BodyPoint.LeftLowerArm, 4, visibility: -1, "cheering");
        StepUntil(() => LargestTurn(arms, Limbs(LeftUpperArm)) < 3);
    });

    [FfmpegFact]
    public void A_video_drives_the_body_but_not_the_fingers_and_switching_to_the_camera_ends_it() => RunWithCapture(() =>
    {
        // A minute of film, so that it doesn't start again during the test.
        string[] arguments = ["-nostdin", "-y", "-v", "error", "-f", "lavfi", "-i", "testsrc=s=64x32:d=60", File("film.mkv")];
        using (var ffmpeg = Process.Start("ffmpeg", arguments)) ffmpeg.WaitForExit();
        var before = JointRotations(actor);
        Choose(File("film.mkv"));
        PoseByHand(model);
        Follow();
        Assert.InRange(Performer.LimbError(model, actor), 0, 6);
        // The filter picks the joints of the hands, which must be as before although the model's
        // fingers are posed.
        AssertSamePose(before, actor, static joint => joint.Contains("Hand"));
        var preview = Node("image");
        // The preview takes the proportions of the film, 64 to 32.
        Assert.Equal(2, preview.Size.X / preview.Size.Y, 0.01f);

        var video = Solution!.imageSource!;
        Click("切换摄像");
        Assert.IsType<WebCamSource>(Solution.imageSource);
        // The source that was replaced has to be shut down, not just dropped.
        Assert.False(video.IsPrepared);
    });

    [Fact]
    public void Loading_a_scene_ends_the_capture_and_keeps_it_out_of_the_new_history() => RunWithCapture(() =>
    {
        var name = actor.Object.Name;
        var saved = JointRotations(actor);
        // Saved before the performer dances, so the captured pose exists in no file.
        Save(File());
        Follow("dancing");
        Load(File());
        Settle();
        Assert.Null(Solution);
        // The new scene must have no step from the capture. The actor is then looked up by name,
        // because loading makes new objects.
        OperStackCom.Get.Undo();
        AssertSamePose(saved, (ArchiveActor)Named(name));
    });

    [Fact]
    public void The_rig_takes_the_pose_over_as_one_undo_step_that_survives_saving() => RunWithCapture(() =>
    {
        Play("sleeping", actors: actor);
        var before = JointRotations(actor);
        // Both detections are prepared first, as posing the model adds steps to the history, which
        // must lie before the capture.
        var (waving, dancing) = (See("waving"), See("dancing"));
        performer.Seen = waving;
        CatchUp();
        var between = JointRotations(actor);
        performer.Seen = dancing;
        // Catches the change from one pose to the other at its beginning, so that the capture ends
        // halfway.
        StepUntil(() => Maths.Angle(between["LeftArm"], JointRotations(actor)["LeftArm"]) > 1);
        // Another command while the figure moves. The capture must remain a single step that the
        // one for the light doesn't split.
        Send(Method.CreateLight, new CreateLight());
        Select(actor);
        Frames();
        Click("动作捕捉");   // before the figure has caught up
        Assert.Null(Solution);
        var captured = JointRotations(actor);
        Assert.Equal(60, actor.rig.mpr.GetWeights()["jawOpen"], 0.5f);
        // The captured face replaces the one that came with the sleeping pose; undo has to bring
        // that back.
        Assert.Empty(actor.rig.mpr.Posed);

        // Takes back the light, which leaves the pose as it was when the capture ended. The next
        // undo takes back the capture as a whole.
        Undo();
        AssertSamePose(captured, actor);
        Undo();
        AssertSamePose(before, actor);
        Assert.NotEmpty(actor.rig.mpr.Posed);
        Assert.Empty(actor.rig.mpr.GetWeights());
        Redo();

        var name = actor.Object.Name;
        SaveAndReload();
        actor = (ArchiveActor)Named(name);
        AssertSamePose(captured, actor);
        Assert.Equal(60, actor.rig.mpr.GetWeights()["jawOpen"], 0.5f);
        Assert.Equal(80, actor.rig.mpr.GetWeights()["eyeBlinkRight"], 0.5f);   // as in a mirror

        Detection See(string pose)
        {
            Play(pose, actors: model);
            performer.Perform(model, mouth: 0.6f);
            var seen = performer.Seen with { Expression = new(new Dictionary<string, float> { ["eyeBlinkLeft"] = 0.8f, ["unknown"] = 1 }) };
            // Shows nobody again, so that the figure doesn't follow while the landmarks are being
            // prepared.
            performer.Seen = new();
            return seen;
        }
    });

    [Theory]
    [InlineData("删除"), InlineData("打组")]
    public void A_command_that_ends_the_capture_is_undone_without_the_captured_pose(string button) => RunWithCapture(() =>
    {
        var name = actor.Object.Name;
        var before = JointRotations(actor);
        Follow("dancing");
        Click("暂停/播放");
        Frames(2 * EasingFrames);   // any further movement would be another step
        Tap(button);
        Settle();
        // Takes back the command alone, so the figure is there again in its captured pose. The
        // second undo takes back the capture.
        Undo();
        AssertPoseChanged(before, (ArchiveActor)Named(name));
        Undo();
        AssertSamePose(before, actor = (ArchiveActor)Named(name));

        // The history must work as usual afterwards, with one step for each pose.
        Play("relaxed", actors: actor);
        var relaxed = JointRotations(actor);
        Play("handsOnHips", actors: actor);
        Undo();
        AssertSamePose(relaxed, actor);
    });

    [Fact]
    public void Undo_and_redo_pause_a_performer_who_goes_on_moving() => RunWithCapture(() =>
    {
        var rest = JointRotations(actor);
        Play("onChair", actors: actor);
        var sitting = JointRotations(actor);
        Play("dancing", actors: model);
        performer.Perform(model);
        // Kept for later, when the performer has to go on moving without posing the model, which
        // would add a step.
        var dancing = performer.Seen;
        Follow("waving");
        // Two results in a row, pose and then mouth, still make one step: the single undo below
        // returns to the sitting pose.
        Follow(mouth: 0.6f);
        var waving = JointRotations(actor);

        // From here on the performer shows another pose. If undo didn't pause the capture, the
        // figure would follow it at once.
        performer.Seen = dancing;
        Undo();
        Frames(EasingFrames);
        AssertSamePose(sitting, actor);
        Assert.Empty(actor.rig.mpr.GetWeights());
        Redo();
        Frames(EasingFrames);
        AssertSamePose(waving, actor);
        for (var steps = 0; steps < 4; steps++) Undo();   // the capture, the two poses of the model, and the actor's own
        AssertSamePose(rest, actor);

        // The capture is still paused after the undo steps, and playing it makes the figure follow
        // again.
        performer.Perform(model);
        Click("暂停/播放");
        CatchUp();
        Assert.InRange(Performer.LimbError(model, actor), 0, 6);
    });

    [Fact]
    public void Undo_takes_back_a_photograph_that_is_still_being_evaluated_and_saves_wait_for_its_pose() => RunWithCapture(() =>
    {
        Play("onChair", actors: actor);
        var sitting = JointRotations(actor);
        Play("dancing", actors: model);
        performer.Perform(model);
        // Holds the performer in the middle of a look until HasLooked is set, so that the
        // photograph stays unevaluated.
        performer.HasLooked.Reset();
        Choose(Photograph());
        StepUntil(static () => Solution is { graphRunner.IsReady: true, imageSource.IsPrepared: true });
        Frames(2);   // By then the detector has got the picture.
        // The history already has a step for the photograph, whose pose is still to come.
        Assert.True(OperStackCom.Get.IsExpecting);
        Undo();
        Assert.False(OperStackCom.Get.IsExpecting);
        performer.HasLooked.Set();
        // The result arrives after the undo and must leave the figure alone.
        StepUntil(static () => Solution!.graphRunner!.PicturesDone > 0);
        Frames(EasingFrames);
        AssertSamePose(sitting, actor);

        // Playing evaluates the same photograph again, now to the end, as a step that can be
        // undone.
        Click("暂停/播放");
        StepUntil(static () => !OperStackCom.Get.IsExpecting);
        Assert.InRange(Performer.LimbError(model, actor), 0, 6);
        Undo();
        AssertSamePose(sitting, actor);

        Click("暂停/播放");
        // The third case: undone after the figure has started to move but before it has arrived.
        StepUntil(() => Maths.Angle(sitting["LeftArm"], JointRotations(actor)["LeftArm"]) > 1);
        Assert.True(OperStackCom.Get.IsExpecting);
        Undo();
        Frames(EasingFrames);
        AssertSamePose(sitting, actor);
    });

    [Theory, InlineData(false), InlineData(true)]
    public void A_photograph_poses_its_figure_also_if_that_is_not_selected_any_more(bool selectsAnother) => RunWithCapture(() =>
    {
        Play("onChair", actors: actor);
        var sitting = JointRotations(actor);
        Play("dancing", actors: model);
        var dancing = JointRotations(model);
        performer.Perform(model);
        // Delays the result until the selection has changed.
        performer.HasLooked.Reset();
        Choose(Photograph());
        if (selectsAnother) Select(model);
        else Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
        Settle();
        performer.HasLooked.Set();
        StepUntil(static () => !OperStackCom.Get.IsExpecting);
        Frames(EasingFrames);
        Assert.InRange(Performer.LimbError(model, actor), 0, 6);
        AssertSamePose(dancing, model);
        // The capture goes with the selection, and there is none if nothing is selected. The
        // pending pose still goes to the figure for which the photograph was chosen.
        Assert.Equal(selectsAnother ? model : null, Solution?.targetActor);
        Undo();
        AssertSamePose(sitting, actor);
    });

    [Theory, InlineData(0), InlineData(1), InlineData(2)]
    public void Photographs_chosen_for_several_figures_at_once_pose_each_of_them_until_undone(int undone) => RunWithCapture(() =>
    {
        string[] poses = ["throwing", "onChair", "cheering"];
        ArchiveActor[] figures = [actor, AddActor("piko", new(-2, 0, 1)), AddActor("mira", new(-3, 0, 1))];
        Play("reading", actors: figures[0]);   // the book in the hands moves with them
        // Taken before any photograph is chosen, so undo can be checked for each figure on its
        // own.
        var before = figures.Select(JointRotations).ToArray();
        var album = new Album();
        LandmarkDetector.FinderFactory = _ => album;
        foreach (var pose in poses)
        {
            Play(pose, actors: model);
            album.People.Add(Performer.LandmarksOf(model));
            // The first picture is 32 high, the second 64 and the third 96, which is how the album
            // knows whom to show.
            System.IO.File.WriteAllBytes(File(pose + ".png"), new Pixels(64, 32 * album.People.Count).ToPng());
        }
        foreach (var (pose, figure) in poses.Zip(figures))
        {
            Select(figure);
            Settle();
            Choose(File(pose + ".png"));
        }
        // The album is still closed, so these steps are undone while their poses are pending, the
        // last chosen first.
        for (var i = 0; i < undone; i++) Undo();
        album.IsOpen.Set();
        StepUntil(static () => !OperStackCom.Get.IsExpecting);
        Frames(EasingFrames);
        var posed = poses.Length - undone;
        for (var i = 0; i < posed; i++)
        {
            // Poses the model once more for the comparison. That adds a step each time, and these
            // are removed before the photographs are undone.
            Play(poses[i], actors: model);
            Assert.InRange(Performer.LimbError(model, figures[i]), 0, 6);
        }
        for (var i = 0; i < posed; i++) Undo();   // the poses of the model
        for (var i = poses.Length - 1; i >= 0; i--)
        {
            // Undoes from the last photograph to the first. Figures whose photograph was undone
            // earlier need no step and must have kept their pose.
            if (i < posed) Undo();
            AssertSamePose(before[i], figures[i]);
        }
    });

    /// <summary>Photographs that show one person each, and are told apart by their height.</summary>
    sealed class Album : ILandmarkFinder
    {
        public readonly List<Detection> People = [];
        public readonly ManualResetEventSlim IsOpen = new();

        /// <summary>
        /// Blocks until the album is opened, so that several photographs can be pending at once. A
        /// height of 64 gives index 64 / 32 - 1 = 1.
        /// </summary>
        public Detection Find(Pixels picture, float seconds)
        {
            IsOpen.Wait();
            return People[picture.Height / 32 - 1];
        }

        /// <summary>
        /// Does nothing, as several detectors share the album and the end of one must not affect
        /// the others.
        /// </summary>
        public void Dispose() { }
    }

    [Fact]
    public void Undo_takes_back_the_whole_pose_and_face_though_a_later_look_moves_the_figure_again() => RunWithCapture(() =>
    {
        var (waving, dancing) = (See("waving"), See("dancing"));
        var before = JointRotations(actor);
        StepUntil(static () => Solution!.graphRunner!.PicturesDone > 0 && !OperStackCom.Get.IsExpecting);   // The first look finds nobody.
        UndoOnceItMoves(waving);

        // The undo has paused the capture. Played again, it applies the waving pose and so gives
        // the second case a figure that has already been posed.
        Click("暂停/播放");
        StepUntil(static () => !OperStackCom.Get.IsExpecting);
        AssertPoseChanged(before, actor);
        UndoOnceItMoves(dancing);

        Detection See(string pose)
        {
            Play(pose, actors: model);
            var expression = new FaceExpression(new Dictionary<string, float> { ["eyeBlinkLeft"] = 1 });
            return Performer.LandmarksOf(model, mouth: 0.6f) with { Expression = expression };
        }

        void UndoOnceItMoves(Detection seen)
        {
            performer.Seen = seen;
            // Waits for the history to expect a pose, which means that the figure has begun to
            // move, and undoes it at once.
            StepUntil(static () => OperStackCom.Get.IsExpecting);
            Undo();
            Frames(EasingFrames);
            AssertSamePose(before, actor);
            Assert.Empty(actor.rig.mpr.GetWeights());
        }
    });

    [Fact]
    public void A_photograph_leaves_a_pose_alone_that_the_user_has_chosen_since() => RunWithCapture(() =>
    {
        Follow("dancing");
        Play("onChair", actors: actor);
        var sitting = JointRotations(actor);
        Play("waving", actors: model);
        // The test uses quite another pose for this change, so that a figure which follows it is
        // easily noticed.
        performer.Perform(model);   // What is found in a photograph changes a little from one look to the next.
        Frames(2 * EasingFrames);
        AssertSamePose(sitting, actor);
        // Playing is an explicit wish to be captured, so now the figure gives up the chosen pose.
        Click("暂停/播放");
        CatchUp();
        Assert.InRange(Performer.LimbError(model, actor), 0, 6);
    });

    [Fact]
    public void Each_drag_after_a_photograph_is_a_step_of_its_own() => RunWithCapture(() =>
    {
        var before = JointRotations(actor);
        Follow("dancing");
        var captured = JointRotations(actor);
        var hand = actor.rig.GetIK(IKtype.LeftHand)!.GetControl();
        // Selects the handle that moves the left hand, so that the drags below have something to
        // grab.
        ObjSelectCom.Get.OnOptSelect(hand, ObjType.IK, [], updatePos: true, is3DSelected: true);
        Drag();
        var once = JointRotations(actor);
        AssertPoseChanged(captured, actor);
        Drag();
        AssertPoseChanged(once, actor);

        Undo();
        AssertSamePose(once, actor);
        Undo();
        AssertSamePose(captured, actor);
        Undo();
        AssertSamePose(before, actor);

        void Drag()
        {
            var pixel = LayerCom.Get.mainCamera.ToPixel(hand.Position).AsVector2();
            // Makes sure that the pointer is on the handle; a drag beside it would not move the
            // hand.
            Assert.True(ModelSublineCom.Get.IsSelect(new(pixel, 0)));
            Ui.Drag(pixel, pixel + new Vector2(0, -40));
            Frames(EasingFrames);
        }
    });

    [Fact]
    public void A_photograph_leaves_a_copy_of_its_figure_alone_until_it_is_played() => RunWithCapture(() =>
    {
        Follow("dancing");
        Play("onChair", actors: actor);
        Frames(EasingFrames);
        var sitting = JointRotations(actor);
        Tap("复制", "复制自己");
        Settle();
        Frames(EasingFrames);
        // The copy is the figure with the highest index.
        var copy = All<ArchiveActor>().MaxBy(static figure => figure.index)!;
        // The copy is selected and so becomes the target of the capture, but that alone must not
        // pose it.
        Assert.Same(copy, Solution!.targetActor);
        AssertSamePose(sitting, copy);

        Click("暂停/播放");
        CatchUp();
        Assert.InRange(Performer.LimbError(model, copy), 0, 6);
        Undo();
        AssertSamePose(sitting, copy);
        // The capture and the copying are two steps, so the second undo removes the copy.
        Undo();
        Assert.False(copy.Alive());
    });

    [Fact]
    public void Movement_is_announced_until_the_figure_has_caught_up() => RunWithCapture(() =>
    {
        var moves = 0;
        using var listener = EventManager.AddEventListener(MoCapManager.FIGURE_MOVED, () => moves++);
        Follow("dancing");
        // Lets the figure come to rest, so that the count below begins when nothing is left to do.
        Follow();
        Assert.NotEqual(0, moves);
        moves = 0;
        Follow();
        Assert.Equal(0, moves);
    });

    [Fact]
    public void A_finger_slider_continues_from_the_captured_pose() => RunWithCapture(() =>
    {
        PoseByHand(model);
        Follow();
        Click("关闭");
        Assert.Null(Solution);
        var captured = JointRotations(actor);
        EventManager.Post(FKComponet.CHANGE_FINGERS, FingerType.l_index, 90f, false);
        Frames(2);
        // The filter leaves out the finger that the slider moves; the other joints must keep their
        // captured rotations.
        AssertSamePose(captured, actor, static joint => !joint.StartsWith("LeftHandIndex"));
        Assert.True(Maths.Angle(captured["LeftHandIndex2"], JointRotations(actor)["LeftHandIndex2"]) > 5);
        // At 50 the slider gives back exactly the captured pose, so its angles are added to that
        // pose and don't replace it.
        EventManager.Post(FKComponet.CHANGE_FINGERS, FingerType.l_index, 50f, false);
        AssertSamePose(captured, actor);
    });

    [Fact]
    public void Failures_are_explained_and_leave_the_figure_alone() => RunWithCapture(() =>
    {
        var before = JointRotations(actor);
        // The performer shows nobody until a test says so, which is the first failure that has to
        // be reported.
        StepUntil(static () => Status == LandmarkDetector.NobodyFound);
        Choose(File("missing.png"));
        StepUntil(static () => Status.Contains("missing.png"));
        // The exception is thrown while the detector is being made, and its message must reach the
        // status.
        LandmarkDetector.FinderFactory = static _ => throw new InvalidDataException("no weights");
        Choose(Photograph());
        StepUntil(static () => Status == "no weights");
        Assert.Null(Solution!.graphRunner);
        AssertSamePose(before, actor);
    });

    [Fact]
    public void Deleting_the_figure_ends_the_capture_and_a_late_file_starts_none() => RunWithCapture(() =>
    {
        Follow("walking");
        Dialogs.Answer(Photograph());
        // Asks for a file without the click, and the figure is destroyed before the answer has
        // been dealt with.
        EventManager.Post(MoCapManager.CHOOSE_FILE);
        actor.Object.Destroy();
        Settle();
        Assert.Null(Solution);
        // Also looks among hidden objects, so a capture that was started and merely not shown is
        // found.
        Assert.Empty(SceneObject.All<TovixSolution>(hidden: true));
    });

    [Theory]
    [InlineData(1 / 60f)]
    [InlineData(2f)]
    public void A_blink_closes_both_eyes_and_gives_a_wink_back(float frameSeconds) => Run(() =>
    {
        var face = AddActor().rig.mpr;
        face.SetWeights(new Dictionary<string, float> { ["eyeBlinkLeft"] = 40 });
        var blinker = new Blinker(new(face));
        // Stops at the first frame with closed eyes. With frames of 2 seconds, longer than a
        // blink, the closed eyes must still be shown in one of them.
        for (var frame = 0; frame < 200 && Shown("eyeBlinkRight") < 100; frame++) blinker.UpdateBlink(frameSeconds, mayStart: true);
        Assert.Equal((100, 100), (Shown("eyeBlinkLeft"), Shown("eyeBlinkRight")));
        // A scene that is saved at this moment gets the face as it was posed.
        Assert.Equal(40, Assert.Single(face.GetWeights()).Value, 0.01f);
        blinker.Finish();
        // Finishing gives the left eye its 40 back instead of opening it.
        Assert.Equal((40, 0), (Shown("eyeBlinkLeft"), Shown("eyeBlinkRight")));

        // Reads what the mesh shows. The weights of the face keep the posed values during a blink
        // and would not reveal it.
        float Shown(string shape)
        {
            var skin = face.shapeDict[shape].bindSkin;
            return skin.GetShape(skin.Mesh!.Shapes.ToList().FindIndex(s => s.Name == shape));
        }
    });

    [Fact]
    public void Expressions_are_written_and_read_by_name() => Run(() =>
    {
        var face = new FaceProxyWrapper(AddActor().rig.mpr);
        Assert.Empty(face.ReadData());
        face.WriteData(new Dictionary<string, float> { ["Blink_L"] = 0.25f, ["A"] = 0.5f, ["unknown"] = 1 });
        // The blink must not appear in what is read back, and the unknown name is dropped.
        face.Blink(1);
        Assert.Equal(new Dictionary<string, float> { ["Blink_L"] = 0.25f, ["A"] = 0.5f }, face.ReadData());
        face.WriteData(BlendShapePreset.Blink, 1);
        face.WriteData(BlendShapePreset.A, 0);
        // The preset closes both eyes, and a weight of 0 takes the A out of what is read.
        Assert.Equal(["Blink_L", "Blink_R"], face.ReadData().Keys.Order());
    });

    [Fact]
    public void Landmarks_are_mirrored_and_surplus_points_are_ignored()
    {
        var holder = new GraphDataHolder();
        // Each point has its own index as coordinates, so a packet tells which landmark it took.
        // There are more points than a body or a face needs.
        Landmark[] numbered = [.. Enumerable.Range(0, 500).Select(static i => new Landmark(new(i, i, i)))];
        holder.AcceptWorldPose(numbered);
        holder.AcceptFace(numbered);
        holder.AcceptHand(numbered[..5], isLeft: true);
        // No face is not an empty face: the last one is kept, as the check below shows.
        holder.AcceptFace(null);
        // Mirrored, the left arm takes point 12 instead of 11, with X negated. Y is negated in
        // both cases, as landmarks point down. After Flip it is point 11 with its own X.
        Assert.Equal(new(-12, -12, 12), holder.worldPosePacket![BodyPoint.LeftUpperArm]);
        Assert.Equal(new(-61, -61, 61), holder.facePacket![FacePoint.RipLeft]);
        Assert.Null(holder.leftHandPacket);
        // The left hand has become the right one, and its packet has the full number of points
        // though five were given.
        Assert.Equal(Detection.HandPoints, holder.rightHandPacket!.landmark.Count);
        holder.Flip();
        Assert.Equal(new(11, -11, 11), holder.worldPosePacket![BodyPoint.LeftUpperArm]);
        Assert.Equal(new(291, -291, 291), holder.facePacket![FacePoint.RipLeft]);
        Assert.NotNull(holder.leftHandPacket);
        var indices = Enumerable.Range(0, Detection.FacePoints);
        // Mirroring an index twice must give it back, so the table pairs the points without losing
        // any.
        Assert.Equal(indices, indices.Select(FaceMirrorTable.Mirror).Select(FaceMirrorTable.Mirror));
    }

    [Theory]
    [InlineData(RunningMode.Sync), InlineData(RunningMode.NonBlockingSync)]
    public void A_synchronous_run_waits_for_each_picture(RunningMode mode) => RunWithCapture(() =>
    {
        var finder = new SlowFinder();
        LandmarkDetector.FinderFactory = _ => finder;
        Solution!.runningMode = mode;
        Choose(Photograph());
        var detector = Solution.graphRunner!;
        StepUntil(() => detector.PicturesDone > 0);
        if (mode == RunningMode.Sync)
        {
            var before = detector.PicturesDone;
            Frames(3);
            // Synchronous frames each wait for their picture, so three frames make exactly three,
            // although a look takes longer than a frame.
            Assert.Equal(before + 3, detector.PicturesDone);
        }
        finder.Fails = true;   // A detector that gives up must not hold the run for ever.
        StepUntil(() => Solution.graphRunner == null);
        Assert.Equal("broken", Status);
    });

    sealed class SlowFinder : ILandmarkFinder
    {
        /// <summary>
        /// Volatile, as the test sets it while the detector may be calling Find on another thread.
        /// </summary>
        public volatile bool Fails;

        public Detection Find(Pixels picture, float seconds)
        {
            Thread.SpinWait(500_000);   // Longer than a frame without drawing.
            return Fails ? throw new InvalidDataException("broken") : new();
        }

        public void Dispose() { }
    }

    [Fact]
    public void An_avatar_that_can_look_at_things_looks_at_the_camera() => RunWithCapture(() =>
    {
        var figure = actor.rig.Figure;
        // With a limit of 180 degrees the eyes can reach the camera from whatever pose the head
        // has.
        var eyes = figure.Add<LookAtHead>(static added => added.MaxDegrees = 180);
        Follow(LibraryPoses(static infos => infos.poses)[1]);
        var eye = figure.Bone(LeftEye)!;
        Assert.InRange(Maths.Angle(Forward(eye), LayerCom.Get.cameraMain.Transform.Position - eye.Position), 0, 0.5f);

        eyes.MaxDegrees = 5;
        Frames();
        // The eyes must now stop at about 5 degrees from where the head faces.
        Assert.InRange(Maths.Angle(Forward(eye), Forward(figure.Bone(Head)!)), 4.5f, 7.5f);

        // Taking out the rest rotation makes Z the forward direction of a bone, however its own
        // axes lie.
        Vector3 Forward(Transform bone) => Vector3.UnitZ.Rotated(bone.Rotation * figure.Rest(bone).Inverse());
    });
}
