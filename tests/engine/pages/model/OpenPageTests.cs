/*
 * Checks how pages are opened, refused, replaced, reopened and closed, mostly by reading single
 * pixels of the window and counting OpenComplete commands. PageWith builds a page whose paper has
 * a given colour and whose one panel holds the 3D image with further layers above it. The point
 * (2, 2) lies outside that panel, so its colour tells which page is showing. Tests that need a
 * page to be caught while it loads go through RunWithSlowFiles, which changes a static limit of
 * PageImages for the duration of the test.
 */
using System.Numerics;
using Tovix3;
using Tovix3.Painting;
using Xunit;
using static Tovix.Tests.PageBuilder;
using static Tovix.Tests.PictureChecks;
using static Tovix3.OpenPainting.Types;

namespace Tovix.Tests;

public sealed class OpenPageTests : PageTest
{
    /// <summary>
    /// Each action spoils one property of a page that is otherwise valid, so a refusal can be
    /// traced to that property. Nodes[1] is the panel; the paper comes before it.
    /// </summary>
    static readonly Dictionary<string, Action<OpenPainting>> faults = new()
    {
        ["no page size"] = static page => page.PageSize = null,
        ["no file size"] = static page => page.OriginSize = null,
        ["zero width"] = static page => page.PageSize.Width = 0,
        ["too wide"] = static page => page.PageSize.Width = 20_000,
        ["too many pixels"] = static page => page.OriginSize = new() { Width = 16_000, Height = 16_000 },
        ["no tree"] = static page => page.TovixLayer = null,
        ["no panels"] = static page => page.TovixLayer.Nodes.Clear(),
        ["no mask"] = static page => page.TovixLayer.Nodes[1].Mask.Clear(),
        ["empty panel"] = static page => page.TovixLayer.Nodes[1] = Panel(default, Scene3D()),
    };

    /// <summary>
    /// Passes the names instead of the actions, so each case is listed by its fault and the test
    /// looks the action up again.
    /// </summary>
    public static TheoryData<string> Faults => [.. faults.Keys];

    static int Completions => Received.Count(static command => command.Main == Method.OpenComplete);

    static OpenPainting PageWith(Vector4 paper, params TovixLayer2D[] upperLayers) =>
        Composited(Tree(paper, Panel(PanelRect, [Scene3D(), .. upperLayers])));

    [Theory, MemberData(nameof(Faults))]
    public void A_bad_page_is_refused_and_the_open_one_stays(string fault) => Run(() =>
    {
        Show(PageWith(Green));
        var bad = PageWith(Red);
        faults[fault](bad);
        LoggedErrors.Expect("The page cannot be opened");
        Send(Method.OpenPainting, bad);
        // The tuple is evaluated from left to right: WindowPicture runs two frames, in which the
        // bad page is handled, before Completions is read. The count of 1 belongs to the green
        // page.
        Assert.Equal((Green, 1), (WindowPicture()[2, 2], Completions));
    });

    [Fact]
    public void The_active_quads_beside_the_3D_image_become_movable_images() => Run(() =>
    {
        var quad = Panel(new(10, 20, 30, 40));
        quad.LayerType = TovixLayer2D.Types.LayerType.QuadActive;
        var page = PageWith(Green, Panel(PanelRect, quad, Fill(Red)), Panel(PanelRect, quad.Clone()));
        page.Type = PaintingType.Manga;
        Show(page);
        PaintingCom.Get.BlendActiveQuad();
        // Both inner panels carry the same quad, yet exactly one movable image may result, with
        // hidden ones included in the search.
        var image = Assert.Single(Platform.SceneObject.All<QuadComponent>(hidden: true));
        Assert.Equal((true, new Vector2(30, 40)), (image.isTop, image.Place.Size));
    });

    [Fact]
    public void Missing_and_damaged_files_are_skipped_and_later_layers_are_drawn() => Run(() =>
    {
        var truncated = File("truncated.raw");
        var damaged = File("damaged.png");
        var raw = File("layer.PNG");   // only the extension in lower case means PNG
        System.IO.File.WriteAllBytes(truncated, new byte[100]);
        System.IO.File.WriteAllBytes(damaged, new byte[100]);
        System.IO.File.WriteAllBytes(raw, Patch(PageSize, new(20, 30, 10, 10), Blue).Bytes);
        // All three errors must be declared before the page is shown, since they are logged while
        // it loads.
        LoggedErrors.Expect("missing.png", truncated, damaged);
        // The intact layer comes last, so its blue pixel appears only if loading goes on after
        // each of the three failures.
        Show(PageWith(Green, Layer(File("missing.png")), Layer(truncated), Layer(damaged), Layer(raw)));
        Assert.Equal((Blue, 1), (WindowPicture()[25, 35], Completions));
    });

    [Fact]
    public void A_page_that_is_still_loading_gives_way_to_the_next() => Run(() =>
    {
        Send(Method.OpenPainting, PageWith(Red, [.. Enumerable.Range(0, 5).Select(static _ => Layer(WritePatch(PanelRect, Red)))]));
        Frames(2);
        Show(PageWith(Green));
        // Leaves time for a red layer that is still being loaded to turn up after the green page
        // is complete.
        Frames(10);
        Assert.Equal((0, 1), (WindowPicture().Count(static color => color == Red), Completions));
    });

    [Theory]
    [InlineData(PaintingType.Normal), InlineData(PaintingType.Normal, true)]
    [InlineData(PaintingType.Manga), InlineData(PaintingType.InteractManga)]
    public void Reopening_shows_the_edited_file_and_nothing_of_the_old_one(PaintingType type, bool isOld = false) => Run(() =>
    {
        var path = WritePatch(new(20, 30, 10, 10), Red);
        if (isOld) System.IO.File.SetLastWriteTimeUtc(path, new(2020, 1, 1));   // a file that has just been written is always read again
        var page = Composited(Tree(Green, Panel(PanelRect, Scene3D(), Layer(path))), type);
        Show(page);
        // The patch is 10 x 10 pixels, so exactly 100 red ones must show before the file is
        // exchanged.
        Assert.Equal(100, WindowPicture().Count(static color => color == Red));
        // Puts another picture under the same path, so the page message that is sent again is
        // unchanged and only the file tells that something is new.
        System.IO.File.Move(WritePatch(new(40, 30, 10, 10), Blue), path, overwrite: true);
        // The write time is old again but differs from the first one, so the change has to be
        // noticed by comparing times and not because the file is recent.
        if (isOld) System.IO.File.SetLastWriteTimeUtc(path, new(2020, 1, 2));
        Show(page);
        var picture = WindowPicture();
        // The new patch lies beside the old one, so red pixels left over from the first picture
        // would still be visible.
        Assert.Equal((0, Blue), (picture.Count(static color => color == Red), picture[45, 35]));
    });

    [Fact]
    public void Large_files_and_their_masks_are_scaled_to_the_page() => Run(() =>
    {
        var layer = Layer(WritePatch(new(0, 0, 120, 320), Blue, fileScale: 2));
        Show(Composited(Tree(Green, Panel(new(40, 60, 160, 200), Scene3D(), layer)), fileScale: 2));
        Assert.Equal((PanelRect, PanelRect.Size), (PaintingCom.Get.curGridRect, LayerCom.Get.cameraMain.SizePx));
        var picture = WindowPicture();
        // The patch is 120 file pixels wide and so ends at 60 on the page, while the panel starts
        // at 20. Blue is therefore expected at 20 and 57, and green at 19 and 63.
        Assert.Equal([Green, Blue, Blue, Green], (Vector4[])[picture[19, 125], picture[20, 125], picture[57, 125], picture[63, 125]]);
    });

    /// <summary>
    /// A limit of 0 ms per frame spreads loading over several frames, so a test can act in the
    /// middle of it. The limit is static and would slow down later tests if the finally block did
    /// not restore it, even after a failed assertion.
    /// </summary>
    static void RunWithSlowFiles(Action test) => Run(() =>
    {
        var usual = PageImages.MaxMsPerFrame;
        PageImages.MaxMsPerFrame = 0;
        try { test(); }
        finally { PageImages.MaxMsPerFrame = usual; }
    });

    [Fact]
    public void Pages_that_are_replaced_while_they_load_are_answered_with_the_last_one() => RunWithSlowFiles(() =>
    {
        SetView(SetViewMode.Types.ViewMode.Camera, PageSize);
        var layers = new[] { Layer(WritePatch(PanelRect, Blue)), Layer(WritePatch(PanelRect, Blue)) };
        // The pages share their layers and differ only in the paper, which identifies the one that
        // is finally shown.
        foreach (var paper in new[] { Red, Blue, Green })
        {
            // Proves that the pages sent so far are still loading; otherwise nothing would be
            // replaced midway.
            Assert.Equal(0, Completions);
            Send(Method.OpenPainting, PageWith(paper, layers));
            Frames();
        }
        WaitFor(Method.OpenComplete);
        // Each of the three requests gets its answer, but only once the last page is complete.
        Assert.Equal((Green, 3), (WindowPicture()[2, 2], Completions));
    });

    [Fact]
    public void Loading_a_scene_closes_the_page_even_while_it_loads() => RunWithSlowFiles(() =>
    {
        SetView(SetViewMode.Types.ViewMode.Camera, PageSize);
        // Paper and layers are all green, so any remnant of the page would be counted below.
        Send(Method.OpenPainting, PageWith(Green, [.. Enumerable.Range(0, 5).Select(static _ => Layer(WritePatch(PanelRect, Green)))]));
        Frames();
        Send(Method.LoadTovixScene, new LoadTovixScene());
        // Gives the abandoned page ample time to finish after all, which would show up as green
        // pixels or as a completion.
        Frames(70);
        Assert.Equal((0, 0), (WindowPicture().Count(static color => color == Green), Completions));
    });

    [Theory, InlineData(false), InlineData(true)]
    public void A_2D_image_of_the_scene_stays_when_a_page_is_opened_and_lies_on_its_layers(bool isTop) => Run(() =>
    {
        Send(Method.ModifyQuad, new ModifyQuad
        {
            IsNew = true,
            IsTop = isTop,
            Id = "picture",
            Path = "quad/picture",
            Tex = new() { Path = WriteSolid(Red) },
            Position = new() { X = 40, Y = 50, Z = 10, W = 20 },
        });
        var page = PageWith(Green, Layer(WritePatch(new(45, 50, 5, 20), Blue)));
        Show(page);
        var picture = WindowPicture();
        // The image covers x from 40 to 50 and the blue layer from 45 to 50. So 42 shows the image
        // alone, 47 shows whichever of the two is on top, and 52 shows the paper.
        Assert.Equal((Red, isTop ? Red : Blue, Green), (picture[42, 60], picture[47, 60], picture[52, 60]));

        var path = NewPath();
        Send(Method.CapturePainting, new CapturePainting
        {
            ShotType = CapturePainting.Types.ShotType.Shotcut,
            RenderSize = new() { Width = 2 * PageSize.X, Height = 2 * PageSize.Y },
            Path = path,
        });
        WaitFor(Method.UpdateGrid3D);
        var export = Open(path);
        // The export has twice the page's size, so the same three places are read at about double
        // the coordinates, such as 2 * 42 = 84 and 2 * 60 = 120.
        Assert.Equal((Red, isTop ? Red : Blue, Green), (export[84, 120], export[95, 120], export[104, 120]));

        Select(Assert.Single(All<ArchiveQuad>()));
        Send(Method.DelObject, new DelObject());
        // With the image deleted, the paper must reappear where only the image had covered it, so
        // the page holds no copy of it.
        Assert.Equal(Green, WindowPicture()[42, 60]);
    });
}
