/*
 * Opens older views by their lab entry and works them as a user would, mostly by tapping captions
 * and setting sliders, then checks the figure, the limits or the log behind them. Open yields the
 * one component of the wanted type. Tap lets a few frames pass so that the view has reacted before
 * anything is asserted. The vertex test builds its own camera and mesh instead of opening an
 * entry.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>Works the older views in their lab entries.</summary>
public sealed class FigureViewTests : FigureTest
{
    /// <summary>
    /// Fails unless the entry leaves exactly one T in the scene, so a view left over from an
    /// earlier opening would be noticed here.
    /// </summary>
    static T Open<T>(string entry) where T : Component
    {
        Lab.Open(entry);
        Frames(10);
        return Assert.Single(SceneObject.All<T>());
    }

    static void Tap(string caption)
    {
        UiTree.Tap(caption);
        Frames(4);
    }

    /// <summary>
    /// Sorted from the top of the screen down and looked up anew on each call, because choosing
    /// another bone or tab can replace the sliders. An index therefore means a row: [4] is the
    /// twist limit in the angle view.
    /// </summary>
    static Slider[] Sliders(Component view) => [.. view.Object.AllBelow<Slider>().OrderByDescending(static slider => slider.Node.Centre.Y)];

    [Fact]
    public void Cancel_restores_the_limits_of_the_chosen_bone_only_even_after_confirm() => Run(() =>
    {
        var view = Open<AngleView>("joint-limits");
        var neck = LimitJointAngle.GetBoneLimitInfo()[BonePath.Neck];
        var head = LimitJointAngle.GetBoneLimitInfo()[BonePath.Head];
        var original = head.twistLimit;
        Tap("Neck");
        foreach (var slider in Sliders(view)) slider.Value = 10;
        Frames(2);
        Assert.Equal(10, Maths.Angle(Bone(All<ArchiveActor>().Single(), BonePath.Neck).LocalRotation, Quaternion.Identity), 0.1f);
        Sliders(view)[4].Value = 11;
        Tap("Head");
        Sliders(view)[4].Value = 22;
        Tap("确认");
        Assert.Equal((11, 22), (neck.twistLimit, head.twistLimit));
        Tap("取消");
        // Neck keeps the 11 it had when Head was chosen, while Head goes back from 22 to its
        // original value although 22 was confirmed. Cancelling thus covers only the bone chosen
        // last.
        Assert.Equal((11, original, original), (neck.twistLimit, head.twistLimit, Sliders(view)[4].Value));

        view.OnHide();
        view.OnShow();
        Assert.Empty(Sliders(view));
    });

    [Fact]
    public void Confirming_without_a_change_keeps_all_limits() => Run(() =>
    {
        var view = Open<AngleView>("joint-limits");
        foreach (var (path, limits) in LimitJointAngle.GetBoneLimitInfo())
        {
            var before = All();
            // Posts the selection directly instead of tapping, which lets the loop reach each
            // bone, including those whose entry is scrolled out of view.
            EventManager.Post(AngleView.ON_SELECT_ANGLE_ITEM, limits, $"{path}");
            view.OnConfirm();
            Assert.Equal(before, All());

            float[] All() => [limits.upLimit, limits.leftLimit, limits.downLimit, limits.rightLimit, limits.twistLimit];
        }
    });

    [Fact]
    public void Blend_shape_sliders_are_filtered_and_drive_the_model_of_each_new_scene() => Run(() =>
    {
        for (var scene = 0; scene < 2; scene++)
        {
            var view = Open<FloatView>("blend-shapes");
            var face = All<ArchiveActor>().Single().rig.mpr;
            Tap("嘴部");
            Sliders(view)[0].Value = 70;
            Tap("脸颊");
            Assert.Single(Sliders(view)).Value = 30;
            Assert.Equal(new Dictionary<string, float> { ["jawOpen"] = 70, ["cheekPuff"] = 30 }, face.GetWeights());
            Tap("嘴部");
            // The last of the eight mouth sliders shows the 30 set under the cheeks, so one shape
            // can appear under two filters and must show the same weight in both.
            Assert.Equal([70, 0, 0, 0, 0, 0, 0, 30], Sliders(view).Select(static slider => slider.Value));
            var mesh = face.Transform.Object.AllBelow<SkinnedRenderer>().First(static skin => skin.GetShape("jawOpen") > 0);
            // The copy joins the model after the view was opened. Clearing must reach it too,
            // which a list of renderers gathered at opening would miss.
            var added = mesh.Object.Copy(mesh.Transform.Parent).Get<SkinnedRenderer>()!;
            added.SetShape("jawOpen", 40);
            Tap("清零");
            Assert.Equal(0, added.GetShape("jawOpen"));
            Assert.Empty(face.GetWeights());
            Assert.Equal(0, Sliders(view)[0].Value);

            // Emptied before the request, so that no message from before this load is left in it
            // when the wait begins.
            Received.Clear();
            Send(Method.LoadTovixScene, new LoadTovixScene());
            WaitFor(Method.LoadTovixSceneFinished);
        }
    });

    [Fact]
    public void The_toolbar_resets_the_pose_and_follows_half_of_a_drag() => Run(() =>
    {
        var toolbar = Open<ikView>("ik-toolbar");
        var figure = All<ArchiveActor>().Single();
        // Makes sure that the figure is really posed first; otherwise the reset below would prove
        // nothing.
        Assert.Contains(JointRotations(figure).Values, static rotation => Maths.Angle(rotation, Quaternion.Identity) > 45);
        Tap("初始姿势");
        AssertSamePose(JointRotations(AddActor()), figure);

        var before = toolbar.rect.LocalPosition;
        var grip = toolbar.Object.Below<Label>()!.Node.Middle();
        Ui.Drag(grip, grip + new Vector2(-100, 0));
        // A drag of 100 to the left moves the toolbar by 50.
        Assert.Equal(-50, toolbar.rect.LocalPosition.X - before.X, 0.01f);
    });

    [Fact]
    public void A_layer_menu_logs_the_choice_and_closes_with_its_panel() => Run(() =>
    {
        var panel = Open<Layer2DPanel>("layers");
        Tap("逻辑排序");
        Tap("合并底层");
        Assert.Contains(Log.Recent, static line => line.Text == "合并底层");
        panel.OnHide();
        Assert.Empty(SceneObject.All<VerticalLayoutView>());
    });

    [Fact]
    public void Near_vertices_are_labelled_and_those_in_view_are_logged() => Run(() =>
    {
        var camera = new SceneObject().Add<Camera>(static added => added.Enabled = false);
        var item = new SceneObject();
        // Indices 0 and 1 lie in front of the camera, 2 behind it and 3 far to the side. Only 0
        // gets a label, 0 and 1 are logged, and 3 still has an object at its position.
        Vector3[] positions = [new(0, 0, 1), new(0, 0, 1.01f), new(0, 0, -0.5f), new(50, 0, 1)];
        item.Add<MeshRenderer>().Mesh = new() { Positions = positions };
        var display = item.Add<DisplayVertexIndices>(added => added.cam = camera);
        Frames();
        Ui.Key(Key.Space);
        Assert.Equal(0, Assert.Single(display.Labelled()).Index);
        Assert.Contains(Log.Recent, static line => line.Text == "顶点为0,1,");
        Assert.Equal(positions[3], SceneObject.Find("3")!.Transform.Position);
        Assert.NotNull(SceneObject.Find("labels"));
        item.Active = false;
        Assert.Null(SceneObject.Find("labels"));
    });
}
