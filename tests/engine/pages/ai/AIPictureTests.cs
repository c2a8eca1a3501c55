/*
 * Tests the command that renders control images of the scene for a picture generator, and the
 * description of the camera's position that goes with them. A request names a file for the
 * normals, the pose and the props; the engine writes them and answers with a prompt or an error.
 * The tests send commands as the user interface would, open the files, and compare the window
 * before and after, because rendering must not disturb it. Commands from the engine gather in
 * Received, which also shows how often it answered.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Tools;
using Xunit;
using static Tovix.Tests.PictureChecks;

namespace Tovix.Tests;

public sealed class AIPictureTests : FigureTest
{
    static readonly Vector4 Black = new(0, 0, 0, 1);
    /// <summary>
    /// A normal that points at the camera, (0, 0, 1), stored as bytes: 0 becomes half of 255,
    /// rounded down to 127, and 1 becomes 255. The background of the normal image has this colour
    /// too.
    /// </summary>
    static readonly Vector4 FacingNormal = new Vector4(127, 127, 255, 255) / 255;

    static CreateAIPic NewRequest() => new() { NormalPath = NewPath(), PosePath = NewPath(), PropPath = NewPath() };

    /// <summary>
    /// Uses the window's pixel position as an index into the picture, so the picture has to be
    /// uncropped, of the window's size, and taken from the main camera's present position.
    /// </summary>
    static Vector4 ColorAt(Pixels picture, Vector3 world)
    {
        var pixel = LayerCom.Get.cameraMain.ToPixel(world);
        return picture[(int)pixel.X, (int)pixel.Y];
    }

    [Fact]
    public void The_three_control_images_show_their_subjects_and_leave_the_view_as_it_was() => Run(() =>
    {
        Quality.Fixed = Quality.Still;
        var actor = AddActor();
        var ball = AddProp("pro/ball", new(1, 0, 0));
        // A prop that hangs on the figure still has to appear in the prop image and stay out of
        // the pose image.
        ball.Transform.SetParent(actor.Transform);
        Select(actor);
        for (var i = 0; i < 15; i++) Loop.Step(0.1);   // until the selection has stopped flashing
        Frames(10);
        var before = WindowPicture();

        var request = NewRequest();
        Send(Method.CreateAipic, request);
        // This request arrives while the first is still unanswered. It is dropped: one answer
        // arrives in all, and the file that it names is not written.
        var ignored = NewRequest();
        Assert.Equal("front", Ask(Method.CreateAipic, ignored).CameraPrompt);
        Assert.Equal(before.Bytes, WindowPicture().Bytes);
        Assert.Single(Received, static command => command.Main == Method.CreateAipic);
        Assert.False(System.IO.File.Exists(ignored.PosePath));
        // The ball has to be back on its own layer once the images are done.
        Assert.Equal(SceneLayers.Prop, ball.Object.Below<Renderer>()!.Object.Layer);

        var normal = Open(request.NormalPath);
        var pose = Open(request.PosePath);
        var prop = Open(request.PropPath);
        var ballCenter = TovixUtils.CalculateBounds(ball.Transform).Center;
        Assert.Equal(FacingNormal, normal[0, 0]);
        Assert.Equal(Black, pose[0, 0]);
        Assert.Equal(Black, prop[0, 0]);
        Assert.True(ColorAt(prop, ballCenter).Z > 0.8f);
        Assert.Equal(Black, ColorAt(pose, ballCenter));
        Assert.Equal(Black, ColorAt(prop, Bone(actor, BonePath.Hips).Position));
        // The normal image shows figure and ball together, so taking away the ball's pixels leaves
        // the body's. With 1000 and 200 pixels the body has 800, and the pose may cover 30 to 640:
        // it is a drawing of lines and not a filled figure.
        var bodyPixels = normal.Count(static color => color != FacingNormal) - prop.Count(static color => color != Black);
        Assert.InRange(pose.Count(static color => color != Black), 30, bodyPixels * 0.8);
        Assert.Equal(0, normal.Count(static color => color.Z < 0.3f));   // no shadow, grid or sky
    });

    [Fact]
    public void In_the_free_view_the_images_show_what_the_shot_camera_sees_now() => Run(() =>
    {
        AddActor();
        var camera = CameraCom.FindByIndex(1)!;
        // The shot camera is not the one being looked through, so a prompt made from the current
        // view would not follow the moves below. No frame is stepped between a move and its
        // request.
        Assert.False(camera.IsCurrent);
        foreach (var (position, prompt) in (ReadOnlySpan<(Vector3, string)>)
            [(new(0, 0, 5), "front"), (new(0, 0, -5), "(from behind)"), (new(5, 0, 0), "front side,from side")])
        {
            camera.Transform.Position = position;
            Assert.Equal(prompt, Ask(Method.CreateAipic, NewRequest()).CameraPrompt);
        }
    });

    [Fact]
    public void The_mask_crops_the_images_and_an_empty_path_skips_one() => Run(() =>
    {
        Send(Method.SetCameraHollowOutMask, new CameraHollowOutMask { Index = 0, W = 60, H = 90, IsOn = true });
        // The copy has fresh paths for the other two images. This test adds no figure, and the
        // prompt is expected to be empty.
        var answer = Ask(Method.CreateAipic, new CreateAIPic(NewRequest()) { IsMask = true, PosePath = "" });
        Assert.Equal("", answer.CameraPrompt);
        Assert.Equal(new(60, 90), Open(answer.NormalPath).Size());
        Assert.Equal(new(60, 90), Open(answer.PropPath).Size());
    });

    [Fact]
    public void A_failed_write_is_no_success_and_does_not_block_the_next_request() => Run(() =>
    {
        Quality.Fixed = Quality.Still;
        AssetsCom.Get.AddActorCheckLoad("mira", "ch/movable/mira");   // the command would start to move the camera
        // Clothes that still move would change the window between the two pictures, which are
        // compared byte by byte.
        Stage.StepUntil(static () => !FoldingClothes.IsAnySettling);
        var before = WindowPicture();
        var failed = Ask(Method.CreateAipic, new CreateAIPic(NewRequest()) { PosePath = UnwritablePath() });
        Assert.NotEmpty(failed.Error);
        // The pose can't be written, yet the prop image has to be there: one failure doesn't stop
        // the others.
        Assert.True(System.IO.File.Exists(failed.PropPath));
        // Clears the message on the screen, which is not in the earlier picture.
        RuruzAdi.EventManager.Tips("");
        Assert.Equal(before.Bytes, WindowPicture().Bytes);
        var answer = Ask(Method.CreateAipic, NewRequest());
        Assert.Equal("", answer.Error);
        Assert.True(System.IO.File.Exists(answer.PosePath));
    });

    /// <summary>
    /// Prompt and status are judged separately: "front,from above" is accepted at a height of 3 and
    /// refused at 9. A camera slightly behind the side, at z = -0.3, already counts as the back but
    /// is still accepted, and a camera at the origin has to get an answer too.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 3, "front", true)]
    [InlineData(3, 0, 0, "front side,from side", true)]
    [InlineData(3, 0, -0.3f, "back side,from side", true)]
    [InlineData(0, 3, -3, "(from behind),from above", false)]
    [InlineData(0, 3, 3, "front,from above", true)]
    [InlineData(0, 9, 3, "front,from above", false)]
    [InlineData(3, 3, 0, "front side,from the Side above,from side", false)]
    [InlineData(0, -3, 3, "front, from below", false)]
    [InlineData(0, 0, 0, "front side,from the Side above,from side", false)]
    public void The_camera_position_gives_the_prompt_and_the_status(float x, float y, float z, string prompt, bool isSafe) => Run(() =>
    {
        AddActor();
        // Drops the reports from setting up, so that those of the two moves remain.
        Received.Clear();
        var camera = CameraCom.FindByIndex(1)!.Transform;
        camera.Position = new(x, y, z);
        Frames(3);
        Assert.Equal(prompt, AIUtils.GetCameraPrompt());
        camera.Position = new(0, 0, 3);
        Frames(3);
        var reports = Received.Where(static c => c.Main == Method.Aistatus).Select(static c => c.Details.Unpack<AIStatus>().CameraBaned);
        // A report is sent when the status changes. A refused position gives true, and the return
        // to the accepted (0, 0, 3) gives false; an accepted one gives no report at all.
        Assert.Equal(isSafe ? [] : [true, false], reports);
    });
}
