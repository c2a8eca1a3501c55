using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Finds the nearest of many vertices. They are sorted along their longest axis, so that a search ends early.</summary>
sealed class SkinSurface
{
    readonly int axis;
    readonly int[] numbers;
    readonly Vector3[] places;
    readonly float[] along;

    public SkinSurface(SkinPoint[] points)
    {
        var size = Bounds.Of([.. points.Select(static p => p.Position)]).Size;
        axis = size.X > size.Y && size.X > size.Z ? 0 : size.Y > size.Z ? 1 : 2;
        numbers = [.. Enumerable.Range(0, points.Length).OrderBy(i => points[i].Position[axis])];
        places = Array.ConvertAll(numbers, i => points[i].Position);
        along = Array.ConvertAll(places, place => place[axis]);
    }

    /// <summary>Returns the index of the vertex in the array that was given to the constructor.</summary>
    public int Nearest(Vector3 to)
    {
        var middle = Array.BinarySearch(along, to[axis]);
        if (middle < 0) middle = ~middle;
        var nearest = 0;
        var least = float.MaxValue;
        for (var i = middle; i < along.Length && !IsBeyond(i); i++) Compare(i);
        for (var i = middle - 1; i >= 0 && !IsBeyond(i); i--) Compare(i);
        return numbers[nearest];

        bool IsBeyond(int i) => (along[i] - to[axis]) * (along[i] - to[axis]) >= least;

        void Compare(int i)
        {
            var distance = Vector3.DistanceSquared(places[i], to);
            if (distance >= least) return;
            least = distance;
            nearest = i;
        }
    }
}
