using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// Lifts the clothes off the body. Cloth replaces the skin below it, so nothing can come through when the figure bends. At a hem, the layer
/// below continues for a short way, and a strip of triangles closes the gap.
/// </summary>
sealed class Clothes(Body body, DistanceField skin)
{
    /// <summary>How far the shadow of a hem reaches beyond it, in centimetres.</summary>
    public const float ShadowWidth = 1;

    const float Tuck = 0.9f;   // How far the layer below continues under a hem.

    readonly List<Vector3> modelled = [.. body.Modelled];
    readonly List<Vector3> positions = [.. body.Positions];
    readonly List<Vector3> normals = [.. body.Normals];
    readonly List<int> mirrorIndex = [.. body.MirrorIndex];
    readonly List<float> shadow = [.. new float[body.Positions.Length]];
    readonly List<DistanceField> surfaces = [.. Enumerable.Repeat(skin, body.Positions.Length)];   // What each vertex lies on.
    readonly List<int> indices = [.. body.Indices];
    readonly List<int> parts = [.. body.Part];

    public Body Finish() => new()
    {
        Modelled = [.. modelled],
        Positions = [.. positions],
        Normals = [.. normals],
        MirrorIndex = [.. mirrorIndex],
        HemShadow = [.. shadow],
        Indices = [.. indices],
        Part = [.. parts],
    };

    /// <summary>Puts on the next layer, over the previous ones.</summary>
    /// <param name="hemPart">The part of the strips that close its hems.</param>
    /// <param name="later">The parts that will be put on after this one.</param>
    /// <param name="cloth">The outside of the cloth.</param>
    /// <param name="border">A field that is 0 along the hems and negative inside.</param>
    public void Wear(int part, int hemPart, ReadOnlySpan<int> later, DistanceField cloth, Func<Vector3, float> border)
    {
        var inside = new HashSet<int>();
        var outside = new HashSet<int>();
        for (var i = 0; i < indices.Count; i++)
        {
            if (parts[i / 3] == part) inside.Add(indices[i]);
            else if (!later.Contains(parts[i / 3])) outside.Add(indices[i]);
        }
        var hem = inside.Where(outside.Contains).ToDictionary(v => v, Copy);
        foreach (var (vertex, copy) in hem) mirrorIndex[copy] = hem[mirrorIndex[vertex]];
        CloseHems(part, hemPart, hem);
        foreach (var vertex in outside)
        {
            var distance = hem.ContainsKey(vertex) ? -Tuck : border(positions[vertex]);
            shadow[vertex] = MathF.Max(shadow[vertex], (ShadowWidth - distance) / (ShadowWidth + Tuck));
        }
        foreach (var vertex in hem.Keys)
        {
            positions[vertex] = OneSided(vertex, positions[vertex], p => MoveInside(p, surfaces[vertex], border));
            // Skin weights depend on this position. Those of the hem's edge would push the layer below through the cloth above it.
            modelled[vertex] = positions[vertex];
        }
        foreach (var vertex in inside.Select(v => hem.GetValueOrDefault(v, v)))
        {
            positions[vertex] = OneSided(vertex, positions[vertex], p => cloth.Project(p, 0.5f, 0.1f, 8));
            normals[vertex] = Vector3.Normalize(OneSided(vertex, positions[vertex], p => cloth.Normal(p, 0.45f)));
            surfaces[vertex] = cloth;
        }
    }

    int Copy(int vertex)
    {
        modelled.Add(modelled[vertex]);
        positions.Add(positions[vertex]);
        normals.Add(normals[vertex]);
        mirrorIndex.Add(-1);
        shadow.Add(0);
        surfaces.Add(surfaces[vertex]);
        return positions.Count - 1;
    }

    /// <summary>Gives the cloth its own border vertices, and joins them to those of the layer below.</summary>
    void CloseHems(int part, int hemPart, Dictionary<int, int> hem)
    {
        var edges = new HashSet<(int, int)>();
        for (var i = 0; i < indices.Count; i++)
            if (parts[i / 3] != part && hem.ContainsKey(indices[i])) edges.Add((indices[i], indices[i % 3 == 2 ? i - 2 : i + 1]));
        for (int i = 0, count = indices.Count; i < count; i++)
        {
            if (parts[i / 3] != part || !hem.TryGetValue(indices[i], out var from)) continue;
            var next = indices[i % 3 == 2 ? i - 2 : i + 1];
            if (!edges.Contains((next, indices[i]))) continue;
            var to = hem[next];
            indices.AddRange([to, from, indices[i], to, indices[i], next]);
            parts.AddRange([hemPart, hemPart]);
        }
        for (var i = 0; i < indices.Count; i++)
            if (parts[i / 3] == part && hem.TryGetValue(indices[i], out var copy)) indices[i] = copy;
    }

    /// <summary>Computes a vector of a vertex on the side of +x. Finite differences would not give exactly mirrored results.</summary>
    Vector3 OneSided(int vertex, Vector3 at, Func<Vector3, Vector3> compute)
    {
        var result = compute(at with { X = MathF.Abs(at.X) });
        if (mirrorIndex[vertex] == vertex) result.X = 0;
        return at.X < 0 ? result with { X = -result.X } : result;
    }

    static Vector3 MoveInside(Vector3 p, DistanceField surface, Func<Vector3, float> border)
    {
        const float Step = 0.05f;
        var distance = border(p);
        var gradient = new Vector3(
            border(p + Vector3.UnitX * Step), border(p + Vector3.UnitY * Step), border(p + Vector3.UnitZ * Step)) - new Vector3(distance);
        var normal = surface.Normal(p, Step);
        gradient -= normal * Vector3.Dot(gradient, normal);
        return surface.Project(p - Vector3.Normalize(gradient) * Tuck, 0.3f, Step, 3);
    }
}
