using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// Covers a form with locks of hair. Each sheet is one smooth surface at its roots. Toward the tips, clumps rise out of it and overlap like
/// scales, narrow to points, and fray. Drawings have a few lines between them.
/// </summary>
sealed class HairLocks(DistanceField skin, DistanceField form)
{
    // The simplifier keeps those that are needed.
    const int RootRings = 8;
    const int BodyRings = 32;
    const int TipRings = 8;
    static readonly float[] sides = [-1, -0.5f, 0, 0.5f, 1];
    static readonly int ringSize = sides.Length + 1;   // One more vertex lies below the clump.

    // Unequal widths look like hair, equal ones like a comb.
    const float Uneven = 0.55f;
    // How much lower the edges between clumps are, as a part of the thickness.
    const float Groove = 0.3f;
    // One edge of each clump lies over the next clump, and the other reaches that far below the one before, in half widths.
    const float Tilt = 0.3f;
    const float Underlap = 0.65f;
    const float FirstUnderlap = 0.4f;   // where only a sheet around a whorl has a clump before
    const float DiveCm = 0.15f;   // for each half width
    const float DepthCm = 0.25f;   // of the lower side, which would come through the large triangles of the upper side
    const float UpperDepthCm = 0.5f;
    const float ShortHairCm = 0.12f;   // Sheets that thin have no clumps to be seen, and twice as thick ones have the usual.
    const float RootShadeCm = 2;
    // Of the skin along a parting, compared with brown hair. In the colour of skin, it would shine in light hair.
    static readonly Vector4 scalpTone = new(2.7f, 2.85f, 2.9f, 1);
    const float CoveredTone = 0.97f;   // of each row, compared with the one above it
    const float TuckedTone = 0.8f;   // where the row above still covers it
    const float RootHeight = 0.04f;   // above bare skin, in centimetres
    const float RowHeight = 0.22f;   // of each row above the one below
    const float RowDepth = 1.7f;   // below the next row where that covers it, in thicknesses of a clump
    // The part of the length over which a sheet is smooth.
    const float Smooth = 0.15f;
    // Some clumps rise out of it later, or they would begin in a row: the last ones so far before their tips.
    const float LastRise = 0.25f;
    // Over this length, the sheet comes out of the form, and gets its height, or partings and crowns would be lumpy.
    const float RootCm = 1.5f;
    const float RiseCm = 6;
    const float MinSpread = 0.05f;   // Packages round the direction of strands, which has this length where they meet.
    const float ThinLine = 1e-3f;   // Meshes leave out lines with 0.
    const float BeyondTip = 2;   // Drawings end a lock at 1, so they leave out what has this.
    const float DrawnPointCm = 2.9f;   // the PointLength of Hair.glsl
    const float MaxDrawnPoint = 0.35f;   // as a part of the length
    // Outlines see the two sides of a parting moved by this and by the opposite, which is enough for a fine line. Whole steps of the marks,
    // which have 8 bits for 2 m: rounded, lines would be dashed.
    static readonly Vector3 gapMetres = new Vector3(3, 3, 2) * (2f / 255);

    readonly List<Vector3> positions = [];
    readonly List<Vector3> normals = [];
    readonly List<Vector4> paint = [];
    readonly List<Vector2> uv = [];
    readonly List<Vector3> strands = [];
    readonly List<Vector3> gaps = [];
    readonly List<Vector2> lines = [];
    readonly List<int> indices = [];
    int lineCount;   // on the sheets before
    float[] tips = [];   // The edges between the lowest locks that drawings have. Lines lead to the gaps between their tips.
    int? neighbour;   // The first vertex of the clump before on the same sheet.

    /// <param name="From">Like <paramref name="To"/>, an edge that it shares with a neighbour, across the sheet.</param>
    /// <param name="Part">Where its tip begins.</param>
    /// <param name="Start">Where it begins to rise out of the sheet.</param>
    /// <param name="Layer">How far it lies above or below its neighbours, in centimetres.</param>
    /// <param name="Flick">How far its tips stand out from the form, in centimetres.</param>
    readonly record struct Clump(HairSheet Sheet, int Row, float From, float To, float Part, float End,
        float Start, float Layer, float Flick, float Lean, float Tone)
    {
        public float ReliefAt(float along) => Ease.SmoothStep((along - Start) / (0.9f - Start));

        /// <param name="side">From −1 to 1 across the clump.</param>
        public float Across(float side, float along) =>
            float.Lerp(From, To, (1 + side * (1 - Sheet.Pinch * MathF.Pow(ToTip(along), 1.1f))) / 2 + Lean * ReliefAt(along));

        /// <summary>From 0 where the tip begins to 1 at its end.</summary>
        public float ToTip(float along) => MathF.Max(0, (along - Part) / (End - Part));
    }

    /// <summary>From 0 to 1 at the outer edges of a sheet that is sealed.</summary>
    static float EdgeAt(Clump clump, float side)
    {
        var toEdge = MathF.Max(clump.From == 0 ? -side : 0, clump.To == 1 ? side : 0);
        return clump.Sheet.Seal > 0 ? MathF.Pow(Math.Clamp(toEdge, 0, 1), 3) : 0;
    }

    /// <param name="Relief">How far clumps have risen out of the sheet, from 0 to 1.</param>
    /// <param name="Rise">The height of the sheet above the form, in centimetres like the others.</param>
    /// <param name="Length">In centimetres from the root.</param>
    /// <param name="ToTip">From 0 where the tip begins to 1 at its end.</param>
    /// <param name="Spread">How far apart strands are, from 0 to 1.</param>
    readonly record struct Ring(float Along, float Relief, float Thick, float Rise, float Length, float ToTip, float Spread);

    public void Add(HairSheet sheet)
    {
        var random = new Random(sheet.Seed);
        for (var row = 0; row < sheet.Rows; row++)
        {
            var clumps = row == 0 ? sheet.Clumps : sheet.UpperClumps;
            var edges = Divide(clumps, random);
            if (row == 0) tips = [.. edges.SkipLast(1).Where((_, i) => i % sheet.Joined == 0), 1];
            neighbour = null;
            var length = 1f;
            for (var i = 0; i < clumps; i++)
            {
                if (row > 0 || i % sheet.Joined == 0) length = 1 - sheet.RaggedOf(row) * random.NextSingle();
                AddClump(sheet, row, edges[i], edges[i + 1], length, late: 0.618f * i % 1, random);
            }
        }
        lineCount += tips.Length - 1;
    }

    static float Noise(Random random, float size) => (2 * random.NextSingle() - 1) * size;

    /// <summary>Divides the range from 0 to 1 into unequal parts, and returns their edges.</summary>
    static float[] Divide(int count, Random random)
    {
        var widths = Enumerable.Range(0, count).Select(_ => MathF.Exp(Noise(random, Uneven))).ToArray();
        var total = widths.Sum();
        return [.. Enumerable.Range(0, count).Select(i => widths.Take(i).Sum() / total), 1];
    }

    /// <param name="length">From 0 to 1, as a part of the sheet.</param>
    /// <param name="late">From 0 for those that rise out of the sheet first to 1.</param>
    void AddClump(HairSheet sheet, int row, float from, float to, float length, float late, Random random)
    {
        var end = length * (1 - row * sheet.Step);
        var part = MathF.Max(Smooth + 0.05f, end - sheet.Tip);
        var clump = new Clump(sheet, row, from, to, part, end, Start: float.Lerp(Smooth, MathF.Max(Smooth, part - LastRise), late),
            Layer: Noise(random, 0.15f * sheet.Thick),
            Flick: row == 0 || row == sheet.Rows - 1 ? sheet.Flick * late : 0,   // Others would come through the row above.
            Lean: row == 0 ? 0 : Noise(random, sheet.Lean),
            Tone: 1 + Noise(random, sheet.Tones));
        var first = positions.Count;
        var rings = RingsOf(clump);
        foreach (var ring in rings) AddRing(clump, ring);
        var joined = rings.Count(ring => ring.Relief < 0.3f && ring.Length < 0.5f * rings[^1].Length);
        Connect(first, rings.Length - 1, joined);
        neighbour = rings[0].Along == 0 ? first : null;
    }

    Ring[] RingsOf(Clump clump)
    {
        var sheet = clump.Sheet;
        // The row above covers the rest.
        var begin = sheet.BeginOf(clump.Row);
        var rootRings = begin > 0 ? 0 : RootRings;
        var rings = new Ring[rootRings + BodyRings + TipRings + 1];
        var lengthCm = begin * sheet.LengthCm;
        var last = Vector3.Zero;
        var fullWidthCm = sheet.PlaceCm(clump.To) - sheet.PlaceCm(clump.From);
        for (var i = 0; i < rings.Length; i++)
        {
            // Clumps have the same rings at their roots, where they share vertices.
            var along = i < rootRings ? Smooth * i / RootRings
                : i <= rootRings + BodyRings ? float.Lerp(MathF.Max(begin, Smooth), clump.Part, (i - rootRings) / (float)BodyRings)
                : float.Lerp(clump.Part, clump.End, (i - rootRings - BodyRings) / (float)TipRings);
            var toTip = clump.ToTip(along);
            var core = Lay(clump, 0, along).Place;
            if (i > 0) lengthCm += (core - last).Length();
            last = core;
            var halfWidthCm = (Lay(clump, 1, along).Place - Lay(clump, -1, along).Place).Length() / 2;
            var relief = clump.ReliefAt(along);
            // Neighbours must have the same height until they part, so it depends on the sheet alone.
            var fromRootCm = along * sheet.LengthCm;
            var height = sheet.Lift * Ease.SmoothStep(fromRootCm / RiseCm) + clump.Layer * relief;
            // A tip that stood out from the hair below it would be an arrowhead, most of all in drawings.
            // Those of the upper rows lie on the lowest clumps, which are longer.
            var fall = clump.Row == 0 ? toTip : MathF.Max(0, (along - 1) / sheet.Tip + 1);
            height *= MathF.Pow(1 - fall, 2);
            height += clump.Row * RowHeight * Ease.SmoothStep(fromRootCm / RiseCm) * (1 - 0.7f * toTip);
            height -= RowDepth * sheet.Thick * (1 - sheet.AppearedAt(clump.Row, along));
            rings[i] = new(along, relief, MathF.Min(sheet.Thick, halfWidthCm * 0.6f),
                float.Lerp(-sheet.Sink, height, Ease.SmoothStep(fromRootCm / RootCm)), lengthCm, toTip,
                Math.Clamp(halfWidthCm / fullWidthCm, MinSpread, 1));
        }
        return rings;
    }

    (Vector3 Place, Vector3 Normal) Lay(Clump clump, float side, float along)
    {
        var guided = clump.Sheet.At(clump.Across(side, along), along);
        var laid = form.Project(guided, 2, 0.2f, 10);
        var normal = form.Normal(laid, 0.5f);
        var flick = clump.Flick * MathF.Pow(Math.Clamp(2 * along / clump.End - 1, 0, 1), 2);
        return (Vector3.Lerp(laid, guided, Ease.SmoothStep((along - clump.Sheet.Free) / 0.3f)) + flick * normal, normal);
    }

    /// <summary>The direction of the strands, which the edge of a clump leaves where it moves below its neighbour.</summary>
    static Vector3 StrandAt(Clump clump, float side, float along)
    {
        const float Step = 0.02f;
        Vector3 At(float place) => clump.Sheet.At(clump.Across(side, place), place);
        along = Math.Clamp(along, Step, 1 - Step);
        return At(along + Step) - At(along - Step);
    }

    void AddRing(Clump clump, Ring ring)
    {
        // Soon, or the simplifier would leave cracks.
        var from = -1 - (clump.From == 0 ? FirstUnderlap : Underlap) * Math.Clamp((ring.Along - Smooth) / 0.03f, 0, 1);
        var left = Lay(clump, from, ring.Along).Place;
        var right = Lay(clump, 1, ring.Along).Place;
        var across = right - left;
        var sideways = across / MathF.Max(1e-5f, across.Length());
        var thick = ring.Relief * ring.Thick * (1 - ring.ToTip);
        var center = (from + 1) / 2;
        float HeightAt(float place)
        {
            var (within, beyond) = (MathF.Max(-1, place), MathF.Min(0, 1 + place));
            return ring.Rise + thick * (1 - within * within + Tilt * within) - clump.Sheet.Seal * EdgeAt(clump, place)
                + DiveCm * beyond * (1 - ring.ToTip);
        }
        foreach (var side in sides)
        {
            // Neighbours must get exactly the same edge.
            var place = float.Lerp(from, 1, (1 + side) / 2);
            var (position, normal) = Lay(clump, place, ring.Along);
            var height = HeightAt(place) - Groove * thick * side * side;
            if (clump.Sheet.RootsCm > 0)
                height = float.Lerp(RootHeight - skin.Distance(position), height, Ease.SmoothStep(ring.Length / RootCm));
            var relief = ring.Relief * Math.Clamp((clump.Sheet.Thick - ShortHairCm) / ShortHairCm, 0, 1);
            var lean = relief * (Groove * side + 0.35f * place);
            // The clump before shades the edge below it, until both get narrower.
            var shade = (1 - 0.9f * ring.ToTip) * (0.12f * MathF.Pow(side, 4) + 0.5f * Ease.SmoothStep(-side));
            var tone = 1 + relief * (0.08f - shade);
            AddVertex(clump, position + normal * height, Vector3.Normalize(normal + lean * sideways), tone, place, side, ring);
        }
        var (core, up) = Lay(clump, center, ring.Along);
        // Where it lies on other hair, only a narrow step is seen of its lower side, which would be a black hole.
        // The tips of upper rows reach down to the locks below, or light would show between them.
        var depth = clump.Row == 0 ? DepthCm * (1 - ring.ToTip) : UpperDepthCm * (1 - MathF.Pow(ring.ToTip, 4));
        var below = HeightAt(center) - Groove * thick - depth;
        AddVertex(clump, core + up * below, up, 0.8f, center, 0, ring);
    }

    void AddVertex(Clump clump, Vector3 position, Vector3 normal, float tone, float place, float side, Ring ring)
    {
        positions.Add(position);
        normals.Add(normal);
        strands.Add(ring.Spread * Vector3.Normalize(StrandAt(clump, place, ring.Along)));
        // Little light gets between the hairs of a parting or a crown.
        if (clump.Sheet.RootsCm == 0) tone *= float.Lerp(clump.Sheet.RootTone, 1, Ease.SmoothStep(ring.Length / RootShadeCm));
        // The sun bleaches tips, and upper locks shade those below them.
        tone *= float.Lerp(0.9f, 1.05f, ring.Along) * MathF.Pow(CoveredTone, clump.Sheet.Rows - 1 - clump.Row);
        tone *= float.Lerp(TuckedTone, 1, clump.Sheet.AppearedAt(clump.Row, ring.Along));
        var scalp = clump.Sheet.ScalpCm > 0 ? 1 - Ease.SmoothStep(ring.Length / clump.Sheet.ScalpCm) : 0;
        var color = HairMaker.Shade(clump.Tone * tone) * Vector4.Lerp(Vector4.One, scalpTone, scalp);
        paint.Add(color with { W = CoverAt(clump, side, ring) });
        uv.Add(new(clump.Sheet.PlaceCm(clump.Across(place, 0)), ring.Length));   // Strands meet where a clump gets narrower.
        var across = clump.Across(place, ring.Along);
        // A parting ends behind the hairline and at the crown.
        var parting = clump.Sheet.Parting * Ease.SmoothStep(5 * across - 0.2f) * Ease.SmoothStep(4 * (1 - across))
            * Ease.SmoothStep(2 - ring.Length / 2);
        gaps.Add(gapMetres * (parting + 0.01f));   // The cap alone has none at all.
        // A line lies on the clump that covers the edge of the next one.
        var line = lineCount + LockAt(clump.Across(MathF.Max(-1, place), ring.Along)) + 0.05f;
        // Drawings have pointed locks in place of frayed ones. Those of the upper rows have no end of their own.
        var end = clump.Row > 0 ? 1.1f : clump.End - 0.04f;
        lines.Add(new(clump.Sheet.Plain ? -line : line,
            clump.Sheet.IsDrawn ? MathF.Max(ThinLine, DrawnPlace(clump.Sheet, ring.Along / end)) : BeyondTip));
    }

    /// <summary>
    /// The place along a lock, from 0 to 1, that drawings get. They end all locks in points of the same length, so the end of a straight
    /// cut is compressed.
    /// </summary>
    static float DrawnPlace(HairSheet sheet, float along)
    {
        const float Straight = 0.2f;
        if (MathF.Max(sheet.Point, sheet.Pinch) < Straight) return MathF.Min(along, 1) * (1 - MaxDrawnPoint);
        var drawn = MathF.Min(DrawnPointCm / sheet.LengthCm, MaxDrawnPoint);
        var point = drawn * Math.Clamp(MathF.Max(sheet.Point, sheet.Pinch), 0.1f, 1);
        return along < 1 - point ? along * (1 - drawn) / (1 - point) : 1 + (along - 1) * drawn / point;
    }

    /// <summary>How many of the lowest drawn locks lie between the first edge of the sheet and a place across it.</summary>
    float LockAt(float across)
    {
        var number = 0;
        while (number < tips.Length - 2 && across > tips[number + 1]) number++;
        return number + (across - tips[number]) / (tips[number + 1] - tips[number]);
    }

    /// <summary>The part of the strands that are there. The shader leaves out the others.</summary>
    static float CoverAt(Clump clump, float side, Ring ring)
    {
        var frayed = MathF.Max(0, (ring.Along - clump.End) / clump.Sheet.Fray + 1);
        var cover = 1 - frayed * (1 + clump.Sheet.Point * MathF.Abs(side)) - 0.9f * EdgeAt(clump, side);
        if (clump.Sheet.RootsCm > 0) cover = MathF.Min(cover, ring.Length / clump.Sheet.RootsCm);
        return Math.Clamp(cover, 0, 1);
    }

    /// <param name="joined">How many rings lie so close to the neighbours that nobody sees their lower side.</param>
    void Connect(int first, int rings, int joined)
    {
        // These begin with the last vertex of the neighbour's, or simplifying would leave cracks.
        var shared = neighbour == null ? 0 : RootRings + 1;
        int VertexAt(int ring, int k) => k == 0 && ring < shared ? neighbour!.Value + ring * ringSize + sides.Length - 1
            : first + ring * ringSize + k % ringSize;
        var last = first + rings * ringSize;
        var start = indices.Count;
        var facing = 0f;
        for (var ring = 0; ring < rings; ring++)
            for (var k = 0; k < ringSize; k++)
            {
                var isAbove = k < sides.Length - 1;
                if (!isAbove && ring < joined) continue;
                var a = VertexAt(ring, k);
                var b = VertexAt(ring, k + 1);
                var c = VertexAt(ring + 1, k);
                var d = VertexAt(ring + 1, k + 1);
                indices.AddRange([a, b, d, a, d, c]);
                if (isAbove) facing += Vector3.Dot(Vector3.Cross(positions[b] - positions[a], positions[d] - positions[a]), normals[a]);
            }
        for (var k = 1; k < ringSize - 1; k++) indices.AddRange([last, last + k, last + k + 1]);
        // Sheets may run either way round.
        if (facing < 0) indices.Reverse(start, indices.Count - start);
    }

    public RigidMesh Finish()
    {
        // Shaded by the form alone, edges that stand out would shine grey where they are seen from the side. The lower sides do not count,
        // or locks would have dark corners where these begin.
        var own = Surfaces.Normals([.. positions], [.. indices.Chunk(3).Where(static t => t.All(static v => v % ringSize < sides.Length))
            .SelectMany(static t => t)]);
        return new("Head")
        {
            Positions = [.. positions],
            Normals = [.. normals.Select((n, i) => i % ringSize < sides.Length ? Vector3.Normalize(3 * n + own[i]) : n)],
            Paint = [.. paint],
            Uv = [.. uv],
            Strands = [.. strands],
            Gaps = [.. gaps],
            Lines = [.. lines],
            Indices = [.. indices],
        };
    }
}
