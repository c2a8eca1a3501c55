using Xunit;

namespace Tovix.Tests;

static class Eventually
{
    /// <summary>Waits for another thread or process. The timeout only keeps a failing test from hanging.</summary>
    public static void True(Func<bool> condition) => Assert.True(SpinWait.SpinUntil(condition, TimeSpan.FromSeconds(30)), "Timed out");
}
