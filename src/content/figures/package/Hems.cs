using System.Numerics;

namespace Tovix.Content;

/// <summary>Measures where the seams of hems run. They are narrower than the triangles of cloth, so the shader draws them.</summary>
static class Hems
{
    public const float LongestMetres = 0.15f;   // must match Lit.glsl
    const int SmoothingRounds = 4;       // A seam has no corners where a hem has some.

    /// <summary>Returns how far each vertex of the clothes is from the nearest hem, from 0 to 1.</summary>
    /// <param name="parts">The name of each part of the body.</param>
    /// <param name="clothes">The parts that are pieces of clothing.</param>
    public static float[] Measure(Body body, string[] parts, params ReadOnlySpan<string> clothes)
    {
        var distances = new Vector3[body.Positions.Length];
        var isHem = new bool[distances.Length];
        foreach (var name in clothes)
        {
            var outside = Array.IndexOf(parts, name);
            var inside = Array.IndexOf(parts, $"{name} hem");
            var edges = FindEnds(body, outside);
            foreach (var (from, to) in edges) isHem[from] = isHem[to] = true;
            var vertices = body.Indices.Where((_, i) => body.Part[i / 3] == outside || body.Part[i / 3] == inside).Distinct();
            Parallel.ForEach(vertices, vertex => distances[vertex].X = edges.Min(edge =>
                DistanceTo(body.Positions[edge.From], body.Positions[edge.To], body.Positions[vertex])));
        }
        for (var round = 0; round < SmoothingRounds; round++) distances = body.Smooth(distances, vertex => isHem[vertex] ? 0 : 0.5f);
        return Array.ConvertAll(distances, static distance => MathF.Min(distance.X / LongestMetres, 1));
    }

    /// <summary>Returns the edges that belong to only one triangle of a part.</summary>
    static HashSet<(int From, int To)> FindEnds(Body body, int part)
    {
        var open = new HashSet<(int From, int To)>();
        for (var i = 0; i < body.Indices.Length; i++)
        {
            if (body.Part[i / 3] != part) continue;
            var (from, to) = (body.Indices[i], body.Indices[i % 3 == 2 ? i - 2 : i + 1]);
            if (!open.Remove((to, from))) open.Add((from, to));
        }
        return open;
    }

    static float DistanceTo(Vector3 from, Vector3 to, Vector3 position)
    {
        var along = to - from;
        var share = Math.Clamp(Vector3.Dot(position - from, along) / along.LengthSquared(), 0, 1);
        return Vector3.Distance(position, from + along * share);
    }
}
