/*
 * Gives the left side a bluish skin colour, the right a tan one and anything else a warm grey, and
 * converts Vector4 colours for Skia.
 */
using System.Numerics;
using SkiaSharp;
using Tovix3;

namespace RuruzAdi;

/// <summary>The colours of the body diagrams.</summary>
static class SideColors
{
    public static SKColor Skin(this BodySide side) => side switch
    {
        BodySide.Left => new(0xA9, 0xC2, 0xDA),
        BodySide.Right => new(0xE3, 0xC0, 0x9E),
        _ => new(0xCE, 0xC8, 0xC2),
    };

    public static SKColorF ToSkia(this Vector4 color) => new(color.X, color.Y, color.Z, color.W);
}
