using System.Numerics;

namespace Tovix.Content;

/// <summary>A surface through guide lines, which lead from the roots of the hair to its tips, and the shape of the locks on it.</summary>
sealed class HairSheet
{
    readonly Vector4[][] guides;
    readonly float[] placesCm;   // of the guides, across the sheet

    /// <param name="mirrored">Whether to use the other side of the head.</param>
    public HairSheet(RecipeNode recipe, Vector3 face, bool mirrored)
    {
        var side = new Vector3(mirrored ? -1 : 1, 1, 1);
        guides = [.. recipe.List("guides").Select(guide => guide.Numbers().Chunk(3)
            .Select(n => new Vector4(face + new Vector3(n[0], n[1], n[2]) * side, 0)).ToArray())];
        if (guides.Length < 2 || guides.Any(guide => guide.Length != guides[0].Length))
            throw new FormatException($"{recipe.Text("id")} needs at least two guides with the same number of points");
        var across = guides.Select(static guide => PointOn(guide, 0.5f)).ToArray();
        placesCm = [.. across.Select((_, i) => across.Take(i).Zip(across.Skip(1), Vector4.Distance).Sum())];
        LengthCm = guides.Average(static guide => guide.Zip(guide.Skip(1), Vector4.Distance).Sum());
        Seed = (int)recipe.Number("seed") + (mirrored ? 100 : 0);
        Clumps = (int)recipe.Number("clumps");
        UpperClumps = (int)recipe.Number("upper", Clumps);
        Joined = (int)recipe.Number("joined", 1);
        Thick = recipe.Number("thick");
        Tones = recipe.Number("tones", 0.12f);
        Lift = recipe.Number("lift");
        Sink = recipe.Number("sink", 0.5f);
        Tip = recipe.Number("tip", 0.5f);
        Fray = recipe.Number("fray", Tip);
        Rows = (int)recipe.Number("rows", 1);
        Step = recipe.Number("step", 0.2f);
        Ragged = recipe.Number("ragged", 0.1f);
        Layered = recipe.Number("layered", Ragged);
        Lean = recipe.Number("lean");
        Free = recipe.Number("free", 1);
        Pinch = recipe.Number("pinch", 0.5f);
        Wild = recipe.Number("wild", 0.25f);
        Flick = recipe.Number("flick");
        Seal = recipe.Number("seal");
        Plain = recipe.Number("plain") > 0;
        IsDrawn = recipe.Number("drawn", 1) > 0;
        Parting = recipe.Number("parting");
        ScalpCm = recipe.Number("scalp");
        Point = recipe.Number("point", 1);
        RootsCm = recipe.Number("roots");
        RootTone = recipe.Number("shade", 0.56f);
    }

    public float LengthCm { get; }
    public int Seed { get; }
    public int Clumps { get; }
    /// <summary>The number of clumps in each row but the lowest.</summary>
    public int UpperClumps { get; }
    /// <summary>How many neighbouring clumps of the lowest row have the same length, and are one lock in drawings.</summary>
    public int Joined { get; }
    /// <summary>How much earlier the strands at the sides of a clump end than those in its middle.</summary>
    public float Point { get; }
    /// <summary>The length over which strands come out of bare skin, or 0 where hair covers the roots.</summary>
    public float RootsCm { get; }
    /// <summary>The brightness of roots that come out of other hair, which takes light from them.</summary>
    public float RootTone { get; }
    public float Thick { get; }
    /// <summary>By which part clumps are lighter or darker.</summary>
    public float Tones { get; }
    /// <summary>The height of the locks above the form, and the depth of their roots below it.</summary>
    public float Lift { get; }
    public float Sink { get; }
    /// <summary>How far its two outer edges lie below it, in centimetres.</summary>
    public float Seal { get; }
    /// <summary>The part of the length over which clumps get narrower.</summary>
    public float Tip { get; }
    /// <summary>The part of the length over which strands end.</summary>
    public float Fray { get; }
    /// <summary>How many layers of clumps lie on each other.</summary>
    public int Rows { get; }
    /// <summary>By which part of the length each row is shorter than the one below it.</summary>
    public float Step { get; }
    public float Ragged { get; }
    /// <summary>Like <see cref="Ragged"/>, for all rows but the lowest.</summary>
    public float Layered { get; }
    /// <summary>How far tips of the upper rows lean to either side, in widths of their clumps.</summary>
    public float Lean { get; }
    /// <summary>From here on, locks leave the form and follow the guides alone.</summary>
    public float Free { get; }
    /// <summary>By which part clumps get narrower toward their tips.</summary>
    public float Pinch { get; }
    /// <summary>How far clumps lean and wave, in their widths.</summary>
    public float Wild { get; }
    /// <summary>How far the tips of some clumps stand out from the head, in centimetres.</summary>
    public float Flick { get; }
    /// <summary>Whether drawings have no lines between its locks.</summary>
    public bool Plain { get; }
    /// <summary>Whether drawings show it.</summary>
    public bool IsDrawn { get; }
    /// <summary>Outlines draw a parting between roots whose numbers differ by 2. The cap has 0.</summary>
    public float Parting { get; }
    /// <summary>Over this length, skin shows between the roots, as along a parting.</summary>
    public float ScalpCm { get; }

    /// <summary>Where a row comes out from below the next one.</summary>
    public float BeginOf(int row) => row == Rows - 1 ? 0 : MathF.Max(0, (1 - (row + 1) * Step) * (1 - RaggedOf(row + 1)) - Tip - 0.2f);

    /// <summary>From 0 where a row comes out from below the next one to 1 where the longest clumps of that one end.</summary>
    public float AppearedAt(int row, float along)
    {
        if (row == Rows - 1) return 1;
        var begin = BeginOf(row);
        return Ease.SmoothStep((along - begin) / (1 - (row + 1) * Step - begin));
    }

    /// <summary>
    /// How far a place across the sheet is from the first guide, in centimetres, halfway between the roots and the tips. Guides have
    /// unequal distances.
    /// </summary>
    public float PlaceCm(float across)
    {
        var t = across * (guides.Length - 1);
        var span = Math.Clamp((int)t, 0, guides.Length - 2);
        return float.Lerp(placesCm[span], placesCm[span + 1], t - span);
    }

    public float RaggedOf(int row) => row == 0 ? Ragged : Layered;

    /// <param name="across">From 0 at the first guide to 1 at the last. The sheet goes on a little beyond them.</param>
    /// <param name="along">From 0 at the roots to 1 at the tips.</param>
    public Vector3 At(float across, float along)
    {
        var row = new Vector4[guides.Length];
        for (var i = 0; i < row.Length; i++) row[i] = PointOn(guides[i], along);
        // Whole waves, because a sheet around a whorl is closed.
        var waves = MathF.Max(1, MathF.Round(Clumps / 3f)) * MathF.Tau;
        var lean = MathF.Sin(waves * across + Seed) * along * along + MathF.Cos(waves * across + 2 * Seed) * MathF.Sin(5 * along) * along;
        return PointOn(row, across + Wild / Clumps * lean).AsVector3();
    }

    static Vector4 PointOn(Vector4[] line, float place)
    {
        var t = place * (line.Length - 1);
        var span = Math.Clamp((int)t, 0, line.Length - 2);
        return Spline.At(line, span, t - span);
    }
}
