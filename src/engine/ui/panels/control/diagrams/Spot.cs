using System.Numerics;
using Tovix3;

namespace RuruzAdi;

/// <summary>A button of a diagram.</summary>
/// <param name="Name">What the button posts, and so what it does.</param>
/// <param name="Position">In the coordinates of the drawing.</param>
/// <param name="Caption">Null for a joint. Otherwise the button leads to another view or, with a target, is a drag pad.</param>
/// <param name="Target">The feature that a leader line points at.</param>
readonly record struct Spot(string Name, Vector2 Position, BodySide Side, string? Caption = null, Vector2? Target = null)
{
    /// <summary>The same spot on the other side of the drawing's axis.</summary>
    public Spot Mirrored(string name, BodySide side) =>
        this with { Name = name, Side = side, Position = Position * new Vector2(-1, 1), Target = Target * new Vector2(-1, 1) };
}
