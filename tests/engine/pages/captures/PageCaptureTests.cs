using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix.Tests.PictureChecks;
using static Tovix3.CapturePainting.Types;
using static Tovix3.SetViewMode.Types;

namespace Tovix.Tests;

public sealed class PageCaptureTests : SceneFileTest
{
    static readonly Vector4 Paper = new(0, 1, 0, 1);
    static readonly Vector2 PageSize = new(120, 160);
    static readonly Vector2 PanelSize = new(80, 100);

    public enum Page { None, Plain, PlainManga, Illustration, Manga }

    /// <summary>What a request gives. Panel and FileSized pictures come from a page that is shown at half its files' size.</summary>
    enum Outcome { Nothing, AnswerOnly, Window, Page, Panel, FileSized }

    static Outcome Expected(ShotType type, Page page, ViewMode mode)
    {
        var isComposited = page is Page.Illustration or Page.Manga;
        var mainCamera = isComposited ? Outcome.Panel : page == Page.None ? Outcome.Window : Outcome.Page;
        return type switch
        {
            ShotType.To2D => page == Page.Manga ? Outcome.FileSized : mainCamera,
            ShotType.MainRt => isComposited && mode == ViewMode.Default ? Outcome.FileSized : mainCamera,
            ShotType.FinPage when mode == ViewMode.Camera => page is Page.Manga or Page.PlainManga ? Outcome.Page : Outcome.Window,
            ShotType.Shotcut => isComposited ? Outcome.AnswerOnly : mode == ViewMode.Camera ? mainCamera : Outcome.Window,
            _ => Outcome.Nothing,
        };
    }

    static new void Run(Action test) => EngineTest.Run(() =>
    {
        Quality.Fixed = Quality.Still;
        try { test(); }
        finally { SetView(ViewMode.Default, Screen.Size); }
    });

    static void SetView(ViewMode mode, Vector2 size) => Ask(Method.SetViewMode, new SetViewMode
    {
        Mode = mode,
        MixedStartPos = new(),
        MixedViewSize = new() { Width = size.X, Height = size.Y },
    });

    static void SendPage(Page page)
    {
        var clear = NewPath();
        System.IO.File.WriteAllBytes(clear, new Pixels(240, 320).ToPng());
        var panel = new TovixLayer2D
        {
            Visible = true,
            Opacity = 1,
            Shape = TovixLayer2D.Types.ShapeType.Quad,
            Mask = { 40, 60, 200, 60, 200, 260, 40, 260 },
            Nodes =
            {
                new TovixLayer2D { Visible = true, LayerType = TovixLayer2D.Types.LayerType.Render },
                new TovixLayer2D { Visible = true, Opacity = 1, Path = clear },
            },
        };
        Send(Method.OpenPainting, new OpenPainting
        {
            Type = page is Page.Manga or Page.PlainManga ? OpenPainting.Types.PaintingType.Manga : OpenPainting.Types.PaintingType.Normal,
            IsNeedBlend = page is Page.Illustration or Page.Manga,
            PageSize = new() { Width = PageSize.X, Height = PageSize.Y },
            OriginSize = new() { Width = 2 * PageSize.X, Height = 2 * PageSize.Y },
            TovixLayer = new() { Nodes = { new TovixLayer2D { Visible = true, BgColor = new() { G = 255, A = 255 } }, panel } },
        });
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

    static Pixels? Capture(ShotType type)
    {
        var path = NewPath();
        Heard.Clear();
        Send(Method.CapturePainting, new CapturePainting { ShotType = type, Path = path });
        Frames(3);
        return System.IO.File.Exists(path) ? Open(path) : null;
    }

    [Theory, InlineData(Page.None), InlineData(Page.Plain), InlineData(Page.PlainManga), InlineData(Page.Illustration)]
    [InlineData(Page.Manga)]
    public void Every_shot_type_gives_its_file_and_answer_in_every_view_mode(Page page) => Run(() =>
    {
        OpenPage(page, ViewMode.Default);
        foreach (var mode in Enum.GetValues<ViewMode>())
        {
            SetView(mode, page == Page.None ? Screen.Size : PageSize);
            foreach (var type in Enum.GetValues<ShotType>())
            {
                var outcome = Expected(type, page, mode);
                Vector2? size = outcome switch
                {
                    Outcome.Window => Screen.Size,
                    Outcome.Page => PageSize,
                    Outcome.Panel => PanelSize,
                    Outcome.FileSized => 2 * PageSize,
                    _ => null,
                };
                var picture = Capture(type);
                var isAnswered = Heard.Exists(static command => command.Main == Method.UpdateGrid3D);
                Assert.Equal((mode, type, size, outcome != Outcome.Nothing), (mode, type, picture?.Size(), isAnswered));
            }
        }
    });

    [Fact]
    public void A_panel_shot_waits_for_the_page_and_fills_its_panel_at_the_size_of_the_files() => Run(() =>
    {
        SendPage(Page.Manga);
        var picture = Capture(ShotType.To2D)!;
        Assert.Equal(160 * 200, picture.Count(static color => color.W == 1));
        Assert.Equal((1, 1, 0), (picture[40, 60].W, picture[199, 259].W, picture[39, 60].W));
    });

    [Theory, InlineData(Page.Illustration), InlineData(Page.Manga)]
    public void The_final_page_holds_paper_and_scene_and_captures_leave_the_page_live(Page page) => Run(() =>
    {
        var ball = Node<ArchiveProp>(AssetsCom.Get.AddPropCheckLoad("ball", "pro/ball"));
        ball.Transform.LocalScale = new(8);
        OpenPage(page, ViewMode.Camera);
        var picture = Capture(ShotType.FinPage)!;
        Assert.Equal(Paper, picture[2, 2]);
        Assert.False(picture[60, 80].IsNear(Paper));
        if (page == Page.Illustration) Assert.Equal(0, picture[200, 100].W);

        var view = WindowPicture();
        Capture(ShotType.To2D);
        Ask(Method.CreateAipic, new CreateAIPic { NormalPath = NewPath() });
        Assert.Equal(view.Bytes, WindowPicture().Bytes);
        ball.Object.Active = false;
        Assert.True(WindowPicture()[60, 80].IsNear(Paper));
    });
}
