using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// A height field rather than a solid: grooves that radiate from a pole. The numbers are the pole, its axis and the groove count.
/// </summary>
sealed class Comb : SdfShape
{
    readonly Vector3 pole;
    readonly Vector3 axis;
    readonly Vector3 across;
    readonly Vector3 along;
    readonly float count;

    public Comb(float[] n)
    {
        pole = new(n[0], n[1], n[2]);
        axis = Vector3.Normalize(new(n[3], n[4], n[5]));
        count = n[6];
        across = Vector3.Normalize(Vector3.Cross(axis, Vector3.UnitX));
        along = Vector3.Cross(axis, across);
    }

    /// <summary>The position on the hair: turns around the pole, and centimetres from it.</summary>
    public Vector2 Flow(Vector3 p)
    {
        p -= pole;
        return new(Angle(p) / MathF.Tau + 0.5f, p.Length());
    }

    float Angle(Vector3 p) => MathF.Atan2(Vector3.Dot(p, along), Vector3.Dot(p, across));

    public override float Distance(Vector3 p)
    {
        p -= pole;
        var height = Vector3.Dot(p, axis);
        var radius = (p - axis * height).Length();
        var angle = Angle(p);
        // The second wave breaks up the regularity, which would look artificial.
        var wave = MathF.Sin(angle * count + 0.7f * MathF.Sin(radius * 0.5f + height * 0.25f))
            + 0.35f * MathF.Sin(angle * count * 2.3f + 1);
        return wave * MathF.Min(1, radius / 5);
    }
}
