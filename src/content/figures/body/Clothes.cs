using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// Lifts the clothes off the body. Cloth replaces the skin below it, so nothing can come through when the figure bends. At a collar, the
/// layer below continues for a short way, and a strip of triangles closes the gap. Loose hems move, so the layer below continues further
/// there, and the cloth has an inside.
/// </summary>
sealed class Clothes(Body body, DistanceField skin)
{
    /// <summary>How far the shadow of a hem reaches beyond it, in centimetres.</summary>
    public const float ShadowWidth = 1;

    const float Tuck = 0.9f;   // How far the layer below continues under a collar.
    const float Thickness = 0.15f;
    const float DeepestSink = 0.3f;   // More would show where a raised thigh comes out of the cloth.
    const float EndWidth = 8;
    const float EndSlope = 0.06f;
    const float DarkDepth = 7;   // how far below loose cloth it is dark

    readonly List<Vector3> modelled = [.. body.Modelled];
    readonly List<Vector3> positions = [.. body.Positions];
    readonly List<Vector3> normals = [.. body.Normals];
    readonly List<int> mirrorIndex = [.. body.MirrorIndex];
    readonly List<float> shadow = [.. new float[body.Positions.Length]];
    readonly List<bool> isHeld = [.. new bool[body.Positions.Length]];
    readonly List<bool> isBelowHem = [.. new bool[body.Positions.Length]];
    readonly List<DistanceField> surfaces = [.. Enumerable.Repeat(skin, body.Positions.Length)];   // What each vertex lies on.
    readonly Dictionary<int, DistanceField> surfaceOf = [];   // of each part that is worn
    readonly List<int> indices = [.. body.Indices];
    readonly List<int> parts = [.. body.Part];

    public Body Finish() => new()
    {
        Modelled = [.. modelled],
        Positions = [.. positions],
        Normals = [.. normals],
        MirrorIndex = [.. mirrorIndex],
        HemShadow = [.. shadow],
        IsHeld = [.. isHeld],
        IsBelowHem = [.. isBelowHem],
        Indices = [.. indices],
        Part = [.. parts],
    };

    /// <summary>Puts on the next layer, over the previous ones.</summary>
    /// <param name="hemPart">The part of the inside of loose hems, and of the strips that close the gaps.</param>
    /// <param name="later">The parts that will be put on after this one.</param>
    /// <param name="cloth">The outside of the cloth.</param>
    /// <param name="border">A field that is 0 along the hems and negative inside.</param>
    /// <param name="below">
    /// The part that continues below the cloth at a loose hem, how far in it has done so, and how far it goes on; null elsewhere.
    /// </param>
    public void Wear(int part, int hemPart, ReadOnlySpan<int> later, DistanceField cloth, Func<Vector3, float> border,
        Func<Vector3, (int Part, float Depth, float ToEnd)?> below)
    {
        var bare = new HashSet<(int From, int To)>();   // The edges of the layer below.
        for (var i = 0; i < indices.Count; i++)
            if (parts[i / 3] != part && !later.Contains(parts[i / 3])) bare.Add((indices[i], NextIn(i)));
        var (loose, covered) = ContinueBelow(part, below);
        var inside = Enumerable.Range(0, indices.Count).Where(i => parts[i / 3] == part).Select(i => indices[i]).ToHashSet();
        var outside = bare.Concat(covered).SelectMany(static edge => new[] { edge.From, edge.To }).ToHashSet();
        var hem = Copy(inside.Where(outside.Contains));
        var lining = Copy(loose.SelectMany(first => indices.GetRange(first, 3)).Distinct());
        CloseGaps(part, hemPart, bare, covered, loose, hem, lining);
        foreach (var first in loose)
        {
            indices.AddRange([lining[indices[first]], lining[indices[first + 2]], lining[indices[first + 1]]]);
            parts.Add(hemPart);
        }
        for (var i = 0; i < indices.Count; i++)
            if (parts[i / 3] == part && hem.TryGetValue(indices[i], out var copy)) indices[i] = copy;

        foreach (var vertex in outside.Where(v => below(positions[v]) == null))   // A loose hem moves, so its shadow cannot be painted.
        {
            var distance = hem.ContainsKey(vertex) ? -Tuck : border(positions[vertex]);
            shadow[vertex] = MathF.Max(shadow[vertex], (ShadowWidth - distance) / (ShadowWidth + Tuck));
        }
        foreach (var vertex in hem.Keys)
        {
            if (lining.TryGetValue(vertex, out var inner))
            {
                var (lower, reached, toEnd) = below(positions[vertex])!.Value;
                var depth = MathF.Min(reached, DarkDepth);
                shadow[inner] = depth / DarkDepth;
                // Raised thighs come out of the cloth, so what it hangs over darkens late.
                shadow[vertex] = MathF.Pow(MathF.Min(reached / (2 * DarkDepth), 1), 2);
                isBelowHem[vertex] = true;
                Sink(vertex, surfaceOf.GetValueOrDefault(lower), reached, toEnd);
                continue;
            }
            positions[vertex] = OneSided(vertex, positions[vertex], p => MoveInside(p, surfaces[vertex], border));
            // Skin weights depend on this position. Those of the hem's edge would push the layer below through the cloth above it.
            modelled[vertex] = positions[vertex];
        }
        foreach (var vertex in inside.Select(v => hem.GetValueOrDefault(v, v)).Concat(lining.Values)) PutOn(vertex, cloth);
        foreach (var vertex in lining.Values)
        {
            // The inside leaves the cloth, so that its end does not come out between folds.
            var depth = shadow[vertex] * DarkDepth;
            positions[vertex] -= normals[vertex] * (Thickness + 0.03f * depth * depth);
        }
        surfaceOf[part] = cloth;
    }

    void PutOn(int vertex, DistanceField cloth)
    {
        positions[vertex] = OneSided(vertex, positions[vertex], p => cloth.Project(p, 0.5f, 0.1f, 8));
        normals[vertex] = Vector3.Normalize(OneSided(vertex, positions[vertex], p => cloth.Normal(p, 0.45f)));
        surfaces[vertex] = cloth;
    }

    /// <summary>Moves what lies below loose cloth inward, or it would come through.</summary>
    /// <param name="worn">What the vertex belongs to, if it is not the skin.</param>
    /// <param name="toEnd">The distance to where it ends. There it turns inward, or its end would come out of cloth that slides.</param>
    void Sink(int vertex, DistanceField? worn, float depth, float toEnd)
    {
        if (worn != null) PutOn(vertex, worn);
        var inward = MathF.Min(0.1f * depth, DeepestSink) + EndSlope * MathF.Pow(MathF.Max(0, EndWidth - toEnd), 2);
        positions[vertex] = OneSided(vertex, positions[vertex], p => p - surfaces[vertex].Normal(p, 0.45f) * inward);
    }

    int NextIn(int corner) => indices[corner % 3 == 2 ? corner - 2 : corner + 1];

    /// <summary>
    /// Repeats the triangles near loose hems for the layer below. Returns the first corners of the original ones, and the new edges.
    /// </summary>
    (HashSet<int> Loose, HashSet<(int From, int To)> Edges) ContinueBelow(int part,
        Func<Vector3, (int Part, float Depth, float ToEnd)?> below)
    {
        var loose = new HashSet<int>();
        var edges = new HashSet<(int, int)>();
        for (int i = 0, count = indices.Count; i < count; i += 3)
        {
            if (parts[i / 3] != part) continue;
            var (a, b, c) = (indices[i], indices[i + 1], indices[i + 2]);
            if (below((positions[a] + positions[b] + positions[c]) / 3) is not { } lower) continue;
            loose.Add(i);
            edges.UnionWith([(a, b), (b, c), (c, a)]);
            indices.AddRange([a, b, c]);
            parts.Add(lower.Part);
        }
        return (loose, edges);
    }

    void CloseGaps(int part, int hemPart, HashSet<(int, int)> bare, HashSet<(int, int)> covered, HashSet<int> loose,
        Dictionary<int, int> hem, Dictionary<int, int> lining)
    {
        for (int i = 0, count = indices.Count; i < count; i++)
        {
            if (parts[i / 3] != part) continue;
            var (from, to) = (indices[i], NextIn(i));
            var isLoose = loose.Contains(i / 3 * 3);
            if (bare.Contains((to, from)))
            {
                if (isLoose) Join(hem[from], hem[to], lining[from], lining[to], hemPart);
                else
                {
                    Join(hem[from], hem[to], from, to, hemPart);
                    isHeld[hem[from]] = isHeld[hem[to]] = true;
                }
            }
            else if (!isLoose && covered.Contains((to, from)))
            {
                Join(lining[from], lining[to], from, to, hemPart);
                isHeld[from] = isHeld[to] = true;
            }
        }
    }

    Dictionary<int, int> Copy(IEnumerable<int> vertices)
    {
        var copies = vertices.ToDictionary(static v => v, Copy);
        foreach (var (vertex, copy) in copies) mirrorIndex[copy] = copies[mirrorIndex[vertex]];
        return copies;
    }

    int Copy(int vertex)
    {
        modelled.Add(modelled[vertex]);
        positions.Add(positions[vertex]);
        normals.Add(normals[vertex]);
        mirrorIndex.Add(-1);
        shadow.Add(0);
        isHeld.Add(false);
        isBelowHem.Add(false);
        surfaces.Add(surfaces[vertex]);
        return positions.Count - 1;
    }

    /// <summary>Closes the gap between an edge of one surface and the same edge of another.</summary>
    void Join(int from, int to, int otherFrom, int otherTo, int hemPart)
    {
        indices.AddRange([to, from, otherFrom, to, otherFrom, otherTo]);
        parts.AddRange([hemPart, hemPart]);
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
