using Tovix.Platform;
using VuVOD;

namespace Tovix3.Painting;

/// <summary>Holds the state of the open painting or manga page.</summary>
public sealed partial class PaintingCom : ComSingleton<PaintingCom>
{
    protected override void Created()
    {
        On<CapturePainting>(Method.CapturePainting, CapturePainting);
        SetSkyPaintingEnbale(true);
    }

    /// <summary>Forces the scene's background and grid on or off for all cameras, regardless of the volumes.</summary>
    public static void SetSkyPaintingEnbale(bool enable) => Drawing.Volumes.Get<SkyPainting>().isOpen.Fix(enable);

    /// <summary>The message that opened the current page; null when no page is open.</summary>
    public OpenPainting? tempPaintingMsg { get; private set; }
    /// <summary>The manga panel being edited, in page pixels.</summary>
    public Rect curGridRect { get; private set; }

    public bool IsManga => tempPaintingMsg is { Type: OpenPainting.Types.PaintingType.Manga };
    public bool IsDepthCut => tempPaintingMsg is { IsNeedBlend: true };

    /// <summary>
    /// Creates a black mask with a transparent rectangle in its centre. The mask has the size of the screen when
    /// <paramref name="isDefault"/> is set or no page is open, otherwise that of the page.
    /// </summary>
    public Texture CreateHollowOutImage(int width, int height, bool isDefault, float opacity)
    {
        var size = !isDefault && tempPaintingMsg?.PageSize is { } page ? new(page.Width, page.Height) : Screen.Size;
        var maskWidth = (int)size.X;
        var maskHeight = (int)size.Y;
        var rgba = new byte[maskWidth * maskHeight * 4];
        var (left, bottom) = ((maskWidth - width) * 0.5f, (maskHeight - height) * 0.5f);
        for (var y = 0; y < maskHeight; y++)
            for (var x = 0; x < maskWidth; x++)
                if (x + 0.5f < left || x + 0.5f > left + width || y + 0.5f < bottom || y + 0.5f > bottom + height)
                    rgba[(y * maskWidth + x) * 4 + 3] = (byte)(Math.Clamp(opacity, 0, 1) * 255);
        return new(new Pixels(maskWidth, maskHeight, rgba), name: "HollowOutMask");
    }
}
