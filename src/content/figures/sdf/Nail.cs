using System.Numerics;

namespace Tovix.Content;

/// <summary>The column that stands on a digit's nail. Its outline is a rounded rectangle.</summary>
sealed class Nail : SdfShape
{
    readonly Vector3 along;
    readonly Vector3 across;
    readonly Vector3 up;
    readonly float halfLength;
    readonly float halfWidth;
    readonly float halfHeight;
    readonly float start;   // along the nail

    /// <param name="origin">The point that positions are relative to.</param>
    /// <param name="isTip">Whether the shape is only the free edge of the nail.</param>
    public Nail(Digit digit, Vector3 origin, bool isTip = false)
    {
        (along, across, up) = digit.Axes(3);
        var from = digit[2];
        var tip = digit[3];
        var radius = (from.W + tip.W) / 2;
        var isToe = digit.Limb == "Foot";
        halfWidth = radius * (isToe ? 0.7f : 0.78f);
        halfLength = radius * (isToe ? 0.66f : 0.95f);
        halfHeight = radius * (isToe ? 0.62f : 0.78f);
        start = isTip ? 0.8f * halfLength : -halfLength;
        // The nail of a bent toe is further from its tip.
        Center = Vector3.Lerp(from.AsVector3(), tip.AsVector3(), 1 + 0.35f * along.Y) + up * radius - origin;
        BoundingRadius = 2 * radius;
    }

    public override float Distance(Vector3 p)
    {
        p -= Center;
        var x = MathF.Abs(Vector3.Dot(p, along)) / halfLength;
        var y = MathF.Abs(Vector3.Dot(p, across)) / halfWidth;
        var outline = (MathF.Cbrt(x * x * x + y * y * y) - 1) * halfWidth;
        return MathF.Max(MathF.Max(outline, start - Vector3.Dot(p, along)), MathF.Abs(Vector3.Dot(p, up)) - halfHeight);
    }
}

/// <summary>The union of several shapes.</summary>
sealed class Union : SdfShape
{
    readonly SdfShape[] shapes;

    public Union(SdfShape[] shapes)
    {
        this.shapes = shapes;
        Center = shapes.Aggregate(Vector3.Zero, (sum, s) => sum + s.Center) / shapes.Length;
        BoundingRadius = shapes.Max(s => (s.Center - Center).Length() + s.BoundingRadius);
    }

    public override float Distance(Vector3 p)
    {
        var nearest = float.MaxValue;
        foreach (var shape in shapes) nearest = MathF.Min(nearest, shape.Distance(p));
        return nearest;
    }
}
