/*
 * Holds the demonstrations of recorded and layered motion. Three of them wait for a selected
 * figure, record a short forearm motion on it through KeyWave, and only then open their views, so
 * that these find keys on the actor. The views belong to the LabScene and are destroyed with it.
 * PageLayer needs no figure: it has LayerCom add a 2D animation, and steers playback with native
 * commands.
 */
using RuruzAdi;
using Tovix.Platform;
using static Tovix3.Native.NativeBridge;
using static Tovix3.WorldlineCtrl.Types;

namespace Tovix3;

/// <summary>The lab entries for keyframes and animated page layers.</summary>
static class AnimationLab
{
    public static void Keyframes(LabScene lab) => lab.AddSelectedFigure(actor =>
    {
        KeyWave(actor);
        lab.ShowByEvent<TimelineView>(AnimateEvent.OPEN_ANIMATE_VIEW, "Open timeline");
        lab.Show<AnimationDataPanel>();
    });

    public static void HostPanel(LabScene lab) => lab.AddSelectedFigure(actor =>
    {
        KeyWave(actor);
        lab.Show<AnimationPanel>();
    });

    public static void Libraries(LabScene lab) => lab.AddSelectedFigure(actor =>
    {
        KeyWave(actor);
        // Only the first view opens now. The others are method groups that run when chosen, after
        // the previous view has been hidden and disposed.
        lab.ShowOneOf(
            ("Animations", lab.Show<AnimLibraryPanel>),
            ("Poses", lab.Show<ActionLibraryPanel>),
            ("Expressions", lab.Show<FaceLibraryPanel>),
            ("Gestures", lab.Show<GestureLibraryPanel>),
            ("Materials", lab.Show<MaterialLibraryPanel>),
            ("Styling", lab.Show<SurfaceDiyPanel>),
            ("Body shape", lab.Show<TransformPanel>),
            ("Ribbon", lab.Show<RibbonPanel>));
    });

    /// <summary>Gives the timeline something to play.</summary>
    static void KeyWave(ArchiveActor actor)
    {
        const int FramesPerKey = 8;
        float[] elbowDegrees = [0, 100, 50, 100, 50, 100, 0];
        var ctrl = AnimationCtrl.GetAnimationCtrl(actor.Transform);
        var forearm = actor.rig.GetBindingNode(BonePath.RightForeArm)!;
        var rest = forearm.LocalRotation;
        // Seven keys, 8 frames apart, fall on frames 0 to 48. Each angle is applied to the rest
        // rotation read before the loop, so angles do not add up, and the closing 0 leaves the
        // forearm at rest. The rotation must be set before OnKeyFrame, which receives the node but
        // no angle.
        foreach (var (index, degrees) in elbowDegrees.Index())
        {
            forearm.LocalRotation = rest * Maths.FromEuler(new(0, 0, degrees));
            ctrl.OnKeyFrame(forearm, index * FramesPerKey);
        }
    }

    public static void PageLayer(LabScene lab)
    {
        LayerCom.Get.AddTest2DAnimate();
        // Takes the last animator in the search result, so at least one must exist by now, and its
        // transform must be a RectNode.
        var ball = (RectNode)SceneObject.All<Test2DAnimator>()[^1].Transform;
        ball.AnchorMin = ball.AnchorMax = ball.Pivot = new(0.5f);
        var row = lab.Panel.Row();
        foreach (var type in (CtrlType[])[CtrlType.Start, CtrlType.Pause])
            row.Button(type.ToString(), cells: 2).Clicked += () => Send(Method.WorldlineCtrl, new WorldlineCtrl { Type = type });
    }
}
