/*
 * Turns one random list of Ink records into two things: a layer tree with image files for the
 * program, and page-sized pictures for ReferenceBlender. RandomPanels makes the list, ToPage and
 * ToLayer build the tree, and AssertShows blends the ToPicture results and compares them with what
 * the program drew. AssertShows reads the main camera's target at the moment of the call, so it
 * has to run while that image still belongs to the picture under test. FlatPixels leaves out the
 * borders of the rectangles from the comparisons.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix.Tests.PageBuilder;
using static Tovix.Tests.PictureChecks;
using static Tovix3.OpenPainting.Types;

namespace Tovix.Tests;

/// <summary>
/// Compares the four pictures of a page, which are the moving view, the view at rest, the final page and the export, with what
/// <see cref="ReferenceBlender"/> makes of the same layers. The pages are random, with groups, masks, half-clear layers and blend modes.
/// </summary>
public sealed class PagePictureTests : PageTest
{
    const int FileScale = 2;
    const float Tolerance = 4 / 255f;
    const int EdgePx = 3;   // the files are larger than the page, and shrinking them softens their edges

    // Without those that amplify rounding errors of the layers below them.
    static readonly int[] modes = [0, 0, 0, 1, 2, 4, 6, 7, 9, 11, 12, 13, 15, 16, 18, 19, 20, 24, 25];

    /// <summary>A rectangle of colour, or the 3D image if it has no colour.</summary>
    sealed record Ink(Rect Panel, Rect Area = default, Vector4? Color = null, int Mode = 0, float Opacity = 1)
    {
        /// <summary>
        /// The colour's own alpha goes into the file while Opacity stays on the layer, so both
        /// kinds of transparency are exercised. Without a colour, Mode and Opacity are ignored.
        /// </summary>
        public TovixLayer2D ToLayer()
        {
            if (Color is not { } color) return Scene3D();
            var layer = Layer(WritePatch(new(Area.Min * FileScale, Area.Size * FileScale), color, FileScale), Mode);
            layer.Opacity = Opacity;
            return layer;
        }

        public Pixels ToPicture(Pixels cameraImage)
        {
            // The reference knows no panels, so the clipping that a panel does on the page is done
            // here.
            if (Color is { } color) return Patch(PageSize, Area.Intersect(Panel), color);
            var picture = new Pixels((int)PageSize.X, (int)PageSize.Y);
            // Camera pixel (0, 0) lands on the panel's lower corner, which is (20, 30) for
            // PanelRect.
            for (var y = 0; y < cameraImage.Height; y++)
                for (var x = 0; x < cameraImage.Width; x++)
                    picture[(int)Panel.Min.X + x, (int)Panel.Min.Y + y] = cameraImage[x, y];
            return picture;
        }
    }

    static List<Ink[]> RandomPanels(Random random)
    {
        var whole = new Rect(Vector2.Zero, PageSize);
        // The spreads run the lazy queries once and in this order, so a seed gives the same page
        // again. The third panel overlaps the second, which tests the order of panels too.
        return [[.. Inks(whole, 3)], [.. Inks(PanelRect, 3), new Ink(PanelRect), .. Inks(PanelRect, 5)], [.. Inks(new(60, 50, 50, 60), 3)]];

        IEnumerable<Ink> Inks(Rect panel, int count) => Enumerable.Range(0, count).Select(_ =>
        {
            // The largest values are 59 + 59 = 118 across and 79 + 79 = 158 up, so an area stays
            // inside the 120 x 160 page, though it may leave its panel.
            var area = new Rect(random.Next(60), random.Next(80), random.Next(20, 60), random.Next(20, 80));
            var color = new Vector4(random.NextSingle(), random.NextSingle(), random.NextSingle(), random.Next(2) == 0 ? 1 : 0.5f);
            // Mode 0 fills three of the 19 entries and is drawn more often than the others. The
            // opacity is 0.25, 0.5, 0.75 or 1.
            return new Ink(panel, area, color, random.GetItems(modes, 1)[0], random.Next(1, 5) / 4f);
        });
    }

    // Every other layer is in a group.
    static OpenPainting ToPage(List<Ink[]> panels, PaintingType type) => Composited(Tree(Yellow, [.. panels.Select(static inks =>
    {
        var layers = inks.Select(static (ink, i) => i % 2 == 0 ? ink.ToLayer() : new() { Visible = true, Nodes = { ink.ToLayer() } });
        // The inks of one array share their panel, so the first can speak for them; an empty array
        // would fail here.
        var place = inks[0].Panel;
        return Panel(new(place.Min * FileScale, place.Size * FileScale), [.. layers]);
    })]), type, FileScale);

    static void AssertShows(List<Ink[]> panels, Pixels picture, string name)
    {
        var cameraImage = ResCom.Get.GetMainCameraRT()!.Read();
        var reference = new ReferenceBlender((int)PageSize.X, (int)PageSize.Y);
        reference.Draw(Patch(PageSize, new(Vector2.Zero, PageSize), Yellow));
        // Groups are not passed on to the reference: wrapping a single layer in one must not
        // change the page.
        foreach (var ink in panels.SelectMany(static inks => inks)) reference.Draw(ink.ToPicture(cameraImage), ink.Mode, ink.Opacity);
        foreach (var (x, y) in FlatPixels(panels))
        {
            var expected = reference.Result[y * (int)PageSize.X + x];
            // One channel outside the tolerance is enough to fail, and so is NaN, because it
            // compares as false.
            if (!Vector4.LessThanOrEqualAll(Vector4.Abs(picture[x, y] - expected), new(Tolerance)))
                Assert.Fail($"{name} has {picture[x, y] * 255} at {x}, {y} instead of {expected * 255}");
        }
    }

    static IEnumerable<(int X, int Y)> FlatPixels(List<Ink[]> panels)
    {
        var edges = panels.SelectMany(static inks => inks).SelectMany(static ink => new[] { ink.Area, ink.Panel }).Distinct().ToArray();
        for (var y = 0; y < PageSize.Y; y++)
            for (var x = 0; x < PageSize.X; x++)
                if (!Array.Exists(edges, area => IsOnEdge(area, new(x + 0.5f, y + 0.5f)))) yield return (x, y);

        static bool IsOnEdge(Rect area, Vector2 at)
        {
            var margin = new Vector2(EdgePx);
            // A border is the rectangle grown by the margin without the rectangle shrunk by it.
            // For an edge at x = 20 the pixels 17 to 22 are skipped. A rectangle of 6 pixels or
            // less in either direction has no inside left.
            return new Rect(area.Min - margin, area.Size + 2 * margin).Contains(at)
                && !(area.Size is { X: > 2 * EdgePx, Y: > 2 * EdgePx } && new Rect(area.Min + margin, area.Size - 2 * margin).Contains(at));
        }
    }

    static Pixels Capture(CapturePainting request)
    {
        request.Path = NewPath();
        // Cleared before sending, so that an earlier UpdateGrid3D cannot end the wait before the
        // file is written.
        Received.Clear();
        Send(Method.CapturePainting, request);
        WaitFor(Method.UpdateGrid3D);
        return Open(request.Path);
    }

    [Theory, InlineData(PaintingType.Normal, 1), InlineData(PaintingType.Normal, 2), InlineData(PaintingType.InteractManga, 3)]
    [InlineData(PaintingType.Manga, 4), InlineData(PaintingType.Manga, 5)]
    public void All_four_pictures_of_a_page_show_the_same(PaintingType type, int seed) => Run(() =>
    {
        Node<ArchiveProp>(AssetsCom.Get.AddPropCheckLoad("ball", "pro/ball")).Transform.LocalScale = new(5);
        var panels = RandomPanels(new(seed));
        Show(ToPage(panels, type));
        Frames(2);
        AssertShows(panels, Drawing.ReadWindow(), "the first view");

        Input.Send(new() { Kind = InputKind.Down, Position = new(22, 128) });
        Frames();
        // The pointer goes to x = 32, 42 and 52 and stays down during the comparisons, so these
        // pictures are taken in mid-drag.
        for (var step = 1; step <= 3; step++)
        {
            Input.Send(new() { Kind = InputKind.Move, Position = new(22 + 10 * step, 128) });
            Frames();
            AssertShows(panels, Drawing.ReadWindow(), "the moving view");
        }
        Input.Send(new() { Kind = InputKind.Up, Position = new(52, 128) });
        Frames(80);
        AssertShows(panels, Drawing.ReadWindow(), "the view at rest");

        AssertShows(panels, Capture(new() { ShotType = CapturePainting.Types.ShotType.FinPage }), "the final page");
        var size = FileScale * PageSize;
        var export = Capture(new()
        {
            ShotType = CapturePainting.Types.ShotType.Shotcut,
            RenderSize = new() { Width = size.X, Height = size.Y },
            IsMask = true,
        });
        Assert.Equal(size, export.Size());
        var shrunk = export.Resize((int)PageSize.X, (int)PageSize.Y);
        var view = Drawing.ReadWindow();
        // The export is compared with the window instead of the reference, whose 3D part is the
        // camera image at page scale.
        var differences = FlatPixels(panels).Count(at => !shrunk[at.X, at.Y].IsNear(view[at.X, at.Y]));
        Assert.InRange(differences, 0, 100);   // the outline of the ball is finer in the export
    });
}
