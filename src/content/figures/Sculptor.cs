using System.Numerics;

namespace Tovix.Content;

/// <summary>Builds the signed distance fields of one figure from the operations in the recipe.</summary>
sealed class Sculptor(RecipeNode recipe, Anatomy anatomy)
{
    public Eyelids Eyelids { get; } = new(recipe.Get("eyes"));

    /// <summary>The whole body except the hair, with the mouth open.</summary>
    public DistanceField Body()
    {
        var sdf = new DistanceField(recipe.Get("settings").Number("midSoft"));
        foreach (var groupEntry in recipe.List("groups")) AddGroup(sdf, groupEntry);
        sdf.Finish();
        Eyelids.FindLowerRim(sdf, anatomy.At("Eye"));
        return sdf;
    }

    /// <summary>What is worn over the body: hair or clothes.</summary>
    public DistanceField Over(DistanceField body, RecipeNode group, bool mirrored = false)
    {
        var sdf = new DistanceField(mirrored ? recipe.Get("settings").Number("midSoft") : null);
        AddGroup(sdf, group, body);
        return sdf.Finish();
    }

    void AddGroup(DistanceField sdf, RecipeNode groupEntry, DistanceField? body = null)
    {
        var group = new OperationGroup
        {
            EditsSurface = groupEntry.Text("mode") == "on",
            Origin = anatomy.At(groupEntry.Text("from")) + groupEntry.Point("shift"),
            Scale = groupEntry.Number("scale", 1),
            Fillet = groupEntry.Number("k"),
        };
        sdf.Groups.Add(group);
        var tone = groupEntry.Number("tone", 1);
        var operations = new List<Operation>();
        foreach (var entry in groupEntry.List("ops"))
        {
            var fillet = entry.Number("k");
            if (entry.Text("digits") is { } names)
            {
                foreach (var digit in anatomy.DigitsOf(names))
                    operations.Add(new(OperationKind.Add, digit.Loft(entry.Numbers("rows")!, entry.Number("tip", 1)), fillet, 0, 0));
            }
            else if (entry.Numbers("dots") is { } dots)
            {
                var width = entry.Number("wide");
                var times = entry.Number("h", 1);
                foreach (var dot in dots.Chunk(4))
                    operations.Add(new(OperationKind.Raise, new SphereChain([new(dot[0], dot[1], dot[2], 0)]), 0, times * dot[3], width));
            }
            else
            {
                var kind = Enum.Parse<OperationKind>(entry.Text("do") ?? "add", ignoreCase: true);
                var shape = ReadShape(entry, group.Origin, body ?? sdf, group.EditsSurface);
                operations.Add(new(kind, shape, fillet, entry.Number("h") * tone, entry.Number("wide", 1)));
            }
            // A shape that is projected onto the body has to see the result of the operations before it.
            if (group.EditsSurface) group.Operations = [.. operations];
        }
        group.Operations = [.. operations];
    }

    /// <param name="project">Whether a chain is projected onto the body, unless the entry says otherwise.</param>
    public SdfShape ReadShape(RecipeNode entry, Vector3 origin, DistanceField body, bool project = false)
    {
        if (entry.Has("egg")) return new Ellipsoid(entry.Numbers("egg")!);
        if (entry.Has("rows"))
            return new Loft(entry.Text("loft")!, entry.Numbers("rows")!, entry.Number("blur"), new(entry.Numbers("caps") ?? [0, 0]));
        if (entry.Has("planes")) return new Wedge(entry.Numbers("planes")!, entry.Number("round"));
        if (entry.Has("plane")) return new HalfSpace(entry.Numbers("plane")!);
        if (entry.Has("skin")) return new OffsetSurface(body, origin, entry.Number("skin"));
        if (entry.Text("lids") is { } lids) return Eyelids.Shape(lids);
        if (entry.Text("nails") is { } nails) return OnDigits(nails, d => new Nail(d, origin));
        if (entry.Text("nailTips") is { } tips) return OnDigits(tips, d => new Nail(d, origin, isTip: true));
        if (entry.Text("creases") is { } bent) return OnDigits(bent, d => new Creases(d, origin, isOuter: false));
        if (entry.Text("knuckles") is { } backs) return OnDigits(backs, d => new Creases(d, origin, isOuter: true));
        var spheres = entry.Spheres("chain");
        project = entry.Text("lay") is { } setting ? setting == "yes" : project;
        return new SphereChain(project ? Project(spheres, origin, body) : spheres, 5, entry.Numbers("flat"));
    }

    Union OnDigits(string names, Func<Digit, SdfShape> shape) => new([.. anatomy.DigitsOf(names).Select(shape)]);

    /// <summary>The spheres of the operation with the given id.</summary>
    public Vector4[] SpheresOf(string name) => FindOperation(name).Spheres("chain");

    RecipeNode FindOperation(string name) => recipe.List("groups").SelectMany(g => g.List("ops")).First(o => o.Text("id") == name);

    static Vector4[] Project(Vector4[] spheres, Vector3 origin, DistanceField body) =>
        [.. spheres.Select(b => new Vector4(body.Project(origin + b.AsVector3(), 1.5f, 0.15f, 14) - origin, b.W))];
}
