using System.Numerics;

namespace Tovix3.Painting;

/// <summary>Four corners in whole page pixels, two to a vector. The default value covers the whole page.</summary>
readonly record struct MaskQuad(Vector4 Ab, Vector4 Cd)
{
    public static MaskQuad Of(TovixLayer2D? node)
    {
        return node is { Shape: TovixLayer2D.Types.ShapeType.Quad, Mask.Count: >= 8 } ? new(RoundedUp(0), RoundedUp(4)) : default;

        Vector4 RoundedUp(int first) => Vector4.Round(
            new(node.Mask[first], node.Mask[first + 1], node.Mask[first + 2], node.Mask[first + 3]), MidpointRounding.ToPositiveInfinity);
    }
}
