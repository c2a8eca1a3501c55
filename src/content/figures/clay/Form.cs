using System.Numerics;

namespace Tovix.Content;

/// <summary>A soft solid. Lengths are centimetres.</summary>
abstract class Form
{
    protected const float Endless = 1e6f;

    /// <summary>With <see cref="Reach"/> a ball around it, so that forms far away need not be asked.</summary>
    public Vector3 Center { get; protected init; }
    public float Reach { get; protected init; } = Endless;

    /// <summary>To the surface, about; negative inside.</summary>
    public abstract float Distance(Vector3 p);

    /// <summary>The nearer of two, joined by a fillet of that width.</summary>
    public static float Join(float a, float b, float width)
    {
        if (width <= 0) return MathF.Min(a, b);
        var near = MathF.Max(width - MathF.Abs(a - b), 0) / width;
        return MathF.Min(a, b) - near * near * width * 0.25f;
    }
}
