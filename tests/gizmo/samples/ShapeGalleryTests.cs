/*
 * Checks that what an exhibit draws agrees with what the pointer can hit, that hovering lights it
 * completely, that the wall fits the window, and that exhibits at rest cost nothing. The per-pixel
 * tests take exhibits one by one from CloseUps, which isolates and frames each, and compare sets
 * of pixel coordinates from the picture with those from rays. Changes to the window, camera and
 * enabled gizmos stay in force for the rest of a test.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public class ShapeGalleryTests : BenchTest
{
    const int Side = 120;

    static List<Exhibit> Exhibits => Bench.Object.Get<ShapeGallery>()!.Exhibits;

    /// <summary>The exhibits with something to hover, one at a time, each filling the picture.</summary>
    static IEnumerable<Exhibit> CloseUps(Vector3 from)
    {
        // As an iterator, this runs nothing until the caller's loop starts, and resumes after the
        // yield only when the next exhibit is requested. Finish with an exhibit before that,
        // because the next round disables its gizmo; collecting them in a list first would leave
        // just the last one enabled.
        Screen.Resize(Side, Side);
        Frames();
        // Labels would count as drawn pixels that no ray hits.
        foreach (var label in Bench.Object.Transform.Children.OfType<RectNode>()) label.Object.Active = false;
        foreach (var exhibit in Exhibits.Where(exhibit => exhibit.Name is not ("Rotation arcs" or "Scale guide")))
        {
            foreach (var other in Exhibits) other.Gizmo.SetEnabled(other == exhibit);
            Bench.LookFrom(exhibit.Center + Vector3.Normalize(from) * 4, exhibit.Center);
            // Outside the picture, so that the pointer does not light the exhibit before the test
            // wants it to.
            MoveTo(new(-100));
            Frames();
            yield return exhibit;
        }
    }

    /// <summary>
    /// Numbers the pixels row by row: with a side of 120, i = 125 gives x = 5, y = 1.
    /// </summary>
    static HashSet<(int X, int Y)> PixelsWhere(Func<int, int, bool> test) =>
        [.. Enumerable.Range(0, Side * Side).Select(i => (X: i % Side, Y: i / Side)).Where(pixel => test(pixel.X, pixel.Y))];

    static HashSet<(int X, int Y)> Drawn()
    {
        var picture = Drawing.ReadWindow();
        // Brightness is the length of the colour without alpha, so a grey of 0.03 per channel
        // (length 0.052) just counts as drawn.
        return PixelsWhere((x, y) => picture[x, y].AsVector3().Length() > 0.05f);
    }

    /// <summary>
    /// Counts the pixels that have none of the others in the square around them. A reach of 1
    /// searches 3 by 3 pixels, a reach of 5 searches 11 by 11, so diagonal neighbours count as
    /// near.
    /// </summary>
    static int CountFartherThan(int reach, HashSet<(int X, int Y)> pixels, HashSet<(int X, int Y)> others)
    {
        var steps = Enumerable.Range(-reach, 2 * reach + 1).ToArray();
        return pixels.Count(p => !others.Contains(p) && !steps.Any(dx => steps.Any(dy => others.Contains((p.X + dx, p.Y + dy)))));
    }

    [Theory]
    [InlineData(0, 0, -1)]
    [InlineData(1, -0.7f, 1.2f)]
    public void The_lit_pixels_are_those_whose_ray_hits(float x, float y, float z) => Run(() =>
    {
        var faults = new List<string>();
        foreach (var exhibit in CloseUps(new(x, y, z)))
        {
            var drawn = Drawn();
            var taken = PixelsWhere((x, y) => exhibit.Gizmo.GetAllHandlesHoverData(Camera.RayAt(new(x + 0.5f, y + 0.5f))).Count > 0);
            // Lines have a tolerance, and a round torus is hit as a washer. Most wire forms are hit as solids.
            var reach = exhibit.Name.Split(' ', ',')[0] is "Line" or "Segment" or "Torus" || exhibit.IsWire ? 5 : 1;
            var hasOutlineTest = exhibit.Name is "Circle" or "Quad" or "Polygon" or "Square" or "Disc";
            var untaken = CountFartherThan(1, drawn, taken);
            // A wire form that is hit as a solid is also hit in its empty middle, so this
            // direction makes sense only for solids and for shapes whose outline is tested.
            var undrawn = exhibit.IsWire && !hasOutlineTest ? 0 : CountFartherThan(reach, taken, drawn);
            // The tip of a sharp corner may be too thin to contain the center of a pixel.
            if (drawn.Count < 50 || untaken + undrawn > 2)
                faults.Add($"{exhibit.Group}, {exhibit.Name}, wire {exhibit.IsWire}: {untaken} not hit, {undrawn} not drawn");
        }
        Assert.True(faults.Count == 0, string.Join("\n", faults));
    }, ShapeGallery.Build);

    [Fact]
    public void All_of_an_exhibit_lights_up_under_the_pointer() => Run(() =>
    {
        // The ball's border has a colour of its own.
        foreach (var exhibit in CloseUps(-Vector3.UnitZ).Where(exhibit => exhibit.Name != "Ball"))
        {
            var drawn = Drawn().ToList();
            // Yellow means that red and green both exceed blue by half: (0.9, 0.8, 0.2) passes as
            // 0.8 > 0.3, while white and black fail.
            int CountYellow(Pixels picture) => drawn.Count(p => picture[p.X, p.Y] is var c && Math.Min(c.X, c.Y) > 1.5f * c.Z);
            // Pixels on the rim may be drawn without being hit, so the pointer goes to the first
            // one whose ray does hit.
            var (x, y) = drawn.First(p => exhibit.Gizmo.GetAllHandlesHoverData(Camera.RayAt(new(p.X + 0.5f, p.Y + 0.5f))).Count > 0);
            MoveTo(new(x + 0.5f, y + 0.5f));
            Assert.True(CountYellow(Drawing.ReadWindow()) == drawn.Count, $"{exhibit.Group}, {exhibit.Name} is not lit");
            MoveTo(new(-100));
            Assert.True(CountYellow(Drawing.ReadWindow()) == 0, $"{exhibit.Group}, {exhibit.Name} stays lit");
        }
    }, ShapeGallery.Build);

    [Theory]
    [InlineData(300, 600), InlineData(900, 200)]
    public void The_wall_is_refitted_to_a_resized_window(int width, int height) => Run(() =>
    {
        Screen.Resize(width, height);
        Frames(2);
        var cells = RectEx.FromPoints(Exhibits.Select(exhibit => PixelOf(exhibit.Center) / Screen.Size));
        Assert.True(new Rect(0, 0, 1, 1).ContainsAllPoints(cells.GetCornerPoints()));
        // The centres must also spread over at least 0.6 of the window in one direction, or a tiny
        // wall would pass.
        Assert.InRange(Math.Max(cells.Size.X, cells.Size.Y), 0.6f, 1);
    }, ShapeGallery.Build);

    [Fact]
    public void At_rest_the_parts_neither_redraw_nor_allocate() => Run(() =>
    {
        var redraws = 0;
        Camera.Guides += _ => redraws++;
        Frames(30);
        // Redraws during the first 30 frames are forgiven; only the ten that follow count.
        redraws = 0;
        Frames(10);
        Assert.Equal(0, redraws);
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < Exhibits.Count; i++) Exhibits[i].Gizmo.OnUpdateBegin_SystemCall();
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }, ShapeGallery.Build);
}
