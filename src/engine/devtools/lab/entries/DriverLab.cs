/*
 * Feeds made-up landmarks, shaped by sliders, to the pose, hand and face code and shows the result
 * on a figure. HandRig and BodyRig go through WithRig, which supplies an initialised ModelControl;
 * PoseByIk and PoseDirectly go through WithPoseControl, which hands the landmarks to a
 * TDPoseControl before each update. Eyes computes its ratios itself. These entries read their
 * sliders in every frame, whereas ArmTwist has no figure and measures only at the start and when
 * its slider moves.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The lab entries that drive a figure from <see cref="SyntheticLandmarks"/> with the drivers that capture does not use.</summary>
static class DriverLab
{
    /// <summary>
    /// A fixed step for the values' Update, whatever the real frame time is. The time passed beside
    /// it comes from the clock.
    /// </summary>
    const float FrameSeconds = 1 / 60f;

    public static void HandRig(LabScene lab)
    {
        var grip = lab.AddSlider("grip", 0.7f);
        var hand = new HandValues(isLeft: true);
        WithRig(lab, (model, time) =>
        {
            // Hand IK is switched off on both sides so that the arm rotations set below are not
            // replaced by the hand targets.
            model.RigAnimator!.UseHandIK(leftHand: true, enable: false);
            model.RigAnimator.UseHandIK(leftHand: false, enable: false);
            model.Transforms[HumanBone.LeftLowerArm].Rotation = new(0, 110, 0);
            model.Transforms[HumanBone.LeftHand].Rotation = model.Transforms[HumanBone.RightHand].Rotation = Vector3.Zero;
            // The solved hand goes in first, the second Update advances the values by a frame, and
            // only then are the fingers written. A grip of 0.7 bends each finger joint by 0.7 * 70
            // = 49 degrees, and the thumb's by 17.5.
            hand.Update(HandResolver.SolveLeftHand(SyntheticLandmarks.Hand(grip.Value)), time);
            hand.Update(time, FrameSeconds);
            hand.ApplyFingers(model);
        });
    }

    public static void BodyRig(LabScene lab)
    {
        var body = AddBodySliders(lab);
        // Created once, outside the frame callback, because it carries its state from frame to
        // frame.
        var values = new PoseValues();
        WithRig(lab, (model, time) =>
        {
            // Landmarks are relative to the hips. Negating them converts them to our space, and leaves rotations as they are.
            var pose = PoseResolver.SolvePose(body());
            // The landmarks' y axis points down. With hips at height 1, a hand at y = -0.4 gets
            // the target height 1 - (-0.4) = 1.4.
            var hips = model.ModelBones[HumanBone.Hips].Position;
            values.LeftHand.Add(hips - pose.lHand.AsVector3(), time);
            values.LeftElbow.Add(hips - pose.lElbow.AsVector3(), time);
            values.RightHand.Add(hips - pose.rHand.AsVector3(), time);
            values.RightElbow.Add(hips - pose.rElbow.AsVector3(), time);
            values.RightUpperLeg.Add(pose.rUpperLeg, time);
            // ApplyLocal needs the shin relative to the thigh, so the thigh's rotation is taken
            // out. Only the right leg is driven, as the synthetic body raises only that knee.
            values.RightLowerLeg.Add(pose.rUpperLeg.Inverse() * pose.rLowerLeg, time);
            values.Update(time, FrameSeconds);

            var rig = model.RigAnimator!;
            values.LeftHand.Apply(rig.leftHandTarget!);
            values.LeftElbow.Apply(rig.leftHandHint!);
            values.RightHand.Apply(rig.rightHandTarget!);
            values.RightElbow.Apply(rig.rightHandHint!);
            // The targets' rotations come straight from this frame's pose, without passing through
            // the values as the positions do. The hand target takes the forearm's rotation.
            rig.leftHandTarget!.Rotation = pose.lLowerArm;
            rig.rightHandTarget!.Rotation = pose.rLowerArm;
            values.RightUpperLeg.ApplyLocal(model);
            values.RightLowerLeg.ApplyLocal(model);
        });
    }

    public static void Eyes(LabScene lab)
    {
        var opening = lab.AddSlider("opening", 1);
        var gaze = lab.AddSlider("gaze", 0.5f);
        var readout = lab.Panel.Text("", cells: 5);
        // Keeps the recent ratios, so a single frame does not decide the blink.
        var ratios = new FaceData.RollingAverage(FaceConfig.EAR_FRAMES);
        lab.AddFigure(figure => lab.EachFrame(figure, () =>
        {
            Vector3 PointAt(int index) => SyntheticLandmarks.Eye(index, opening.Value, gaze.Value);
            // At opening 1 the lids are 0.4 apart on an eye one unit wide; at 0.25 they are 0.1
            // apart.
            ratios.Add(FacePoints.CalculateEyeAspectRatio([.. FacePoints.LeftEyeEAR.Select(PointAt)]));
            var iris = FacePoints.CalculateIrisPosition(FacePoints.LeftEyeIrisPoint, PointAt);
            readout.Text = $"aspect ratio {ratios.Average():0.00}, iris {iris.X:0.00}";
            foreach (var skin in figure.Object.AllBelow<SkinnedRenderer>())
                skin.SetShape("eyeBlinkLeft", ratios.Max() < FaceConfig.EAR_TRESHHOLD ? 100 : 0);
            // An iris at 0.5 turns the eye by -25 degrees. A figure without this bone is skipped.
            figure.Bone(HumanBone.LeftEye)?.LocalEuler = new(0, iris.X * -50, 0);
        }));
    }

    public static void ArmTwist(LabScene lab)
    {
        // Enlarges the diagnostic lines only, not the measurement: the 0.25 long arm would be
        // drawn 2 units long.
        const float Magnification = 8;
        const float LineMetres = 0.012f;
        var twist = lab.AddSlider("wrist twist", 0.7f);
        var readout = lab.Panel.Text("", cells: 5);
        var lines = new List<Transform>();
        var arm = Maths.FromEuler(new(0, 50, 0));
        lab.Add<ThreadObject>();
        MovementUtils.DiagnosticLine += AddLine;
        // The event is static and outlives the entry, so without this AddLine would still be
        // called for an ended lab.
        lab.Closed += () => MovementUtils.DiagnosticLine -= AddLine;
        twist.Changed += _ => Measure();
        Loop.Post(Measure);   // once the thread object has started

        void Measure()
        {
            // The posted call can arrive after the entry has ended.
            if (!lab.Alive()) return;
            lines.ForEach(static line => line.Object.Destroy());
            lines.Clear();
            // Maps the slider to -180 to 180 degrees: 0.5 gives 0 and 0.7 gives 72. Multiplying on
            // the right makes it a twist about the arm's own x axis, along which the hand lies.
            var wrist = arm * Maths.AngleAxis(360 * twist.Value - 180, Vector3.UnitX);
            var degrees = MovementUtils.GetArmWristAngle(Vector3.Zero, arm, Vector3.UnitX.Rotated(arm) * 0.25f, wrist);
            readout.Text = $"arm twist {degrees:0.0}°";
        }

        void AddLine(Vector3 from, Vector3 to, Vector4 color)
        {
            // A thin cube stands in for the line: centred on the magnified midpoint, turned so
            // that its z axis follows the line, then stretched along z.
            var line = lab.AddShape(Shapes.Cube(), Vector3.UnitY + (from + to) / 2 * Magnification, color);
            line.Rotation = Maths.FromTo(Vector3.UnitZ, to - from);
            line.LocalScale = new(LineMetres, LineMetres, Vector3.Distance(from, to) * Magnification);
            lines.Add(line);
        }
    }

    public static void PoseByIk(LabScene lab) => WithPoseControl(lab, static (control, figure) =>
    {
        control.solution = figure.Add<TovixSolution>(solution => solution.targetActor = figure.Object.Above<ArchiveActor>());
        // The solved pose has its hips at the origin.
        figure.Transform.Position = figure.Bone(HumanBone.Hips)!.Position;
        // Nothing is left to do per frame, as the solution component works from the control by
        // itself.
        return static () => { };
    });

    public static void PoseDirectly(LabScene lab) => WithPoseControl(lab, static (control, figure) =>
    {
        var hips = figure.Bone(HumanBone.Hips)!;
        // Read before the first UpdatePose, so it is the loaded figure's own position that is put
        // back after each update.
        var position = hips.Position;
        return () =>
        {
            control.UpdatePose();
            // The driver estimates depth from a size in pixels, which landmarks in metres do not have.
            hips.Position = position;
        };
    });

    static Func<Landmark[]> AddBodySliders(LabScene lab)
    {
        var wave = lab.AddSlider("left arm", 0.8f);
        var step = lab.AddSlider("right knee", 0.6f);
        // Returns a function, not an array, so that each call reads the sliders anew. The initial
        // values raise the arm to 10 + 0.8 * 110 = 98 degrees and the thigh to 48.
        return () => SyntheticLandmarks.Body(wave.Value, step.Value);
    }

    static void WithRig(LabScene lab, Action<ModelControl, float> update) => lab.AddFigure(figure =>
    {
        var model = figure.Add<ModelControl>();
        model.Init();
        lab.EachFrame(figure, () =>
        {
            // Waits until the model's transforms are filled, since the updates look bones up in
            // them.
            if (model.Transforms.Count > 0) update(model, (float)Clock.Now);
        });
    });

    /// <param name="setUp">Returns what is to be done in each frame after the landmarks are in.</param>
    static void WithPoseControl(LabScene lab, Func<TDPoseControl, Humanoid, Action> setUp)
    {
        var body = AddBodySliders(lab);
        lab.AddFigure(figure =>
        {
            var control = figure.Add<TDPoseControl>();
            control.Init();
            // Runs once, after Init. The action it returns runs in each frame, after SetNormalList
            // has stored that frame's landmarks.
            var update = setUp(control, figure);
            lab.EachFrame(figure, () =>
            {
                control.SetNormalList(body());
                update();
            });
        });
    }
}
