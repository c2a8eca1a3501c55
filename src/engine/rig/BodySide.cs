using System.Numerics;

namespace Tovix3;

/// <summary>A side of the figure, from its own point of view.</summary>
enum BodySide { Middle, Left, Right }

static class BodySides
{
    public static BodySide Side(this BonePath path) =>
        path == path.Mirrored() ? BodySide.Middle : path.IsLeft() ? BodySide.Left : BodySide.Right;

    /// <summary>The left side is cool and the right side is warm, in the viewport and in every diagram.</summary>
    public static Vector4 Accent(this BodySide side) => side switch
    {
        BodySide.Left => new(0.33f, 0.72f, 1, 1),
        BodySide.Right => new(1, 0.62f, 0.24f, 1),
        _ => new(0.95f, 0.95f, 0.95f, 1),
    };
}
