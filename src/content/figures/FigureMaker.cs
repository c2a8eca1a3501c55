using System.Numerics;
using System.Text.Json;

namespace Tovix.Content;

/// <summary>
/// Makes a figure from the recipe: sculpts half a body in clay, covers it with triangles, mirrors it, closes the mouth,
/// hangs the skin on the bones, and only then gives the figure its own proportions.
/// </summary>
sealed class FigureMaker
{
    readonly Entry recipe, look;
    readonly Anatomy anatomy;
    readonly Sculptor sculptor;
    readonly Clay clay;
    readonly (Vector3 Center, Vector3 Half, float Length, float Grow)[] fine;
    readonly float coarse;
    float eyeRadius;

    public FigureMaker(JsonElement file, string name)
    {
        var figure = file.GetProperty("figures").GetProperty(name);
        float Share(string key) => figure.TryGetProperty(key, out var value) ? value.GetSingle() : 0;
        var blend = new Blend(Share("sex"), Share("style"));
        (recipe, look) = (new(file, blend), new(figure, blend));
        anatomy = new(recipe);
        sculptor = new(recipe, anatomy);
        clay = sculptor.Body();
        coarse = recipe.List("sizes").First(s => !s.Has("ball")).Number("L");
        fine = [.. recipe.List("sizes").Where(s => s.Has("ball")).Select(s => s.Numbers("ball") is [var x, var y, var z, var a, var b, var c]
            ? (anatomy.At(s.Text("from")) + new Vector3(x, y, z), new Vector3(a, b, c), s.Number("L"), s.Number("grow", 0.3f))
            : throw new FormatException("a box of the sizes has six numbers"))];
    }

    public FigureModel Make()
    {
        var hair = Task.Run(MakeHair);
        var (parts, body) = MakeBody();
        var face = anatomy.Face;
        var mouth = new Mouth(sculptor.Chain("mouth slit"));
        body.Move(i => face + mouth.Close(body.Modelled[i] - face));

        float Jaw(int vertex) => mouth.Jaw(body.Modelled[vertex] - face);
        var rig = new Rig(recipe, anatomy);
        var hang = new Weights(recipe, anatomy, rig, Jaw);
        var weights = new (int, float)[body.Positions.Length][];
        Parallel.For(0, weights.Length, i => weights[i] = hang.At(body.Modelled[i], i));

        var lids = new Eyelids(sculptor.Chain("eye slit"), anatomy.At("Eye") - face);
        var expressions = recipe.List("face").Select(e => new Expression(e, anatomy.At("Jaw") - face, lids)).ToArray();
        var teeth = Teeth.Make(recipe, face);
        var shapes = expressions.Select(e => (e.Name, Moves: new Vector3[body.Positions.Length])).ToArray();
        Parallel.For(0, body.Positions.Length, i =>
        {
            var p = body.Positions[i] - face;
            if (p.Length() > 16) return;
            var upper = mouth.IsUpper(body.Modelled[i] - face);
            for (var s = 0; s < shapes.Length; s++) shapes[s].Moves[i] = expressions[s].Skin(p, upper, Jaw(i));
        });
        var teethMoves = expressions.Select(e => teeth.Select(t => t.Positions.Select(p => t.Bone == "Jaw" ? e.OnJaw(p - face) : default).ToArray()).ToArray()).ToArray();

        var model = new FigureModel
        {
            Parts = parts,
            Rig = rig,
            Body = body,
            Weights = weights,
            Paint = SkinPaint.Make(recipe, anatomy, sculptor, clay, body.Modelled),
            Shapes = shapes,
            Hair = hair.Result,
            Teeth = teeth,
            TeethMoves = teethMoves,
            Care = [.. body.Modelled.Select(p => Care(p - face))],
        };
        Bend(model);
        Fit(model);
        return model;
    }

    /// <summary>The wanted length of edges at a place.</summary>
    float Size(Vector3 p)
    {
        var size = coarse;
        foreach (var (center, half, length, grow) in fine)
            size = MathF.Min(size, length + Vector3.Max(Vector3.Abs(p - center) - half, Vector3.Zero).Length() * grow);
        return size;
    }

    (string[] Parts, Body Body) MakeBody()
    {
        var settings = recipe.Get("settings");
        float[] Axis(string name, int axis)
        {
            var ends = settings.Get("grid").List(name).Select(e => (anatomy.At(e.Text("from"))[axis] + e.Number("at"), e.Number("step"))).ToArray();
            return Grid.Steps(ends[0].Item1, ends.AsSpan(1));
        }
        var net = new Grid(clay, Axis("x", 0), Axis("y", 1), Axis("z", 2)).Surface();
        new Remesher(net, clay, Size).Run((int)settings.Number("rounds"));

        var parts = recipe.List("parts").Select(p => (Name: p.Text("name")!, Border: Border(p))).ToArray();
        var cutter = new Cutter(net, clay, Size);
        foreach (var part in parts)
            if (part.Border != null) cutter.Cut(part.Border);
        // Points where the lids meet the eyeball, or their edge on it would be ragged.
        var (eye, radius) = (anatomy.At("Eye"), recipe.Get("eyes").Number("radius"));
        cutter.Cut(p => (p - eye).Length() - radius);
        // The first part that holds the place; the skin, which stands first, is what no other holds.
        int PartAt(Vector3 p) => Math.Max(0, Array.FindIndex(parts, part => part.Border != null && part.Border(p) < 0));
        return ([.. parts.Select(p => p.Name)], Body.Mirror(net, clay, Size, PartAt));
    }

    /// <summary>Negative where all forms of the part hold.</summary>
    Func<Vector3, float>? Border(Entry part)
    {
        var forms = part.List("in").Select(e => (At: anatomy.At(e.Text("from")), e)).Select(f => (f.At, Form: sculptor.Form(f.e, f.At, clay), Side: f.e.Number("side", 1))).ToArray();
        if (forms.Length == 0) return null;
        return p =>
        {
            p.X = MathF.Abs(p.X);
            var most = float.MinValue;
            foreach (var (at, form, side) in forms) most = MathF.Max(most, form.Distance(p - at) * side);
            return most;
        };
    }

    Piece MakeHair()
    {
        var style = recipe.List("hair").First(h => h.Text("name") == look.Text("hair"));
        var (hair, face, length) = (sculptor.Hair(style, clay), anatomy.Face, style.Number("L"));
        // What lies under the skin is only there to be closed; near the skin edges are fine, or the hair line frays.
        float Size(Vector3 p) => clay.Distance(p) switch
        {
            < -0.5f and var deep => MathF.Min(1.5f, 0.25f - (deep + 0.5f) * 0.8f),
            < 0.32f => 0.25f,
            var away => MathF.Min(length, 0.25f + (away - 0.32f) * 2),
        };
        var net = new Grid(hair, Grid.Steps(-11, (11, 0.5f)), Grid.Steps(face.Y - 16, (face.Y + 17, 0.5f)), Grid.Steps(face.Z - 17, (face.Z + 14, 0.5f))).Surface();
        new Remesher(net, hair, Size).Run(4);
        return new("Head")
        {
            Positions = [.. net.Points],
            Normals = [.. net.Points.Select(p => hair.Normal(p, 0.15f))],
            Corners = [.. net.Corners],
            Depth = [.. net.Points.Select(p => -clay.Distance(p))],
        };
    }

    /// <summary>Eyes and lips are looked at the closest, the inside of the mouth and what lies behind the eyeballs never.</summary>
    float Care(Vector3 p)
    {
        var x = MathF.Abs(p.X);
        if ((new Vector3(x, p.Y, p.Z) + anatomy.Face - anatomy.At("Eye")).Length() < 1.43f) return 0.02f;
        if (p.Z is < 7.6f and > 3 && MathF.Abs(p.Y + 7.1f) < 1.6f && x < 2.6f) return 0.02f;
        if (p.Y < -12 || p.Length() > 16) return 1;
        if (p.Z < 2 || p.Length() > 14) return 3;
        // Their triangles are so much smaller than those of the body that they would go first.
        var nearEye = (new Vector3(x, p.Y, p.Z) - new Vector3(3.07f, 0.8f, 8.3f)).Length() < 2.8f;
        return nearEye || MathF.Abs(p.Y + 7) < 1.2f && x < 2.8f ? 600 : 20;
    }

    void Bend(FigureModel model)
    {
        var warp = new Warp(look, anatomy.Face);
        var body = model.Body;
        var before = body.Positions;
        foreach (var (_, moves) in model.Shapes)
            for (var i = 0; i < moves.Length; i++)
                if (moves[i] != default) moves[i] = warp.Bend(before[i] + moves[i]) - warp.Bend(before[i]);
        body.Move(i => before[i].X >= 0 ? warp.BendSkin(before[i], clay) : warp.BendSkin(before[body.Twin[i]], clay) * new Vector3(-1, 1, 1));
        model.Hair.Move(warp.Bend);
        foreach (var piece in model.Teeth) piece.Move(warp.Bend);

        var eye = anatomy.At("Eye");
        eyeRadius = (warp.Bend(eye + Vector3.UnitY * 0.5f) - warp.Bend(eye)).Length() / 0.5f * recipe.Get("eyes").Number("radius");
        foreach (var bone in model.Rig.Bones)
            if (bone.Joint == "Eye") bone.At = warp.Bend(eye) * new Vector3(bone.Side, 1, 1);
    }

    void Fit(FigureModel model)
    {
        var (rig, body) = (model.Rig, model.Body);
        var proportions = new Proportions(look.Get("stretch"), rig);
        proportions.Fit(body.Positions.Select((p, i) => proportions.Skin(p, model.Weights[i])), look.Number("height") / 100);
        var before = body.Positions;
        body.Move(i => proportions.Skin(before[i], model.Weights[i]));
        var head = rig["Head"];
        foreach (var piece in model.Teeth.Append(model.Hair)) piece.Move(p => proportions.Rigid(p, head));
        foreach (var moves in model.Shapes.Select(s => s.Moves).Concat(model.TeethMoves.SelectMany(m => m)))
            for (var i = 0; i < moves.Length; i++) moves[i] *= proportions.SizeOf(head);
        for (var i = 0; i < rig.Bones.Count; i++) rig.Bones[i].At = proportions.Joint(i);
        model.Eyes = [.. new[] { "LeftEye", "RightEye" }.Select(eye =>
            Eyes.Make(eye, rig.Bones[rig[eye]].At, eyeRadius * proportions.SizeOf(head), recipe.Get("eyes")))];
    }
}
