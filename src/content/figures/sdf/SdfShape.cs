using System.Numerics;

namespace Tovix.Content;

/// <summary>A shape defined by its signed distance. Lengths are in centimetres.</summary>
abstract class SdfShape
{
    protected const float Unbounded = 1e6f;

    /// <summary>The centre of a bounding sphere, which lets callers skip distant shapes.</summary>
    public Vector3 Center { get; protected init; }
    public float BoundingRadius { get; protected init; } = Unbounded;

    /// <summary>The approximate distance to the surface; negative inside.</summary>
    public abstract float Distance(Vector3 p);

    /// <summary>The smooth minimum of two distances: their union with a fillet of the given width.</summary>
    public static float SmoothMin(float a, float b, float width)
    {
        if (width <= 0) return MathF.Min(a, b);
        var overlap = MathF.Max(width - MathF.Abs(a - b), 0) / width;
        return MathF.Min(a, b) - overlap * overlap * width * 0.25f;
    }
}
