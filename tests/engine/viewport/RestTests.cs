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
            var asked = new long[100];
            for (var i = 0; i < asked.Length; i++)
            {
                var before = GC.GetAllocatedBytesForCurrentThread();
                Frames();
                asked[i] = GC.GetAllocatedBytesForCurrentThread() - before;
            }
            Assert.True(asked.Sum() <= 2000, "bytes by frame: " + string.Join(" ", asked));
        }
        finally { Quality.Fixed = fixedQuality; }
    });
}
