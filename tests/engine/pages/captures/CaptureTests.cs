/*
 * Sends capture commands to the running engine and checks the files, the answers and the window
 * afterwards. A finished capture is recognised by an UpdateGrid3D command in Received, a failed
 * one by the error text in the reply to the request. Most tests go through Capture, which clears
 * Received, sends one request, waits for the answer and decodes the file; tests about timing or
 * several requests send the commands themselves and count frames. Run fixes the quality before
 * each test and puts the default view back after it.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix.Tests.PictureChecks;
using static Tovix3.CapturePainting.Types;
using static Tovix3.SetViewMode.Types;

namespace Tovix.Tests;

public sealed class CaptureTests : FigureTest
{
    static int Answers => Received.Count(static command => command.Main == Method.UpdateGrid3D);

    /// <summary>
    /// Hides the inherited Run, so that the tests here start at a fixed quality and pictures can be
    /// compared byte for byte. The finally block resets the view even when an assertion throws, as
    /// some tests switch to the camera view.
    /// </summary>
    static new void Run(Action test) => EngineTest.Run(() =>
    {
        Quality.Fixed = Quality.Still;
        try { test(); }
        finally { SetView(ViewMode.Default); }
    });

    static void SetView(ViewMode mode)
    {
        var size = new Size { Width = Screen.Size.X, Height = Screen.Size.Y };
        Ask(Method.SetViewMode, new SetViewMode { Mode = mode, MixedStartPos = new(), MixedViewSize = size });
    }

    /// <summary>
    /// Replaces any path in the request with a new one. Received is emptied before sending, because
    /// an older UpdateGrid3D would end the wait before the file exists; commands received earlier
    /// are therefore lost to the caller.
    /// </summary>
    static Pixels Capture(CapturePainting request)
    {
        request.Path = NewPath();
        Received.Clear();
        Send(Method.CapturePainting, request);
        WaitFor(Method.UpdateGrid3D);
        return Open(request.Path);
    }

    static Pixels Export(float width, float height) =>
        Capture(new() { ShotType = ShotType.Shotcut, IsMask = true, RenderSize = new() { Width = width, Height = height } });

    [Fact]
    public void Ten_requests_in_one_frame_give_ten_files_each_with_its_own_settings() => Run(() =>
    {
        var paths = Enumerable.Range(0, 10).Select(static _ => NewPath()).ToArray();
        for (var i = 0; i < paths.Length; i++)
            Send(Method.CapturePainting, new CapturePainting { Path = paths[i], ShowBgColor = i % 2 == 0, ShowGuides = i == 9 });
        Frames(2);
        Assert.Equal(10, Answers);
        var pictures = Array.ConvertAll(paths, Open);
        // Requests 0 to 8 differ only in the background, so each must equal the first one of its
        // parity. Number 9 is left out, because it shares its background with number 1 but also
        // shows the guides.
        for (var i = 2; i < 9; i++) Assert.Equal(pictures[i % 2].Bytes, pictures[i].Bytes);
        Assert.True(Differences(pictures[0], pictures[1]) > 10_000);
        Assert.True(Differences(pictures[1], pictures[9]) > 500);
    });

    [Fact]
    public void A_capture_waits_for_the_folds_of_a_new_pose_which_are_no_edit() => Run(() =>
    {
        var actor = AddActor();
        var standing = JointRotations(actor);
        Play("onChair", actors: actor);
        var picture = Capture(new());
        Frames(30);
        // Had the first picture been taken before the folds settled, the one taken 30 frames later
        // would differ.
        Assert.Equal(picture.Bytes, Capture(new()).Bytes);
        // A single step back in the history must reach the standing pose. If the folds had been
        // recorded as an edit, that step would undo them instead.
        Send(Method.OperHistory, new OperHistory { OperType = OperHistory.Types.OperType.Last });
        Frames(2);
        AssertSamePose(standing, actor);
    });

    [Fact]
    public void A_capture_is_answered_when_its_file_is_complete_and_the_view_does_not_wait_for_that() => Run(() =>
    {
        var path = NewPath();
        Send(Method.CapturePainting, new CapturePainting { Path = path });
        Frames();
        // The frame has come back while the answer is still outstanding, so the view did not wait
        // for the file.
        Assert.Equal(0, Answers);
        Frames();
        Assert.Equal(1, Answers);
        Assert.Equal(Screen.Size, Open(path).Size());
    });

    [Fact]
    public void A_capture_does_not_show_what_the_commands_after_it_change() => Run(() =>
    {
        var paths = Enumerable.Range(0, 2).Select(static _ => NewPath()).ToArray();
        var prop = AddProp("pro/chair");
        Frames(30);
        // Both requests and the deletion between them are sent without a frame in between, so only
        // the order of the commands can keep the chair in the first picture and out of the second.
        Send(Method.CapturePainting, new CapturePainting { Path = paths[0] });
        Send(Method.SelectAllObj);
        Send(Method.DelObject, new DelObject());
        Send(Method.CapturePainting, new CapturePainting { Path = paths[1] });
        Frames(3);
        Assert.False(prop.Alive());
        Assert.True(Differences(Open(paths[0]), Open(paths[1])) > 500);
    });

    [Fact]
    public void An_export_leaves_out_what_only_helps_with_editing() => Run(() =>
    {
        var plain = Export(160, 100);
        // With intensity 0 the light cannot change the shading, so a difference could come only
        // from its symbol or from the note.
        AssetsCom.Get.AddLight(TXLightType.Point)!.Get<ArchiveLight>()!.thisLight.Intensity = 0;
        Send(Method.OperNote3D, new OperNote3D { Title = "note" });
        Frames(2);
        Assert.Equal(0, Differences(plain, Export(160, 100)));
    });

    [Theory, InlineData(ShotType.To2D), InlineData(ShotType.MainRt), InlineData(ShotType.FinPage), InlineData(ShotType.Shotcut)]
    public void A_capture_holds_no_handles_and_leaves_them_in_the_view(ShotType type) => Run(() =>
    {
        SetView(ViewMode.Camera);
        var actor = AddActor();
        var unselected = Capture(new() { ShotType = type });
        var plainView = WindowPicture();
        Select(actor);
        Assert.Equal(0, Differences(unselected, Capture(new() { ShotType = type })));
        Frames(10);
        var view = WindowPicture();
        // Makes sure that selecting does show handles in the window; otherwise the equal captures
        // would prove nothing.
        Assert.True(Differences(plainView, view) > 100);
        Capture(new() { ShotType = type });
        // The bytes must match exactly, so a capture may not leave the handles hidden or the view
        // changed.
        Assert.Equal(view.Bytes, WindowPicture().Bytes);
    });

    [Fact]
    public void A_capture_is_drawn_at_the_finest_quality_while_the_view_moves() => Run(() =>
    {
        AssetsCom.Get.AddActorCheckLoad("mira", "ch/movable/mira");   // the command would start to move the camera
        var still = Capture(new() { ShotType = ShotType.Shotcut });
        // Lifts the fixed quality and asks for a redraw, so that the second capture meets a view
        // that need not be at its finest.
        Quality.Fixed = null;
        LayerCom.Get.mainCamera.Redraw();
        Assert.InRange(Differences(still, Capture(new() { ShotType = ShotType.Shotcut })), 0, 20);
    });

    [Theory, InlineData(ViewMode.Default), InlineData(ViewMode.Camera)]
    public void An_export_shows_the_view_at_any_size_without_grid_and_symbols(ViewMode mode) => Run(() =>
    {
        SetView(mode);
        AddProp("pro/chair");
        var marker = AssetsCom.Get.AddLocator()!;
        marker.Transform.Position = Vector3.UnitY;
        CameraCom.Get.GetCurVCameraNode()!.IsShowGrid = true;
        var export = Export(Screen.Size.X, Screen.Size.Y);
        Assert.True(Differences(export, Capture(new() { ShotType = ShotType.Shotcut })) > 500);

        // With the camera limited to the prop layer, an ordinary capture must equal the export
        // made earlier, which shows that the export held the chair and neither grid nor locator.
        LayerCom.Get.mainCamera.Mask = 1u << SceneLayers.Prop;
        Assert.Equal(0, Differences(export, Capture(new() { ShotType = ShotType.Shotcut })));
        Assert.Equal(new(300, 500), Export(300, 500).Size());
    });

    [Fact]
    public void The_mask_crops_the_centre_and_grows_with_an_export() => Run(() =>
    {
        AddProp("pro/chair");
        var whole = Capture(new() { ShotType = ShotType.Shotcut, IsMask = true });
        Assert.Equal(Screen.Size, whole.Size());
        Send(Method.SetCameraHollowOutMask, new CameraHollowOutMask { Index = 9, W = 40, H = 30, IsOn = true });   // there is none
        Frames(2);
        Assert.False(LayerCom.Get.layers!.hollowOutImage.Object.Active);
        Send(Method.SetCameraHollowOutMask, new CameraHollowOutMask { Index = 0, W = 40, H = 30, Opacity = 80, IsOn = true });
        var crop = Capture(new() { ShotType = ShotType.Shotcut, IsMask = true });
        Assert.Equal(new(40, 30), crop.Size());
        // Compares the diagonal of the crop with the same pixels around the centre of the whole
        // picture; 30 steps reach its full height.
        for (var i = 0; i < 30; i++) Assert.Equal(whole[(whole.Width - 40) / 2 + i, (whole.Height - 30) / 2 + i], crop[i, i]);
        Assert.Equal(new(80, 60), Export(2 * Screen.Size.X, 2 * Screen.Size.Y).Size());
        Assert.Equal(new(40, 30), Export(10, Screen.Size.Y).Size());   // a narrow picture does not cut into the mask
        // The sizes act as a proportion here: the largest 1:2 rectangle within 640 x 400 is 400
        // high and 200 wide.
        Send(Method.SetCameraHollowOutMask, new CameraHollowOutMask { Index = 0, W = 1, H = 2, IsOn = true });
        Assert.Equal(new(200, 400), Export(640, 400).Size());
    });

    [Theory, InlineData(0, 0), InlineData(20_000, 100), InlineData(16_000, 16_000), InlineData(100, 100)]
    public void A_failure_is_answered_with_its_reason_and_the_next_capture_works(float width, float height) => Run(() =>
    {
        // Only the 100 x 100 case can be drawn, so it fails at the file instead. UnwritablePath
        // declares its own expected error, which is why the other cases declare theirs here.
        var isDrawable = width == 100;
        if (!isDrawable) LoggedErrors.Expect("could not be taken");
        var before = WindowPicture();
        var request = new CapturePainting
        {
            ShotType = ShotType.Shotcut,
            RenderSize = new() { Width = width, Height = height },
            Path = isDrawable ? UnwritablePath() : NewPath(),
        };
        Assert.Contains(isDrawable ? "could not be written" : "cannot be drawn", Ask(Method.CapturePainting, request).Error);
        Assert.Equal(0, Answers);
        Assert.False(System.IO.File.Exists(request.Path));
        RuruzAdi.EventManager.Tips("");
        Assert.Equal(before.Bytes, WindowPicture().Bytes);
        Assert.True(InputCom.Get.isShowGL);
        // Returns only if this request is answered and its file can be decoded, so the failure has
        // not blocked later captures.
        Capture(new());
    });

    [Fact]
    public void Copying_the_view_is_answered_like_a_capture() => Run(() =>
    {
        Send(Method.ViewOperation, new ViewOperation { Operation = ViewOperation.Types.Operation.CopyView });
        Frames(3);
        Assert.Equal(1, Answers);
    });

    [Fact]
    public void A_capture_sent_with_a_load_waits_for_the_new_scene() => Run(() =>
    {
        Send(Method.LoadTovixScene, new LoadTovixScene());
        // Capture clears Received after the load was sent, so the finished message found below
        // arrived while the capture was pending.
        Assert.Equal(Screen.Size, Capture(new()).Size());
        Assert.Contains(Received, static command => command.Main == Method.LoadTovixSceneFinished);
    });
}
