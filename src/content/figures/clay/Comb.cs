using System.Numerics;

namespace Tovix.Content;

/// <summary>No solid but a height: furrows that run out from a pole. Point, direction, how many.</summary>
sealed class Comb : Form
{
    readonly Vector3 pole, axis, across, along;
    readonly float count;

    public Comb(float[] n)
    {
        pole = new(n[0], n[1], n[2]);
        axis = Vector3.Normalize(new(n[3], n[4], n[5]));
        count = n[6];
        across = Vector3.Normalize(Vector3.Cross(axis, Vector3.UnitX));
        along = Vector3.Cross(axis, across);
    }

    public override float Distance(Vector3 p)
    {
        p -= pole;
        float x = Vector3.Dot(p, across), y = Vector3.Dot(p, along), away = MathF.Sqrt(x * x + y * y), turn = MathF.Atan2(y, x);
        // The second wave breaks the evenness that would give a machine away.
        var wave = MathF.Sin(turn * count + 0.7f * MathF.Sin(away * 0.5f + Vector3.Dot(p, axis) * 0.25f)) + 0.35f * MathF.Sin(turn * count * 2.3f + 1);
        return wave * MathF.Min(1, away / 5);
    }
}
