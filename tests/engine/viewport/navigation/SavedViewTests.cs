/*
 * Checks that saving and reloading a scene brings back the view that was on screen. The tests move
 * the view by pointer, wheel, shortcut or direct call, and let it come to rest or stop it halfway.
 * AssertViewSurvivesReload then makes the round trip through the file, so it has to be called once
 * the view is at rest. Guards on distance or angle prove in several tests that the view really
 * moved, since an unmoved view would survive trivially.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>A saved scene holds the view that was on screen, also when the view moved after the pointer was released.</summary>
public sealed class SavedViewTests : SceneFileTest
{
    static Transform ViewTransform => LayerCom.Get.mainCamera.Transform;

    /// <summary>
    /// Runs a frame after each event, so a drag is spread over several frames and has a speed at
    /// release.
    /// </summary>
    static void SendPointer(InputKind kind, float x)
    {
        Input.Send(new() { Kind = kind, Position = new(x, 100) });
        Frames();
    }

    static void AssertViewSurvivesReload()
    {
        // Both values are kept before saving, since loading and selecting camera c_0 set the view
        // anew.
        var position = ViewTransform.Position;
        var rotation = ViewTransform.Rotation;
        Save(File());
        Load(File());
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Frames();
        Near(position, ViewTransform.Position);
        Assert.True(Maths.Angle(rotation, ViewTransform.Rotation) < 0.1f);
    }

    [Fact]
    public void View_undo_returns_to_the_view_of_the_file() => Run(() =>
    {
        Save(File());
        Load(File());
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Frames();
        var saved = ViewTransform.Position;
        Input.Send(new() { Kind = InputKind.Wheel, Position = new(160, 100), Wheel = new(0, 3) });
        Frames(60);
        // Without this check, an undo that does nothing would pass as well.
        Assert.True(Vector3.Distance(saved, ViewTransform.Position) > 0.5f);
        OperStackCom.Get.UndoCamera();
        Frames(60);
        Near(saved, ViewTransform.Position);
    });

    [Fact]
    public void A_flicked_view_is_saved_where_it_came_to_rest() => Run(() =>
    {
        SendPointer(InputKind.Down, 40);
        // Moves 50 pixels per frame, to 90, 140, 190 and 240. The release follows at 240 without a
        // pause, so the view is still turning.
        for (var i = 1; i <= 4; i++) SendPointer(InputKind.Move, 40 + 50 * i);
        SendPointer(InputKind.Up, 240);
        var atRelease = ViewTransform.Rotation;
        Frames(90);
        Assert.True(Maths.Angle(atRelease, ViewTransform.Rotation) > 5, "the view did not coast");
        AssertViewSurvivesReload();
    });

    /// <summary>
    /// SendPointer already runs one frame after the release, so 0 stops the view after that single
    /// frame and 3 after four.
    /// </summary>
    [Theory, InlineData(0), InlineData(3)]
    public void A_view_that_coasts_stops_for_whoever_saves_it(int framesAfterRelease) => Run(() =>
    {
        SendPointer(InputKind.Down, 40);
        for (var i = 1; i <= 4; i++) SendPointer(InputKind.Move, 40 + 50 * i);
        SendPointer(InputKind.Up, 240);
        Frames(framesAfterRelease);
        InputCom.Get.StopCoasting();
        var atRelease = ViewTransform.Rotation;
        Frames(90);
        // Exact equality over 90 frames: after StopCoasting the view may not turn any further.
        Assert.Equal(atRelease, ViewTransform.Rotation);
        AssertViewSurvivesReload();
    });

    /// <summary>
    /// The wheel moves the view over several frames, so the cases stop it at different stages of
    /// that movement.
    /// </summary>
    [Theory, InlineData(1), InlineData(4), InlineData(8)]
    public void A_turn_of_the_wheel_stops_for_whoever_saves_the_view(int framesAfterTurn) => Run(() =>
    {
        Input.Send(new() { Kind = InputKind.Wheel, Position = new(160, 100), Wheel = new(0, 3) });
        Frames(framesAfterTurn);
        InputCom.Get.StopCoasting();
        var seen = ViewTransform.Position;
        Frames(60);
        Near(seen, ViewTransform.Position);
        AssertViewSurvivesReload();
    });

    [Fact]
    public void An_interrupted_turn_to_a_standard_view_is_saved_where_it_stopped() => Run(() =>
    {
        var start = ViewTransform.Position;
        Send(Method.SetCameraShortcutViewType, new SetCameraShortcutViewType { SType = ShortcutViewType.BackView });
        Frames(2);
        // A press and release on one spot interrupts the turn after two frames without adding a
        // drag of its own.
        SendPointer(InputKind.Down, 160);
        SendPointer(InputKind.Up, 160);
        Frames(30);
        Assert.True(Vector3.Distance(start, ViewTransform.Position) > 1, "the view did not turn");
        AssertViewSurvivesReload();
    });

    [Fact]
    public void An_interrupted_flight_is_saved_where_it_stopped() => Run(() =>
    {
        var start = ViewTransform.Position;
        InputCom.Get.DoLookAt(new(3, 1, 0), 1);
        // Ten frames take the view part of the way; it is then stopped and saved without another
        // frame in between.
        Frames(10);
        InputCom.Get.StopCameraOptCoroutine();   // as a press on a handle does
        Assert.True(Vector3.Distance(start, ViewTransform.Position) > 1, "the view did not fly");
        AssertViewSurvivesReload();
    });
}
