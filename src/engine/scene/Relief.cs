using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The heights of some surfaces, seen from above, in the cells of an <see cref="Underside"/>.</summary>
sealed class Relief
{
    readonly List<Collider> surfaces;
    readonly Bounds box;
    readonly int firstX;
    readonly int firstZ;
    readonly int width;
    readonly float[] heights;

    /// <param name="space">Outside of this, there are no heights.</param>
    public Relief(List<Collider> surfaces, Bounds space)
    {
        this.surfaces = surfaces;
        box = surfaces.Aggregate(Bounds.Empty, static (box, surface) => box.With(surface.WorldBounds));
        Floor = MathF.Round(box.Min.Y, 2);
        var low = Vector3.Max(box.Min, space.Min);
        var high = Vector3.Min(box.Max, space.Max);
        firstX = Underside.Cell(low.X);
        firstZ = Underside.Cell(low.Z);
        width = Math.Max(0, Underside.Cell(high.X) - firstX + 1);
        heights = new float[width * Math.Max(0, Underside.Cell(high.Z) - firstZ + 1)];
        Array.Fill(heights, float.NaN);   // until somebody asks for them
    }

    /// <summary>Where the furniture stands.</summary>
    public float Floor { get; }

    /// <summary>The height in a cell, or minus infinity.</summary>
    public float this[int x, int z]
    {
        get
        {
            var index = IndexOf(x, z);
            if (index < 0) return float.NegativeInfinity;
            ref var height = ref heights[index];
            if (float.IsNaN(height)) height = HeightAt(Underside.Centre(x), Underside.Centre(z));
            return height;
        }
    }

    /// <summary>Leaves no room where somebody already is.</summary>
    public void Occupy(Underside body)
    {
        foreach (var (x, z, _) in body.Cells)
            if (IndexOf(x, z) is var index and >= 0) heights[index] = float.PositiveInfinity;
    }

    /// <summary>
    /// The height on which somebody above a point would sit: not that of a gap between two cushions. Minus infinity if there is too little
    /// room, as on the bars of a stool.
    /// </summary>
    public float SeatAt(Vector3 point)
    {
        const int Around = 2;
        const int LeastCells = 13;
        const float StepMetres = 0.06f;
        var x = Underside.Cell(point.X);
        var z = Underside.Cell(point.Z);
        var height = this[x, z];
        var seat = height;
        var cells = 0;
        for (var i = x - Around; i <= x + Around; i++)
            for (var k = z - Around; k <= z + Around; k++)
            {
                if (Math.Abs(this[i, k] - height) is not < StepMetres) continue;
                seat = Math.Max(seat, this[i, k]);
                cells++;
            }
        return cells < LeastCells ? float.NegativeInfinity : seat;
    }

    int IndexOf(int x, int z)
    {
        x -= firstX;
        z -= firstZ;
        return (uint)x >= (uint)width || z < 0 || z * width + x >= heights.Length ? -1 : z * width + x;
    }

    float HeightAt(float x, float z) =>
        Physics.Ray(new(new(x, box.Max.Y + 1, z), -Vector3.UnitY), surfaces, out var top) ? top.Point.Y : float.NegativeInfinity;
}
