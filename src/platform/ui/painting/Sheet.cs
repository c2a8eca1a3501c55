using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>
/// A run of plain graphics, painted into memory and kept as a texture whose first row is the top one. Only the rectangle
/// round what has changed is painted and sent again. Pixels are premultiplied and know no colour space: #3D3D3D stays #3D3D3D.
/// </summary>
sealed unsafe class Sheet : IDisposable
{
    /// <summary>The painter is many times faster in the byte order of its platform: mostly blue first.</summary>
    public static readonly SKColorType Order = SKImageInfo.PlatformColorType;

    // Its size goes in such steps, so that a row which opens seldom makes a new one. Also the side of its tiles.
    const int Step = 128;

    readonly List<Rect> filled = [];
    bool[] tiles = [];

    byte* pixels;
    SKSurface? surface;
    Rect dirty, unsent;

    public List<Graphic> Graphics { get; } = [];

    /// <summary>What it covers of the window, in whole pixels.</summary>
    public Rect Area { get; private set; }
    public Texture Texture { get; } = new("interface");
    int Width => (int)Area.Size.X;
    int Height => (int)Area.Size.Y;

    /// <summary>How many pixels were painted since the start, over all sheets.</summary>
    public static long PixelsPainted { get; private set; }

    /// <summary>The smallest that holds both; an empty one holds nothing.</summary>
    public static Rect Join(Rect a, Rect b) => a.Size.X <= 0 ? b : b.Size.X <= 0 ? a : a.Join(b);

    public void Mark(Rect area) => dirty = Join(dirty, area);

    /// <summary>The parts that hold any graphics: the rest, mostly the middle of the window, need not be laid.</summary>
    public IReadOnlyList<Rect> Filled => filled;

    /// <summary>Large enough for its graphics.</summary>
    public void Fit()
    {
        FitArea();
        FindFilled();
    }

    void FindFilled()
    {
        filled.Clear();
        var (columns, rows) = ((Width + Step - 1) / Step, (Height + Step - 1) / Step);
        if (tiles.Length < columns * rows) tiles = new bool[columns * rows];
        Array.Clear(tiles);
        foreach (var graphic in Graphics)
        {
            var seen = graphic.Showing.Seen.Intersect(Area);
            if (seen.Size.X <= 0 || seen.Size.Y <= 0) continue;
            var (low, high) = ((seen.Min - Area.Min) / Step, (seen.Max - Area.Min) / Step);
            for (var y = (int)low.Y; y < Math.Min(rows, high.Y); y++)
                for (var x = (int)low.X; x < Math.Min(columns, high.X); x++) tiles[y * columns + x] = true;
        }
        for (var y = 0; y < rows; y++)
            for (var x = 0; x < columns; x++)
            {
                var start = x;
                while (x < columns && tiles[y * columns + x]) x++;
                if (x > start) AddFilled(new Rect(Area.Min + new Vector2(start, y) * Step, new Vector2(x - start, 1) * Step).Intersect(Area));
            }
    }

    // Equal runs above each other become one.
    void AddFilled(Rect run)
    {
        for (var i = filled.Count - 1; i >= 0; i--)
            if (filled[i].Min.X == run.Min.X && filled[i].Max.X == run.Max.X && filled[i].Max.Y == run.Min.Y)
            {
                filled[i] = filled[i].Join(run);
                return;
            }
        filled.Add(run);
    }

    void FitArea()
    {
        var need = new Rect();
        foreach (var graphic in Graphics) need = Join(need, graphic.Showing.Seen);
        var window = new Rect(Vector2.Zero, Canvas.WindowPx);
        if (surface != null && Area.Intersect(need) == need && Area.Intersect(window) == Area) return;
        need = Join(need, Area.Intersect(window));
        var low = Floor(need.Min / Step) * Step;
        Resize(new Rect(low, Ceiling((need.Max - low) / Step) * Step).Intersect(window));
    }

    void Resize(Rect area)
    {
        Dispose();
        Area = dirty = area;
        if (Width < 1 || Height < 1) return;
        pixels = (byte*)NativeMemory.Alloc((nuint)(Width * Height * 4));
        surface = SKSurface.Create(new SKImageInfo(Width, Height, Order, SKAlphaType.Premul), (nint)pixels, Width * 4);
    }

    public void Paint()
    {
        if (dirty.Size.X <= 0 || surface == null) return;
        var low = Floor(dirty.Min);
        var part = new Rect(low, Ceiling(dirty.Max) - low).Intersect(Area);
        dirty = default;
        if (part.Size.X <= 0 || part.Size.Y <= 0) return;
        PixelsPainted += (long)(part.Size.X * part.Size.Y);
        unsent = Join(unsent, part);

        var c = surface.Canvas;
        c.Save();
        c.ClipRect(Down(part));
        c.Clear(SKColors.Transparent);
        foreach (var graphic in Graphics)
        {
            var seen = graphic.Showing.Seen.Intersect(part);
            if (seen.Size.X > 0 && seen.Size.Y > 0) Paint(c, graphic);
        }
        c.Restore();
    }

    void Paint(SKCanvas c, Graphic graphic)
    {
        var place = graphic.Showing;
        var depth = c.Save();
        c.ClipRect(Down(place.Seen));
        var size = graphic.Node.Size;
        var toWorld = graphic.Node.LocalToWorld;
        if (toWorld is { M12: 0, M21: 0, M11: > 0, M22: > 0 })
        {
            var corner = Down(place.Box);
            c.Translate(corner.Left, corner.Top);
            c.Scale(toWorld.M11, toWorld.M22);
            size = place.Box.Size / new Vector2(toWorld.M11, toWorld.M22);
        }
        else c.Concat(MatrixOf(graphic.Node.Box, toWorld));
        try { graphic.Paint(c, new(0, 0, size.X, size.Y)); }
        catch (Exception e) { Log.Error($"{graphic} could not be painted", e); }
        c.RestoreToCount(depth);
    }

    // From units below the upper left corner of the box to pixels below that of the sheet.
    SKMatrix MatrixOf(Rect box, in Matrix4x4 m)
    {
        var corner = Vector2.Transform(new Vector2(box.Min.X, box.Max.Y), m);
        return new(m.M11, -m.M21, corner.X - Area.Min.X, -m.M12, m.M22, Area.Max.Y - corner.Y, 0, 0, 1);
    }

    SKRect Down(Rect pixels) => new(pixels.Min.X - Area.Min.X, Area.Max.Y - pixels.Max.Y, pixels.Max.X - Area.Min.X, Area.Max.Y - pixels.Min.Y);

    /// <summary>Brings the texture up to date.</summary>
    public void Send()
    {
        if (unsent.Size.X <= 0 || surface == null) return;
        var (x, y) = ((int)(unsent.Min.X - Area.Min.X), (int)(Area.Max.Y - unsent.Max.Y));
        Texture.Write(Width, Height, x, y, (int)unsent.Size.X, (int)unsent.Size.Y, pixels + (y * Width + x) * 4, Width);
        unsent = default;
    }

    /// <summary>The painted colour of a pixel of the window, premultiplied; clear outside.</summary>
    public Vector4 this[int x, int y]
    {
        get
        {
            if (!Area.Contains(new(x, y)) || pixels == null) return default;
            var at = pixels + (((int)Area.Max.Y - 1 - y) * Width + x - (int)Area.Min.X) * 4;
            return (Order == SKColorType.Bgra8888 ? new Vector4(at[2], at[1], at[0], at[3]) : new(at[0], at[1], at[2], at[3])) / 255;
        }
    }

    public void Dispose()
    {
        surface?.Dispose();
        surface = null;
        NativeMemory.Free(pixels);
        pixels = null;
        (Area, dirty, unsent) = (default, default, default);
    }

    static Vector2 Floor(Vector2 v) => new(MathF.Floor(v.X), MathF.Floor(v.Y));
    static Vector2 Ceiling(Vector2 v) => new(MathF.Ceiling(v.X), MathF.Ceiling(v.Y));
}
