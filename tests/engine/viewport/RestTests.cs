/*
 * Drags the view once, lets it come to rest, and then records the bytes that the current thread
 * allocates in each of 100 frames.
 */
using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class RestTests : ViewTest
{
    [Fact]
    public void A_view_at_rest_allocates_almost_nothing() => Run(() =>
    {
        StartInterface();
        var fixedQuality = Quality.Fixed;
        Quality.Fixed = null;   // a fixed quality redraws every frame
        try
        {
            Drag(Middle, Middle + new System.Numerics.Vector2(50, 0));
            Frames(200);
            var allocated = new long[100];
            for (var i = 0; i < allocated.Length; i++)
            {
                var before = GC.GetAllocatedBytesForCurrentThread();
                Frames();
                allocated[i] = GC.GetAllocatedBytesForCurrentThread() - before;
            }
            // The limit is on the sum, 20 bytes a frame on average, so a rare small allocation
            // passes.
            Assert.True(allocated.Sum() <= 2000, "bytes by frame: " + string.Join(" ", allocated));
        }
        finally { Quality.Fixed = fixedQuality; }
    });
}
