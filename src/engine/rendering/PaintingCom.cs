using Tovix.Platform;
using VuVOD;

namespace Tovix3.Painting;

/// <summary>The page that is painted or drawn from the scene.</summary>
public sealed class PaintingCom : ComSingleton<PaintingCom>
{
    protected override void Created() => SetSkyPaintingEnbale(true);

    /// <summary>Whether cameras draw the scene's background and grid, whatever the volumes say.</summary>
    public static void SetSkyPaintingEnbale(bool enable) => Drawing.Volumes.Get<SkyPainting>().isOpen.Fix(enable);
}
