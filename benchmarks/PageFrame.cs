/*
 * Times steps of Swing in a view of the panel's size, in one of the page's size, and with the page
 * itself. Each Prepare builds the two figures again, opens its view or page, and begins the orbit
 * last, so that Run only has to step.
 */
using Tovix.Platform;
using Tovix3;
using Tovix3.Painting;
using static Tovix.Benchmarks.BenchHost;
using static Tovix3.OpenPainting.Types;

namespace Tovix.Benchmarks;

/// <summary>Drags the view around two figures, with and without a sample page.</summary>
static class PageFrame
{
    public static Case[] Cases(PaintingType type, string key)
    {
        // Opened here only to measure it, since the sizes of both plain views come from the open
        // page. The third case opens it again.
        OpenPage(type, key);
        var page = Tovix3TestCom.Get.ResizePagesize();
        var panel = new Rect(page.Min + PaintingCom.Get.curGridRect.Min, PaintingCom.Get.curGridRect.Size);
        return
        [
            new($"no page, the panel's view of {panel.Size.X:F0} x {panel.Size.Y:F0}", Swing.Step, () => OpenView(panel)),
            new($"no page, a view of {page.Size.X:F0} x {page.Size.Y:F0}", Swing.Step, () => OpenView(page)),
            new($"page of {page.Size.X:F0} x {page.Size.Y:F0}", Swing.Step, () => OpenPage(type, key), Goal: 1.5),
        ];
    }

    static void OpenView(Rect place)
    {
        BenchScenes.Figures(2);
        Send(Method.SetViewMode, new SetViewMode
        {
            Mode = SetViewMode.Types.ViewMode.Camera,
            MixedStartPos = new() { X = MathF.Round(place.Min.X), Y = MathF.Round(place.Min.Y) },
            MixedViewSize = new() { Width = MathF.Floor(place.Size.X), Height = MathF.Floor(place.Size.Y) },
        });
        Send(Method.SetCamera, new SetCamera { Id = "c_1" });
        Swing.BeginOrbit();
    }

    static void OpenPage(PaintingType type, string key)
    {
        BenchScenes.Figures(2);
        Tovix3TestCom.Get.Start(Tovix3TestCom.Get.ShowSamplePage(type, key));
        // Start does not wait for the page, so the orbit must not begin before this message.
        WaitFor(Method.OpenComplete);
        Swing.BeginOrbit();
    }
}
