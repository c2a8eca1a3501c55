/*
 * Checks that a resting view, which is redrawn only where something changed, ends up with the same
 * pixels as one drawn in full. Each test builds a scene, waits for pending levels of detail, fixes
 * the quality and lets the picture settle before it changes anything. Settle then steps the loop
 * until the picture rests, and AssertComplete reads what is shown, forces a full redraw and
 * compares the two. DragHand and AssertEqual supply the input and the pixel comparison.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>While the camera rests, only the part of the view is drawn in which something has changed.</summary>
public sealed class PartialPictureTests : FigureTest
{
    const int StepCount = 15;
    const int SettlingFrames = 10;   // until animations have ended

    static RenderTexture Picture => LayerCom.Get.cameraDeputy.Target!;

    /// <summary>
    /// The seed fixes both the choice of steps and their offsets, so a failing case fails again
    /// with the same sequence.
    /// </summary>
    [Theory, InlineData("sun", 1), InlineData("lamps", 2), InlineData("room", 3), InlineData("mini view", 4)]
    public void A_view_drawn_in_parts_looks_like_one_drawn_at_once(string setting, int seed) => Run(() =>
    {
        StartInterface();
        var random = new Random(seed);
        var figure = AddActor();
        AddActor("tomo", new(0.8f, 0, -0.5f));
        Send(Method.AddProp, new AddProp { Id = "chair", Path = "pro/chair" });
        Send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" });   // so that its levels of detail are ready before the steps
        if (setting == "room") Send(Method.AddScene, new AddScene { Id = "room", Path = "bg/room" });
        if (setting == "mini view") Send(Method.SetMiniView, new SetMiniView { Oper = SetMiniView.Types.OperType.Open });
        if (setting == "lamps")
            foreach (var (i, type) in new[] { TXLightType.Point, TXLightType.Spot }.Index())
                AssetsCom.Get.AddLight(type)!.Transform.Position = new(i - 0.5f, 2.2f, 1);
        Frames(5);
        Stage.StepUntil(static () => LodGenerator.Pending == 0);
        Quality.Fixed = Quality.Moving;
        for (var i = 0; i < 40; i++) Loop.Step(0.1);   // until animations and messages have ended

        // The steps draw from the same generator as the choice between them, so adding, removing
        // or reordering one changes what each seed tests.
        Action[] steps =
        [
            () => DragHand(figure, RandomOffset(30)),
            () => DragHand(figure, RandomOffset(30)),
            () => figure.Transform.Position = new(RandomOffset(0.5f), 0),
            () => Any<ArchiveProp>()?.Transform.Position = new(RandomOffset(1), random.NextSingle() - 0.5f),
            () => Bone(figure, BonePath.LeftArm).Turn(Vector3.UnitZ, random.Next(60)),
            () => Send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" }),
            () => Send(Method.OperHistory, new OperHistory { OperType = OperHistory.Types.OperType.Last }),
            () => Send(Method.SelectObject, new SelectObject { Object = figure.index }),
            () => Send(Method.UnSelectObject, new UnSelectObject { Object = -1 }),
            () => ViewCamera.Transform.Position += new Vector3(RandomOffset(0.2f), 0),
            () => Screen.Resize(Stage.Width + random.Next(3) * 16, Stage.Height),
        ];
        var partial = 0;
        for (var step = 0; step < StepCount; step++)
        {
            var index = random.Next(steps.Length);
            steps[index]();
            Settle(() =>
            {
                // Counts frames, not steps. Any changed area that is not exactly as large as the
                // picture counts, an empty one included.
                if (Picture.Change.Area.Size != new Vector2(Picture.Width, Picture.Height)) partial++;
            });
            // The window has to be compared before AssertComplete, whose full redraw would cover
            // up leftovers.
            if (!Picture.IsInWindow) AssertEqual(Drawing.ReadWindow(), WindowPixels.Read(), $"the window after step {step}, {index}");
            AssertComplete($"the picture after step {step}, {index}");
        }
        // Fifteen steps of at least ten frames give 150 frames or more. Without this check a
        // renderer that redraws everything each time would pass.
        Assert.True(partial > StepCount);

        // NextSingle lies in 0 to 1, so each part lies between -range and range: 0.75 with a range
        // of 30 gives 15.
        Vector2 RandomOffset(float range) => new Vector2(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f) * 2 * range;
    });

    /// <summary>Without a sun, whose shadows would have the places redrawn anyway.</summary>
    [Theory, InlineData(0), InlineData(1.3f)]
    public void Nothing_stays_where_a_prop_was(float height) => Run(() =>
    {
        LightCom.Get.GetMainLight()!.Enabled = false;
        var chair = AddProp("pro/chair", new(-0.9f, height, 0));
        Frames(5);
        Stage.StepUntil(static () => LodGenerator.Pending == 0);
        Quality.Fixed = Quality.Moving;
        // The chair must have been drawn at its old place first, or there would be nothing to
        // leave behind.
        Settle();
        chair.Transform.Position = new(0.9f, height, 0);
        Settle();
        AssertComplete("the picture without the chair");
    });

    // Moving frames share the work on ambient occlusion.
    static void Settle(Action? afterFrame = null)
    {
        var updates = 0;
        // The count is taken before each step, so a higher one afterwards means that the last
        // frame still worked on the contact map. Going from 7 to 8 asks for another frame; staying
        // at 8 ends the loop once ten frames have passed.
        for (var i = 0; i < SettlingFrames || Stages.Runs("contact map") > updates; i++)
        {
            updates = Stages.Runs("contact map");
            Drawing.InvalidateOverlays();
            Loop.Step(0.1);
            afterFrame?.Invoke();
        }
    }

    static void AssertComplete(string what)
    {
        foreach (var camera in (Camera[])[LayerCom.Get.cameraDeputy, LayerCom.Get.cameraMini])
        {
            if (!camera.IsOn) continue;
            // This must be read before the redraw replaces it. The redraw also means that the next
            // step starts from a complete picture, so an error is reported at the step that caused
            // it.
            var shown = camera.Target!.Read();
            camera.Redraw();
            Frames();
            AssertEqual(camera.Target.Read(), shown, $"{what} of {camera}");
        }
    }

    static Camera ViewCamera => LayerCom.Get.mainCamera;

    static T? Any<T>() where T : ArchiveBase => All<T>().FirstOrDefault();

    static void DragHand(ArchiveActor figure, Vector2 by)
    {
        var from = ViewCamera.ToPixel(Bone(figure, BonePath.LeftHand).Position).AsVector2();
        Send(InputKind.Move, from);
        Send(InputKind.Down, from);
        // The pointer has already been put on the hand before the press. The way is then covered
        // in eighths: an offset of 16 pixels gives moves at 2, 4 and so on up to 16.
        for (var i = 1; i <= 8; i++) Send(InputKind.Move, from + by * i / 8);
        Send(InputKind.Up, from + by);

        static void Send(InputKind kind, Vector2 at)
        {
            Input.Send(new() { Kind = kind, Position = at });
            Frames();
        }
    }

    // The ground's shadow is drawn on a surface that follows the figures, which may round a pixel to the next level.
    static void AssertEqual(Pixels expected, Pixels actual, string what)
    {
        // A pixel has four bytes, so bytes 8 to 11 all become pixel 2 and are counted once.
        var differing = Enumerable.Range(0, expected.Bytes!.Length).Where(i => Math.Abs(expected.Bytes[i] - actual.Bytes![i]) > 1)
            .Select(static i => i / 4).Distinct().ToArray();
        if (differing.Length == 0) return;
        if (Environment.GetEnvironmentVariable("TOVIX_PICTURES") is { } folder)
        {
            System.IO.File.WriteAllBytes(Path.Combine(folder, "expected.png"), expected.ToPng());
            System.IO.File.WriteAllBytes(Path.Combine(folder, "actual.png"), actual.ToPng());
        }
        // Pixels are stored row by row: at a width of 320, index 650 is x 10, y 2.
        var (x, y) = (differing[0] % expected.Width, differing[0] / expected.Width);
        Assert.Fail($"{differing.Length} pixels differ in {what}, such as {x}, {y}: {actual[x, y]} instead of {expected[x, y]}");
    }
}
