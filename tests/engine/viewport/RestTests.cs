using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class RestTests : ViewTest
{
    [Fact]
    public void A_view_at_rest_asks_for_no_memory() => Run(() =>
    {
        StartInterface();
        var fixedQuality = Quality.Fixed;
        Quality.Fixed = null;   // it draws every frame
        try
        {
            Drag(Middle, Middle + new System.Numerics.Vector2(50, 0));
            Frames(200);
            var before = GC.GetAllocatedBytesForCurrentThread();
            Frames(100);
            Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 2000);
        }
        finally { Quality.Fixed = fixedQuality; }
    });
}
