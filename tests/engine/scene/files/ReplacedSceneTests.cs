/*
 * Checks that a scene can be garbage collected once another has replaced it. WorkInScene uses many
 * features that could hold on to scene objects, such as selection, undo, the interface and
 * captures, and returns weak references to some of those objects. The test then loads an empty
 * scene, forces a collection and expects that none of the references is still alive.
 */
using System.Runtime.CompilerServices;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix.Tests.PageBuilder;
using static Tovix3.CapturePainting.Types;
using static Tovix3.SetViewMode.Types;

namespace Tovix.Tests;

/// <summary>One reference to a replaced scene keeps all its figures, meshes and textures in memory.</summary>
public sealed class ReplacedSceneTests : PageTest
{
    [Fact]
    public void A_replaced_scene_is_released_whatever_was_done_in_it() => Run(() =>
    {
        var replaced = WorkInScene();
        Load("");
        Frames(3);
        GC.Collect();
        GC.WaitForPendingFinalizers();
        // Collects again what the finalizers let go of.
        GC.Collect();
        // Compares names instead of a count, so that a failure tells which objects survived.
        Assert.Empty(replaced.Where(static item => item.IsAlive).Select(static item => item.Target!.ToString()));
    });

    // Its locals must not keep the scene alive.
    [MethodImpl(MethodImplOptions.NoInlining)]
    static List<WeakReference> WorkInScene()
    {
        StartInterface();
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        Frames();
        var actor = All<ArchiveActor>().Single();
        var prop = AddProp("pro/chair");
        Select(actor);
        Send(Method.PlayPose, new PlayPose
        {
            Id = "basic",
            Path = "pose/ch/movable/basic",
            Pose = "walking",
            Type = PlayPose.Types.PoseType.Body,
        });
        Frames(2);
        Select(prop);
        OperStackCom.Get.Undo();
        Show(Composited(Tree(Red, Panel(PanelRect, Scene3D())), OpenPainting.Types.PaintingType.Normal));
        // Goes through all shot types, with frames after each to carry out the capture before the
        // next.
        foreach (var type in Enum.GetValues<ShotType>())
        {
            Send(Method.CapturePainting, new CapturePainting { ShotType = type, Path = PictureChecks.NewPath() });
            Frames(3);
        }
        SetView(ViewMode.Default, Screen.Size);
        var view = LayerCom.Get;
        // Just weak references may leave this method, as a strong one in the result would itself
        // keep the scene alive.
        return [.. new SceneObject[]
        {
            actor.Object, prop.Object, view.cameraMain.Object, view.cameraMini.Object, view.cameraUI.Object, view.layers!.Object,
        }.Select(static item => new WeakReference(item))];
    }
}
