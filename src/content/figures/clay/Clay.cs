using System.Numerics;

namespace Tovix.Content;

/// <summary>A sculpture as a field of distances to its surface.</summary>
/// <param name="crease">Rounds what meets in the mirror plane. Null for a sculpture that is not mirrored.</param>
sealed class Clay(float? crease = null)
{
    static readonly Vector3[] corners = [new(1, 1, 1), new(1, -1, -1), new(-1, 1, -1), new(-1, -1, 1)];

    public List<Lump> Lumps { get; } = [];
    public bool IsMirrored => crease != null;

    public float Distance(Vector3 p)
    {
        if (crease is { } soft) p.X = MathF.Sqrt(p.X * p.X + soft * soft);
        var d = 40f;
        foreach (var lump in Lumps) d = lump.Shape(p, d);
        return d;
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
