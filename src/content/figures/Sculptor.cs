using System.Numerics;

namespace Tovix.Content;

/// <summary>Reads the strokes of the recipe for one figure.</summary>
sealed class Sculptor(Entry recipe, Anatomy anatomy)
{
    /// <summary>The whole body but for the hair, mouth open.</summary>
    public Clay Body()
    {
        var clay = new Clay(recipe.Get("settings").Number("midSoft"));
        foreach (var group in recipe.List("groups")) Work(clay, group);
        return clay.Finish();
    }

    public Clay Hair(Entry style, Clay body)
    {
        var clay = new Clay();
        Work(clay, style, body);
        return clay.Finish();
    }

    void Work(Clay clay, Entry group, Clay? body = null)
    {
        var lump = new Lump
        {
            OnBody = group.Text("mode") == "on",
            Origin = anatomy.At(group.Text("from")) + group.Point("shift"),
            Scale = group.Number("scale", 1),
            Fillet = group.Number("k"),
        };
        clay.Lumps.Add(lump);
        var tone = group.Number("tone", 1);
        var strokes = new List<Stroke>();
        foreach (var entry in group.List("ops"))
        {
            if (entry.Text("digits") is { } limb)
                strokes.AddRange(anatomy.Digits.Where(d => d.Limb == limb).Select(d => new Stroke(Content.Work.Add, new Chain(d.Flesh(), 3), entry.Number("k"), 0, 0)));
            else
                strokes.Add(new(Enum.Parse<Work>(entry.Text("do") ?? "add", ignoreCase: true),
                    Form(entry, lump.Origin, body ?? clay, lump.OnBody), entry.Number("k"), entry.Number("h") * tone, entry.Number("wide", 1)));
            // Strokes on the body lie on what the earlier ones made of it.
            if (lump.OnBody) lump.Strokes = [.. strokes];
        }
        lump.Strokes = [.. strokes];
    }

    /// <param name="laid">Whether a chain is dropped onto the body where the entry does not tell.</param>
    public Form Form(Entry entry, Vector3 origin, Clay body, bool laid = false)
    {
        if (entry.Has("egg")) return new Egg(entry.Numbers("egg")!);
        if (entry.Has("rows")) return new Loft(entry.Text("loft")!, entry.Numbers("rows")!);
        if (entry.Has("comb")) return new Comb(entry.Numbers("comb")!);
        if (entry.Has("planes")) return new Wedge(entry.Numbers("planes")!, entry.Number("round"));
        if (entry.Has("plane")) return new Wall(entry.Numbers("plane")!);
        if (entry.Has("skin")) return new Coat(body, origin, entry.Number("skin"));
        if (entry.Has("slit")) return new Chain([.. Chain("eye slit").Select(b => b with { W = b.W + entry.Number("slit") })], 5, [0, 0, 1, 2.2f]);
        var balls = entry.Balls("chain");
        laid = entry.Text("lay") is { } asked ? asked == "yes" : laid;
        return new Chain(laid ? Lay(balls, origin, body) : balls, 5, entry.Numbers("flat"));
    }

    /// <summary>The chain of a stroke, by its name.</summary>
    public Vector4[] Chain(string name) => Stroke(name).Balls("chain");

    Entry Stroke(string name) => recipe.List("groups").SelectMany(g => g.List("ops")).First(o => o.Text("id") == name);

    static Vector4[] Lay(Vector4[] balls, Vector3 origin, Clay body) =>
        [.. balls.Select(b => new Vector4(body.Snap(origin + b.AsVector3(), 1.5f, 0.15f, 14) - origin, b.W))];
}
