using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// A surface of triangles that is being worked on. Triangles that are gone have corners of -1 until <see cref="Pack"/>.
/// Of a mirrored body only one half is here: points of its rim lie in the mirror plane and stay there.
/// </summary>
sealed class Net
{
    public List<Vector3> Points { get; private set; } = [];
    public List<bool> Rim { get; private set; } = [];
    /// <summary>Three a triangle. The cross product of its first two sides points outward.</summary>
    public List<int> Corners { get; private set; } = [];
    /// <summary>The triangles of each point.</summary>
    public List<List<int>> Around { get; private set; } = [];

    public int Count => Corners.Count / 3;

    public int Add(Vector3 point, bool rim)
    {
        Points.Add(point);
        Rim.Add(rim);
        Around.Add(new(8));
        return Points.Count - 1;
    }

    public bool IsGone(int triangle) => Corners[triangle * 3] < 0;

    public bool Has(int triangle, int point) =>
        Corners[triangle * 3] == point || Corners[triangle * 3 + 1] == point || Corners[triangle * 3 + 2] == point;

    /// <summary>The corner that is neither.</summary>
    public int Third(int triangle, int a, int b)
    {
        for (var i = triangle * 3; i < triangle * 3 + 3; i++)
            if (Corners[i] != a && Corners[i] != b) return Corners[i];
        return -1;
    }

    public void Replace(int triangle, int from, int to)
    {
        for (var i = triangle * 3; i < triangle * 3 + 3; i++)
            if (Corners[i] == from) { Corners[i] = to; return; }
    }

    /// <summary>Outward, as long as twice the area.</summary>
    public Vector3 Normal(int triangle)
    {
        var first = Points[Corners[triangle * 3]];
        return Vector3.Cross(Points[Corners[triangle * 3 + 1]] - first, Points[Corners[triangle * 3 + 2]] - first);
    }

    /// <summary>How many triangles an edge has, and the first two.</summary>
    public int Sides(int a, int b, out int first, out int second)
    {
        (first, second) = (-1, -1);
        var count = 0;
        foreach (var triangle in Around[a])
        {
            if (!Has(triangle, b)) continue;
            if (count == 0) first = triangle;
            else second = triangle;
            count++;
        }
        return count;
    }

    /// <summary>A new point on an edge of one or two triangles, which are halved.</summary>
    public int Split(int a, int b, Vector3 at)
    {
        var sides = Sides(a, b, out var first, out var second);
        var middle = Add(sides == 1 ? at with { X = 0 } : at, rim: sides == 1);
        for (var i = 0; i < sides; i++)
        {
            var (near, far) = (i == 0 ? first : second, Count);
            var third = Third(near, a, b);
            Corners.AddRange([Corners[near * 3], Corners[near * 3 + 1], Corners[near * 3 + 2]]);
            Replace(near, b, middle);
            Replace(far, a, middle);
            Around[b].Remove(near);
            Around[b].Add(far);
            Around[third].Add(far);
            Around[middle].AddRange([near, far]);
        }
        return middle;
    }

    public void Remove(int triangle)
    {
        for (var i = triangle * 3; i < triangle * 3 + 3; i++)
        {
            Around[Corners[i]].Remove(triangle);
            Corners[i] = -1;
        }
    }

    /// <summary>Leaves out what is gone.</summary>
    public void Pack()
    {
        var numbers = new int[Points.Count];
        Array.Fill(numbers, -1);
        var (points, rim, corners) = (new List<Vector3>(Points.Count), new List<bool>(Points.Count), new List<int>(Corners.Count));
        for (var t = 0; t < Corners.Count; t += 3)
        {
            if (Corners[t] < 0) continue;
            // One that lies in the mirror plane would cancel its own image.
            if (Rim[Corners[t]] && Rim[Corners[t + 1]] && Rim[Corners[t + 2]]) continue;
            for (var i = t; i < t + 3; i++)
            {
                var point = Corners[i];
                if (numbers[point] < 0)
                {
                    numbers[point] = points.Count;
                    points.Add(Points[point]);
                    rim.Add(Rim[point]);
                }
                corners.Add(numbers[point]);
            }
        }
        (Points, Rim, Corners) = (points, rim, corners);
        Connect();
    }

    public void Connect()
    {
        Around = new(Points.Count);
        for (var i = 0; i < Points.Count; i++) Around.Add(new(8));
        for (var i = 0; i < Corners.Count; i++) Around[Corners[i]].Add(i / 3);
    }
}
