using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class DrawingTests
{
    [Fact]
    public void APictureKeepsItsCornersThroughTextureBlitAndFile() => Stage.Run(() =>
    {
        var corners = new Pixels(2, 2);
        (corners[0, 0], corners[1, 0], corners[0, 1], corners[1, 1]) =
            (new(1, 0, 0, 1), new(0, 1, 0, 1), new(0, 0, 1, 1), new(1, 1, 1, 0.5f));
        var to = RenderTexture.Take(8, 8, Format.Byte);
        Drawing.Blit(new Texture(corners) { Filter = Filter.Sharp }, to);
        var back = Pixels.Decode(to.Read().ToPng())!;
        foreach (var (x, y) in new[] { (0, 0), (1, 0), (0, 1), (1, 1) })
            Assert.Equal(corners[x, y], back[x * 7, y * 7]);
        to.Release();
    });
}
