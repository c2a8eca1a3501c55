using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// An HDR colour in 32 bits: nine for each channel, and an exponent for all three. That is half the memory of half floats, and in the
/// brightest channel still finer than what a screen shows.
/// </summary>
public static class SharedExponent
{
    const float Max = 65408;

    public static uint Pack(Vector3 color)
    {
        color = Vector3.Clamp(color, Vector3.Zero, new(Max));
        var brightest = Math.Max(color.X, Math.Max(color.Y, color.Z));
        // The addition carries into the exponent where nine bits would round up to the next power of two.
        var exponent = Math.Max((int)(BitConverter.SingleToUInt32Bits(brightest) + (1 << 14) >> 23) - 111, 0);
        var scaled = color * PowerOfTwo(24 - exponent) + new Vector3(0.5f);
        return (uint)scaled.X | (uint)scaled.Y << 9 | (uint)scaled.Z << 18 | (uint)exponent << 27;
    }

    public static Vector3 Unpack(uint packed) =>
        new Vector3(packed & 511, packed >> 9 & 511, packed >> 18 & 511) * PowerOfTwo((int)(packed >> 27) - 24);

    static float PowerOfTwo(int exponent) => BitConverter.Int32BitsToSingle(exponent + 127 << 23);
}
