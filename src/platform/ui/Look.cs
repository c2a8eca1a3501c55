using System.Numerics;

namespace Tovix.Platform;

/// <summary>The program's colours and type sizes.</summary>
public static class Look
{
    public static readonly Vector4 Black = Grey(0x10), Dark = Grey(0x3D), Lit = Grey(0x7D), White = Vector4.One;
    public static readonly Vector4 Violet = new(0x8A / 255f, 0x57 / 255f, 0xF5 / 255f, 1);
    /// <summary>Behind a group of controls.</summary>
    public static readonly Vector4 Plate = Black with { W = 0.85f };
    /// <summary>Just inside the edge of a face: keeps black cells apart from a dark scene.</summary>
    public static readonly Vector4 Line = new(1, 1, 1, 0.1f);
    public static readonly Vector4 DisabledText = new(1, 1, 1, 0.07f);

    public const float Hover = 0.08f, Pressed = 0.16f;
    public const float TextSize = 24, HeadingSize = 31, SmallestSize = 18;
    public const float Corner = 12, PlateCorner = 23;

    static Vector4 Grey(int value) => new(value / 255f, value / 255f, value / 255f, 1);
}

/// <summary>The grid that rows and columns of buttons stand on, in units.</summary>
public static class Grid
{
    public const float Cell = 81.56f, Gap = 10.869f, Step = Cell + Gap, Bar = 1125;

    /// <summary>The width of so many cells with the gaps between them.</summary>
    public static float Wide(int cells) => cells * Step - Gap;
}
