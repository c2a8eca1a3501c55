/*
 * Checks clamping in ranges that may cross zero: 330 to 30 keeps 350 and turns 300 into 330.
 */
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class FKLimitTests
{
    [Theory]
    [InlineData(350, 330, 30, 350), InlineData(300, 330, 30, 330), InlineData(60, 330, 30, 30), InlineData(200, 100, 190, 190)]
    public void Angles_are_clamped_across_zero(float angle, float min, float max, float expected) =>
        Assert.Equal(expected, FKLimit.ClampAngle(angle, min, max));
}
