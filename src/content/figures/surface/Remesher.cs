using System.Numerics;

namespace Tovix.Content;

/// <summary>Gives a rough surface triangles of the wanted sizes, and lays every point on the sculpture.</summary>
/// <param name="size">The wanted length of edges at a place.</param>
sealed class Remesher(Net net, Clay clay, Func<Vector3, float> size)
{
    readonly HashSet<int> near = [], seen = [];

    public void Run(int rounds)
    {
        for (var round = 0; round < rounds; round++)
        {
            Collapse();
            net.Pack();
            if (round < rounds - 1) Split();
            Flip();
            Relax(0.7f, 1);
            if (round > 1) Relax(0.7f, 1);
        }
        Flip();
        Relax(0.5f, 2);
        Flip();
        Relax(0.3f, 3);
        net.Pack();
    }

    float Wanted(int a, int b) => size((net.Points[a] + net.Points[b]) / 2);

    void Split()
    {
        for (int t = 0, count = net.Count; t < count; t++)
            for (var i = 0; i < 3; i++)
            {
                var (a, b) = (net.Corners[t * 3 + i], net.Corners[t * 3 + (i + 1) % 3]);
                var (length, wanted) = ((net.Points[a] - net.Points[b]).Length(), Wanted(a, b));
                if (length < wanted * 1.36f || net.Sides(a, b, out _, out _) > 2) continue;
                net.Split(a, b, clay.Snap((net.Points[a] + net.Points[b]) / 2, wanted * 0.3f, MathF.Min(0.1f, wanted * 0.15f), 1));
                break;
            }
    }

    void Collapse()
    {
        for (int t = 0, count = net.Count; t < count; t++)
            for (var i = 0; i < 3 && !net.IsGone(t); i++)
                if (TryCollapse(net.Corners[t * 3 + i], net.Corners[t * 3 + (i + 1) % 3])) break;
    }

    bool TryCollapse(int kept, int dropped)
    {
        var wanted = Wanted(kept, dropped);
        if ((net.Points[kept] - net.Points[dropped]).LengthSquared() > wanted * wanted * 0.55f) return false;
        var sides = net.Sides(kept, dropped, out var first, out var second);
        if (sides is 0 or > 2 || net.Rim[kept] && net.Rim[dropped] && sides == 2) return false;
        if (net.Rim[dropped] && !net.Rim[kept]) (kept, dropped) = (dropped, kept);
        if (net.Around[kept].Count + net.Around[dropped].Count - 4 > 10 || !MayMeet(kept, dropped, sides)) return false;

        var place = net.Rim[kept] && !net.Rim[dropped] ? net.Points[kept] : (net.Points[kept] + net.Points[dropped]) / 2;
        if (!StaysWhole(kept, dropped, place, wanted * 1.5f, first, second)) return false;
        net.Points[kept] = place;
        net.Remove(first);
        if (sides == 2) net.Remove(second);
        foreach (var triangle in net.Around[dropped])
        {
            net.Replace(triangle, dropped, kept);
            net.Around[kept].Add(triangle);
        }
        net.Around[dropped].Clear();
        return true;
    }

    /// <summary>Only the corners opposite the edge may be neighbours of both ends, or the surface would be pinched.</summary>
    bool MayMeet(int kept, int dropped, int sides)
    {
        near.Clear();
        seen.Clear();
        foreach (var t in net.Around[kept])
            for (var i = t * 3; i < t * 3 + 3; i++) near.Add(net.Corners[i]);
        var (shared, bridges) = (0, false);
        foreach (var t in net.Around[dropped])
            for (var i = t * 3; i < t * 3 + 3; i++)
            {
                var point = net.Corners[i];
                if (point == kept || point == dropped || !seen.Add(point)) continue;
                if (near.Contains(point)) shared++;
                else if (net.Rim[point]) bridges = true;
            }
        // An edge straight across the mirror plane would belong to both halves.
        return shared == sides && !(bridges && net.Rim[kept] && !net.Rim[dropped]);
    }

    bool StaysWhole(int kept, int dropped, Vector3 place, float longest, int first, int second)
    {
        var (atKept, atDropped) = (net.Points[kept], net.Points[dropped]);
        foreach (var end in (ReadOnlySpan<int>)[kept, dropped])
            foreach (var t in net.Around[end])
            {
                if (t == first || t == second) continue;
                var before = net.Normal(t);
                (net.Points[kept], net.Points[dropped]) = (place, place);
                var after = net.Normal(t);
                (net.Points[kept], net.Points[dropped]) = (atKept, atDropped);
                if (Vector3.Dot(before, after) < 0.25f * before.Length() * after.Length()) return false;
                for (var i = t * 3; i < t * 3 + 3; i++)
                    if (net.Corners[i] != kept && net.Corners[i] != dropped && (net.Points[net.Corners[i]] - place).Length() > longest) return false;
            }
        return true;
    }

    void Flip()
    {
        for (int t = 0, count = net.Count; t < count; t++)
            for (var i = 0; i < 3 && !net.IsGone(t); i++)
            {
                var (a, b) = (net.Corners[t * 3 + i], net.Corners[t * 3 + (i + 1) % 3]);
                if (a < b && TryFlip(a, b)) break;
            }
    }

    static float Cotangent(Vector3 a, Vector3 b) => Vector3.Dot(a, b) / MathF.Max(1e-9f, Vector3.Cross(a, b).Length());

    /// <summary>Turns an edge when the two angles that face it add up to more than half a turn.</summary>
    bool TryFlip(int a, int b)
    {
        if (net.Sides(a, b, out var first, out var second) != 2) return false;
        var (c, d) = (net.Third(first, a, b), net.Third(second, a, b));
        if (c == d || net.Sides(c, d, out _, out _) > 0 || net.Rim[c] && net.Rim[d]) return false;
        if (net.Around[a].Count <= (net.Rim[a] ? 2 : 4) || net.Around[b].Count <= (net.Rim[b] ? 2 : 4)) return false;
        var (pa, pb, pc, pd) = (net.Points[a], net.Points[b], net.Points[c], net.Points[d]);
        if (Cotangent(pa - pc, pb - pc) + Cotangent(pa - pd, pb - pd) > -0.02f) return false;
        var (n0, n1) = (Vector3.Normalize(net.Normal(first)), Vector3.Normalize(net.Normal(second)));
        if (Vector3.Dot(n0, n1) < 0.5f) return false;

        var forth = RunsFromTo(first, a, b);
        Vector3 Wide(Vector3 p, Vector3 q, Vector3 r) => forth ? Vector3.Cross(q - p, r - p) : Vector3.Cross(r - p, q - p);
        Vector3 m0 = Wide(pc, pa, pd), m1 = Wide(pc, pd, pb);
        if (Vector3.Dot(m0, n0 + n1) < 0.3f * m0.Length() || Vector3.Dot(m1, n0 + n1) < 0.3f * m1.Length()) return false;
        Set(first, c, forth ? a : d, forth ? d : a);
        Set(second, c, forth ? d : b, forth ? b : d);
        net.Around[b].Remove(first);
        net.Around[a].Remove(second);
        net.Around[d].Add(first);
        net.Around[c].Add(second);
        return true;
    }

    bool RunsFromTo(int triangle, int a, int b)
    {
        for (var i = 0; i < 3; i++)
            if (net.Corners[triangle * 3 + i] == a) return net.Corners[triangle * 3 + (i + 1) % 3] == b;
        return false;
    }

    void Set(int triangle, int a, int b, int c) =>
        (net.Corners[triangle * 3], net.Corners[triangle * 3 + 1], net.Corners[triangle * 3 + 2]) = (a, b, c);

    /// <summary>Every point goes some way to the middle of its triangles, along the surface.</summary>
    void Relax(float share, int snaps)
    {
        var moved = new Vector3[net.Points.Count];
        Parallel.For(0, moved.Length, p =>
        {
            var place = net.Points[p];
            moved[p] = place;
            if (net.Around[p].Count == 0) return;
            var wanted = size(place);
            if (Middle(p) is { } middle)
            {
                var slope = clay.Slope(place, MathF.Min(0.1f, wanted * 0.15f), out _);
                if (slope.Length() > 1e-3f)
                {
                    var normal = Vector3.Normalize(slope);
                    var way = middle - place;
                    place += (way - normal * Vector3.Dot(way, normal)) * share;
                }
            }
            place = clay.Snap(place, wanted * 0.4f, MathF.Min(0.06f, wanted * 0.12f), snaps);
            moved[p] = net.Rim[p] ? place with { X = 0 } : place;
        });
        for (var p = 0; p < moved.Length; p++) net.Points[p] = moved[p];
    }

    /// <summary>Of the triangles around, weighed by how large they are for their place; on the rim of the two neighbours there.</summary>
    Vector3? Middle(int p)
    {
        var (sum, weight) = (Vector3.Zero, 0f);
        foreach (var t in net.Around[p])
        {
            var (a, b, c) = (net.Corners[t * 3], net.Corners[t * 3 + 1], net.Corners[t * 3 + 2]);
            if (net.Rim[p])
            {
                foreach (var other in (ReadOnlySpan<int>)[a, b, c])
                    if (other != p && net.Rim[other] && net.Sides(other, p, out _, out _) == 1) (sum, weight) = (sum + net.Points[other], weight + 1);
                continue;
            }
            var center = (net.Points[a] + net.Points[b] + net.Points[c]) / 3;
            var wanted = size(center);
            var large = net.Normal(t).Length() / (wanted * wanted);
            (sum, weight) = (sum + center * large, weight + large);
        }
        return weight > 1e-6f ? sum / weight : null;
    }
}
