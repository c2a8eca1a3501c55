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
            x -= firstX;
            z -= firstZ;
            if ((uint)x >= (uint)width || z < 0 || z * width + x >= heights.Length) return float.NegativeInfinity;
            ref var height = ref heights[z * width + x];
            if (float.IsNaN(height)) height = HeightAt(Underside.Centre(firstX + x), Underside.Centre(firstZ + z));
            return height;
        }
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

    float HeightAt(float x, float z) =>
        Physics.Ray(new(new(x, box.Max.Y + 1, z), -Vector3.UnitY), surfaces, out var top) ? top.Point.Y : float.NegativeInfinity;
}
