/*
 * Sets up scenes in which views that edit a figure have something to work on. JointLimits,
 * BlendShapes and IkToolbar add a figure first and do the rest in its callback, because the views
 * need a rig, an actor or a model; FaceMix only fills a panel. Commands to the scene go out
 * through Send, while the views are driven by posted events. JointLimits is the one with lasting
 * state: its listener picks the joint, and its frame callback keeps bending that joint through
 * PushAgainstLimit.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using static Tovix3.Native.NativeBridge;

namespace Tovix3;

/// <summary>The lab entries for the older views that edit a figure.</summary>
static class FigureViewLab
{
    public static void JointLimits(LabScene lab) => lab.AddFigure(figure =>
    {
        // One full swing takes 2π / 0.03, or about 209 frames.
        const float RadiansPerFrame = 0.03f;
        var rig = figure.Get<IKComponent>()!;
        LimitJointAngle? chosen = null;
        lab.Listen(AngleView.ON_SELECT_ANGLE_ITEM, (_, name) =>
        {
            // The listener belongs to the lab, so an event can still arrive after the figure is
            // gone.
            if (!figure.Alive()) return;
            // Puts the previous joint back, or it would stay bent once the frame callback moves on
            // to another. LimitOf may return null, and then nothing moves until the next choice.
            chosen?.Get<FKBone>()?.ResetAngle();
            chosen = LimitOf(rig, Enum.Parse<BonePath>(name));
        });
        lab.Show<AngleView>();
        // Posted after Listen, so that the listener above receives it too and the entry opens with
        // Spine1 already moving.
        EventManager.Post(AngleView.ON_SELECT_ANGLE_ITEM, LimitJointAngle.GetBoneLimitInfo()[BonePath.Spine1], nameof(BonePath.Spine1));
        lab.EachFrame(figure, () =>
        {
            if (chosen != null) PushAgainstLimit(chosen, Loop.Frame * RadiansPerFrame);
        });
    });

    /// <summary>Swings a hinge back and forth, or a ball joint in a circle, farther than any sensible limit allows.</summary>
    static void PushAgainstLimit(LimitJointAngle joint, float phase)
    {
        const float SwingDegrees = 170;
        var axis = Maths.Normal(joint.limitScript!.Axis);
        // The helper axis must not be parallel to the joint's axis, or the cross product would be
        // zero. Below 0.5 in Z the axis is at least 60 degrees away from UnitZ; otherwise its X
        // part is at most 0.87, so UnitX will do. An axis of (0, 0, 1) gives (0, 1, 0).
        var across = Maths.Normal(Vector3.Cross(axis, Math.Abs(axis.Z) < 0.5f ? Vector3.UnitZ : Vector3.UnitX));
        // Starting from the reset pose makes the angle depend on the phase alone, instead of
        // adding up from frame to frame.
        joint.Get<FKBone>()!.ResetAngle();
        // A hinge goes from -170 to 170 degrees with the sine. A ball joint keeps a tilt of 170
        // degrees, and the axis of that tilt travels around the joint's own axis.
        if (joint.limitScript is HingeLimit) joint.Transform.Turn(axis, SwingDegrees * MathF.Sin(phase));
        else joint.Transform.Turn(Vector3.Transform(across, Quaternion.CreateFromAxisAngle(axis, phase)), SwingDegrees);
        joint.UpdateInfo();
        joint.UpdateLimit();
    }

    /// <summary>
    /// Returns null for a bone that is missing or has no FKBone, because the callers reset the
    /// joint through that component. A limit that is already there is returned as it is; only a new
    /// one is initialized and enabled.
    /// </summary>
    static LimitJointAngle? LimitOf(IKComponent rig, BonePath path)
    {
        if (rig.GetBindingNode(path) is not { } bone || bone.Get<FKBone>() == null) return null;
        if (bone.Get<LimitJointAngle>() is { } existing) return existing;
        var limit = bone.Add<LimitJointAngle>();
        limit.InitInfo(path);
        limit.limitScript!.Enabled = true;
        return limit;
    }

    public static void BlendShapes(LabScene lab) => lab.AddSelectedFigure(actor =>
    {
        actor.rig.Object.Name = FloatViewModel.ModelName;
        Send(Method.UpdateBoxShow, new UpdateBoxShow { SType = UpdateBoxShow.Types.ShowType.Face });
        Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
        lab.ShowByEvent<FloatView>(UIEvent.SHOW_FLOAT_WINDOW, "Open window");
        // Comes last, when the window has been set up to receive it. The list of head types must
        // not be empty, or the index throws.
        EventManager.Post(FLOAT_VIEW_EVENT.CHANGE_TYPE, FloatViewModel.Instance.GetHeadTypeConfig()[0]);
    });

    public static void IkToolbar(LabScene lab) => lab.AddSelectedFigure(actor =>
    {
        Send(Method.PlayPose, new PlayPose
        {
            Id = "basic",
            Path = "pose/ch/movable/basic",
            Pose = "running",
            Type = PlayPose.Types.PoseType.Body,
            Actors = { actor.index },
        });
        ModModel.Instance.model = actor.Object;
        lab.ShowByEvent<ikView>(MODEL_EVENT.OPEN_IK_CTRL, "Open toolbar");
    });

    public static void FaceMix(LabScene lab) =>
        lab.Panel.New("faceMix").Fix(Grid.Wide(6), Grid.Wide(9)).Add<ControlPanelFaceMixView>();
}
