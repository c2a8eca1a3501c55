using System.Numerics;
using SkiaSharp;

namespace RuruzAdi;

/// <summary>A side of the figure, from its own point of view.</summary>
enum BodySide { Middle, Left, Right }

/// <summary>The left side is cool and the right side is warm, in every diagram.</summary>
static class SideColors
{
    public static Vector4 Accent(this BodySide side) => side switch
    {
        BodySide.Left => new(0.33f, 0.72f, 1, 1),
        BodySide.Right => new(1, 0.62f, 0.24f, 1),
        _ => new(0.95f, 0.95f, 0.95f, 1),
    };

    public static SKColor Skin(this BodySide side) => side switch
    {
        BodySide.Left => new(0xA9, 0xC2, 0xDA),
        BodySide.Right => new(0xE3, 0xC0, 0x9E),
        _ => new(0xCE, 0xC8, 0xC2),
    };

    public static SKColorF ToSkia(this Vector4 color) => new(color.X, color.Y, color.Z, color.W);
}
