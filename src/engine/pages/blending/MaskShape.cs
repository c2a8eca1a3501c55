namespace Tovix3.Painting;

/// <summary>The part of a quadrilateral that lies inside another, or outside it.</summary>
readonly record struct MaskShape(MaskQuad Quad, MaskQuad Clip = default, bool IsOutsideClip = false);
