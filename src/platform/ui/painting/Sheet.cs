using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>
/// A sequence of graphics painted on the CPU and cached in a texture, top row first. Only the dirty rectangle is repainted and
/// uploaded. Pixels are premultiplied, and no colour space conversion is applied: #3D3D3D stays #3D3D3D.
/// </summary>
sealed unsafe class Sheet : IDisposable
{
    /// <summary>The platform's native byte order, usually BGRA. Skia is many times faster with it.</summary>
    public static readonly SKColorType Order = SKImageInfo.PlatformColorType;

    // The sheet grows in large steps, so that opening a menu row rarely reallocates it.
    const int GrowthStep = 128;
    // The resolution of the filled regions.
    const int TileSize = 16;

    readonly List<Rect> filled = [];
    bool[] tiles = [];

    byte* pixels;
    SKSurface? surface;
    Rect dirty;
    Rect pendingUpload;

    public List<Graphic> Graphics { get; } = [];

    /// <summary>The part of the window that it covers, in whole pixels.</summary>
    public Rect Area { get; private set; }
    public Texture Texture { get; } = new("interface");
    int Width => (int)Area.Size.X;
    int Height => (int)Area.Size.Y;

    /// <summary>The total number of pixels painted by all sheets since startup.</summary>
    public static long PixelsPainted { get; private set; }

    public void Invalidate(Rect area) => dirty = dirty.Join(area);

    /// <summary>The regions that contain graphics. The rest, usually the middle of the window, is skipped when compositing.</summary>
    public ReadOnlySpan<Rect> Filled => CollectionsMarshal.AsSpan(filled);

    /// <summary>Resizes the sheet to cover its graphics and updates the filled regions.</summary>
    public void Fit()
    {
        FitArea();
        FindFilled();
    }

    void FindFilled()
    {
        filled.Clear();
        var columns = (Width + TileSize - 1) / TileSize;
        var rows = (Height + TileSize - 1) / TileSize;
        if (tiles.Length < columns * rows) tiles = new bool[columns * rows];
        Array.Clear(tiles);
        foreach (var graphic in Graphics)
        {
            var visible = graphic.Placement.Visible.Intersect(Area);
            if (visible.Size.X <= 0 || visible.Size.Y <= 0) continue;
            var low = (visible.Min - Area.Min) / TileSize;
            var high = (visible.Max - Area.Min) / TileSize;
            for (var y = (int)low.Y; y < Math.Min(rows, high.Y); y++)
                for (var x = (int)low.X; x < Math.Min(columns, high.X); x++) tiles[y * columns + x] = true;
        }
        for (var y = 0; y < rows; y++)
            for (var x = 0; x < columns; x++)
            {
                var start = x;
                while (x < columns && tiles[y * columns + x]) x++;
                var run = new Rect(Area.Min + new Vector2(start, y) * TileSize, new Vector2(x - start, 1) * TileSize);
                if (x > start) AddFilled(run.Intersect(Area));
            }
    }

    // Merges vertically adjacent runs of the same width.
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
        foreach (var graphic in Graphics) need = need.Join(graphic.Placement.Visible);
        var window = new Rect(Vector2.Zero, Canvas.WindowPx);
        if (Width > 0 && Area.Intersect(need) == need && Area.Intersect(window) == Area) return;
        need = need.Join(Area.Intersect(window));
        var low = Floor(need.Min / GrowthStep) * GrowthStep;
        Resize(new Rect(low, Ceiling((need.Max - low) / GrowthStep) * GrowthStep).Intersect(window));
    }

    void Resize(Rect area)
    {
        Dispose();
        Area = dirty = area;
    }

    SKSurface CreateSurface()
    {
        pixels = (byte*)NativeMemory.Alloc((nuint)(Width * Height * 4));
        return SKSurface.Create(new SKImageInfo(Width, Height, Order, SKAlphaType.Premul), (nint)pixels, Width * 4);
    }

    public void Paint()
    {
        if (dirty.Size.X <= 0 || Width < 1 || Height < 1) return;
        surface ??= CreateSurface();
        var low = Floor(dirty.Min);
        var part = new Rect(low, Ceiling(dirty.Max) - low).Intersect(Area);
        dirty = default;
        if (part.Size.X <= 0 || part.Size.Y <= 0) return;
        PixelsPainted += (long)(part.Size.X * part.Size.Y);
        pendingUpload = pendingUpload.Join(part);

        var c = surface.Canvas;
        c.Save();
        c.ClipRect(ToSheetSpace(part));
        c.Clear(SKColors.Transparent);
        foreach (var graphic in Graphics)
        {
            var visible = graphic.Placement.Visible.Intersect(part);
            if (visible.Size.X > 0 && visible.Size.Y > 0) Paint(c, graphic);
        }
        c.Restore();
    }

    void Paint(SKCanvas c, Graphic graphic)
    {
        var placement = graphic.Placement;
        var depth = c.Save();
        c.ClipRect(ToSheetSpace(placement.Visible));
        var size = graphic.Node.Size;
        var toWorld = graphic.Node.LocalToWorld;
        if (toWorld is { M12: 0, M21: 0, M11: > 0, M22: > 0 })
        {
            var corner = ToSheetSpace(placement.Box);
            c.Translate(corner.Left, corner.Top);
            c.Scale(toWorld.M11, toWorld.M22);
            size = placement.Box.Size / new Vector2(toWorld.M11, toWorld.M22);
        }
        else c.Concat(MatrixOf(graphic.Node.Box, toWorld));
        try { graphic.Paint(c, new(0, 0, size.X, size.Y)); }
        catch (Exception e) { Log.Error($"{graphic} could not be painted", e); }
        c.RestoreToCount(depth);
    }

    // Maps the graphic's units to the sheet's pixels; both have their origin at the upper left.
    SKMatrix MatrixOf(Rect box, in Matrix4x4 m)
    {
        var corner = Vector2.Transform(new Vector2(box.Min.X, box.Max.Y), m);
        return new(m.M11, -m.M21, corner.X - Area.Min.X, -m.M12, m.M22, Area.Max.Y - corner.Y, 0, 0, 1);
    }

    SKRect ToSheetSpace(Rect pixels) =>
        new(pixels.Min.X - Area.Min.X, Area.Max.Y - pixels.Max.Y, pixels.Max.X - Area.Min.X, Area.Max.Y - pixels.Min.Y);

    /// <summary>Uploads the repainted region to the texture.</summary>
    public void Upload()
    {
        if (pendingUpload.Size.X <= 0 || surface == null) return;
        var x = (int)(pendingUpload.Min.X - Area.Min.X);
        var y = (int)(Area.Max.Y - pendingUpload.Max.Y);
        Texture.Write(Width, Height, x, y, (int)pendingUpload.Size.X, (int)pendingUpload.Size.Y, pixels + (y * Width + x) * 4, Width);
        pendingUpload = default;
    }

    /// <summary>The premultiplied colour at a window pixel; transparent outside the sheet, and undefined after a release.</summary>
    public Vector4 this[int x, int y]
    {
        get
        {
            if (!Area.Contains(new(x, y)) || pixels == null) return default;
            var at = pixels + (((int)Area.Max.Y - 1 - y) * Width + x - (int)Area.Min.X) * 4;
            return (Order == SKColorType.Bgra8888 ? new Vector4(at[2], at[1], at[0], at[3]) : new(at[0], at[1], at[2], at[3])) / 255;
        }
    }

    /// <summary>Frees the memory in which graphics are painted. The texture keeps them.</summary>
    public void ReleasePixels()
    {
        if (pendingUpload.Size.X > 0) return;
        surface?.Dispose();
        surface = null;
        NativeMemory.Free(pixels);
        pixels = null;
    }

    public void Dispose()
    {
        pendingUpload = default;
        ReleasePixels();
        Area = default;
        dirty = default;
    }

    static Vector2 Floor(Vector2 v) => new(MathF.Floor(v.X), MathF.Floor(v.Y));
    static Vector2 Ceiling(Vector2 v) => new(MathF.Ceiling(v.X), MathF.Ceiling(v.Y));
}
