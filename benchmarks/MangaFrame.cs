/*
 * Times a turning view at two sizes without a page and once with the manga page. Each Prepare
 * loads the scene anew, opens a view or the page, and ends in BeginDrag, which leaves the pointer
 * pressed for Turn to go on with. Pointer follows from turns, which the three cases share and
 * BeginDrag resets.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Painting;
using static Tovix.Benchmarks.BenchHost;
using static Tovix3.Command.Types;

namespace Tovix.Benchmarks;

/// <summary>Drags the view around two figures, with and without the sample manga page.</summary>
static class MangaFrame
{
    static int turns;

    public static Case[] Cases()
    {
        Quality.Fixed = Quality.Moving;
        // The page has to be open before the next lines can read its size and the panel's
        // rectangle.
        OpenPage();
        var page = Tovix3TestCom.Get.ResizePagesize();
        // The panel's rectangle is relative to the page: a page at (100, 50) with a panel at (20,
        // 30) gives (120, 80).
        var panel = new Rect(page.Min + PaintingCom.Get.curGridRect.Min, PaintingCom.Get.curGridRect.Size);
        return
        [
            new($"no page, the panel's view of {panel.Size.X:F0} x {panel.Size.Y:F0}", Turn, () => OpenView(panel)),
            new($"no page, a view of {page.Size.X:F0} x {page.Size.Y:F0}", Turn, () => OpenView(page)),
            new($"manga page of {page.Size.X:F0} x {page.Size.Y:F0}", Turn, OpenPage),
        ];
    }

    static void LoadScene()
    {
        // Releases the pointer that the drag of an earlier case still holds down.
        Input.Send(new() { Kind = InputKind.Up });
        Send(Method.LoadTovixScene, new LoadTovixScene(), reply: Method.LoadTovixSceneFinished);
        foreach (var id in new[] { "mira", "tomo" }) Send(Method.AddActor, new AddActor { Id = id, Path = "ch/movable/" + id });
        Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
    }

    static void OpenView(Rect place)
    {
        LoadScene();
        Send(Method.SetViewMode, new SetViewMode
        {
            Mode = SetViewMode.Types.ViewMode.Camera,
            MixedStartPos = new() { X = MathF.Round(place.Min.X), Y = MathF.Round(place.Min.Y) },
            MixedViewSize = new() { Width = MathF.Floor(place.Size.X), Height = MathF.Floor(place.Size.Y) },
        });
        Send(Method.SetCamera, new SetCamera { Id = "c_1" });
        BeginDrag();
    }

    static void OpenPage()
    {
        LoadScene();
        Tovix3TestCom.Get.Start(Tovix3TestCom.Get.ShowSamplePage(OpenPainting.Types.PaintingType.Manga, "1"));
        // The drag may begin only when the page has reported that it is open.
        WaitFor(Method.OpenComplete);
        BeginDrag();
    }

    /// <summary>
    /// Each turn moves the pointer 8 pixels to the right. On a screen of 1280 x 800 it starts at
    /// (520, 490) and is at (600, 490) after the ten steps of BeginDrag.
    /// </summary>
    static Vector2 Pointer => Screen.Size / 2 + new Vector2(-120 + turns * 8, 90);

    static void BeginDrag()
    {
        turns = 0;
        Input.Send(new() { Kind = InputKind.Down, Position = Pointer });
        for (var i = 0; i < 10; i++) Step();   // past the distance at which a press becomes a drag
    }

    static void Turn()
    {
        var renders = Stages.Runs("scene");
        Step();
        // A step that draws the scene twice, or not at all, would make the time meaningless.
        if (Stages.Runs("scene") != renders + 1) throw new InvalidOperationException("a frame of the drag must draw the scene once");
    }

    static void Step()
    {
        turns++;
        Input.Send(new() { Kind = InputKind.Move, Position = Pointer });
        Frame();
    }
}
