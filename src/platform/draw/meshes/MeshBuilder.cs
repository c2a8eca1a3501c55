/*
 * Appends vertices and corner indices to lists, from which Build copies a new mesh. Vertex returns
 * the index that Triangle expects. Quad, Grid and Disc rest on these two and count from the
 * vertices already there, so one builder can join several surfaces.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>Collects vertices and triangles for a single-part mesh. Triangles are wound clockwise as seen from the front.</summary>
public sealed class MeshBuilder
{
    readonly List<Vector3> positions = [];
    readonly List<Vector3> normals = [];
    readonly List<Vector2> uv = [];
    readonly List<int> indices = [];

    public int Vertex(Vector3 position, Vector3 normal, Vector2 uv)
    {
        positions.Add(position);
        normals.Add(normal);
        this.uv.Add(uv);
        return positions.Count - 1;
    }

    public void Triangle(int a, int b, int c)
    {
        indices.Add(a);
        indices.Add(b);
        indices.Add(c);
    }

    /// <summary>
    /// Adds a quad with the given edge vectors as seen from the front. Vertex order: lower left, lower right, upper right, upper left.
    /// </summary>
    public void Quad(Vector3 center, Vector3 right, Vector3 up, Vector3 normal)
    {
        var low = center - right / 2 - up / 2;
        var first = Vertex(low, normal, Vector2.Zero);
        Vertex(low + right, normal, Vector2.UnitX);
        Vertex(low + up + right, normal, Vector2.One);
        Vertex(low + up, normal, Vector2.UnitY);
        // Both triangles share the diagonal from lower left to upper right. In an empty builder
        // they are 0, 2, 1 and 0, 3, 2, clockwise from the front.
        Triangle(first, first + 2, first + 1);
        Triangle(first, first + 3, first + 2);
    }

    /// <summary>Adds a parametric surface; u runs right and v up, both from 0 to 1. Degenerate triangles are skipped.</summary>
    public void Grid(int columns, int up, Func<float, float, (Vector3 Position, Vector3 Normal)> surface)
    {
        // Both counts must be at least 1, since 0 / 0 would give NaN coordinates. A grid of 2 by 1
        // cells has 3 by 2 vertices.
        var first = positions.Count;
        for (var y = 0; y <= up; y++)
            for (var x = 0; x <= columns; x++)
            {
                var (u, v) = ((float)x / columns, (float)y / up);
                var (position, normal) = surface(u, v);
                Vertex(position, normal, new(u, v));
            }
        for (var y = 0; y < up; y++)
            for (var x = 0; x < columns; x++)
            {
                // With 2 columns and first = 0, the cell at x = 1, y = 0 has low 1 and high 4,
                // which gives the triangles 1, 4, 5 and 1, 5, 2.
                var low = first + y * (columns + 1) + x;
                var high = low + columns + 1;
                AddUnlessDegenerate(low, high, high + 1);
                AddUnlessDegenerate(low, high + 1, low + 1);
            }
    }

    void AddUnlessDegenerate(int a, int b, int c)
    {
        // The length of the cross product is twice the area. Where a row shrinks to a point, as at
        // a sphere's pole, one of a cell's two triangles has no area and is left out.
        var area = Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]);
        if (area.LengthSquared() > 1e-16f) Triangle(a, b, c);
    }

    internal void Disc(float y, float radius, int segments, bool up)
    {
        var normal = up ? Vector3.UnitY : -Vector3.UnitY;
        var centerVertex = Vertex(new(0, y, 0), normal, new(0.5f));
        // One rim vertex more than there are segments closes the circle. The first has no
        // predecessor, so it makes no triangle.
        for (var i = 0; i <= segments; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / segments);
            // Negating the cosine keeps the texture of a downward disc from being mirrored when
            // seen from below.
            Vertex(new(sin * radius, y, cos * radius), normal, new Vector2(sin, up ? cos : -cos) / 2 + new Vector2(0.5f));
            if (i == 0) continue;
            var last = positions.Count - 1;
            if (up) Triangle(centerVertex, last - 1, last);
            else Triangle(centerVertex, last, last - 1);
        }
    }

    public Mesh Build(string name = "") => new(name)
    {
        Positions = [.. positions],
        Normals = [.. normals],
        Uv = [.. uv],
        Parts = [new([.. indices])],
    };
}
