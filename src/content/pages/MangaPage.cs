/*
 * Lays out a 1200 by 1700 page of slanted panels and paints their layers in code. Build only
 * registers the painters with a PageBuilder; they run later, when PaintPictures is enumerated,
 * each on a canvas of its own and possibly in parallel. So they share only fields that nobody
 * changes, and those that need chance create their own Random with a fixed seed, which keeps the
 * pictures repeatable. They draw in page pixels, so moving a panel means changing the numbers in
 * its painter too.
 */
using SkiaSharp;
using static Tovix.Content.Ink;

namespace Tovix.Content;

/// <summary>Three panels: a town at night, the 3D image among speed lines, and a cat that has seen it all before.</summary>
static class MangaPage
{
    /// <summary>
    /// Corners run clockwise from the upper left. They serve as the panel's mask and as its border.
    /// Facing edges share a slant, which keeps the gutter 26 pixels high: 450 to 476 on the left,
    /// 380 to 406 on the right.
    /// </summary>
    static readonly SKPoint[] townPanel = [new(60, 60), new(1140, 60), new(1140, 380), new(60, 450)];
    static readonly SKPoint[] actionPanel = [new(60, 476), new(1140, 406), new(1140, 1290), new(60, 1230)];
    static readonly SKPoint[] catPanel = [new(60, 1256), new(1140, 1316), new(1140, 1640), new(60, 1640)];
    static readonly SKPoint impact = new(590, 830);

    public static PageBuilder Build()
    {
        var page = new PageBuilder(1200, 1700);
        page.AddPanel(townPanel, page.Layer("town", PaintTown));
        // Layers go from back to front: the lines stay behind the figures, while the tone and the
        // shout lie over them.
        page.AddPanel(actionPanel,
            page.Layer("speed-lines", PaintSpeedLines),
            PageBuilder.Render,
            page.Layer("tone", PaintGroundTone, PageBuilder.Multiply),
            page.Layer("shout", PaintShout));
        page.AddPanel(catPanel, page.Layer("cat", PaintCat));
        // The borders come last and on the whole paper, because half of each 7 pixel stroke lies
        // outside its panel.
        page.AddPanel(page.Corners, page.Layer("borders", PaintBorders));
        return page;
    }

    static void PaintBorders(SKCanvas canvas)
    {
        foreach (var panel in new[] { townPanel, actionPanel, catPanel }) canvas.DrawPath(Polygon(panel), Pen(SKColors.Black, 7));
    }

    static void PaintTown(SKCanvas canvas)
    {
        var moon = new SKPoint(330, 190);
        // The smaller of two shares wins: one fades from 0.65 at the top to nothing at y = 400,
        // the other leaves a halo around the moon. Negative shares draw no dots.
        canvas.DrawTone(new(60, 60, 1140, 450), SKColors.Black,
            at => MathF.Min((400 - at.Y) / 520, (SKPoint.Distance(at, moon) - 70) / 330));
        canvas.DrawCircle(moon, 78, Fill(SKColors.White));
        canvas.DrawCircle(moon, 78, Pen(SKColors.Black, 3));

        var random = new Random(5);
        for (var left = 40f; left < 1140; left += random.Between(50, 80))
            canvas.DrawOutlined(Polygon(Tower(left, 56, top: random.Between(240, 320) - left / 20)), lineWidthPx: 2);
        // The near row is painted over the far one. Four windows make a tower 4 * 18 + 14 = 86
        // wide, and the step of 82 to 98 lets neighbours overlap by up to 4 pixels or leaves a gap
        // of up to 12.
        for (var left = 50f; left < 1140;)
        {
            var windowsAcross = random.Next(3, 6);
            var top = random.Between(290, 385) - left / 13;
            canvas.DrawPath(Polygon(Tower(left, windowsAcross * 18 + 14, top)), Fill(SKColors.Black));
            canvas.DrawLine(left + 20, top, left + 20, top - random.Between(0, 34), Pen(SKColors.Black, 3));
            for (var y = top + 14; y < 450; y += 22)
                for (var i = 0; i < windowsAcross; i++)
                    if (random.NextSingle() < 0.4f) canvas.DrawRect(left + 11 + i * 18, y, 9, 12, Fill(SKColors.White));
            left += windowsAcross * 18 + random.Between(10, 26);
        }

        canvas.DrawOutlined(Polygon(new(985, 85), new(1112, 85), new(1112, 285), new(985, 285)), lineWidthPx: 3);
        canvas.DrawColumns(new(1048, 185), 38, "那天夜里", "天台上");

        // The feet at 460 lie below the panel's lowest corner at 450, so the bottom outline stays
        // out of view.
        static SKPoint[] Tower(float left, float width, float top) =>
            [new(left, 460), new(left, top), new(left + width, top), new(left + width, 460)];
    }

    static void PaintSpeedLines(SKCanvas canvas)
    {
        canvas.DrawTone(new(60, 400, 1140, 1290), SKColors.Black, static at => (SKPoint.Distance(at, impact) - 380) / 1500);
        // The lines end at three times the radii, 990 by 840, which is beyond the panel's farthest
        // corner.
        canvas.DrawSpeedLines(impact, new(330, 280), count: 300, new Random(2));
    }

    // Grey dots, which are multiplied with the figures.
    static void PaintGroundTone(SKCanvas canvas) =>
        canvas.DrawTone(new(60, 1000, 1140, 1290), new(110, 110, 120), static at => (at.Y - 1040) / 800);

    static void PaintShout(SKCanvas canvas)
    {
        const int Points = 36;
        var centre = new SKPoint(1000, 600);
        var random = new Random(3);
        // Even points reach out and odd ones stay on the ellipse, giving 18 spikes. The query is
        // lazy and draws from random, so it must be enumerated just once.
        var burst = Enumerable.Range(0, Points).Select(i =>
        {
            var reach = i % 2 == 0 ? random.Between(1.2f, 1.45f) : 1;
            return centre + OnEllipse((float)i / Points, new(84 * reach, 132 * reach));
        });
        canvas.DrawOutlined(Polygon([.. burst]));
        canvas.DrawColumns(centre + new SKPoint(0, 4), 68, "看招!");
    }

    static void PaintCat(SKCanvas canvas)
    {
        const float WallTop = 1570;
        canvas.DrawTone(new(60, 1250, 1140, WallTop), SKColors.Black, static at => (at.X - 380) / 2400);
        canvas.DrawOutlined(Polygon(new(40, WallTop), new(1160, WallTop), new(1160, 1660), new(40, 1660)));
        canvas.DrawLine(40, WallTop + 35, 1160, WallTop + 35, Pen(SKColors.Black, 2));
        // Joints alternate between the two courses, so each course has one every 112 pixels,
        // offset by half a brick.
        for (var i = 0; i < 20; i++)
            canvas.DrawLine(70 + i * 56, WallTop + i % 2 * 35, 70 + i * 56, WallTop + i % 2 * 35 + 35, Pen(SKColors.Black, 2));

        // Everything below uses coordinates relative to this point, with negative y above the
        // wall. The wall and tone must be drawn before it; nothing has to be restored, as the
        // canvas serves this layer alone.
        canvas.Translate(440, WallTop);   // the cat is drawn around the point between its paws
        const string Body = "M-72 0C-92-60-62-110-42-132C-78-146-84-186-68-212L-72-268L-28-234Q0-242 28-234L72-268L68-212"
            + "C84-186 78-146 42-132C62-110 92-60 72 0Z";
        canvas.DrawPath(SKPath.ParseSvgPathData(Body), Fill(SKColors.Black));
        canvas.DrawPath(SKPath.ParseSvgPathData("M-60-12C-150-6-170-60-146-100S-140-160-168-168"), Pen(SKColors.Black, 20));
        foreach (var side in new[] { -1, 1 })
        {
            canvas.DrawArc(SKRect.Create(side * 31 - 21, -215, 42, 40), 0, 180, useCenter: true, Fill(SKColors.White));
            // Both pupils are shifted 6 pixels to the right, towards the speech bubble. Their tops
            // vanish in the black fur above the half-closed eyes.
            canvas.DrawOval(side * 31 + 6, -192, 5, 12, Fill(SKColors.Black));
            for (var i = -1; i <= 1; i++) canvas.DrawLine(side * 60, -166 + i * 5, side * 118, -166 + i * 18, Pen(SKColors.Black, 2.5f));
        }
        const string MouthAndLegs = "M-14-156Q-6-150 0-162Q6-150 14-156M-26-60L-22-4M26-60L22-4M0-44V-4";
        canvas.DrawPath(SKPath.ParseSvgPathData(MouthAndLegs), Pen(SKColors.White, 2.5f));

        const string Bubble = "M140-150L222-176C232-232 280-256 330-256C400-256 444-206 444-146S400-36 330-36C270-36 228-80 221-134Z";
        canvas.DrawOutlined(SKPath.ParseSvgPathData(Bubble), lineWidthPx: 3);
        canvas.DrawColumns(new(332, -146), 42, "这两位", "又来了");
    }
}
