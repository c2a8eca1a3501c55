using System.Numerics;

namespace Tovix.Platform;

/// <summary>The UI theme: colours, font sizes and corner radii.</summary>
public static class Look
{
    public static readonly Vector4 Black = Grey(0x10);
    public static readonly Vector4 Dark = Grey(0x3D);
    public static readonly Vector4 Lit = Grey(0x7D);
    public static readonly Vector4 White = Vector4.One;
    public static readonly Vector4 Violet = new(0x8A / 255f, 0x57 / 255f, 0xF5 / 255f, 1);
    /// <summary>The background of a group of controls.</summary>
    public static readonly Vector4 Plate = Black with { W = 0.85f };
    /// <summary>A control's inner outline, which separates black cells from a dark scene.</summary>
    public static readonly Vector4 Line = new(1, 1, 1, 0.1f);
    public static readonly Vector4 DisabledText = new(1, 1, 1, 0.4f);

    // Opacity of the white highlight on a control.
    public const float Hover = 0.08f;
    public const float Pressed = 0.16f;

    public const float TextSize = 24;
    public const float HeadingSize = 31;
    public const float SmallestSize = 18;
    public const float Corner = 12;
    public const float PlateCorner = 23;

    static Vector4 Grey(int value) => new(value / 255f, value / 255f, value / 255f, 1);
}

/// <summary>The layout grid for rows and columns of buttons, in canvas units.</summary>
public static class Grid
{
    public const float Cell = 81.56f;
    public const float Gap = 10.869f;
    public const float Step = Cell + Gap;
    public const float Bar = 1125;

    /// <summary>The width of that many cells, including the gaps between them.</summary>
    public static float Wide(int cells) => cells * Step - Gap;
}
