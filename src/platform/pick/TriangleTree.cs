using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// A bounding volume hierarchy of triangles, split at the median centroid along the longest axis. It refers to the given arrays, which must
/// not change.
/// </summary>
public sealed class TriangleTree
{
    const int MaxLeafSize = 4;
    const int StackSize = 64;   // Median splits keep the depth below 32.

    // A leaf holds Count triangles starting at First. An inner node has Count 0; its left child follows it, and its right child is at
    // First.
    struct Node
    {
        public Vector3 Min;
        public int First;
        public Vector3 Max;
        public int Count;
    }

    readonly Vector3[] positions;
    readonly int[] indices;
    readonly int[] order;
    readonly List<Node> nodes = [];

    public TriangleTree(Vector3[] positions, int[] indices)
    {
        this.positions = positions;
        this.indices = indices;
        order = new int[indices.Length / 3];
        var centroids = new Vector3[order.Length];
        for (var i = 0; i < order.Length; i++)
        {
            order[i] = i;
            centroids[i] = (positions[indices[i * 3]] + positions[indices[i * 3 + 1]] + positions[indices[i * 3 + 2]]) / 3;
        }
        if (order.Length > 0) Build(centroids, 0, order.Length);
        nodes.TrimExcess();
    }

    /// <summary>The boxes of all nodes, for debug drawing.</summary>
    public IEnumerable<Bounds> NodeBounds => nodes.Select(static node => new Bounds(node.Min, node.Max));

    void Build(Vector3[] centroids, int first, int count)
    {
        var box = Bounds.Empty;
        var centroidBounds = Bounds.Empty;
        foreach (var triangle in order.AsSpan(first, count))
        {
            centroidBounds = centroidBounds.With(centroids[triangle]);
            for (var k = 0; k < 3; k++) box = box.With(positions[indices[triangle * 3 + k]]);
        }
        var nodeIndex = nodes.Count;
        nodes.Add(new() { Min = box.Min, Max = box.Max, First = first, Count = count });
        if (count <= MaxLeafSize) return;

        var size = centroidBounds.Size;
        var axis = size.X >= size.Y && size.X >= size.Z ? 0 : size.Y >= size.Z ? 1 : 2;
        Partition(centroids, axis, first, first + count - 1, first + count / 2);
        Build(centroids, first, count / 2);
        nodes[nodeIndex] = nodes[nodeIndex] with { First = nodes.Count, Count = 0 };
        Build(centroids, first + count / 2, count - count / 2);
    }

    // Quickselect: partitions the triangles around the median. A full sort would take ten times as long.
    void Partition(Vector3[] centroids, int axis, int low, int high, int median)
    {
        while (low < high)
        {
            var pivot = centroids[order[(low + high) / 2]][axis];
            var i = low;
            var j = high;
            while (i <= j)
            {
                while (centroids[order[i]][axis] < pivot) i++;
                while (centroids[order[j]][axis] > pivot) j--;
                if (i > j) break;
                (order[i], order[j]) = (order[j], order[i]);
                i++;
                j--;
            }
            if (median <= j) high = j;
            else if (median >= i) low = i;
            else return;
        }
    }

    /// <summary>Finds the nearest triangle that is closer than <paramref name="distance"/>, and updates both values.</summary>
    public void Nearest(in Ray ray, bool twoSided, ref float distance, ref int triangle)
    {
        if (nodes.Count == 0) return;
        var inverse = Slabs.Inverse(ray.Direction);
        Span<int> stack = stackalloc int[StackSize];
        var stackSize = 0;
        stack[stackSize++] = 0;
        while (stackSize > 0)
        {
            var nodeIndex = stack[--stackSize];
            var box = nodes[nodeIndex];
            if (!Slabs.Intersect(box.Min, box.Max, ray.Origin, inverse, out var enter, out _) || enter > distance) continue;
            if (box.Count == 0)
            {
                stack[stackSize++] = box.First;
                stack[stackSize++] = nodeIndex + 1;
                continue;
            }
            foreach (var i in order.AsSpan(box.First, box.Count))
                if (MeshTriangles.Raycast(positions, indices, i, ray, twoSided, ref distance)) triangle = i;
        }
    }

    /// <summary>
    /// Replaces the list's contents with all triangles that touch a box, and some beside it. <paramref name="toBox"/> leads into the space
    /// in which the box is centred at the origin and aligned with the axes.
    /// </summary>
    public void ListNear(in Matrix4x4 toBox, Vector3 boxExtents, List<int> triangles)
    {
        triangles.Clear();
        if (nodes.Count == 0) return;
        Span<int> stack = stackalloc int[StackSize];
        var stackSize = 0;
        stack[stackSize++] = 0;
        while (stackSize > 0)
        {
            var nodeIndex = stack[--stackSize];
            var node = nodes[nodeIndex];
            var bounds = new Bounds(node.Min, node.Max).Transformed(toBox);
            if (Vector3.GreaterThanAny(bounds.Min, boxExtents) || Vector3.LessThanAny(bounds.Max, -boxExtents)) continue;
            if (node.Count > 0)
            {
                triangles.AddRange(order.AsSpan(node.First, node.Count));
                continue;
            }
            stack[stackSize++] = node.First;
            stack[stackSize++] = nodeIndex + 1;
        }
    }
}
