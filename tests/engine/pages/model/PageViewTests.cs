/*
 * Opens a small page over a live 3D scene and checks single pixels or whole pictures of the window
 * after the view, the scene or the view mode has changed. Most tests start with ShowBall, which
 * loads the ball, builds the page and hands the ball back so that a test can alter it. The page
 * lies at the window's lower left corner at its own size, so page coordinates serve as window
 * coordinates until SetView asks for another size. Two tests read the page texture itself and
 * compare it byte for byte with one that was cleared and blended anew.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Painting;
using Xunit;
using static Tovix.Tests.PageBuilder;
using static Tovix.Tests.PictureChecks;
using static Tovix3.OpenPainting.Types;
using static Tovix3.SetViewMode.Types;

namespace Tovix.Tests;

/// <summary>The page has green paper, a large ball in its panel, and a yellow stripe that multiplies across the ball.</summary>
public sealed class PageViewTests : PageTest
{
    /// <summary>
    /// Covers y from 76 to 84 over the full width of PanelRect, so (60, 80) is on the stripe and
    /// (60, 86) is just above it.
    /// </summary>
    static readonly Rect Stripe = new(20, 76, 80, 8);

    static ArchiveProp ShowBall(PaintingType type = PaintingType.Manga)
    {
        var ball = Node<ArchiveProp>(AssetsCom.Get.AddPropCheckLoad("ball", "pro/ball"));
        ball.Transform.LocalScale = new(8);
        // Other types than Manga get a panel that covers the whole page, so there the scene
        // reaches the page's edges.
        var place = type == PaintingType.Manga ? PanelRect : new(Vector2.Zero, PageSize);
        Show(Composited(Tree(Green, Panel(place, Scene3D(), Layer(WritePatch(Stripe, Yellow), Multiply))), type));
        return ball;
    }

    static Vector4 OnStripe() => Drawing.ReadWindow()[60, 80];

    /// <summary>
    /// The view is 120 x 160, the size of the page, so its pixels can be compared one to one with
    /// those of the page.
    /// </summary>
    static void OpenMiniView(int cameraIndex) => Send(Method.SetMiniView, new SetMiniView
    {
        Oper = SetMiniView.Types.OperType.Open,
        CameraIndex = cameraIndex,
        Position = new() { X = 190, Y = 20, Z = 120, W = 160 },
    });

    [Fact]
    public void Turning_the_view_changes_the_panel_only() => Run(() =>
    {
        ShowBall();
        var before = WindowPicture();
        Ui.Drag(new(22, 128), new(90, 100));
        var after = WindowPicture();
        // Index 121 becomes (1, 1): the remainder is the column and the whole quotient the row.
        var changed = Enumerable.Range(0, (int)(PageSize.X * PageSize.Y))
            .Select(static i => new Vector2(i % (int)PageSize.X, i / (int)PageSize.X))
            .Where(at => before[(int)at.X, (int)at.Y] != after[(int)at.X, (int)at.Y])
            .ToList();
        // The panel has 80 x 100 = 8000 pixels, which is the upper limit. The lower one proves
        // that the drag turned the view at all.
        Assert.InRange(changed.Count, 500, 8000);
        Assert.DoesNotContain(changed, static at => !PanelRect.Contains(at));
    });

    [Fact]
    public void Blending_only_the_panel_gives_the_same_pixels_as_blending_the_whole_page() => Run(() =>
    {
        var ball = Node<ArchiveProp>(AssetsCom.Get.AddPropCheckLoad("ball", "pro/ball"));
        // The panel's edges fall in the middle of pixels: it reaches from 20.5 to 101.5 and from
        // 30.5 to 127.5, so its border pixels are half covered.
        Show(Composited(Tree(Green, Panel(new(20.5f, 30.5f, 81, 97), Scene3D())), PaintingType.Manga));
        Frames();
        ball.Transform.LocalScale = new(80);
        var camera = LayerCom.Get.cameraMain.Transform;
        ball.Transform.Position = camera.Position + 12 * camera.Forward - new Vector3(0, 9.6f, 0);   // it fills the panel
        Frames();
        var page = (RenderTexture)LayerCom.Get.layers!.curView.mainCameraLayer.Texture!;
        var patched = page.Read();
        // These are the outermost pixels that lie wholly inside the panel. If the ball did not
        // reach them, the comparison below would say little about the edges.
        Assert.DoesNotContain(Green, new[] { patched[21, 31], patched[100, 126] });

        // Anything that the full blend failed to write would stay cleared and differ from the copy
        // read before.
        page.Clear(default);
        PaintingCom.Get.BlendPageAfterPost(LayerCom.Get.cameraMain);
        Assert.Equal(patched.Bytes, page.Read().Bytes);
    });

    /// <summary>While the scene moves, only the part of the page is blended in which objects are or were.</summary>
    [Fact]
    public void A_moving_object_leaves_nothing_behind_on_the_page() => Run(() =>
    {
        // The fixed seed repeats the same sequence of steps, so the count of partial updates at
        // the end is repeatable.
        var random = new Random(1);
        var ball = ShowBall();
        ball.Transform.LocalScale = new(2);
        Quality.Fixed = Quality.Moving;
        var camera = LayerCom.Get.cameraMain;
        camera.Mask &= ~(1u << SceneLayers.Light);   // as the program does shortly after the start
        var page = (RenderTexture)LayerCom.Get.layers!.curView.mainCameraLayer.Texture!;
        Action[] steps =
        [
            () => ball.Transform.Position = new Vector3(random.NextSingle() - 0.5f, random.NextSingle(), random.NextSingle()) * 2,
            () => ball.Object.Active = !ball.Object.Active,
            () => ObjSelectCom.Get.ClearAndAddSelectEntitys(random.Next(2) == 0 ? [ball] : []),
            () => Ui.Drag(new(22, 128), new(22 + random.Next(60), 128)),
        ];
        var partialUpdates = 0;
        for (var i = 0; i < 30; i++)
        {
            steps[random.Next(steps.Length)]();
            Drawing.InvalidateOverlays();
            for (var frame = 0; frame < 20; frame++) Loop.Step(0.1);   // until everything has come to rest
            // Read before the redraw below, which would replace the change that this step caused.
            if (camera.Target!.Change.Area.Size != camera.SizePx) partialUpdates++;
            var live = page.Read();
            // Both the camera image and the page are wiped, so the redraw cannot reuse a remnant
            // that the live picture might contain.
            camera.Target.Clear(default);
            page.Clear(default);
            camera.Redraw();
            Frames();
            Assert.Equal(live.Bytes, page.Read().Bytes);
        }
        // At least 5 of the 30 steps must update a part and at least 5 the whole, or one of the
        // two ways would go untested.
        Assert.InRange(partialUpdates, 5, 25);
    });

    [Theory, InlineData(PaintingType.Normal), InlineData(PaintingType.Manga)]
    public void The_page_follows_a_scene_that_changes_without_input(PaintingType type) => Run(() =>
    {
        var ball = ShowBall(type);
        Frames(61);
        ball.Object.Active = false;
        // This point showed the ball. Nothing but the change of the scene itself can make the page
        // draw again, as no input is sent.
        Assert.Equal(Green, WindowPicture()[60, 86]);
    });

    [Theory, InlineData(false), InlineData(true)]
    public void The_pointer_meets_the_scene_where_the_page_shows_it(bool isFocused) => Run(() =>
    {
        ShowBall();
        var size = isFocused ? PanelRect.Size * 2 : PageSize / 2;
        SetView(ViewMode.Camera, size, isFocused);
        // Focused, the panel fills the view, so its upper corner is the view's. Otherwise the page
        // is shown at half size and the corner is at (50, 65).
        var panelCorner = isFocused ? size : PanelRect.Max / 2;
        // Whatever the scale of the view, the panel's corner must map to the corner of the
        // camera's own image.
        Assert.Equal(new(LayerCom.Get.cameraMain.SizePx, 0), InputCom.Get.GetPosByCamera(new(panelCorner, 0)));
    });

    [Theory, InlineData(PaintingType.Normal), InlineData(PaintingType.Manga)]
    public void A_2D_image_keeps_its_place_on_the_page_when_it_becomes_a_plane(PaintingType type) => Run(() =>
    {
        Show(Composited(Tree(Green, Panel(PanelRect, Scene3D())), type));
        SetView(ViewMode.Camera, PageSize * 1.25f);
        AssetsCom.Get.CreateQuad(WriteSolid(Red), isTop: true, new(50, 60, 20, 30));
        var quad = Assert.Single(All<ArchiveQuad>());
        Send(Method.ModifyQuad, new ModifyQuad { Index = quad.index, IsLayer = true, Is3D = true, IsTop = true });
        Frames();
        var plane = Assert.Single(All<ArchiveQuad>()).Get<QuadComponent>()!;
        Assert.InRange(Vector2.Distance(new(50, 60), plane.GetMeshVPos2Screen(0)), 0, 0.1f);
        var picture = WindowPicture();
        // (60, 75) is the middle of the quad and (47, 75) lies 3 pixels left of it. Red has no
        // green part, which a leftover of the paper would add.
        Assert.True(picture[60, 75].Y < 0.1f && picture[47, 75].IsNear(Green));
    });

    [Fact]
    public void Focus_mode_fills_the_view_with_the_panel_and_leaves_the_page_as_it_was() => Run(() =>
    {
        ShowBall();
        var page = WindowPicture();
        SetView(ViewMode.Camera, PanelRect.Size * 2, focus: true);
        var focused = WindowPicture();
        Assert.Equal(PanelRect.Size * 2, LayerCom.Get.cameraMain.SizePx);
        Assert.Equal((Green, Green), (focused[0, 0], focused[159, 199]));
        // Page point (60, 80) moves to ((60 - 20) * 2, (80 - 30) * 2) = (80, 100). Yellow
        // multiplies blue to 0, and 30 pixels higher the ball keeps its blue.
        Assert.True(focused[80, 100].Z == 0 && focused[80, 130].Z > 0.1f);   // the stripe and the ball, at twice their size

        SetView(ViewMode.Camera, PageSize);
        Assert.Equal(0, Differences(page, WindowPicture()));
    });

    [Theory, InlineData(PaintingType.Normal, ViewMode.Default), InlineData(PaintingType.Normal, ViewMode.Camera)]
    [InlineData(PaintingType.Manga, ViewMode.Default), InlineData(PaintingType.Manga, ViewMode.Camera)]
    public void The_mini_view_shows_the_page_for_a_shot_camera_but_not_for_the_free_view(PaintingType type, ViewMode mode) => Run(() =>
    {
        ShowBall(type);
        var page = WindowPicture();
        SetView(mode, PageSize);
        OpenMiniView(1);
        var picture = WindowPicture();
        var corner = LayerCom.Get.layers!.miniView.Node.Middle() - PageSize / 2;
        // One point on the bare paper, one on the stripe and one on the ball above it.
        foreach (var (x, y) in ((int, int)[])[(5, 150), (60, 80), (60, 90)])
            Assert.True(page[x, y].IsNear(picture[(int)corner.X + x, (int)corner.Y + y]), $"at {x}, {y}");

        OpenMiniView(0);
        Assert.False(WindowPicture()[(int)corner.X + 5, (int)corner.Y + 150].IsNear(Green));
    });

    [Fact]
    public void The_free_view_shows_nothing_of_the_page() => Run(() =>
    {
        ShowBall(PaintingType.Normal);
        Frames(61);
        SetView(ViewMode.Default, Screen.Size);
        Frames(61);
        // The comparison is exact, so a blended trace of the paper would not count.
        Assert.Equal(0, WindowPicture().Count(static color => color == Green || color == Yellow));
    });
}
