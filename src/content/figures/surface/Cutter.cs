using System.Numerics;

namespace Tovix.Content;

/// <summary>Cuts a surface along a line on it, so that no triangle lies on both sides: the borders of clothes are clean at any size.</summary>
sealed class Cutter(Net net, Clay clay, Func<Vector3, float> size)
{
    /// <param name="border">The line is where this is 0.</param>
    public void Cut(Func<Vector3, float> border)
    {
        var sides = new List<int>(net.Points.Count);
        for (var p = 0; p < net.Points.Count; p++)
        {
            var (place, wanted) = (net.Points[p], size(net.Points[p]));
            var away = border(place);
            if (MathF.Abs(away) < wanted * 0.33f)
            {
                var onLine = Slide(place, net.Rim[p], border);
                if ((onLine - place).Length() < wanted * 0.45f && MathF.Abs(border(onLine)) < 0.02f)
                {
                    net.Points[p] = onLine;
                    sides.Add(0);
                    continue;
                }
            }
            sides.Add(away > 0 ? 1 : -1);
        }

        for (var t = 0; t < net.Count; t++)
            for (var i = 0; i < 3; i++)
            {
                var (a, b) = (net.Corners[t * 3 + i], net.Corners[t * 3 + (i + 1) % 3]);
                if (sides[a] * sides[b] >= 0) continue;
                float atA = border(net.Points[a]), atB = border(net.Points[b]);
                var rim = net.Sides(a, b, out _, out _) == 1;
                net.Split(a, b, Slide(Vector3.Lerp(net.Points[a], net.Points[b], atA / (atA - atB)), rim, border));
                sides.Add(0);
                i = -1;   // the triangle has other edges now
            }
    }

    /// <summary>Along the surface onto the line.</summary>
    Vector3 Slide(Vector3 p, bool rim, Func<Vector3, float> border)
    {
        const float step = 0.05f;
        for (var i = 0; i < 4; i++)
        {
            var away = border(p);
            var slope = new Vector3(border(p + Vector3.UnitX * step), border(p + Vector3.UnitY * step), border(p + Vector3.UnitZ * step));
            slope = (slope - new Vector3(away)) / step;
            var normal = clay.Normal(p, step);
            slope -= normal * Vector3.Dot(slope, normal);
            if (rim) slope.X = 0;
            var steep = slope.LengthSquared();
            if (steep < 0.04f) return p;
            var way = slope * (-away / steep);
            if (way.Length() > 1) way = Vector3.Normalize(way);
            p = clay.Snap(p + way, 0.3f, step, 1);
            if (rim) p.X = 0;
        }
        return p;
    }
}
