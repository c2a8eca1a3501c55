/*
 * Tests which object counts as the current model and what the requests posted for it change. A
 * selection or a tap on the screen sets the current model, the posted events then act on it, and
 * the tests compare it with a second figure or with the state before. Adding, selecting and hiding
 * are separate steps, with frames in between where the history matters.
 */
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class ModelManagerTests : FigureTest
{
    [Fact]
    public void Hiding_a_model_is_a_step_of_its_own_in_the_history() => Run(() =>
    {
        var mira = AddActor();
        Select(mira);
        Frames();
        EventManager.Post(MODEL_EVENT.SHOW_HIDE_ACTOR);
        Frames(2);
        Assert.False(mira.Object.Active);
        Undo();
        // Being alive shows that the undo took back only the hiding and not the adding of the
        // figure as well.
        Assert.True(mira.Alive() && mira.Object.Active);
    });

    [Fact]
    public void Requests_reach_only_the_current_model_and_survive_its_deletion() => Run(() =>
    {
        var mira = AddActor();
        var other = AddActor();
        var rest = JointRotations(mira);
        Play("running", actors: [mira, other]);
        var running = JointRotations(other);

        // A bone is enough to select: the requests that follow act on the whole figure to which it
        // belongs.
        EventManager.Post(MODEL_EVENT.SELECT_TARGET, Bone(mira, BonePath.Head));
        EventManager.Post(MODEL_EVENT.RESET_T_POSE);
        EventManager.Post(MODEL_EVENT.SHOW_HIDE_ACTOR);
        AssertSamePose(rest, mira);
        AssertSamePose(running, other);
        Assert.Equal((false, true), (mira.Object.Active, other.Object.Active));

        mira.Delete();
        Frames();
        // With the current model deleted, the request must neither fail nor fall to the remaining
        // figure.
        EventManager.Post(MODEL_EVENT.RESET_T_POSE);
        AssertSamePose(running, other);
    });

    [Fact]
    public void A_tap_makes_an_object_the_current_model_and_a_tap_on_the_sky_clears_it() => Run(() =>
    {
        var ball = AddProp("pro/ball");
        Frames(60);
        var center = LayerCom.Get.mainCamera.ToPixel(ball.Object.Below<Renderer>()!.WorldBounds.Center);
        ModelManager.OnTapPlayer(new(center.X, center.Y));
        Assert.Same(ball, ModModel.Instance.model?.Above<ArchiveProp>());

        // Pixels count from the bottom, so this is a point at the top edge, where only the sky is
        // hit.
        ModelManager.OnTapPlayer(new(1, Screen.Size.Y - 1));
        Assert.Null(ModModel.Instance.GetCurrentModel());
        Assert.Null(ModModel.Instance.UpdateMatList());
    });

    [Fact]
    public void Without_a_current_model_the_materials_come_from_the_first_child_of_the_root() => Run(() =>
    {
        ModModel.Instance.model = null;
        var model = new SceneObject("model", new SceneObject("root").Transform);
        var shared = new Material("Custom/Lines", "shared");
        foreach (var name in (string[])["left", "right"]) new SceneObject(name, model.Transform).Add<MeshRenderer>().Materials = [shared];
        // The shared material is listed once for each renderer, not once in all, and the search
        // also makes the object found the current model.
        Assert.Equal([shared, shared], ModModel.Instance.GetMatList());
        Assert.Same(model, ModModel.Instance.model);
    });
}
