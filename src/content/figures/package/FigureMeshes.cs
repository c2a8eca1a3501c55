using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Splits a finished figure into its rendered meshes, one for each part that the user can colour separately.</summary>
sealed class FigureMeshes
{
    static readonly float[] lodRatios = [0.42f, 0.16f, 0.08f];
    const float HemDarkness = 0.6f;
    const float CoarseGap = 0.01f;   // In metres. The large triangles of coarse clothes cut into what lies below them.

    readonly FigureModel model;
    readonly Dictionary<string, Vector3> colors;
    readonly SkinnedMeshBuilder skin;
    readonly SkinnedMeshBuilder top;
    readonly SkinnedMeshBuilder bottom;
    readonly Dictionary<(int Vertex, int Part), int> numbers = [];
    readonly List<(int Vertex, int VertexIndex)> skinVertices = [];
    readonly float[] hemDistances;
    readonly Dictionary<int, int> sunk = [];   // the vertex of coarse levels for each body vertex below a loose hem

    public FigureMeshes(FigureModel model, Dictionary<string, Vector3> colors)
    {
        this.model = model;
        this.colors = colors;
        skin = new(model.Rig);
        top = new(model.Rig);
        bottom = new(model.Rig);
        hemDistances = Hems.Measure(model.Body, model.Parts, "top", "bottom");
        MakeBody();
        Hair = new HairMesh(model.Hair, model.HairWeights, model.Rig).Make();
        MakeEyes();
    }

    /// <summary>The skin, including the face and its blend shapes. Its second part is glossy: the lips, the nails and the teeth.</summary>
    public Mesh Skin { get; private set; } = null!;
    public Mesh Top { get; private set; } = null!;
    public Mesh Bottom { get; private set; } = null!;
    public Mesh Hair { get; }
    public Mesh Eyes { get; private set; } = null!;

    void MakeBody()
    {
        var body = model.Body;
        var surfaces = new (SkinnedMeshBuilder Mesh, List<int> Indices)[] { (skin, []), (skin, []), (top, []), (bottom, []) };
        for (var t = 0; t < body.Part.Length; t++)
        {
            var surface = model.Parts[body.Part[t]] switch
            {
                "top" or "top hem" => 2,
                "bottom" or "bottom hem" => 3,
                "lips" or "nails" => 1,
                _ => 0,
            };
            var (mesh, indices) = surfaces[surface];
            for (var i = t * 3; i < t * 3 + 3; i++) indices.Add(VertexIndex(mesh, body.Indices[i], body.Part[t]));
        }

        // Simplify the meshes as one surface, so that they keep the same vertices along their shared borders.
        SkinnedMeshBuilder[] meshes = [skin, top, bottom];
        int[] offsets = [0, skin.Count, skin.Count + top.Count];
        int OffsetOf(SkinnedMeshBuilder mesh) => offsets[Array.IndexOf(meshes, mesh)];
        var weights = new Skin([.. meshes.SelectMany(m => m.Skin.Bones)], [.. meshes.SelectMany(m => m.Skin.Weights)], []);
        var importance = new float[meshes.Sum(m => m.Count)];
        foreach (var ((vertex, part), meshIndex) in numbers) importance[OffsetOf(MeshOf(part)) + meshIndex] = model.Importance[vertex];
        var levels = new Simplifier([.. meshes.SelectMany(m => m.Positions)], weights,
            [.. surfaces.Select(s => s.Indices.Select(c => c + OffsetOf(s.Mesh)).ToArray())], importance).Run(lodRatios);
        foreach (var level in levels[0].Concat(levels[1])) SinkBelowHems(level);
        MeshPart Part(int surface) => new([.. surfaces[surface].Indices])
        {
            Lods = [.. levels[surface].Select(level => level.Select(c => c - OffsetOf(surfaces[surface].Mesh)).ToArray())],
        };

        var face = Part(0);
        var glossy = Part(1);
        var pieceStarts = model.Pieces.Select(skin.Add).ToArray();
        int[][] pieces = [.. model.Pieces.Select((piece, i) => piece.Indices.Select(c => c + pieceStarts[i]).ToArray())];
        face = With(face, [.. pieces[0], .. pieces[1]]);
        glossy = With(glossy, [.. pieces[2..].SelectMany(static piece => piece)]);
        Skin = skin.Build("Skin", face, glossy);
        Top = top.Build("Top", Part(2));
        Bottom = bottom.Build("Bottom", Part(3));
        var tailor = new Tailor(model);
        Top.Cloth = tailor.Measure(Cut.Shirt, VerticesOf(top));
        Bottom.Cloth = tailor.Measure(Cut.Shorts, VerticesOf(bottom));
        var flat = Normals(body.Positions);
        Skin.Shapes = [.. model.Shapes.AsParallel().AsOrdered().Select(s => Shape(s, NormalChanges(flat, s.Offsets), pieceStarts))];
        Skin.Corrections = [.. model.Corrections.AsParallel().AsOrdered().Select(c => Correct(c, flat, pieceStarts))];
        Skin.JointShapes = [.. model.BentJoints.Select(j =>
        {
            var name = $"{model.Rig.Bones[j.Bone].Name} at {j.Degrees} about {j.Axis}";   // Packages store shapes of one name once.
            return new JointShape(j.Bone, j.Axis, j.Degrees, Shape(new(name, j.Offsets, [], [], []), j.NormalChanges, pieceStarts));
        })];
        var inked = numbers.Where(n => MeshOf(n.Key.Part) == skin)
            .Select(n => (Index: n.Value, Gap: model.Gaps.GetValueOrDefault(model.Parts[n.Key.Part], model.Gaps["skin"])[n.Key.Vertex],
                Line: RoundLine(model.Lines[n.Key.Vertex])))
            .Where(static v => v.Gap != default || v.Line != default).ToArray();
        Skin.OutlineShape = new("gaps", [.. inked.Select(static v => v.Index)], [.. inked.Select(static v => v.Gap)],
            Lines: [.. inked.Select(static v => v.Line)]);
    }

    /// <summary>Adds triangles, which are left out of the lowest LODs.</summary>
    static MeshPart With(MeshPart part, int[] more) =>
        new([.. part.Indices, .. more]) { Lods = [[.. part.Lods[0], .. more], .. part.Lods[1..]] };

    /// <summary>Lets a coarse level of the skin use vertices of its own below loose hems, which lie deeper.</summary>
    void SinkBelowHems(int[] corners)
    {
        for (var i = 0; i < corners.Length; i++)
        {
            var vertex = skinVertices[corners[i]].Vertex;
            if (!model.Body.IsBelowHem[vertex] || model.Body.IsHeld[vertex]) continue;
            if (!sunk.TryGetValue(vertex, out var deeper))
            {
                var normal = model.Body.Normals[vertex];
                sunk[vertex] = deeper = skin.Add(model.Body.Positions[vertex] - normal * CoarseGap, normal,
                    model.Paint[vertex], model.Weights[vertex]);
                skinVertices.Add((vertex, deeper));
            }
            corners[i] = deeper;
        }
    }

    SkinnedMeshBuilder MeshOf(int part) =>
        model.Parts[part] switch { "top" or "top hem" => top, "bottom" or "bottom hem" => bottom, _ => skin };

    /// <summary>The body vertex of each vertex of a mesh, and the part that it belongs to.</summary>
    (int Vertex, int Part)[] VerticesOf(SkinnedMeshBuilder mesh) =>
        [.. numbers.Where(n => MeshOf(n.Key.Part) == mesh).OrderBy(static n => n.Value).Select(static n => n.Key)];

    /// <summary>Returns the mesh index of a body vertex. A vertex on a border between regions is duplicated for each of them.</summary>
    int VertexIndex(SkinnedMeshBuilder mesh, int vertex, int part)
    {
        if (numbers.TryGetValue((vertex, part), out var known)) return known;
        var name = model.Parts[part];
        Vector3 Below(Vector3 color) => Vector3.Lerp(model.Paint[vertex].AsVector3(), color, model.Paint[vertex].W);
        var paint = name switch
        {
            "skin" or "neck" or "toe" or "kneecap" => model.Paint[vertex],
            _ when mesh != skin => new(new Vector3(1 - HemDarkness * model.Body.HemShadow[vertex]), hemDistances[vertex]),
            "lips" => new(Below(colors["lips"]), model.LipBareness[vertex]),
            "lips inside" => new(Below(colors["lips"]), 0.15f),
            "mouth" => new(Below(colors[name]), 0),
            "nails" => new(Below(colors[name]), 0.05f),   // In drawings, what has no alpha is a mouth.
            "brows" => new(colors[name], model.BrowBareness[vertex]),
            _ => new(colors[name], 0),
        };
        var meshIndex = mesh.Add(model.Body.Positions[vertex], model.Body.Normals[vertex], paint, model.Weights[vertex]);
        if (mesh == skin) skinVertices.Add((vertex, meshIndex));
        return numbers[(vertex, part)] = meshIndex;
    }

    ShapeCorrection Correct(Correction correction, Vector3[] flat, int[] pieceStarts)
    {
        // It is only seen on top of the two shapes and of what corrected them before, so its normals are what it changes of theirs.
        var (first, second, peak, replaced, shape) = correction;
        var earlier = model.Corrections.TakeWhile(c => c != correction).Where(c => (c.First, c.Second) == (first, second));
        Vector3[][] below = [model.Shapes[first].Offsets, model.Shapes[second].Offsets, .. earlier.Select(c => c.Shape.Offsets)];
        var before = below.Length > 2
            ? NormalChanges(flat, Sum(below))
            : [.. NormalChanges(flat, below[0]).Zip(NormalChanges(flat, below[1]), static (a, b) => a + b)];
        var after = NormalChanges(flat, Sum([.. below, shape.Offsets]));
        return new(first, second, Shape(shape, [.. after.Zip(before, static (a, b) => a - b)], pieceStarts), peak, replaced);
    }

    static Vector3[] Sum(Vector3[][] offsets) => [.. offsets[0].Select((_, i) => offsets.Aggregate(Vector3.Zero, (sum, o) => sum + o[i]))];

    /// <summary>The normals of the triangles. Those of lips are so narrow that pursed ones would look crumpled, and are smoothed.</summary>
    Vector3[] Normals(Vector3[] positions)
    {
        const int Rounds = 3;
        var normals = Surfaces.Normals(positions, model.Body.Indices);
        for (var round = 0; round < Rounds; round++) normals = model.Body.Smooth(normals, i => model.LipBareness[i] < 1 ? 0.9f : 0);
        return model.Body.Soften(normals, model.Softness);
    }

    /// <summary>By how much offsets turn the normal of each body vertex.</summary>
    /// <param name="flat">The normals of the triangles without offsets.</param>
    Vector3[] NormalChanges(Vector3[] flat, Vector3[] offsets)
    {
        const float Unfolded = 0.4f;   // Where the skin turns that much, the details of its folds are gone.
        const float LidStart = 0.001f;   // In metres. Lids that open stay folded.
        var body = model.Body;
        Vector3[] moved = [.. body.Positions.Select((p, i) => p + offsets[i])];
        var after = Normals(moved);
        // Closing eyelids are as round as the eyeballs. The normals of their few, long triangles would show as stripes.
        var (left, right) = (model.Rig.Bones[model.Rig["LeftEye"]].At, model.Rig.Bones[model.Rig["RightEye"]].At);
        Vector3 OnEyeball(Vector3 p) => Vector3.Normalize(p - (p.X < 0 ? left : right));
        float LidShare(int i) => model.UpperLids[i] * Ease.SmoothStep(-offsets[i].Y / LidStart - 1);
        return [.. body.Normals.Select((normal, i) =>
        {
            var change = after[i] - flat[i];
            var detail = (normal - flat[i]) * (1 - Ease.SmoothStep(change.Length() / Unfolded));
            return Vector3.Lerp(Maths.Normal(after[i] + detail), OnEyeball(moved[i]), LidShare(i)) - normal;
        })];
    }

    BlendShape Shape(FaceShape shape, Vector3[] normalChanges, int[] pieceStarts)
    {
        // Rounded numbers make packages a quarter smaller.
        const float OffsetSteps = 11 << 8;   // For each metre.
        const float NormalSteps = 1 << 7;
        const float Seen = 1.5f;   // In steps. Smaller changes are invisible, and would take 5 % of a package.
        const float SeenTurn = 2.1f;   // The same for normals.
        static Vector3 Round(Vector3 v, float steps) => Vector3.Round(v * steps) / steps;
        var vertices = new List<int>();
        var positions = new List<Vector3>();
        var normals = new List<Vector3>();
        var lines = new List<Vector2>();
        foreach (var (vertex, meshIndex) in skinVertices)
        {
            var offset = Round(shape.Offsets[vertex], OffsetSteps);
            // Cheeks are shaded as soft forms, but their folds are sharp.
            var foldNormal = shape.FoldNormals.Length > 0 ? shape.FoldNormals[vertex] * model.Softness[vertex] : default;
            var normalChange = Round(normalChanges[vertex] + foldNormal, NormalSteps);
            var line = shape.Lines.Length > 0 ? RoundLine(shape.Lines[vertex]) : default;
            if ((offset * OffsetSteps).Length() < Seen && (normalChange * NormalSteps).Length() < SeenTurn && line == default) continue;
            vertices.Add(meshIndex);
            lines.Add(line);
            positions.Add(offset);
            normals.Add(normalChange);
        }
        for (var piece = 0; piece < shape.PieceOffsets.Length; piece++)
        {
            var shifts = shape.PieceOffsets[piece];
            for (var i = 0; i < shifts.Length; i++)
            {
                var offset = Round(shifts[i], OffsetSteps);
                if (offset == default) continue;
                vertices.Add(pieceStarts[piece] + i);
                positions.Add(offset);
                normals.Add(Vector3.Zero);
                lines.Add(default);
            }
        }
        return new(shape.Name, [.. vertices], [.. positions], [.. normals], shape.Lines.Length > 0 ? [.. lines] : null);
    }

    static Vector2 RoundLine(Vector2 line)
    {
        const float Steps = 1 << 14;   // The thinnest traces take six.
        return Vector2.Round(line * Steps) / Steps;
    }

    void MakeEyes()
    {
        var eyes = new SkinnedMeshBuilder(model.Rig);
        var first = model.Eyes.Select(eyes.Add).ToArray();
        int[] Both(Func<RigidMesh, int[]> indices) => [.. model.Eyes.SelectMany((eye, i) => indices(eye).Select(c => c + first[i]))];
        int[][] lods = [.. Enumerable.Range(0, lodRatios.Length).Select(level => Both(e => e.Lods[level]))];
        Eyes = eyes.Build("Eyes", new MeshPart(Both(e => e.Indices)) { Lods = lods });
    }
}
