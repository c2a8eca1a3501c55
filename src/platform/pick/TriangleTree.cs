using System.Numerics;

namespace Tovix.Platform;

/// <summary>Triangles in nested boxes, halved along the longest side of their middles.</summary>
sealed class TriangleTree
{
    const int Leaf = 4;

    // A leaf has Count triangles from First on; other boxes have their first half behind them and the second at First.
    struct Box
    {
        public Vector3 Min;
        public int First;
        public Vector3 Max;
        public int Count;
    }

    readonly Vector3[] positions;
    readonly int[] corners, order;
    readonly List<Box> boxes = [];

    public TriangleTree(Vector3[] positions, int[] corners)
    {
        (this.positions, this.corners) = (positions, corners);
        order = new int[corners.Length / 3];
        var middles = new Vector3[order.Length];
        for (var i = 0; i < order.Length; i++)
        {
            order[i] = i;
            middles[i] = (positions[corners[i * 3]] + positions[corners[i * 3 + 1]] + positions[corners[i * 3 + 2]]) / 3;
        }
        if (order.Length > 0) Build(middles, 0, order.Length);
    }

    void Build(Vector3[] middles, int first, int count)
    {
        var (box, spread) = (Bounds.Empty, Bounds.Empty);
        foreach (var triangle in order.AsSpan(first, count))
        {
            spread = spread.With(middles[triangle]);
            for (var k = 0; k < 3; k++) box = box.With(positions[corners[triangle * 3 + k]]);
        }
        var at = boxes.Count;
        boxes.Add(new() { Min = box.Min, Max = box.Max, First = first, Count = count });
        if (count <= Leaf) return;

        var size = spread.Size;
        var axis = size.X >= size.Y && size.X >= size.Z ? 0 : size.Y >= size.Z ? 1 : 2;
        Halve(middles, axis, first, first + count - 1, first + count / 2);
        Build(middles, first, count / 2);
        boxes[at] = boxes[at] with { First = boxes.Count, Count = 0 };
        Build(middles, first + count / 2, count - count / 2);
    }

    // Quickselect: afterwards nothing before the middle lies beyond it. Sorting would take ten times as long.
    void Halve(Vector3[] middles, int axis, int low, int high, int middle)
    {
        while (low < high)
        {
            var pivot = middles[order[(low + high) / 2]][axis];
            var (i, j) = (low, high);
            while (i <= j)
            {
                while (middles[order[i]][axis] < pivot) i++;
                while (middles[order[j]][axis] > pivot) j--;
                if (i > j) break;
                (order[i], order[j]) = (order[j], order[i]);
                i++;
                j--;
            }
            if (middle <= j) high = j;
            else if (middle >= i) low = i;
            else return;
        }
    }

    public void Nearest(in Ray ray, bool twoSided, ref float distance, ref int triangle)
    {
        if (boxes.Count == 0) return;
        var inverse = Slabs.Inverse(ray.Direction);
        Span<int> open = stackalloc int[64];   // halving keeps the tree under 32 boxes deep
        var left = 0;
        open[left++] = 0;
        while (left > 0)
        {
            var at = open[--left];
            var box = boxes[at];
            if (!Slabs.Cross(box.Min, box.Max, ray.Origin, inverse, out var enter, out _) || enter > distance) continue;
            if (box.Count == 0)
            {
                open[left++] = box.First;
                open[left++] = at + 1;
                continue;
            }
            foreach (var i in order.AsSpan(box.First, box.Count))
                if (MeshRays.Meets(positions, corners, i, ray, twoSided, ref distance)) triangle = i;
        }
    }
}
