using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Simplifies the hair of a figure to the triangles that are worth storing.</summary>
sealed class HairMesh(RigidMesh hair, (int Bone, float Share)[][] weights, Rig rig)
{
    static readonly float[] lodRatios = [0.48f, 0.28f, 0.18f];   // a lock needs some triangles to be seen at all
    const int MaxTriangles = 6000;
    const int MaxLongTriangles = 10000;   // With fewer, the strands of long locks would be zigzags.
    static readonly Vector2 strandTexture = new(1 / 5f, 1 / 12f);   // Repeats for each centimetre across and along the strands.
    const float Crown = 0.4f;   // The part of the height in which the outline of the head must be round.
    const float HiddenDepth = 0.35f;   // Hair that is deeper below the skin, in centimetres, is left out.

    public Mesh Make()
    {
        var full = new SkinnedMeshBuilder(rig);
        for (var i = 0; i < hair.Positions.Length; i++) full.Add(hair.Positions[i], hair.Normals[i], hair.Paint[i], weights[i]);
        var seen = Seen();
        var fullRatio = Math.Min(1, (hair.Falls.Length > 0 ? MaxLongTriangles : MaxTriangles) / (seen.Length / 3f));
        float[] ratios = [fullRatio, .. lodRatios.Select(s => s * fullRatio)];
        var top = hair.Positions.Max(static p => p.Y);
        var crownFrom = float.Lerp(top, hair.Positions.Min(static p => p.Y), Crown);
        float[] importance = [.. hair.Positions.Select((_, i) => Importance(i, crownFrom))];
        var levels = new Simplifier(full.Positions, full.Skin, [seen], importance) { HasThinEdges = true }.Run(ratios)[0];
        // So few triangles are left of the locks that the head would show between them.
        var cap = CoarseCap(full);
        for (var level = 2; level < levels.Length; level++)
            levels[level] = [.. levels[level].Chunk(3).Where(triangle => !IsCap(triangle)).SelectMany(static t => t), .. cap];

        // Only the vertices that are left, or packages would be larger by half a megabyte.
        var kept = new SkinnedMeshBuilder(rig);
        var numbers = new Dictionary<int, int>();
        int IndexOf(int vertex)
        {
            if (numbers.TryGetValue(vertex, out var known)) return known;
            var index = kept.Add(hair.Positions[vertex], hair.Normals[vertex], hair.Paint[vertex], weights[vertex]);
            kept.Map(hair.Uv[vertex] * strandTexture);
            return numbers[vertex] = index;
        }
        int[][] visible = [.. levels.Select(level => level.Chunk(3)
            .Where(triangle => !triangle.All(vertex => hair.Depth[vertex] > HiddenDepth)).SelectMany(t => t).Select(IndexOf).ToArray())];
        var mesh = kept.Build("Hair", new MeshPart(visible[0]) { Lods = visible[1..] });
        var apart = numbers.Where(n => hair.Gaps[n.Key] != default).ToArray();
        mesh.Uv2 = [.. numbers.Keys.Select(vertex => FromAbove(hair.Strands[vertex], hair.Normals[vertex]))];
        mesh.OutlineShape = new("clumps", [.. apart.Select(n => n.Value)], [.. apart.Select(n => hair.Gaps[n.Key])],
            Lines: [.. apart.Select(n => hair.Lines[n.Key])]);
        mesh.HangingShapes = [.. HairFall.Directions.Zip(hair.Falls, (to, offsets) => HangingShape(to, offsets, numbers))];
        return mesh;
    }

    /// <summary>
    /// Turns a direction on the surface as the surface would have to be turned to face up. Two numbers are enough for it then, which change
    /// evenly all over a head. The length stays, which says how far apart strands are. surface.glsl turns the direction back.
    /// </summary>
    static Vector2 FromAbove(Vector3 along, Vector3 normal)
    {
        const float Steps = 1 << 8;
        var spread = along.Length();
        along -= Vector3.Dot(along, normal) * normal;
        along *= spread / MathF.Max(1e-6f, along.Length());
        var turned = along - (normal + Vector3.UnitY) * (along.Y / MathF.Max(0.05f, 1 + normal.Y));
        return Vector2.Round(new Vector2(turned.X, turned.Z) * Steps) / Steps;
    }

    HangingShape HangingShape(Vector3 to, Vector3[] offsets, Dictionary<int, int> numbers)
    {
        // The normals stay, because hair slides over the head.
        var moved = numbers.Where(n => offsets[n.Key] != default).ToArray();
        return new(rig["Head"], to, new($"hair towards {to}", [.. moved.Select(n => n.Value)], [.. moved.Select(n => offsets[n.Key])]));
    }

    /// <summary>Leaves out the triangles of locks that others cover, but none beside one that is seen.</summary>
    int[] Seen()
    {
        var isKept = new bool[hair.Positions.Length];
        int[] solid = [.. hair.Indices.Chunk(3).Where(triangle => triangle.All(v => hair.Paint[v].W == 1)).SelectMany(static t => t)];
        // Frayed ends hide little of what is below them.
        foreach (var indices in (int[][])[hair.Indices, solid])
        {
            var isSeen = SeenTriangles.Find(hair.Positions, indices);
            for (var i = 0; i < indices.Length; i++) isKept[indices[i]] |= isSeen[i / 3];
        }
        return [.. hair.Indices.Chunk(3).Where(triangle => triangle.Any(v => isKept[v]) || IsCap(triangle)).SelectMany(static t => t)];
    }

    int[] CoarseCap(SkinnedMeshBuilder full)
    {
        const float Triangles = 500;
        int[] cap = [.. hair.Indices.Chunk(3).Where(IsCap).SelectMany(static t => t)];
        return new Simplifier(full.Positions, full.Skin, [cap]).Run([Triangles / (cap.Length / 3)])[0][0];
    }

    bool IsCap(int[] triangle) => triangle.All(vertex => hair.Gaps[vertex] == default);

    /// <summary>
    /// The hairline, where hair enters the skin, has the highest, then the crown, and the cap that locks cover has the lowest.
    /// </summary>
    float Importance(int vertex, float crownFrom)
    {
        const float Hairline = 0.08f;
        var depth = hair.Depth[vertex];
        if (depth > HiddenDepth) return 0.01f;
        var isCap = hair.Gaps[vertex] == default;
        if (depth > -Hairline) return isCap ? 5 : 10;
        if (isCap) return 0.1f;
        return hair.Positions[vertex].Y > crownFrom ? 6 : 1;
    }
}
