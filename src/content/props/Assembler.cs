/*
 * Turns a named model into a tree of nodes that hold solids. Make starts the recursion; Add
 * settles the inherited settings and calls AddOne for each copy that Placements yields, and AddOne
 * opens a node if asked, descends into inner and used parts, then adds the part's own solid.
 * Settings travel down as copied records, so siblings can't affect each other. Matrices act on row
 * vectors: in a product, the left factor applies first.
 */
using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Builds a model's geometry by walking its tree of parts.</summary>
sealed class Assembler(PropsFile file)
{
    /// <summary>The settings that a part inherits from its parent.</summary>
    sealed record Inherited(Node Node, string Material, float Bevel, float Detail, Dictionary<string, string> With, Vector3 Hide = default);

    readonly record struct Placement(Matrix4x4 ToParent, string Material);

    public Node Make(string name)
    {
        // Keeps what follows the last slash; without one, LastIndexOf gives -1 and the whole name
        // remains.
        var root = new Node(name[(name.LastIndexOf('/') + 1)..], Matrix4x4.Identity);
        Add(file.Models[name], Matrix4x4.Identity, new(root, "", 0.006f, 1, []));
        return root;
    }

    void Add(Part part, Matrix4x4 parentToNode, Inherited inherited)
    {
        inherited = inherited with
        {
            Material = part.Material ?? inherited.Material,
            Bevel = part.Bevel ?? inherited.Bevel,
            Detail = part.Detail ?? inherited.Detail,
            With = Merge(part.With, inherited.With),
        };
        // A material picked by variation replaces the inherited one for the copy's inner parts as
        // well.
        foreach (var placement in Placements(part, inherited.Material))
            AddOne(part, placement.ToParent * parentToNode, inherited with { Material = placement.Material });
    }

    void AddOne(Part part, Matrix4x4 toNode, Inherited inherited)
    {
        if (part.Hide != default) inherited = inherited with { Hide = Direction(part.Hide, toNode) };
        if (part.Node != null)
        {
            var node = new Node(part.Node, toNode) { Spin = part.Spin };
            inherited.Node.Children.Add(node);
            // From here on, coordinates are relative to the new node, whose own matrix holds the
            // placement. Hence the hidden direction is converted with the inverse and toNode
            // starts again from identity; keeping it would apply the placement twice.
            Matrix4x4.Invert(toNode, out var outerToNode);
            inherited = inherited with { Node = node, Hide = Direction(inherited.Hide, outerToNode) };
            toNode = Matrix4x4.Identity;
        }
        foreach (var inner in part.Parts) Add(inner, toNode, inherited);
        // A shape takes precedence over a model of the same name. A chain of uses must end, since
        // each one recurses.
        if (part.Use != null) Add(file.Shapes.GetValueOrDefault(part.Use) ?? file.Models[part.Use], toNode, inherited);

        // A part without a solid of its own just groups others.
        if (BuildSolid(part, inherited.Bevel, inherited.Detail) is not { } solid) return;
        // Taper and bumps act along the solid's own axes, before Along turns it.
        if (part.Taper is [var x, var z]) solid.Taper(x, z);
        // The phase depends on the position, so that copies differ.
        if (part.Lumps is [var height, var size]) solid.AddBumps(height, size, phase: toNode.M41 * 3 + toNode.M43 * 5);
        // One lookup is enough, because Merge has already resolved chains of replacements.
        var material = inherited.With.GetValueOrDefault(inherited.Material, inherited.Material);
        if (!file.Materials.TryGetValue(material, out var paint))
            throw new InvalidDataException($"{inherited.Node.Name} asks for the material \"{material}\", which props.json lacks");
        inherited.Node.Add(solid, material, AxisMatrix(part.Along) * toNode, inherited.Hide, paint.Texture != null);
    }

    /// <summary>
    /// Ignores translation and restores unit length, which scaling would change.
    /// </summary>
    static Vector3 Direction(Vector3 direction, Matrix4x4 toNode) => Maths.Normal(Vector3.TransformNormal(direction, toNode));

    static Dictionary<string, string> Merge(Dictionary<string, string>? own, Dictionary<string, string> outer)
    {
        if (own == null) return outer;
        var merged = new Dictionary<string, string>(outer);
        // Values are resolved through the outer table, not the one being filled, so the order of
        // entries doesn't matter. With wood → oak outside, an own seat → wood becomes seat → oak.
        foreach (var (name, other) in own) merged[name] = outer.GetValueOrDefault(other, other);
        return merged;
    }

    /// <summary>The transforms of a part's copies after repetition, mirroring and random variation.</summary>
    static IEnumerable<Placement> Placements(Part part, string material)
    {
        List<Matrix4x4> copies = [Matrix4x4.Identity];
        // Each repetition multiplies all copies so far: counts of 3 and 2 give 6. Copy 0 stays in
        // place, and a count of 0 removes the part.
        foreach (var repeat in part.Repeat)
            copies = [.. Enumerable.Range(0, repeat.Count)
                .SelectMany(i => copies.Select(copy => copy * Rotation(repeat.Turn * i) * Matrix4x4.CreateTranslation(repeat.Move * i)))];
        // Every axis doubles the copies, so "xz" gives four. They are collected first, as a list
        // can't grow while it is being enumerated.
        foreach (var axis in part.Mirror)
            copies.AddRange([.. copies.Select(copy =>
                copy * Matrix4x4.CreateScale(axis == 'x' ? -1 : 1, axis == 'y' ? -1 : 1, axis == 'z' ? -1 : 1))]);

        // The part is placed before it is copied, so copies turn and mirror about the parent's
        // origin: a part at x = 0.4 gets its twin at -0.4.
        var placed = Matrix4x4.CreateScale(part.Scale) * Rotation(part.Turn) * Matrix4x4.CreateTranslation(part.At);
        if (part.Vary is not { } vary) return copies.Select(copy => new Placement(placed * copy, material));
        var random = new SeededRandom(vary.Seed);
        return [.. copies.Select(copy =>
        {
            // Drawn even when there are no materials to choose from, so that adding some leaves
            // the shapes unchanged. The order of draws decides how every copy looks.
            var pick = random.Next();
            var scale = 1 + vary.Scale * random.NextSigned();
            var turn = vary.Turn * random.NextSignedVector();
            var move = vary.Move * random.NextSignedVector();
            var varied = Matrix4x4.CreateScale(scale) * Rotation(turn) * Matrix4x4.CreateTranslation(move);
            var variedMaterial = vary.Materials.Length > 0 ? vary.Materials[(int)(pick * vary.Materials.Length)] : material;
            return new Placement(varied * placed * copy, variedMaterial);
        })];
    }

    /// <summary>
    /// The first kind of solid that the part specifies wins.
    /// </summary>
    static Solid? BuildSolid(Part part, float bevel, float detail)
    {
        if (part.Box is [var width, var height, var depth])
        {
            // Staying below half the shortest side keeps opposite bevels apart: a side of 0.01
            // cuts 0.006 to 0.0049.
            bevel = MathF.Min(bevel, 0.49f * MathF.Min(MathF.Min(width, depth), height));
            var x = width / 2;
            var z = depth / 2;
            Corner[] corners = [new(new(-x, -z), bevel), new(new(x, -z), bevel), new(new(x, z), bevel), new(new(-x, z), bevel)];
            return Solid.Slab([Outline.Ring(corners, detail)], height, bevel, detail, part.Open);
        }
        if (part.Slab != null)
        {
            List<List<OutlinePoint>> rings = [Outline.Ring(Corners(part.Slab, bevel), detail),
                .. part.Holes.Select(hole => Outline.Ring(Corners(hole, bevel), detail, hole: true))];
            // Only the bevel along the height is limited here; the outline's corners keep theirs.
            return Solid.Slab(rings, part.Height, MathF.Min(bevel, part.Height / 2), detail, part.Open);
        }
        if (part.Lathe != null)
        {
            // Sides grow with the root of the detail: 24 at 1, 12 at 0.25, and never fewer than 8
            // unless the part sets its own number.
            var sides = part.Sides ?? Math.Max(8, (int)MathF.Round(24 * MathF.Sqrt(detail)));
            return Solid.Lathe(Outline.Round([.. Corners(part.Lathe, bevel)], closed: false, detail), sides, part.Arc[0], part.Arc[1],
                part.Sharp);
        }
        if (part.Tube != null)
        {
            // A fourth number overrides the radius at that point.
            Vector4[] points = [.. part.Tube.Select(p => new Vector4(p[0], p[1], p[2], p.Length > 3 ? p[3] : part.Radius))];
            return Solid.Tube(points, part.Corner, bevel, part.Sides ?? (detail < 0.7f ? 8 : 12), detail);
        }
        if (part.Cushion is [var wide, var high, var deep])
        {
            var largestBevel = 0.49f * MathF.Min(MathF.Min(wide, deep), high);
            return Solid.Cushion(new(wide, high, deep), MathF.Min(bevel, largestBevel), part.Puff, detail);
        }
        return null;
    }

    /// <summary>
    /// A third number is the corner's own bevel.
    /// </summary>
    static IEnumerable<Corner> Corners(float[][] points, float bevel) =>
        points.Select(p => new Corner(new(p[0], p[1]), p.Length > 2 ? p[2] : bevel));

    /// <summary>
    /// Moves the solid's y axis to the named one. "x" is a rotation, while "z" swaps y and z and so
    /// mirrors the solid.
    /// </summary>
    static Matrix4x4 AxisMatrix(string along) => along switch
    {
        "x" => new(0, 0, 1, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1),   // The outline lies in the z-y plane.
        "z" => new(1, 0, 0, 0, 0, 0, 1, 0, 0, 1, 0, 0, 0, 0, 0, 1),   // The outline lies in the x-y plane.
        _ => Matrix4x4.Identity,
    };

    static Matrix4x4 Rotation(Vector3 degrees) => Matrix4x4.CreateFromQuaternion(Maths.FromEuler(degrees));
}
