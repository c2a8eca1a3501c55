using System.Numerics;

namespace Tovix.Content;

/// <summary>The lines across the inner or outer side of a digit, at its joints. The inner ones are also where it leaves the palm.</summary>
sealed class Creases : SdfShape
{
    const float Web = 0.46f;   // Where a digit leaves the palm, as a part of its first phalanx.

    readonly (Vector3 At, Vector3 Along, Vector3 Up, float Radius)[] lines;

    /// <param name="origin">The point that positions are relative to.</param>
    public Creases(Digit digit, Vector3 origin, bool isOuter)
    {
        float[] places = digit.Name == "HandThumb" ? [2] : isOuter ? [1, 2] : [Web, 1, 2];
        lines = [.. places.Select(place =>
        {
            var joint = (int)place;
            var (along, _, up) = digit.Axes(joint + 1);
            var at = Vector4.Lerp(digit[joint], digit[joint + 1], place - joint);
            return (at.AsVector3() - origin, along, isOuter ? -up : up, at.W);
        })];
        Center = lines[^1].At;
        BoundingRadius = lines.Max(line => (line.At - Center).Length() + 2 * line.Radius);
    }

    public override float Distance(Vector3 p)
    {
        var nearest = Unbounded;
        foreach (var (at, along, up, radius) in lines)
        {
            var offset = p - at;
            var upwards = Vector3.Dot(offset, up) + 0.35f * radius;
            nearest = MathF.Min(nearest, MathF.Max(MathF.Abs(Vector3.Dot(offset, along)),
                MathF.Max(upwards, offset.Length() - 1.7f * radius)));
        }
        return nearest;
    }
}
