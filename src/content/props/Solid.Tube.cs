/*
 * Builds a round tube mesh by sweeping a circle along a smoothed path. Curve rounds the corners,
 * then the rings are laid strictly from start to end: first cap, inner path points, last cap.
 * Transport must turn the shared frame (along, side) before a ring is added, because AddRing reads
 * it and joins each ring to the one before.
 */
using System.Numerics;

namespace Tovix.Content;

partial class Solid
{
    /// <summary>A tube along points (x, y, z, radius), with rounded corners and bevelled ends.</summary>
    public static Solid Tube(Vector4[] points, float corner, float bevel, int sides, float detail)
    {
        var solid = new Solid();
        var path = Curve(points, corner, detail);
        var along = Direction(path, 0);
        // A nearly vertical tube crosses with z instead, since the product with a parallel axis
        // would be zero and have no direction.
        var side = Vector3.Normalize(Vector3.Cross(MathF.Abs(along.Y) < 0.9f ? Vector3.UnitY : Vector3.UnitZ, along));
        var rings = 0;

        AddCap(0, -1);
        for (var i = 1; i + 1 < path.Count; i++)
        {
            // The mean of both directions tilts the ring halfway, so that neighbouring segments
            // meet in a mitre.
            Transport(Vector3.Normalize(Direction(path, i - 1) + Direction(path, i)));
            AddRing(Center(i), path[i].W, 1, 0);
        }
        Transport(Direction(path, path.Count - 2));
        AddCap(path.Count - 1, 1);
        return solid;

        Vector3 Center(int i) => path[i].AsVector3();

        // Parallel-transports the frame to the new direction, so that the tube does not twist.
        void Transport(Vector3 next)
        {
            along = next;
            side = Vector3.Normalize(side - along * Vector3.Dot(side, along));
        }

        void AddRing(Vector3 center, float radius, float outward, float forward)
        {
            var other = Vector3.Cross(along, side);
            for (var i = 0; i < sides; i++)
            {
                var (sin, cos) = MathF.SinCos(MathF.Tau * i / sides);
                var normal = side * cos + other * sin;
                solid.Vertex(center + normal * radius, normal * outward + along * forward);
            }
            // The first ring has nothing to join. Later ones find their predecessor exactly
            // `sides` vertices back, so no other vertices may come between rings.
            if (rings++ == 0) return;
            var here = solid.Positions.Count - sides;
            for (var i = 0; i < sides; i++) solid.Quad(here - sides + i, here - sides + (i + 1) % sides, here + i, here + (i + 1) % sides);
        }

        void AddCap(int i, float sign)
        {
            var radius = path[i].W;
            var round = MathF.Min(bevel, radius);
            var segments = Outline.Segments(round, detail);
            for (var step = 0; step <= segments + 1; step++)
            {
                // The start cap runs from centre to rim and the end cap from rim to centre, which
                // keeps the rings in path order. With radius 0.5 and bevel 0.1, k = 0 has radius
                // 0.4 at the path's end, and k = segments has 0.5, 0.1 further in.
                var k = sign < 0 ? step - 1 : segments - step;   // -1 is the centre of the flat cap.
                var (sin, cos) = MathF.SinCos(MathF.PI / 2 * Math.Max(k, 0) / segments);
                AddRing(Center(i) + along * (sign * (cos - 1) * round), k < 0 ? 0 : radius - round * (1 - sin), sin, sign * cos);
            }
        }
    }

    /// <summary>
    /// Needs a point after i that lies apart from it; Curve drops near-duplicates.
    /// </summary>
    static Vector3 Direction(List<Vector4> path, int i) => Vector3.Normalize((path[i + 1] - path[i]).AsVector3());

    /// <summary>Replaces each corner of the path with a quadratic Bézier curve.</summary>
    static List<Vector4> Curve(Vector4[] points, float corner, float detail)
    {
        Vector3[] positions = [.. points.Select(p => p.AsVector3())];
        var cuts = Outline.Cuts(positions, [.. points.Select(_ => corner)], closed: false);
        var path = new List<Vector4>();
        for (var i = 0; i < positions.Length; i++)
        {
            if (cuts[i] < 1e-5f)
            {
                path.Add(points[i]);
                continue;
            }
            // Reads both neighbours, so the path's end points must have a cut of about 0 and be
            // kept above.
            var start = positions[i] - Vector3.Normalize(positions[i] - positions[i - 1]) * cuts[i];
            var end = positions[i] + Vector3.Normalize(positions[i + 1] - positions[i]) * cuts[i];
            // Steps that are short compared with the radius would look like edges to outlines.
            var most = (int)(2 * cuts[i] / (points[i].W / 2));
            // A cut of 0.25 at radius 0.125 allows at most 0.5 / 0.0625 = 8 segments.
            var segments = Math.Max(2, Math.Min(Outline.Segments(corner, detail), most));
            for (var k = 0; k <= segments; k++)
            {
                var t = k / (float)segments;
                path.Add(new(Vector3.Lerp(Vector3.Lerp(start, positions[i], t), Vector3.Lerp(positions[i], end, t), t), points[i].W));
            }
        }
        // Curves that take up a whole edge between them share a point.
        return [.. path.Where((p, i) => i == 0 || Vector3.DistanceSquared(p.AsVector3(), path[i - 1].AsVector3()) > 1e-10f)];
    }
}
