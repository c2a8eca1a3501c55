/*
 * Evens out a triangle mesh in rounds: short edges are collapsed, long ones split, badly placed
 * ones flipped, and the vertices are then slid along the surface and projected back onto it. Run
 * sets the order; the passes share the mesh and edit its Indices and TrianglesOf in place, so both
 * must agree after every single edit. The Try methods make all their checks before they change
 * anything, so a refusal leaves the mesh as it was. Seam vertices of a mirrored half stay in the
 * plane x = 0 throughout.
 */
using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// Isotropic remeshing: brings the edges to their target length and projects every vertex onto the distance field's surface.
/// </summary>
/// <param name="edgeLength">The target edge length at a position.</param>
sealed class Remesher(EditableMesh mesh, DistanceField sdf, Func<Vector3, float> edgeLength)
{
    /// <summary>
    /// Scratch sets of KeepsTopology, cleared on each call and reused to save allocations. They tie
    /// collapsing to one thread; the parallel part of Relax doesn't touch them.
    /// </summary>
    readonly HashSet<int> keptNeighbours = [];
    readonly HashSet<int> visited = [];

    public void Run(int rounds)
    {
        for (var round = 0; round < rounds; round++)
        {
            Collapse();
            // Split doesn't ask whether a triangle is removed, so the collapsed ones have to be
            // gone before it runs.
            mesh.Compact();
            // The last round doesn't split, so no fresh vertices enter just before the finishing
            // passes.
            if (round < rounds - 1) Split();
            Flip();
            Relax(0.7f, 1);
            if (round > 1) Relax(0.7f, 1);
        }
        Flip();
        Relax(0.5f, 2);
        Flip();
        Relax(0.3f, 3);
        mesh.Compact();
    }

    float TargetLength(int a, int b) => edgeLength((mesh.Vertices[a] + mesh.Vertices[b]) / 2);

    void Split()
    {
        // The count is fixed at the start, so triangles appended by a split wait for the next
        // round.
        for (int t = 0, count = mesh.Count; t < count; t++)
            for (var i = 0; i < 3; i++)
            {
                var a = mesh.Indices[t * 3 + i];
                var b = mesh.Indices[t * 3 + (i + 1) % 3];
                var length = (mesh.Vertices[a] - mesh.Vertices[b]).Length();
                var targetLength = TargetLength(a, b);
                // Collapse acts below about 0.74 of the target and this above 1.36; edges in
                // between are left alone.
                if (length < targetLength * 1.36f || mesh.EdgeTriangles(a, b, out _, out _) > 2) continue;
                mesh.Split(a, b,
                    sdf.Project((mesh.Vertices[a] + mesh.Vertices[b]) / 2, targetLength * 0.3f, MathF.Min(0.1f, targetLength * 0.15f), 1));
                // The triangle's corners have changed, so its remaining edges are not tried in
                // this pass.
                break;
            }
    }

    void Collapse()
    {
        // An earlier collapse may already have removed this triangle or, as a neighbour, changed
        // its corners, so both are read afresh.
        for (int t = 0, count = mesh.Count; t < count; t++)
            for (var i = 0; i < 3 && !mesh.IsRemoved(t); i++)
                if (TryCollapse(mesh.Indices[t * 3 + i], mesh.Indices[t * 3 + (i + 1) % 3])) break;
    }

    bool TryCollapse(int kept, int dropped)
    {
        var targetLength = TargetLength(kept, dropped);
        // Compares squares: 0.55 is about 0.74 times the target length.
        if ((mesh.Vertices[kept] - mesh.Vertices[dropped]).LengthSquared() > targetLength * targetLength * 0.55f) return false;
        var sides = mesh.EdgeTriangles(kept, dropped, out var first, out var second);
        // An edge along the seam has one triangle. Two seam vertices joined by an edge with two
        // triangles face each other across the half, and merging them would pinch it.
        if (sides is 0 or > 2 || mesh.OnSeam[kept] && mesh.OnSeam[dropped] && sides == 2) return false;
        // The surviving vertex keeps its own OnSeam flag, so the one on the seam has to be kept.
        if (mesh.OnSeam[dropped] && !mesh.OnSeam[kept]) (kept, dropped) = (dropped, kept);
        // Both triangles at an inner edge are counted at each end and vanish, hence the 4: ends
        // with 6 and 6 leave 8 triangles, while 8 and 7 would leave 11 and are refused.
        if (mesh.TrianglesOf[kept].Count + mesh.TrianglesOf[dropped].Count - 4 > 10 || !KeepsTopology(kept, dropped, sides)) return false;

        // A seam vertex doesn't move for an inner one. Two seam vertices meet halfway, which is
        // still in the plane.
        var position = mesh.OnSeam[kept] && !mesh.OnSeam[dropped]
            ? mesh.Vertices[kept]
            : (mesh.Vertices[kept] + mesh.Vertices[dropped]) / 2;
        if (!KeepsTriangleQuality(kept, dropped, position, targetLength * 1.5f, first, second)) return false;
        mesh.Vertices[kept] = position;
        // These go first, so that the list of the dropped vertex holds only triangles that live on
        // and need the new corner.
        mesh.Remove(first);
        if (sides == 2) mesh.Remove(second);
        foreach (var triangle in mesh.TrianglesOf[dropped])
        {
            mesh.Replace(triangle, dropped, kept);
            mesh.TrianglesOf[kept].Add(triangle);
        }
        mesh.TrianglesOf[dropped].Clear();
        return true;
    }

    /// <summary>
    /// The link condition: only the vertices opposite the edge may neighbour both its ends, or the collapse would pinch the mesh.
    /// </summary>
    bool KeepsTopology(int kept, int dropped, int sides)
    {
        keptNeighbours.Clear();
        visited.Clear();
        foreach (var t in mesh.TrianglesOf[kept])
            for (var i = t * 3; i < t * 3 + 3; i++) keptNeighbours.Add(mesh.Indices[i]);
        // Around a neck only three edges long, the ends share a third neighbour that forms no
        // triangle with them: shared is 3, sides is 2, and the collapse is refused.
        var shared = 0;
        var bridges = false;
        foreach (var t in mesh.TrianglesOf[dropped])
            for (var i = t * 3; i < t * 3 + 3; i++)
            {
                var point = mesh.Indices[i];
                if (point == kept || point == dropped || !visited.Add(point)) continue;
                if (keptNeighbours.Contains(point)) shared++;
                else if (mesh.OnSeam[point]) bridges = true;
            }
        // A new edge within the mirror plane would belong to both halves.
        return shared == sides && !(bridges && mesh.OnSeam[kept] && !mesh.OnSeam[dropped]);
    }

    bool KeepsTriangleQuality(int kept, int dropped, Vector3 position, float maxLength, int first, int second)
    {
        var atKept = mesh.Vertices[kept];
        var atDropped = mesh.Vertices[dropped];
        foreach (var end in (ReadOnlySpan<int>)[kept, dropped])
            foreach (var t in mesh.TrianglesOf[end])
            {
                if (t == first || t == second) continue;
                var before = mesh.Normal(t);
                // Both ends are moved for the trial, so the normal comes out right whichever of
                // them the triangle uses. They are put back before any return.
                mesh.Vertices[kept] = position;
                mesh.Vertices[dropped] = position;
                var after = mesh.Normal(t);
                mesh.Vertices[kept] = atKept;
                mesh.Vertices[dropped] = atDropped;
                // Refuses a triangle that would turn by more than about 75 degrees, which also
                // catches one that would fold over.
                if (Vector3.Dot(before, after) < 0.25f * before.Length() * after.Length()) return false;
                for (var i = t * 3; i < t * 3 + 3; i++)
                    if (mesh.Indices[i] != kept && mesh.Indices[i] != dropped
                        && (mesh.Vertices[mesh.Indices[i]] - position).Length() > maxLength) return false;
            }
        return true;
    }

    void Flip()
    {
        for (int t = 0, count = mesh.Count; t < count; t++)
            for (var i = 0; i < 3 && !mesh.IsRemoved(t); i++)
            {
                var a = mesh.Indices[t * 3 + i];
                var b = mesh.Indices[t * 3 + (i + 1) % 3];
                // Neighbours run along their common edge in opposite directions, so a < b tries it
                // from one side only.
                if (a < b && TryFlip(a, b)) break;
            }
    }

    /// <summary>
    /// The floor on the divisor prevents a division by zero when the two vectors are parallel.
    /// </summary>
    static float Cotangent(Vector3 a, Vector3 b) => Vector3.Dot(a, b) / MathF.Max(1e-9f, Vector3.Cross(a, b).Length());

    /// <summary>Flips an edge when its two opposite angles add up to more than 180 degrees (the Delaunay criterion).</summary>
    bool TryFlip(int a, int b)
    {
        if (mesh.EdgeTriangles(a, b, out var first, out var second) != 2) return false;
        var c = mesh.OppositeVertex(first, a, b);
        var d = mesh.OppositeVertex(second, a, b);
        // An edge between c and d that already exists would be doubled, and one between two seam
        // vertices would cut across the half.
        if (c == d || mesh.EdgeTriangles(c, d, out _, out _) > 0 || mesh.OnSeam[c] && mesh.OnSeam[d]) return false;
        // A flip takes a triangle from both a and b. This leaves an inner vertex at least 4 and a
        // seam vertex at least 2.
        if (mesh.TrianglesOf[a].Count <= (mesh.OnSeam[a] ? 2 : 4) || mesh.TrianglesOf[b].Count <= (mesh.OnSeam[b] ? 2 : 4)) return false;
        var pa = mesh.Vertices[a];
        var pb = mesh.Vertices[b];
        var pc = mesh.Vertices[c];
        var pd = mesh.Vertices[d];
        // The sum is negative just when the angles exceed 180 degrees together: 100 and 100 give
        // about -0.35, 80 and 80 give +0.35. The small margin stops a nearly square pair from
        // flipping back and forth.
        if (Cotangent(pa - pc, pb - pc) + Cotangent(pa - pd, pb - pd) > -0.02f) return false;
        var n0 = Vector3.Normalize(mesh.Normal(first));
        var n1 = Vector3.Normalize(mesh.Normal(second));
        // Across a bend of more than 60 degrees a flip would cut off or fill in the crease.
        if (Vector3.Dot(n0, n1) < 0.5f) return false;

        // The winding of the old triangle decides that of the new ones, so they keep facing the
        // same way.
        var isForward = RunsFromTo(first, a, b);
        Vector3 FaceNormal(Vector3 p, Vector3 q, Vector3 r) => isForward ? Vector3.Cross(q - p, r - p) : Vector3.Cross(r - p, q - p);
        Vector3 m0 = FaceNormal(pc, pa, pd);
        Vector3 m1 = FaceNormal(pc, pd, pb);
        // Both new triangles must face roughly as the old pair did; in a quad with a dent one of
        // them would turn over.
        if (Vector3.Dot(m0, n0 + n1) < 0.3f * m0.Length() || Vector3.Dot(m1, n0 + n1) < 0.3f * m1.Length()) return false;
        SetTriangle(first, c, isForward ? a : d, isForward ? d : a);
        SetTriangle(second, c, isForward ? d : b, isForward ? b : d);
        // The first triangle swaps b for d and the second swaps a for c, and the lists have to
        // follow because SetTriangle changes only the indices.
        mesh.TrianglesOf[b].Remove(first);
        mesh.TrianglesOf[a].Remove(second);
        mesh.TrianglesOf[d].Add(first);
        mesh.TrianglesOf[c].Add(second);
        return true;
    }

    bool RunsFromTo(int triangle, int a, int b)
    {
        for (var i = 0; i < 3; i++)
            if (mesh.Indices[triangle * 3 + i] == a) return mesh.Indices[triangle * 3 + (i + 1) % 3] == b;
        return false;
    }

    void SetTriangle(int triangle, int a, int b, int c)
    {
        mesh.Indices[triangle * 3] = a;
        mesh.Indices[triangle * 3 + 1] = b;
        mesh.Indices[triangle * 3 + 2] = c;
    }

    /// <summary>Tangential smoothing: moves each vertex towards the centroid of its neighbourhood.</summary>
    void Relax(float share, int snaps)
    {
        // Every vertex is worked out from the old positions and written back at the end, so the
        // result doesn't depend on the order of the threads. The field and edgeLength are called
        // from several threads at once.
        var moved = new Vector3[mesh.Vertices.Count];
        Parallel.For(0, moved.Length, p =>
        {
            var position = mesh.Vertices[p];
            moved[p] = position;
            if (mesh.TrianglesOf[p].Count == 0) return;
            var targetLength = edgeLength(position);
            if (Centroid(p) is { } middle)
            {
                var gradient = sdf.Gradient(position, MathF.Min(0.1f, targetLength * 0.15f), out _);
                // Where the gradient is nearly zero there is no usable normal, so the vertex is
                // only projected.
                if (gradient.Length() > 1e-3f)
                {
                    var normal = Vector3.Normalize(gradient);
                    var offset = middle - position;
                    // Only the part along the surface counts: with normal (0, 0, 1), an offset of
                    // (1, 0, 2) moves the vertex by (1, 0, 0) times share.
                    position += (offset - normal * Vector3.Dot(offset, normal)) * share;
                }
            }
            position = sdf.Project(position, targetLength * 0.4f, MathF.Min(0.06f, targetLength * 0.12f), snaps);
            // Projection may pull a seam vertex out of the mirror plane, so its x is set back to
            // 0.
            moved[p] = mesh.OnSeam[p] ? position with { X = 0 } : position;
        });
        for (var p = 0; p < moved.Length; p++) mesh.Vertices[p] = moved[p];
    }

    /// <summary>
    /// The centroid of the adjacent triangles, weighted by area relative to the target size. On the seam, the midpoint of the two seam
    /// neighbours.
    /// </summary>
    Vector3? Centroid(int p)
    {
        var sum = Vector3.Zero;
        var weight = 0f;
        foreach (var t in mesh.TrianglesOf[p])
        {
            var a = mesh.Indices[t * 3];
            var b = mesh.Indices[t * 3 + 1];
            var c = mesh.Indices[t * 3 + 2];
            if (mesh.OnSeam[p])
            {
                foreach (var other in (ReadOnlySpan<int>)[a, b, c])
                    if (other != p && mesh.OnSeam[other] && mesh.EdgeTriangles(other, p, out _, out _) == 1)
                    {
                        sum += mesh.Vertices[other];
                        weight++;
                    }
                continue;
            }
            var center = (mesh.Vertices[a] + mesh.Vertices[b] + mesh.Vertices[c]) / 3;
            var targetLength = edgeLength(center);
            // Where the target is half as long, the same area weighs four times as much, so the
            // vertices gather where finer triangles are wanted.
            var relativeArea = mesh.Normal(t).Length() / (targetLength * targetLength);
            sum += center * relativeArea;
            weight += relativeArea;
        }
        // Without a seam neighbour or any area there is no centre, and Relax then only projects
        // the vertex.
        return weight > 1e-6f ? sum / weight : null;
    }
}
