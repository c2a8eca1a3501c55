using Tovix.Platform;
using VuVOD;

namespace Tovix3.Painting;

/// <summary>The page that is painted or drawn from the scene.</summary>
public sealed class PaintingCom : ComSingleton<PaintingCom>
{
    protected override void Created() => SetSkyPaintingEnbale(true);

    /// <summary>Whether cameras draw the scene's background and grid, whatever the volumes say.</summary>
    public static void SetSkyPaintingEnbale(bool enable) => Drawing.Volumes.Get<SkyPainting>().isOpen.Fix(enable);

    /// <summary>The open page.</summary>
    public OpenPainting? tempPaintingMsg { get; private set; }
    /// <summary>The panel that is worked on, in pixels of the page.</summary>
    public Rect curGridRect { get; private set; }

    public bool IsManga => tempPaintingMsg is { Type: OpenPainting.Types.PaintingType.Manga };
    public bool IsDepthCut => tempPaintingMsg is { IsNeedBlend: true };

    /// <summary>Black over the whole frame but for a window in its middle. The frame is the screen by default, else the open page.</summary>
    public Texture CreateHollowOutImage(int width, int height, bool isDefault, float opacity)
    {
        var size = !isDefault && tempPaintingMsg?.PageSize is { } page ? new(page.Width, page.Height) : Screen.Size;
        var (across, up) = ((int)size.X, (int)size.Y);
        var rgba = new byte[across * up * 4];
        var (left, bottom) = ((across - width) * 0.5f, (up - height) * 0.5f);
        for (var y = 0; y < up; y++)
            for (var x = 0; x < across; x++)
                if (x + 0.5f < left || x + 0.5f > left + width || y + 0.5f < bottom || y + 0.5f > bottom + height)
                    rgba[(y * across + x) * 4 + 3] = (byte)(Math.Clamp(opacity, 0, 1) * 255);
        return new(new Pixels(across, up, rgba), name: "HollowOutMask");
    }
}
