using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Walks the parts of a model and puts their forms into place.</summary>
sealed class Assembler(PropsFile file)
{
    /// <summary>What a part takes over from the part around it.</summary>
    sealed record Around(Node Node, string Material, float Bevel, float Detail, Dictionary<string, string> With);

    readonly record struct Placing(Matrix4x4 ToParent, string Material);

    public Node Make(string name)
    {
        var root = new Node(name[(name.LastIndexOf('/') + 1)..], Matrix4x4.Identity);
        Add(file.Models[name], Matrix4x4.Identity, new(root, "", 0.006f, 1, []));
        return root;
    }

    void Add(Part part, Matrix4x4 parentToNode, Around around)
    {
        around = around with
        {
            Material = part.Material ?? around.Material,
            Bevel = part.Bevel ?? around.Bevel,
            Detail = part.Detail ?? around.Detail,
            With = Merge(part.With, around.With),
        };
        foreach (var place in Places(part, around.Material))
            AddOne(part, place.ToParent * parentToNode, around with { Material = place.Material });
    }

    void AddOne(Part part, Matrix4x4 toNode, Around around)
    {
        if (part.Node != null)
        {
            var node = new Node(part.Node, toNode) { Spin = part.Spin };
            around.Node.Children.Add(node);
            (around, toNode) = (around with { Node = node }, Matrix4x4.Identity);
        }
        foreach (var inner in part.Parts) Add(inner, toNode, around);
        if (part.Use != null) Add(file.Shapes.GetValueOrDefault(part.Use) ?? file.Models[part.Use], toNode, around);

        if (Form(part, around.Bevel, around.Detail) is not { } solid) return;
        if (part.Taper is [var x, var z]) solid.Taper(x, z);
        if (part.Lumps is [var height, var size]) solid.Lumps(height, size, phase: toNode.M41 * 3 + toNode.M43 * 5);   // no two are equal
        var material = around.With.GetValueOrDefault(around.Material, around.Material);
        if (!file.Materials.ContainsKey(material)) throw new InvalidDataException($"{around.Node.Name} asks for the material \"{material}\", which props.json lacks");
        around.Node.Add(solid, material, Standing(part.Along) * toNode, part.Hide);
    }

    static Dictionary<string, string> Merge(Dictionary<string, string>? own, Dictionary<string, string> outer)
    {
        if (own == null) return outer;
        var merged = new Dictionary<string, string>(outer);
        foreach (var (name, other) in own) merged[name] = outer.GetValueOrDefault(other, other);
        return merged;
    }

    /// <summary>Where the copies of a part stand: repeated, mirrored, and each a little different.</summary>
    static IEnumerable<Placing> Places(Part part, string material)
    {
        List<Matrix4x4> copies = [Matrix4x4.Identity];
        foreach (var repeat in part.Repeat)
            copies = [.. Enumerable.Range(0, repeat.Count).SelectMany(i => copies.Select(copy => copy * Turn(repeat.Turn * i) * Matrix4x4.CreateTranslation(repeat.Move * i)))];
        foreach (var axis in part.Mirror)
            copies.AddRange([.. copies.Select(copy => copy * Matrix4x4.CreateScale(axis == 'x' ? -1 : 1, axis == 'y' ? -1 : 1, axis == 'z' ? -1 : 1))]);

        var placed = Matrix4x4.CreateScale(part.Scale) * Turn(part.Turn) * Matrix4x4.CreateTranslation(part.At);
        if (part.Vary is not { } vary) return copies.Select(copy => new Placing(placed * copy, material));
        var dice = new Dice(vary.Seed);
        return [.. copies.Select(copy =>
        {
            var pick = dice.Next();
            var scale = 1 + vary.Scale * dice.Spread();
            var turn = vary.Turn * dice.Spread3();
            var move = vary.Move * dice.Spread3();
            var varied = Matrix4x4.CreateScale(scale) * Turn(turn) * Matrix4x4.CreateTranslation(move);
            return new Placing(varied * placed * copy, vary.Materials.Length > 0 ? vary.Materials[(int)(pick * vary.Materials.Length)] : material);
        })];
    }

    static Solid? Form(Part part, float bevel, float detail)
    {
        if (part.Box is [var width, var height, var depth])
        {
            bevel = MathF.Min(bevel, 0.49f * MathF.Min(MathF.Min(width, depth), height));
            var (x, z) = (width / 2, depth / 2);
            Corner[] corners = [new(new(-x, -z), bevel), new(new(x, -z), bevel), new(new(x, z), bevel), new(new(-x, z), bevel)];
            return Solid.Slab([Outline.Ring(corners, detail)], height, bevel, detail, part.Open);
        }
        if (part.Slab != null)
        {
            List<List<Knot>> rings = [Outline.Ring(Corners(part.Slab, bevel), detail), .. part.Holes.Select(hole => Outline.Ring(Corners(hole, bevel), detail, hole: true))];
            return Solid.Slab(rings, part.Height, MathF.Min(bevel, part.Height / 2), detail, part.Open);
        }
        if (part.Lathe != null)
        {
            var sides = part.Sides ?? Math.Max(8, (int)MathF.Round(24 * MathF.Sqrt(detail)));
            return Solid.Lathe(Outline.Round([.. Corners(part.Lathe, bevel)], closed: false, detail), sides, part.Arc[0], part.Arc[1], part.Sharp);
        }
        if (part.Tube != null)
        {
            Vector4[] points = [.. part.Tube.Select(p => new Vector4(p[0], p[1], p[2], p.Length > 3 ? p[3] : part.Radius))];
            return Solid.Tube(points, part.Corner, bevel, part.Sides ?? (detail < 0.7f ? 8 : 12), detail);
        }
        return null;
    }

    static IEnumerable<Corner> Corners(float[][] points, float bevel) =>
        points.Select(p => new Corner(new(p[0], p[1]), p.Length > 2 ? p[2] : bevel));

    static Matrix4x4 Standing(string along) => along switch
    {
        "x" => new(0, 0, 1, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1),   // outline z y
        "z" => new(1, 0, 0, 0, 0, 0, 1, 0, 0, 1, 0, 0, 0, 0, 0, 1),   // outline x y
        _ => Matrix4x4.Identity,
    };

    static Matrix4x4 Turn(Vector3 degrees) => Matrix4x4.CreateFromQuaternion(Maths.FromEuler(degrees));
}
