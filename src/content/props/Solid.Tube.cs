using System.Numerics;

namespace Tovix.Content;

partial class Solid
{
    /// <summary>A round bar along points (x, y, z, radius), its corners curved and its ends bevelled.</summary>
    public static Solid Tube(Vector4[] points, float corner, float bevel, int sides, float detail)
    {
        var solid = new Solid();
        var path = Curve(points, corner, detail);
        var along = Way(path, 0);
        var side = Vector3.Normalize(Vector3.Cross(MathF.Abs(along.Y) < 0.9f ? Vector3.UnitY : Vector3.UnitZ, along));
        var rings = 0;

        End(0, -1);
        for (var i = 1; i + 1 < path.Count; i++)
        {
            Carry(Vector3.Normalize(Way(path, i - 1) + Way(path, i)));
            Ring(Middle(i), path[i].W, 1, 0);
        }
        Carry(Way(path, path.Count - 2));
        End(path.Count - 1, 1);
        return solid;

        Vector3 Middle(int i) => path[i].AsVector3();

        // Keeps the ring's start where it was, as far as the new direction allows: no twist.
        void Carry(Vector3 next)
        {
            along = next;
            side = Vector3.Normalize(side - along * Vector3.Dot(side, along));
        }

        void Ring(Vector3 center, float radius, float outward, float forward)
        {
            var other = Vector3.Cross(along, side);
            for (var i = 0; i < sides; i++)
            {
                var (sin, cos) = MathF.SinCos(MathF.Tau * i / sides);
                var normal = side * cos + other * sin;
                solid.Vertex(center + normal * radius, normal * outward + along * forward);
            }
            if (rings++ == 0) return;
            var here = solid.Positions.Count - sides;
            for (var i = 0; i < sides; i++) solid.Quad(here - sides + i, here - sides + (i + 1) % sides, here + i, here + (i + 1) % sides);
        }

        void End(int i, float sign)
        {
            var radius = path[i].W;
            var round = MathF.Min(bevel, radius);
            var pieces = Outline.Pieces(round, detail);
            for (var step = 0; step <= pieces + 1; step++)
            {
                var k = sign < 0 ? step - 1 : pieces - step;   // -1 is the middle of the flat end
                var (sin, cos) = MathF.SinCos(MathF.PI / 2 * Math.Max(k, 0) / pieces);
                Ring(Middle(i) + along * (sign * (cos - 1) * round), k < 0 ? 0 : radius - round * (1 - sin), sin, sign * cos);
            }
        }
    }

    static Vector3 Way(List<Vector4> path, int i) => Vector3.Normalize((path[i + 1] - path[i]).AsVector3());

    /// <summary>The points with a quadratic curve in place of each corner.</summary>
    static List<Vector4> Curve(Vector4[] points, float corner, float detail)
    {
        Vector3[] places = [.. points.Select(p => p.AsVector3())];
        var cuts = Outline.Cuts(places, [.. points.Select(_ => corner)], closed: false);
        var path = new List<Vector4>();
        for (var i = 0; i < places.Length; i++)
        {
            if (cuts[i] < 1e-5f) { path.Add(points[i]); continue; }
            var start = places[i] - Vector3.Normalize(places[i] - places[i - 1]) * cuts[i];
            var end = places[i] + Vector3.Normalize(places[i + 1] - places[i]) * cuts[i];
            var pieces = Math.Max(2, Outline.Pieces(corner, detail));
            for (var k = 0; k <= pieces; k++)
            {
                var t = k / (float)pieces;
                path.Add(new(Vector3.Lerp(Vector3.Lerp(start, places[i], t), Vector3.Lerp(places[i], end, t), t), points[i].W));
            }
        }
        return path;
    }
}
