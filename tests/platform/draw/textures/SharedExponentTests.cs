/*
 * Checks that a color packed and unpacked by SharedExponent stays within a rounding error set by
 * its brightest channel.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class SharedExponentTests
{
    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(1, 0.5f, 0.25f)]
    [InlineData(0.9999f, 0.3f, 0)]   // rounds up to the next exponent
    [InlineData(0.001f, 0.0004f, 0.0007f)]
    [InlineData(3.7f, 0.02f, 900)]
    public void A_color_keeps_nine_bits_of_its_brightest_channel(float red, float green, float blue)
    {
        var color = new Vector3(red, green, blue);
        var error = Vector3.Abs(color - SharedExponent.Unpack(SharedExponent.Pack(color)));
        // With nine bits the brightest channel spans at least 256 steps, so half a step is at most
        // 1/512 of it.
        var brightest = Math.Max(red, Math.Max(green, blue));
        Assert.True(Math.Max(error.X, Math.Max(error.Y, error.Z)) <= brightest / 510, $"{color} is off by {error}");
    }

    /// <summary>
    /// The largest value is 511 * 128 = 65408; in steps of 128, 1000 becomes 8 * 128 = 1024.
    /// </summary>
    [Fact]
    public void Colors_out_of_range_are_clamped() =>
        Assert.Equal(new(65408, 0, 1024), SharedExponent.Unpack(SharedExponent.Pack(new(float.PositiveInfinity, -3, 1000))));
}
