/*
 * Checks that a reused BackgroundLoop runs its body once for each index between Start and Join,
 * and that Join throws what the body threw and leaves the loop usable.
 */
using Xunit;

namespace Tovix.Platform.Tests;

public sealed class BackgroundLoopTests
{
    [Fact]
    public void Every_index_runs_once_in_each_of_many_loops()
    {
        var runs = new int[40];
        var loop = new BackgroundLoop(i => Interlocked.Increment(ref runs[i]));
        for (var round = 0; round < 20_000; round++)
        {
            // 7 and 40 share no factor, so the counts pass through all values from 0 to 39, the
            // empty loop included.
            var count = round * 7 % runs.Length;
            loop.Start(count);
            loop.Join();
            for (var i = 0; i < runs.Length; i++) Assert.Equal(i < count ? 1 : 0, runs[i]);
            Array.Clear(runs);
        }
    }

    [Fact]
    public void A_failure_reaches_the_caller_and_spares_the_next_loop()
    {
        var isBroken = true;
        var loop = new BackgroundLoop(i =>
        {
            if (isBroken && i == 3) throw new InvalidOperationException("third");
        });
        loop.Start(8);
        Assert.Equal("third", Assert.Throws<InvalidOperationException>(loop.Join).Message);
        isBroken = false;
        loop.Start(8);
        loop.Join();
    }
}
