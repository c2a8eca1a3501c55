/*
 * Turns a distance sampled on a grid, negative inside, into one connected triangle net. Surface
 * drives it: Measure fills distances, PlacePoints reads them and notes each cell's point number in
 * pointOf, and JoinCells ties the numbers of four neighbouring cells into two triangles. The
 * largest connected piece is kept, and sheets or tips that touch are then parted. The numbers in
 * pointOf hold only until Pack renumbers the points. The steps all work on the one net that is
 * handed out, so an instance serves a single call of Surface.
 */
using System.Numerics;

namespace Tovix.Content;

/// <summary>Finds the rough surface of a sculpture: one point in each cell that the surface runs through.</summary>
/// <param name="clay">Of a mirrored one only x from 0 on is looked at; the first step of <paramref name="x"/> holds the rim.</param>
sealed class Grid(Clay clay, float[] x, float[] y, float[] z)
{
    const int Block = 6;

    /// <summary>
    /// Below zero is inside; zero counts as outside. In a block far from the surface every sample
    /// holds the distance of the block's middle, so only its sign can be relied on there.
    /// </summary>
    readonly float[] distances = new float[x.Length * y.Length * z.Length];
    /// <summary>
    /// Filed under the sample at the cell's lowest corner, -1 where the surface misses the cell.
    /// The last layer along each axis starts no cell and stays -1.
    /// </summary>
    readonly int[] pointOf = new int[x.Length * y.Length * z.Length];
    readonly Net net = new();

    /// <summary>A start, then pairs: up to where, in steps of about what size.</summary>
    public static float[] Steps(float start, params ReadOnlySpan<(float To, float Step)> pieces)
    {
        var steps = new List<float> { start };
        foreach (var (to, step) in pieces)
        {
            var from = steps[^1];
            // The step is stretched to fit a whole number of times, so a piece ends at its To:
            // from 0 to 1 in steps of 0.3 gives 3 steps of a third. A very short piece still gets
            // one step.
            var count = Math.Max(1, (int)MathF.Round((to - from) / step));
            for (var i = 1; i <= count; i++) steps.Add(from + (to - from) * i / count);
        }
        return [.. steps];
    }

    public Net Surface()
    {
        Measure();
        PlacePoints();
        for (var i = 0; i < x.Length - 1; i++)
            for (var j = 0; j < y.Length - 1; j++)
                for (var k = 0; k < z.Length - 1; k++)
                    if (pointOf[At(i, j, k)] >= 0) JoinCells(i, j, k);
        KeepLargest();
        net.Connect();
        net.Pack();
        PartSheets();
        PartTips();
        return net;
    }

    /// <summary>
    /// z runs fastest, then y, then x: with 10 samples in y and 20 in z, (1, 2, 3) is (1 * 10 + 2)
    /// * 20 + 3 = 243.
    /// </summary>
    int At(int i, int j, int k) => (i * y.Length + j) * z.Length + k;

    /// <summary>The corner of a cell by its number: bits for x, y, z.</summary>
    int Corner(int i, int j, int k, int corner) => At(i + (corner & 1), j + (corner >> 1 & 1), k + (corner >> 2));

    Vector3 Place(int i, int j, int k) => new(x[i], y[j], z[k]);

    // Most blocks of the grid lie far from the surface: one look at their middle tells.
    void Measure()
    {
        int Blocks(float[] axis) => (axis.Length + Block - 1) / Block;
        var (across, deep) = (Blocks(y), Blocks(z));
        Parallel.For(0, Blocks(x) * across * deep, block =>
        {
            // With across = 3 and deep = 4, block 17 is number 1 along each axis and starts at
            // sample (6, 6, 6). No two blocks share a sample, so the threads never write to the
            // same element.
            var (i0, j0, k0) = (block / (across * deep) * Block, block / deep % across * Block, block % deep * Block);
            var (i1, j1, k1) = (Math.Min(x.Length, i0 + Block), Math.Min(y.Length, j0 + Block), Math.Min(z.Length, k0 + Block));
            var (low, high) = (Place(i0, j0, k0), Place(i1 - 1, j1 - 1, k1 - 1));
            var middle = clay.Distance((low + high) / 2);
            // A corner lies half a diagonal from the middle. Where the distance changes by no more
            // than the way travelled, a middle farther off than that has the same sign all over
            // the block; 0.8 and the extra 2 leave room for a field that is less exact.
            var far = MathF.Abs(middle) > (high - low).Length() * 0.8f + 2;
            for (var i = i0; i < i1; i++)
                for (var j = j0; j < j1; j++)
                    for (var k = k0; k < k1; k++)
                        distances[At(i, j, k)] = far ? middle : clay.Distance(Place(i, j, k));
        });
    }

    void PlacePoints()
    {
        Array.Fill(pointOf, -1);
        // Each thread fills the list of its own slice. The points are added to the net afterwards,
        // one by one, so their numbers don't depend on how the threads ran.
        var slices = new List<(int Cell, Vector3 Point)>[x.Length - 1];
        Parallel.For(0, slices.Length, i =>
        {
            slices[i] = [];
            for (var j = 0; j < y.Length - 1; j++)
                for (var k = 0; k < z.Length - 1; k++)
                    if (Crossings(i, j, k) is { } point) slices[i].Add((At(i, j, k), point));
        });
        for (var i = 0; i < slices.Length; i++)
            foreach (var (cell, point) in slices[i])
            {
                var rim = clay.IsMirrored && i == 0;
                pointOf[cell] = net.Add(rim ? point with { X = 0 } : point, rim);
            }
    }

    /// <summary>The middle of where the surface crosses the edges of a cell.</summary>
    Vector3? Crossings(int i, int j, int k)
    {
        var inside = 0;
        for (var c = 0; c < 8; c++) if (distances[Corner(i, j, k, c)] < 0) inside |= 1 << c;
        // All eight corners lie on the same side, so no edge is crossed.
        if (inside is 0 or 255) return null;
        var (sum, count) = (Vector3.Zero, 0);
        for (var c = 0; c < 8; c++)
            for (var axis = 1; axis < 8; axis <<= 1)
            {
                var other = c | axis;
                // Going only from a corner without the axis bit to the one with it visits each of
                // the twelve edges once.
                if (other == c || (inside >> c & 1) == (inside >> other & 1)) continue;
                float a = distances[Corner(i, j, k, c)], b = distances[Corner(i, j, k, other)];
                Vector3 from = Place(i + (c & 1), j + (c >> 1 & 1), k + (c >> 2)), to = Place(i + (other & 1), j + (other >> 1 & 1), k + (other >> 2));
                // One distance is below zero and the other is not, so a - b can't be zero. For a =
                // -1 and b = 3 the share is -1 / -4 = 0.25 of the way.
                sum += Vector3.Lerp(from, to, a / (a - b));
                count++;
            }
        return sum / count;
    }

    /// <summary>Each edge of the grid that the surface crosses gives a square between the four cells around it.</summary>
    void JoinCells(int i, int j, int k)
    {
        // Looks only at the three edges that start at the cell's lowest corner; the others belong
        // to neighbouring cells. Edges on the border of the grid lack some of their four cells and
        // give no square, which leaves the net open at the rim.
        var inside = distances[At(i, j, k)] < 0;
        int P(int di, int dj, int dk) => pointOf[At(i - di, j - dj, k - dk)];
        if (j > 0 && k > 0 && inside != distances[At(i + 1, j, k)] < 0) Square(P(0, 1, 1), P(0, 0, 1), P(0, 0, 0), P(0, 1, 0), !inside);
        if (i > 0 && k > 0 && inside != distances[At(i, j + 1, k)] < 0) Square(P(1, 0, 1), P(1, 0, 0), P(0, 0, 0), P(0, 0, 1), !inside);
        if (i > 0 && j > 0 && inside != distances[At(i, j, k + 1)] < 0) Square(P(1, 1, 0), P(0, 1, 0), P(0, 0, 0), P(1, 0, 0), !inside);
    }

    void Square(int a, int b, int c, int d, bool turned)
    {
        if (a < 0 || b < 0 || c < 0 || d < 0) return;
        // Swapping two opposite corners reverses the winding, so the triangles face outward
        // whichever end of the edge is inside.
        if (turned) (b, d) = (d, b);
        var p = net.Points;
        // Cuts along the shorter diagonal, which avoids the thinner triangles.
        net.Corners.AddRange((p[a] - p[c]).LengthSquared() < (p[b] - p[d]).LengthSquared() ? [a, b, c, a, c, d] : [a, b, d, b, c, d]);
    }

    void KeepLargest()
    {
        // Points joined by triangles end up with the same leader; Find shortens the chains as it
        // walks them.
        var leader = Enumerable.Range(0, net.Points.Count).ToArray();
        int Find(int p)
        {
            while (leader[p] != p) p = leader[p] = leader[leader[p]];
            return p;
        }
        for (var t = 0; t < net.Corners.Count; t += 3)
        {
            leader[Find(net.Corners[t])] = Find(net.Corners[t + 1]);
            leader[Find(net.Corners[t + 1])] = Find(net.Corners[t + 2]);
        }
        var sizes = new int[leader.Length];
        for (var i = 0; i < sizes.Length; i++) sizes[Find(i)]++;
        // Size is counted in points. Max needs at least one point, as it throws on an empty array.
        var largest = Array.IndexOf(sizes, sizes.Max());
        // The query is lazy and has to be run into an array before Corners is cleared. Points of
        // the other pieces stay behind until Pack drops them.
        var kept = net.Corners.Chunk(3).Where(t => Find(t[0]) == largest).SelectMany(t => t).ToArray();
        net.Corners.Clear();
        net.Corners.AddRange(kept);
    }

    /// <summary>Where two sheets touch along an edge it has four triangles: each sheet gets a point of its own there.</summary>
    void PartSheets()
    {
        // Keyed by direction: neighbours in one sheet run along their common edge in opposite
        // ways, so two touching sheets give two triangles for each direction.
        var sides = new Dictionary<(int, int), List<int>>();
        for (var t = 0; t < net.Count; t++)
            for (var i = 0; i < 3; i++)
            {
                var edge = (net.Corners[t * 3 + i], net.Corners[t * 3 + (i + 1) % 3]);
                if (!sides.TryGetValue(edge, out var list)) sides[edge] = list = new(1);
                list.Add(t);
            }
        Vector3 N(int t) => Vector3.Normalize(net.Normal(t));
        foreach (var ((a, b), left) in sides)
        {
            if (a > b || left.Count != 2 || !sides.TryGetValue((b, a), out var right) || right.Count != 2) continue;
            if (!left.Concat(right).All(t => net.Has(t, a) && net.Has(t, b))) continue;   // an earlier edge took one away
            // Triangles of one sheet look the same way.
            if (Vector3.Dot(N(left[0]), N(right[0])) + Vector3.Dot(N(left[1]), N(right[1]))
                < Vector3.Dot(N(left[0]), N(right[1])) + Vector3.Dot(N(left[1]), N(right[0]))) right.Reverse();
            for (var sheet = 0; sheet < 2; sheet++)
            {
                // Moved outward by at most 0.008 along the sheet's own normals, so the two middles
                // come apart.
                var middle = net.Add((net.Points[a] + net.Points[b]) / 2 + (N(left[sheet]) + N(right[sheet])) * 0.004f, rim: false);
                foreach (var t in (int[])[left[sheet], right[sheet]])
                {
                    // Halves the triangle: (a, b, c) becomes (a, middle, c), and its copy at the
                    // end becomes (middle, b, c). Around is not kept up here, hence the Connect
                    // after the loop.
                    net.Corners.AddRange([net.Corners[t * 3], net.Corners[t * 3 + 1], net.Corners[t * 3 + 2]]);
                    net.Replace(t, b, middle);
                    net.Replace(net.Count - 1, a, middle);
                }
            }
        }
        net.Connect();
    }

    /// <summary>Where two sheets touch in one point it is doubled.</summary>
    void PartTips()
    {
        // The count is taken beforehand because twins are appended; each has just one fan and
        // needs no visit.
        for (int p = 0, count = net.Points.Count; p < count; p++)
        {
            var around = net.Around[p];
            // On an edge with more than two triangles the fans would hang together, so such a
            // point is left as it is.
            if (around.Count < 2 || HasCrowdedEdge(p)) continue;
            var left = new HashSet<int>(around);
            TakeFan(p, left);   // keeps the point
            while (left.Count > 0)
            {
                var fan = TakeFan(p, left);
                var twin = net.Add(net.Points[p], net.Rim[p]);
                net.Around[twin].AddRange(fan);
                foreach (var t in fan) net.Replace(t, p, twin);
                net.Around[p].RemoveAll(fan.Contains);
            }
        }
    }

    bool HasCrowdedEdge(int p)
    {
        foreach (var t in net.Around[p])
            for (var i = t * 3; i < t * 3 + 3; i++)
                if (net.Corners[i] != p && net.Sides(p, net.Corners[i], out _, out _) > 2) return true;
        return false;
    }

    /// <summary>Triangles around a point that hang together by edges.</summary>
    List<int> TakeFan(int p, HashSet<int> left)
    {
        // Needs a set that isn't empty. Starting from the lowest number makes the outcome
        // independent of the set's order.
        var fan = new List<int> { left.Min() };
        left.Remove(fan[0]);
        // The fan grows while it is walked, until no neighbour is left. With triangles (p, q, r),
        // (p, r, s) and (p, u, v), the first brings in the second through r, and the third waits
        // for the next call.
        for (var next = 0; next < fan.Count; next++)
            foreach (var t in net.Around[p])
                if (left.Contains(t) && Enumerable.Range(t * 3, 3).Any(i => net.Corners[i] != p && net.Has(fan[next], net.Corners[i])))
                {
                    left.Remove(t);
                    fan.Add(t);
                }
        return fan;
    }
}
