using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class GestureTests : ViewTest
{
    /// <summary>Writes down what listeners are told.</summary>
    sealed class Ear : IDisposable
    {
        readonly List<string> heard = [];
        readonly InputCom input = InputCom.Get;

        public Ear()
        {
            input.onClickDownEvt += Down;
            input.onClickUpEvt += Up;
            input.onClickEvt += Tap;
            input.onOneTouchBeginEvt += Begin;
            input.onOneTouchEndEvt += End;
        }

        void Down(Vector3 at) => heard.Add("down");
        void Up(Vector3 at) => heard.Add("up");
        void Tap(Vector3 at) => heard.Add("tap");
        void Begin(Vector3 at) => heard.Add("begin");
        void End(Vector3 at) => heard.Add("end");

        public void Expect(string all) => Assert.Equal(all, string.Join(" ", heard));

        public void Dispose()
        {
            input.onClickDownEvt -= Down;
            input.onClickUpEvt -= Up;
            input.onClickEvt -= Tap;
            input.onOneTouchBeginEvt -= Begin;
            input.onOneTouchEndEvt -= End;
        }
    }

    static readonly Vector2 aside = new(60, 0);

    [Theory]
    [InlineData(0), InlineData(1)]
    public void A_tap_counts_when_no_second_one_follows(int finger) => Run(() =>
    {
        using var ear = new Ear();
        Tap(Middle, finger);
        ear.Expect("down up");
        Frames(10);
        ear.Expect("down up tap");

        Frames(60);
        Tap(Middle, finger);
        Tap(Middle, finger);
        Frames(30);
        ear.Expect("down up tap down up down up");
    });

    [Fact]
    public void A_slow_press_is_no_tap_and_a_small_move_no_drag() => Run(() =>
    {
        using var ear = new Ear();
        Press(Middle);
        Move(Middle + new Vector2(3, 0));
        Frames(20);
        Lift(Middle + new Vector2(3, 0));
        Frames(20);
        ear.Expect("down up");
        Drag(Middle, Middle + aside);
        ear.Expect("down up down begin end up");
    });

    [Fact]
    public void A_second_finger_ends_the_drag_and_what_was_carried() => Run(() =>
    {
        using var ear = new Ear();
        var putDown = 0;
        Press(Middle, 1);
        Move(Middle + aside, 1);
        InputCom.Get.StartGrabObj(new SceneObject("carried").Transform, () => putDown++);
        Press(Middle, 2);
        ear.Expect("down begin end");
        Assert.Equal(1, putDown);
        Lift(Middle, 2);
        Lift(Middle + aside, 1);
        Frames(60);

        var before = ViewTransform.Position;
        Drag(Middle, Middle + aside, 1);
        Assert.NotEqual(before, ViewTransform.Position);
        Assert.Equal(1, putDown);
    });

    [Fact]
    public void Two_more_fingers_at_once_end_the_drag_too() => Run(() =>
    {
        using var ear = new Ear();
        Press(Middle, 1);
        Move(Middle + aside, 1);
        Input.Send(new() { Kind = InputKind.Down, Position = Middle, Pointer = 2 });
        Press(Middle - aside, 3);
        ear.Expect("down begin end");
        Frames(50);
        var rest = ViewTransform.Position;
        Frames(5);
        Assert.Equal(rest, ViewTransform.Position);
    });

    [Fact]
    public void A_cancelled_touch_ends_cleanly_and_is_no_tap() => Run(() =>
    {
        using var ear = new Ear();
        Press(Middle);
        Input.Send(new() { Kind = InputKind.Cancel });
        Frames(20);
        ear.Expect("down up");

        Press(Middle);
        Move(Middle + aside);
        Input.Send(new() { Kind = InputKind.Cancel });
        Frames(60);
        ear.Expect("down up down begin end up");
        var rest = ViewTransform.Position;
        Move(Middle - aside);
        Frames(5);
        Assert.Equal(rest, ViewTransform.Position);
    });

    [Fact]
    public void Three_fingers_held_select_everything() => Run(() =>
    {
        int Asked() => Log.Recent.Count(static l => l.Text.EndsWith("SelectAllObj"));
        var before = Asked();
        for (var finger = 1; finger <= 3; finger++) Press(Middle + finger * new Vector2(20, 0), finger);
        Frames(55);
        Assert.Equal(before, Asked());
        Frames(60);
        Assert.Equal(before + 1, Asked());
    });

    [Fact]
    public void Carried_objects_follow_the_pointer_over_the_ground() => Run(() =>
    {
        var carried = new SceneObject("carried").Transform;
        var done = false;
        Move(Middle);
        InputCom.Get.StartGrabObj(carried, () => done = true);
        Move(Middle - new Vector2(0, 50));
        Frames(1);
        var seen = LayerCom.Get.mainCamera.ToPixel(carried.Position);
        Assert.Equal(0, carried.Position.Y);
        Assert.True(Vector2.Distance(new(seen.X, seen.Y), Middle - new Vector2(0, 50)) < 15, $"{seen}");
        Assert.False(done);
        Tap(Middle - new Vector2(0, 50));
        Frames(1);
        Assert.True(done);
    });

    [Fact]
    public void What_the_interface_takes_leaves_the_view_alone() => Run(() =>
    {
        var hits = new List<RectNode>();
        UiEvents.HitAll(Middle, hits);
        Assert.Empty(hits);   // the pictures of the view

        using var ear = new Ear();
        var panel = Canvas.Make("panel").Object;
        ((RectNode)panel.Transform).New("face").Fill().Add<Image>(i => i.HitTarget = true);
        Frames(1);
        var before = ViewTransform.Position;
        Drag(Middle, Middle + aside);
        Frames(5);
        ear.Expect("");
        Assert.Equal(before, ViewTransform.Position);
        panel.Destroy();
        Drag(Middle, Middle + aside);
        Assert.NotEqual(before, ViewTransform.Position);
    });

    [Theory]
    [InlineData(CtrlLayer.Subline, false), InlineData(CtrlLayer.IKOrFK, true)]
    public void Who_claims_a_press_has_the_touch(CtrlLayer layer, bool turns) => Run(() => RestoringCallbacks(InputCom.Get.ctrlDir, () =>
    {
        InputCom.Get.RegistCtrlLayer(layer, p => p.X < 100);
        var before = ViewTransform.Position;
        Drag(new(50, 100), new(150, 100));
        Assert.Equal(layer, InputCom.Get.curCtrlLayer);
        Assert.Equal(turns, ViewTransform.Position != before);
        Press(new(150, 100));
        Assert.Equal(CtrlLayer.Camera, InputCom.Get.curCtrlLayer);
        Lift(new(150, 100));
    }));

    [Fact]
    public void Idleness_is_told_once_and_every_touch_ends_it() => Run(() =>
    {
        Frames(70);
        int idle = 0, busy = 0;
        void Idle() => idle++;
        void Busy() => busy++;
        InputCom.Get.tickTimeout += Idle;
        InputCom.Get.tickReset += Busy;
        Tap(Middle);
        Assert.Equal(2, busy);
        Frames(58);
        Assert.Equal(0, idle);
        Frames(1);
        Assert.Equal(1, idle);
        Frames(100);
        Assert.Equal((1, 2), (idle, busy));
        InputCom.Get.tickTimeout -= Idle;
        InputCom.Get.tickReset -= Busy;
    });
}
