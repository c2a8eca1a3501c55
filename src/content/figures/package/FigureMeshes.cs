using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Cuts a finished figure into the meshes that are shown: what a user may dye alone is a mesh of its own.</summary>
sealed class FigureMeshes
{
    static readonly float[] shares = [0.5f, 0.25f, 0.1f];
    const int MostHair = 8000;   // triangles

    readonly FigureModel model;
    readonly Dictionary<string, Vector3> colors;
    readonly SkinnedMeshBuilder skin, top, bottom;
    readonly Dictionary<(int Vertex, int Part), int> numbers = [];
    readonly List<(int Vertex, int Number)> onSkin = [];

    public FigureMeshes(FigureModel model, Dictionary<string, Vector3> colors)
    {
        (this.model, this.colors) = (model, colors);
        (skin, top, bottom) = (new(model.Rig), new(model.Rig), new(model.Rig));
        MakeBody();
        MakeHair();
        MakeEyes();
    }

    /// <summary>Skin with the face and all its shapes. Its second part is what shines: lips and mouth.</summary>
    public Mesh Skin { get; private set; } = null!;
    public Mesh Top { get; private set; } = null!;
    public Mesh Bottom { get; private set; } = null!;
    public Mesh Hair { get; private set; } = null!;
    public Mesh Eyes { get; private set; } = null!;

    void MakeBody()
    {
        var body = model.Body;
        var surfaces = new (SkinnedMeshBuilder Mesh, List<int> Corners)[] { (skin, []), (skin, []), (top, []), (bottom, []) };
        for (var t = 0; t < body.Part.Length; t++)
        {
            var (mesh, corners) = surfaces[model.Parts[body.Part[t]] switch { "top" => 2, "bottom" => 3, "lips" or "mouth" => 1, _ => 0 }];
            for (var i = t * 3; i < t * 3 + 3; i++) corners.Add(Number(mesh, body.Corners[i], body.Part[t]));
        }

        // Made lighter as one surface: at their borders the meshes keep the same points.
        SkinnedMeshBuilder[] meshes = [skin, top, bottom];
        int[] firsts = [0, skin.Count, skin.Count + top.Count];
        int First(SkinnedMeshBuilder mesh) => firsts[Array.IndexOf(meshes, mesh)];
        var hang = new Skin([.. meshes.SelectMany(m => m.Skin.Bones)], [.. meshes.SelectMany(m => m.Skin.Weights)], []);
        var care = new float[meshes.Sum(m => m.Count)];
        foreach (var ((vertex, part), number) in numbers) care[First(MeshOf(part)) + number] = model.Care[vertex];
        var levels = new Simplifier([.. meshes.SelectMany(m => m.Positions)], hang, [.. surfaces.Select(s => s.Corners.Select(c => c + First(s.Mesh)).ToArray())], care).Run(shares);
        MeshPart Part(int surface) => new([.. surfaces[surface].Corners])
        {
            Lods = [.. levels[surface].Select(level => level.Select(c => c - First(surfaces[surface].Mesh)).ToArray())],
        };

        var (face, shine) = (Part(0), Part(1));
        var teethAt = model.Teeth.Select(skin.Add).ToArray();
        var teeth = model.Teeth.SelectMany((piece, i) => piece.Corners.Select(c => c + teethAt[i])).ToArray();
        shine = new([.. shine.Indices, .. teeth]) { Lods = [[.. shine.Lods[0], .. teeth], .. shine.Lods[1..]] };   // in small pictures nobody sees them
        (Skin, Top, Bottom) = (skin.Build("Skin", face, shine), top.Build("Top", Part(2)), bottom.Build("Bottom", Part(3)));
        var shapes = new BlendShape[model.Shapes.Length];
        Parallel.For(0, shapes.Length, i => shapes[i] = Shape(i, teethAt));
        Skin.Shapes = [.. shapes];
    }

    SkinnedMeshBuilder MeshOf(int part) => model.Parts[part] switch { "top" => top, "bottom" => bottom, _ => skin };

    /// <summary>At borders of colours a vertex of the body stands once for each.</summary>
    int Number(SkinnedMeshBuilder mesh, int vertex, int part)
    {
        if (numbers.TryGetValue((vertex, part), out var known)) return known;
        var name = model.Parts[part];
        var paint = name switch { "skin" => model.Paint[vertex], "top" or "bottom" => Vector4.One, _ => new(colors[name], name == "lips" ? 0.15f : 0) };
        var number = mesh.Add(model.Body.Positions[vertex], model.Body.Normals[vertex], paint, model.Weights[vertex]);
        if (mesh == skin) onSkin.Add((vertex, number));
        return numbers[(vertex, part)] = number;
    }

    BlendShape Shape(int index, int[] teethAt)
    {
        const float least = 2e-5f;   // metres
        var ((name, moves), body) = (model.Shapes[index], model.Body);
        var before = Surfaces.Normals(body.Positions, body.Corners);
        var after = Surfaces.Normals([.. body.Positions.Select((p, i) => p + moves[i])], body.Corners);
        var (vertices, positions, normals) = (new List<int>(), new List<Vector3>(), new List<Vector3>());
        foreach (var (vertex, number) in onSkin)
        {
            var turn = after[vertex] - before[vertex];
            if (moves[vertex].Length() < least && turn.Length() < 0.01f) continue;
            vertices.Add(number);
            positions.Add(moves[vertex]);
            normals.Add(Maths.Normal(body.Normals[vertex] + turn) - body.Normals[vertex]);
        }
        for (var piece = 0; piece < teethAt.Length; piece++)
        {
            var shifts = model.TeethMoves[index][piece];
            for (var i = 0; i < shifts.Length; i++)
            {
                if (shifts[i].Length() < least) continue;
                vertices.Add(teethAt[piece] + i);
                positions.Add(shifts[i]);
                normals.Add(Vector3.Zero);
            }
        }
        return new(name, [.. vertices], [.. positions], [.. normals]);
    }

    void MakeHair()
    {
        var hair = new SkinnedMeshBuilder(model.Rig);
        hair.Add(model.Hair);   // the hair line, where it dives under the skin, is seen the most
        const float hidden = 0.35f;
        var (full, depth) = (model.Hair.Corners, model.Hair.Depth);
        var most = Math.Min(1, MostHair / (full.Length / 3f));
        var levels = new Simplifier(hair.Positions, hair.Skin, [full], [.. depth.Select(d => d > hidden ? 0.01f : d > -hidden ? 50 : 1)]).Run([most, .. shares.Select(s => s * most)])[0]
            .Select(level => level.Chunk(3).Where(t => !t.All(p => depth[p] > hidden)).SelectMany(t => t).ToArray()).ToArray();
        Hair = hair.Build("Hair", new MeshPart(levels[0]) { Lods = levels[1..] });
    }

    void MakeEyes()
    {
        var eyes = new SkinnedMeshBuilder(model.Rig);
        var first = model.Eyes.Select(eyes.Add).ToArray();
        int[] Both(Func<Piece, int[]> corners) => [.. model.Eyes.SelectMany((eye, i) => corners(eye).Select(c => c + first[i]))];
        Eyes = eyes.Build("Eyes", new MeshPart(Both(e => e.Corners)) { Lods = [.. Enumerable.Range(0, shares.Length).Select(level => Both(e => e.Lods[level]))] });
    }
}
