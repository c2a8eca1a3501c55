using System.Numerics;
using System.Text.Json;

namespace Tovix.Content;

/// <summary>Makes the facial blend shapes of a figure.</summary>
sealed class Expressions
{
    const float FaceRadius = 16;
    const float BrowFade = 0.54f;   // In eyeball radii.
    const float NoseRoot = 1.3f;   // Half its width, in centimetres.

    const int SmoothingRounds = 16;

    static readonly string[] bothSides = ["Left", "Right"];

    readonly List<(string Name, Expression Expression)> all = [];
    readonly Vector3[][] offsets;
    readonly Vector3 face;
    readonly RigidMesh[] pieces;
    readonly Body body;
    readonly Mouth mouth;

    public Expressions(RecipeNode recipe, Anatomy anatomy, Eyelids lids, Body body, Mouth mouth, RigidMesh[] pieces, Vector4[] browLine)
    {
        this.pieces = pieces;
        this.body = body;
        this.mouth = mouth;
        face = anatomy.Face;
        var eye = anatomy.At("Eye") - face;
        var jaw = anatomy.At("Jaw") - face;
        var eyeRadius = recipe.Get("eyes").Number("radius");
        var cheeks = recipe.Get("cheeks");
        var cheekFade = cheeks.Number("calm");
        using var file = JsonDocument.Parse(Output.Data("face.json"));
        var measured = new MeasuredFace(file.RootElement, recipe.List("landmarks").Select(l =>
            (l.Point("of"), l.Text("eye") is { } corner ? eye + lids.Corner(corner == "outer") : l.Point("at"))));

        void Add(string name, RecipeNode entry, string side) => all.Add((name, new(entry, side, jaw, eye, lids, measured, mouth)));
        int Find(string name, string side) => all.FindIndex(e => e.Name == name + side || e.Name == name) is >= 0 and var i
            ? i
            : throw new FormatException($"There is no expression {name}");
        foreach (var entry in recipe.List("face"))
            if (entry.Text("name") is { } name) Add(name, entry, "");
            else foreach (var side in bothSides) Add(entry.Text("pair") + side, entry, side);
        var shapeCount = all.Count;
        var corrected = new List<(int First, int Second, float Peak, int? Replaced)>();
        foreach (var entry in recipe.List("corrections"))
            foreach (var side in bothSides)
            {
                var first = Find(entry.Text("first")!, side);
                var second = Find(entry.Text("second")!, side);
                corrected.Add((first, second, entry.Number("peak", 1), entry.Text("replaces") is { } name ? Find(name, side) : null));
                Add($"{all[first].Name} and {all[second].Name}, {corrected.Count}", entry, side);
            }

        offsets = [.. all.Select(_ => new Vector3[body.Positions.Length])];
        Parallel.For(0, body.Positions.Length, i =>
        {
            var p = body.Positions[i] - face;
            if (p.Length() > FaceRadius) return;
            var movements = measured.Offsets(p, mouth.Lip(body.Modelled[i] - face));
            // Near the eyeball the lids slide over it instead.
            var fromEye = p with { X = MathF.Abs(p.X) } - eye;
            var below = Ease.SmoothStep(-fromEye.Y / eyeRadius);
            // A cheek that rose at the inner corner, too, would cover the lashes of laughing eyes.
            var inside = Ease.SmoothStep(-fromEye.X / eyeRadius);
            var share = Ease.SmoothStep((fromEye.Length() / eyeRadius - 1.15f) / float.Lerp(BrowFade, cheekFade * (1 + inside), below));
            for (var k = 0; k < movements.Length; k++) movements[k] *= share;
            for (var k = 0; k < offsets.Length; k++) offsets[k][i] = all[k].Expression.Skin(p, body.Modelled[i] - face, movements);
        });
        // Where the skin follows two things that move apart, it would have sharp creases: at the corners of the mouth, below the
        // lids, at the brows, and between the jaw and the throat.
        float Smoothness(Vector3 p)
        {
            var fromEye = (p with { X = MathF.Abs(p.X) } - eye) / eyeRadius;
            var belowLid = Ease.SmoothStep((fromEye.Length() - 1.1f) / 0.3f) * Ease.SmoothStep((2.6f - fromEye.Length()) / 0.6f)
                * Ease.SmoothStep(-2 * fromEye.Y - 0.4f);
            var throat = Ease.SmoothStep((-p.Y - 7 - 0.5f * p.Z) / 2);
            var forehead = Ease.SmoothStep(p.Y) * Ease.SmoothStep((6 - MathF.Abs(p.X)) / 1.5f)
                * Ease.SmoothStep((fromEye.Length() - 1.4f) / 0.5f);
            var noseRoot = Ease.SmoothStep(2 - MathF.Abs(p.X) / NoseRoot) * Ease.SmoothStep(2.4f - MathF.Abs(p.Y - 0.3f));
            // Cheeks move as one.
            var side = MathF.Abs(p.X);
            var fromMouth = new Vector2(MathF.Max(0, side - 2.3f), p.Y + 7).Length();
            var cheek = Ease.SmoothStep((side - 1.6f) / 1.2f) * Ease.SmoothStep(-p.Y / 2)
                * Ease.SmoothStep((fromEye.Length() - 1.5f) / 0.6f) * Ease.SmoothStep((fromMouth - 0.3f) / 0.8f);
            float[] shares = [mouth.CornerShare(p), noseRoot, cheek, 0.7f * belowLid, 0.3f * forehead, 0.8f * throat];
            return shares.Max();
        }
        var smoothness = Array.ConvertAll(body.Modelled, p => (p - face).Length() < FaceRadius ? Smoothness(p - face) : 0);
        var brows = new BrowBend(browLine, Array.ConvertAll(body.Modelled, p => p - face));
        Parallel.For(0, offsets.Length, k =>
        {
            brows.Apply(offsets[k]);
            for (var round = 0; round < SmoothingRounds; round++) offsets[k] = body.Smooth(offsets[k], i => smoothness[i]);
        });
        for (var k = 0; k < shapeCount; k++)
        {
            var expression = all[k].Expression;
            if (expression.Opening is not { } opening) continue;
            if (expression.Side == 0) Purse(opening, [(k, 1)], [k]);
            else if (all[k].Name.EndsWith(bothSides[0])) Purse(opening, [(k, 1), (k + 1, 1)], [k, k + 1], areSides: true);
        }
        // A correction forms the opening together with its shapes. With those of brows, each side adds half, or one raised brow would pull
        // the mouth askew.
        for (var i = 0; i < corrected.Count; i += 2)
        {
            var left = shapeCount + i;
            if (all[left].Expression.Opening is not { } opening) continue;
            (int Shape, float Weight)[] parts = [.. corrected.GetRange(i, 2)
                .SelectMany(c => new[] { (c.First, 1), (c.Second, c.Peak) }).Distinct(), (left, 1), (left + 1, 1)];
            Purse(opening, parts, [left, left + 1], areSides: all[corrected[i].First].Expression.Opening != null);
        }
        Shapes = [.. Enumerable.Range(0, shapeCount).Select(Shape)];
        Corrections = [.. corrected.Select((c, i) => new Correction(c.First, c.Second, c.Peak, c.Replaced, Shape(shapeCount + i)))];
    }

    public FaceShape[] Shapes { get; }

    /// <summary>What is added where two of the shapes meet.</summary>
    public Correction[] Corrections { get; }

    /// <summary>Changes expressions so that the lips surround an opening once all parts of it have come together.</summary>
    /// <param name="areSides">Whether those to change are the left and the right side of one expression. Others share the change.</param>
    void Purse(RoundOpening opening, (int Shape, float Weight)[] parts, int[] changed, bool areSides = false)
    {
        Vector3[] together = [.. body.Positions.Select((_, vertex) =>
            parts.Aggregate(Vector3.Zero, (sum, part) => sum + offsets[part.Shape][vertex] * part.Weight))];
        var pursed = Purse(opening, together);
        for (var vertex = 0; vertex < pursed.Length; vertex++)
            foreach (var k in changed)
            {
                var share = areSides ? all[k].Expression.Share(body.Positions[vertex] - face) : 1f / changed.Length;
                offsets[k][vertex] += (pursed[vertex] - together[vertex]) * share;
            }
    }

    /// <summary>Shapes the lips to a ring, and spreads the skin beside it evenly.</summary>
    Vector3[] Purse(RoundOpening opening, Vector3[] offsets)
    {
        const int Rounds = 24;
        const int LipRounds = 2;
        var moved = new Vector3[offsets.Length];
        var slack = new float[offsets.Length];
        var uneven = new float[offsets.Length];
        var lips = new float[offsets.Length];
        for (var i = 0; i < moved.Length; i++)
        {
            var p = body.Positions[i];
            moved[i] = p + offsets[i];
            if ((p - face).Length() > FaceRadius) continue;
            (var place, var share, slack[i], uneven[i]) = opening.Apply(body.Modelled[i] - face);
            lips[i] = Ease.SmoothStep((share - 0.5f) / 0.2f);
            moved[i] = Vector3.Lerp(moved[i], face + place with { Z = moved[i].Z - face.Z + place.Z }, share);
            moved[i].Z = face.Z + mouth.OverTeeth(body.Modelled[i] - face, moved[i] - face);
        }
        for (var round = 0; round < Rounds; round++)
        {
            moved = body.Smooth(moved, i => slack[i]);
            var even = body.Smooth(moved, i => uneven[i]);
            for (var i = 0; i < moved.Length; i++) moved[i].Z = even[i].Z;
        }
        Vector3[] result = [.. moved.Select((p, i) => p - body.Positions[i])];
        // Lips keep a little of their own shape. A perfect ring would look like rubber.
        for (var round = 0; round < LipRounds; round++) result = body.Smooth(result, i => lips[i]);
        return result;
    }

    FaceShape Shape(int index)
    {
        var (name, expression) = all[index];
        var (folded, foldNormals) = AddFolds(expression, offsets[index]);
        Vector3 OnSkin((int Vertex, float Share)[] anchors) =>
            anchors.Aggregate(Vector3.Zero, (sum, a) => sum + folded[a.Vertex] * a.Share);
        Vector3[] Move(RigidMesh piece) =>
            piece.Anchors.Length > 0 ? [.. piece.Anchors.Select(OnSkin)]
            : piece.Roots.Length > 0 ? [.. piece.Roots.Select(r => expression.Lids(r.AsVector3() - face, r.W))]
            : [.. piece.Positions.Select(p => piece.Bone == "Jaw" ? expression.Teeth(p - face) : default)];
        Vector2[] lines = expression.HasLines ? [.. body.Positions.Select(p => expression.Line(p - face))] : [];
        return new(name, folded, foldNormals, [.. pieces.Select(Move)], lines);
    }

    /// <summary>Adds folds, after all smoothing, and returns by how much they turn the normals.</summary>
    (Vector3[] Offsets, Vector3[] Normals) AddFolds(Expression expression, Vector3[] smooth)
    {
        Vector3[] folds = [.. body.Positions.Select(p => expression.Folds(p - face))];
        if (folds.All(static fold => fold == default)) return (smooth, []);
        Vector3[] folded = [.. smooth.Zip(folds, static (offset, fold) => offset + fold)];
        Vector3[] Normals(Vector3[] moved) =>
            Surfaces.Normals([.. body.Positions.Zip(moved, static (p, offset) => p + offset)], body.Indices);
        return (folded, [.. Normals(folded).Zip(Normals(smooth), static (with, without) => with - without)]);
    }
}
