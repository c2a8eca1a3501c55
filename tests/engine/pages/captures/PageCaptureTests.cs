/*
 * Checks what each kind of shot gives while a page is open, for pages of different types and for
 * each view mode. OpenPage sends a page, waits until it is complete and sets the view; Capture
 * then sends one request, runs a fixed number of frames and returns the picture, or null if no
 * file was written. Expected holds the table of outcomes that the broad test compares with, while
 * the other tests look at single pixels, coverage and the window. The page's files have twice the
 * size at which it is shown, so coordinates in file-sized pictures are double those in the window.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix.Tests.PageBuilder;
using static Tovix.Tests.PictureChecks;
using static Tovix3.CapturePainting.Types;
using static Tovix3.OpenPainting.Types;
using static Tovix3.SetViewMode.Types;

namespace Tovix.Tests;

public sealed class PageCaptureTests : PageTest
{
    static readonly Vector4 Paper = new(0, 1, 0, 1);

    public enum Page { None, Plain, PlainManga, Illustration, Manga }

    /// <summary>What a request gives. Panel and FileSized pictures come from a page that is shown at half its files' size.</summary>
    enum Outcome { Error, Window, Page, Panel, FileSized }

    /// <summary>
    /// Finds the outcome in two steps: the picture of the main camera depends on the page alone,
    /// then the shot type either uses it or overrides it. The order of the arms matters: FinPage
    /// matches only in the camera view and otherwise falls through to Error, as do types without an
    /// arm, such as Aidepth. For example, MainRt on a Manga page is FileSized in the default view
    /// and Panel in the others.
    /// </summary>
    static Outcome Expected(ShotType type, Page page, ViewMode mode)
    {
        var isComposited = page is Page.Illustration or Page.Manga;
        var mainCamera = isComposited ? Outcome.Panel : page == Page.None ? Outcome.Window : Outcome.Page;
        return type switch
        {
            ShotType.To2D => page == Page.Manga ? Outcome.FileSized : mainCamera,
            ShotType.MainRt => isComposited && mode == ViewMode.Default ? Outcome.FileSized : mainCamera,
            ShotType.FinPage when mode == ViewMode.Camera => page is Page.Manga or Page.PlainManga ? Outcome.Page : Outcome.Window,
            ShotType.Shotcut => isComposited ? Outcome.Error : mode == ViewMode.Camera ? mainCamera : Outcome.Window,
            _ => Outcome.Error,
        };
    }

    static void SendPage(Page page)
    {
        // The rectangle is in file pixels; at a file scale of 2 it appears in the window at (20,
        // 30) with a size of 80 x 100.
        var panel = Panel(new(40, 60, 160, 200), Scene3D(), Layer(WritePatch(default, default, fileScale: 2)));
        var type = page is Page.Manga or Page.PlainManga ? PaintingType.Manga : PaintingType.Normal;
        var message = Composited(Tree(Paper, panel), type, fileScale: 2);
        // Separates the composited pages from the plain ones: PlainManga has the same type as
        // Manga and differs only in this flag.
        message.IsNeedBlend = page is Page.Illustration or Page.Manga;
        Send(Method.OpenPainting, message);
    }

    static void OpenPage(Page page, ViewMode mode)
    {
        if (page != Page.None)
        {
            SendPage(page);
            WaitFor(Method.OpenComplete);
        }
        SetView(mode, page == Page.None ? Screen.Size : PageSize);
    }

    /// <summary>
    /// Runs three frames instead of waiting for an answer, so that a refused request returns null
    /// too. Received is cleared first, which lets callers inspect the answers to this request
    /// alone.
    /// </summary>
    static Pixels? Capture(ShotType type, bool showBgColor = false)
    {
        var path = NewPath();
        Received.Clear();
        Send(Method.CapturePainting, new CapturePainting { ShotType = type, Path = path, ShowBgColor = showBgColor });
        Frames(3);
        return System.IO.File.Exists(path) ? Open(path) : null;
    }

    [Theory, InlineData(Page.None), InlineData(Page.Plain), InlineData(Page.PlainManga), InlineData(Page.Illustration)]
    [InlineData(Page.Manga)]
    public void Every_shot_type_gives_its_file_or_an_error_in_every_view_mode(Page page) => Run(() =>
    {
        OpenPage(page, ViewMode.Default);
        foreach (var mode in Enum.GetValues<ViewMode>())
        {
            // The page stays open through both loops, so each shot also has to work after all the
            // earlier ones, including those that failed.
            SetView(mode, page == Page.None ? Screen.Size : PageSize);
            foreach (var type in Enum.GetValues<ShotType>())
            {
                var outcome = Expected(type, page, mode);
                Vector2? size = outcome switch
                {
                    Outcome.Window => Screen.Size,
                    Outcome.Page => PageSize,
                    Outcome.Panel => PanelRect.Size,
                    Outcome.FileSized => 2 * PageSize,
                    _ => null,
                };
                var picture = Capture(type);
                // Exactly one answer may arrive, either the finished signal or the request sent
                // back; both together would fail.
                var answer = Assert.Single(Received, static command => command.Main is Method.UpdateGrid3D or Method.CapturePainting);
                var isError = answer.Main == Method.CapturePainting && answer.Details.Unpack<CapturePainting>().Error != "";
                // Mode and type stand on both sides only to name the failing combination in the
                // message. A null size means that no file is expected.
                Assert.Equal((mode, type, size, outcome == Outcome.Error), (mode, type, picture?.Size(), isError));
            }
        }
    });

    [Fact]
    public void A_panel_shot_waits_for_the_page_and_fills_its_panel_at_the_size_of_the_files() => Run(() =>
    {
        SendPage(Page.Manga);
        // The page has only been sent, not awaited, so the capture itself has to hold back until
        // the page is loaded.
        var picture = Capture(ShotType.To2D, showBgColor: true)!;
        Assert.Equal(160 * 200, picture.Count(static color => color.W == 1));
        // Checks the first and last pixel inside the panel, 40 + 160 - 1 = 199 and 60 + 200 - 1 =
        // 259, and the one just left of it.
        Assert.Equal((1, 1, 0), (picture[40, 60].W, picture[199, 259].W, picture[39, 60].W));
    });

    [Theory, InlineData(Page.Illustration), InlineData(Page.Manga)]
    public void A_layer_shot_without_background_is_transparent_around_the_objects(Page page) => Run(() =>
    {
        Node<ArchiveProp>(AssetsCom.Get.AddPropCheckLoad("ball", "pro/ball")).Transform.LocalScale = new(4);
        OpenPage(page, ViewMode.Camera);
        int Covered(bool showBgColor) => Capture(ShotType.To2D, showBgColor)!.Count(static color => color.W > 0);
        // The lower bound proves that the ball is there at all; the upper one demands that the
        // background at least doubles the covered area.
        Assert.InRange(Covered(showBgColor: false), 100, Covered(showBgColor: true) / 2);
    });

    [Fact]
    public void The_3D_image_has_smooth_outlines_on_a_transparent_background() => Run(() =>
    {
        var ball = Node<ArchiveProp>(AssetsCom.Get.AddPropCheckLoad("ball", "pro/ball"));
        ball.Transform.LocalScale = new(4);
        OpenPage(Page.Manga, ViewMode.Camera);
        Frames(2);
        var cutout = ResCom.Get.GetMainCameraRT()!.Read();
        Assert.Equal(0, cutout[0, 0].W);
        // Partly transparent pixels are those on the outline. Too few would mean hard edges, too
        // many a blurred or see-through object.
        Assert.InRange(cutout.Count(static color => color.W is > 0.1f and < 0.9f), 20, 300);
    });

    [Theory, InlineData(Page.Illustration), InlineData(Page.Manga)]
    public void The_final_page_holds_paper_and_scene_and_captures_leave_the_page_live(Page page) => Run(() =>
    {
        var ball = Node<ArchiveProp>(AssetsCom.Get.AddPropCheckLoad("ball", "pro/ball"));
        ball.Transform.LocalScale = new(8);
        OpenPage(page, ViewMode.Camera);
        var picture = Capture(ShotType.FinPage)!;
        // The point (2, 2) lies outside the panel and shows bare paper, while (60, 80) is the
        // panel's centre, 20 + 80 / 2 and 30 + 100 / 2, where the enlarged ball covers it.
        Assert.Equal(Paper, picture[2, 2]);
        Assert.False(picture[60, 80].IsNear(Paper));
        // This picture has the size of the window rather than of the page, and nothing is drawn at
        // this point.
        if (page == Page.Illustration) Assert.Equal(0, picture[200, 100].W);

        var view = WindowPicture();
        Capture(ShotType.To2D);
        Ask(Method.CreateAipic, new CreateAIPic { NormalPath = NewPath() });
        Assert.Equal(view.Bytes, WindowPicture().Bytes);
        // An unchanged picture could also come from a page that has stopped updating, so hiding
        // the ball must bring the paper back.
        ball.Object.Active = false;
        Assert.True(WindowPicture()[60, 80].IsNear(Paper));
    });

    [Fact]
    public void Ten_requests_in_one_frame_give_ten_equal_pages_whether_the_page_is_live_or_at_rest() => Run(() =>
    {
        AssetsCom.Get.AddPropCheckLoad("ball", "pro/ball");
        OpenPage(Page.Manga, ViewMode.Camera);
        var live = Capture(ShotType.FinPage)!;
        // These frames pass without any change, so the requests below meet the page at rest, while
        // the picture above was taken right after opening.
        Frames(61);
        var paths = Enumerable.Range(0, 10).Select(static _ => NewPath()).ToArray();
        foreach (var path in paths) Send(Method.CapturePainting, new CapturePainting { ShotType = ShotType.FinPage, Path = path });
        Frames(2);
        Assert.All(paths, path => Assert.Equal(live.Bytes, Open(path).Bytes));
    });

    [Fact]
    public void A_depth_shot_copies_the_depth_of_the_main_camera_and_writes_no_file() => Run(() =>
    {
        Node<ArchiveProp>(AssetsCom.Get.AddPropCheckLoad("ball", "pro/ball")).Transform.LocalScale = new(8);
        OpenPage(Page.Plain, ViewMode.Camera);
        // Fills the target with a colour that the depth copy would not leave, so old contents
        // cannot pass for a result.
        ResCom.Get.GetDepthCopyRT()!.Clear(Red);
        Assert.Null(Capture(ShotType.Aidepth));
        var depth = ResCom.Get.GetDepthCopyRT()!.Read();
        // The corner holds no object and must be black; at the ball the green channel must be well
        // above 0.
        Assert.Equal(Black, depth[0, 159]);
        Assert.InRange(depth[60, 80].Y, 0.3f, 1);
    });
}
