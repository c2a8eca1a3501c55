using Tovix.Platform;
using Tovix3.Painting;

namespace Tovix3;

// Where a page lies in the window: as large as a box allows that leaves room for the menus, in the middle.
public sealed partial class Tovix3TestCom
{
    /// <summary>Left for the next test page, which takes it.</summary>
    public static OpenPainting? rstOpenPaintingMsg { get; private set; }

    static bool IsPortrait => Screen.Size.Y > Screen.Size.X;

    /// <summary>The open page, or its panel that is worked on; without a page a rectangle without size.</summary>
    public Rect ResizePagesize()
    {
        var painting = PaintingCom.Get;
        if (painting.tempPaintingMsg is not { } page) return default;
        return forcusMode ? Fit((int)painting.curGridRect.Size.X, (int)painting.curGridRect.Size.Y)
            : Fit((int)(page.OriginSize?.Width ?? 0), (int)(page.OriginSize?.Height ?? 0));
    }

    public static Rect ResizePagesizeLandscape(int w, int h) => Fit(w, h, new(0.91f, 0.82f));
    public static Rect ResizePagesizePortrait(int w, int h) => Fit(w, h, new(0.82f, 0.84f));

    static Rect Fit(int w, int h) => IsPortrait ? ResizePagesizePortrait(w, h) : ResizePagesizeLandscape(w, h);

    static Rect Fit(int w, int h, System.Numerics.Vector2 part)
    {
        if (w <= 0 || h <= 0) return default;
        var (box, aspect) = (Screen.Size * part, (float)w / h);
        var size = aspect > box.X / box.Y ? box with { Y = box.X / aspect } : box with { X = aspect * box.Y };
        return new((Screen.Size - size) / 2, size);
    }

    /// <summary>The next test page is an empty one of this shape.</summary>
    public static void SetOpenPaintingMsgByRestart(int w, int h)
    {
        var size = Fit(w, h).Size;
        rstOpenPaintingMsg = new()
        {
            TovixLayer = new(),
            PageSize = new() { Width = size.X, Height = size.Y },
            OriginSize = new() { Width = size.X, Height = size.Y },
        };
    }
}
