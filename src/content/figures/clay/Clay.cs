using System.Collections.Concurrent;
using System.Numerics;

namespace Tovix.Content;

/// <summary>A sculpture as a field of distances to its surface.</summary>
/// <param name="crease">Rounds what meets in the mirror plane. Null for a sculpture that is not mirrored.</param>
sealed class Clay(float? crease = null)
{
    const float Nothing = 40;   // the distance before the first stroke

    static readonly Vector3[] corners = [new(1, 1, 1), new(1, -1, -1), new(-1, 1, -1), new(-1, -1, 1)];

    const float CellSize = 3;   // centimetres

    readonly ConcurrentDictionary<(int, int, int), Lump[]> cells = [];
    bool finished;

    public List<Lump> Lumps { get; } = [];
    public bool IsMirrored => crease != null;

    public float Distance(Vector3 p)
    {
        if (crease is { } soft) p.X = MathF.Sqrt(p.X * p.X + soft * soft);
        var d = Nothing;
        if (!finished)
        {
            foreach (var lump in Lumps) d = lump.Shape(p, d);
            return d;
        }
        var place = p / CellSize;
        var key = ((int)MathF.Floor(place.X), (int)MathF.Floor(place.Y), (int)MathF.Floor(place.Z));
        foreach (var lump in cells.TryGetValue(key, out var near) ? near : cells.GetOrAdd(key, Near)) d = lump.Shape(p, d);
        return d;
    }

    /// <summary>From now on no stroke is added. Each place then asks only those that matter near it, which are few of the many.</summary>
    public Clay Finish()
    {
        finished = true;
        return this;
    }

    Lump[] Near((int X, int Y, int Z) cell)
    {
        var center = (new Vector3(cell.X, cell.Y, cell.Z) + new Vector3(0.5f)) * CellSize;
        // Half a cell's diagonal, and a half more: forms only estimate their distance.
        var slack = CellSize * 0.87f * 1.5f;
        var (d, lowest, highest) = (Nothing, Nothing, Nothing);
        foreach (var lump in Lumps)
        {
            d = lump.Shape(center, d);
            lowest = MathF.Min(lowest, d);
            highest = lump.OnBody ? MathF.Max(highest, d) : d;   // limbs only add; work on the body may cut away
        }
        return [.. Lumps.Select(lump => lump.Near(center, slack, lowest - slack, highest + slack)).OfType<Lump>()];
    }

    /// <summary>The way out, about as long as distances grow on it; measured over a step of that size.</summary>
    public Vector3 Slope(Vector3 p, float step, out float distance)
    {
        float a = Distance(p + corners[0] * step), b = Distance(p + corners[1] * step), c = Distance(p + corners[2] * step), d = Distance(p + corners[3] * step);
        distance = (a + b + c + d) / 4;
        return (corners[0] * a + corners[1] * b + corners[2] * c + corners[3] * d) / (4 * step);
    }

    public Vector3 Normal(Vector3 p, float step) => Vector3.Normalize(Slope(p, step, out _));

    /// <summary>Down or up to the surface.</summary>
    public Vector3 Snap(Vector3 p, float longest, float step, int times)
    {
        for (var i = 0; i < times; i++)
        {
            var slope = Slope(p, step, out var distance);
            var steep = slope.LengthSquared();
            if (steep < 1e-4f) return p;
            var way = slope * (-distance / steep);
            var length = way.Length();
            p += length > longest ? way * (longest / length) : way;
        }
        return p;
    }
}
