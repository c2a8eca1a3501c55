/*
 * Makes and alters RGBA colours held as Vector4, with byte channels scaled so that 255 becomes 1.
 */
namespace Zarn;

public static class ColorEx
{
    public static Vector4 FromByteValues(byte r, byte g, byte b, byte a) => new Vector4(r, g, b, a) * (1 / 255f);
    public static Vector4[] GetFilledColorArray(int length, Vector4 color) => [.. Enumerable.Repeat(color, length)];
    public static Vector4 KeepAllButAlpha(this Vector4 color, float alpha) => color with { W = alpha };
}
