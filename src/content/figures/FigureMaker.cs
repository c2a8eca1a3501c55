using System.Numerics;
using System.Text.Json;

namespace Tovix.Content;

/// <summary>
/// Builds a figure from the recipe: models half a body as a signed distance field, triangulates and mirrors it, closes the mouth, computes
/// skin weights, and finally applies the figure's own proportions.
/// </summary>
sealed class FigureMaker
{
    readonly RecipeNode recipe;
    readonly RecipeNode variant;
    readonly Anatomy anatomy;
    readonly Sculptor sculptor;
    readonly DistanceField sdf;
    readonly (Vector3 Center, Vector3 Half, float Length, float Grow)[] detailRegions;
    readonly float defaultEdgeLength;

    public FigureMaker(JsonElement file, string name)
    {
        var figure = file.GetProperty("figures").GetProperty(name);
        float BlendWeight(string key) => figure.TryGetProperty(key, out var value) ? value.GetSingle() : 0;
        var blend = new Blend(BlendWeight("sex"), BlendWeight("style"));
        recipe = new(file, blend);
        variant = new(figure, blend);
        anatomy = new(recipe);
        sculptor = new(recipe, anatomy);
        sdf = sculptor.Body();
        defaultEdgeLength = recipe.List("sizes").First(s => !s.Has("ball")).Number("L");
        detailRegions = [.. recipe.List("sizes").Where(s => s.Has("ball")).Select(ReadDetailRegion)];
    }

    (Vector3 Center, Vector3 Half, float Length, float Grow) ReadDetailRegion(RecipeNode region)
    {
        if (region.Numbers("ball") is not [var x, var y, var z, var halfX, var halfY, var halfZ])
            throw new FormatException("a box in \"sizes\" needs six numbers");
        var center = anatomy.At(region.Text("from")) + new Vector3(x, y, z);
        return (center, new Vector3(halfX, halfY, halfZ), region.Number("L"), region.Number("grow", 0.3f));
    }

    public FigureModel Make()
    {
        var style = recipe.List("hair").First(h => h.Text("name") == variant.Text("hair"));
        var hairMaker = new HairMaker(style, anatomy.Face, sculptor, sdf);
        var hair = Task.Run(hairMaker.Make);
        var (parts, body) = MakeBody();
        SinkScalp(body, hairMaker.Cap);
        var face = anatomy.Face;
        var mouth = new Mouth(sculptor.SpheresOf("mouth slit"), recipe.Get("teeth").Point("arch"));
        body.Move(i => face + mouth.Close(body.Positions[i] - face));
        FlattenSoles(body);
        var cheeks = FindCheeks(body, mouth);
        var planes = recipe.Get("cheeks").Number("planes");
        body.Normals = [.. body.Soften(body.Normals, cheeks)
            .Select((normal, i) => TurnToPlane(Vector3.Normalize(normal), planes * cheeks[i]))];
        SmoothFolds(body, mouth);

        float Jaw(int vertex) => mouth.Jaw(body.Modelled[vertex] - face);
        var rig = new Rig(recipe, anatomy);
        var skinWeights = new Weights(recipe, anatomy, rig, Jaw);
        var weights = new (int, float)[body.Positions.Length][];
        var lowest = LowestHolds(parts, body);
        Parallel.For(0, weights.Length, i =>
        {
            var p = body.Modelled[i];
            weights[i] = skinWeights.At(p with { Y = MathF.Max(p.Y, lowest[i]) }, i);
        });

        var browLine = recipe.List("parts").First(p => p.Text("name") == "brows").List("in").First().Spheres("chain");
        var brows = Brows.Make(browLine, face, variant.Get("colors").Color("brows"), sdf, body);
        var lashes = Lashes.Make(recipe.Get("eyes"), sculptor.Eyelids, anatomy.At("Eye"), variant.Get("colors").Color("lashes"), sdf);
        RigidMesh[] pieces = [brows, lashes, .. Teeth.Make(recipe, face)];
        var expressions = new Expressions(recipe, anatomy, sculptor.Eyelids, body, mouth, pieces, browLine);
        var skinLines = new SkinLines(recipe, anatomy, browLine);

        var lipBareness = LipBareness(body, mouth);
        var model = new FigureModel
        {
            Parts = parts,
            Rig = rig,
            Body = body,
            Weights = weights,
            Paint = SkinPaint.Make(recipe, anatomy, sculptor, sdf, body, mouth, lipBareness, variant.Get("colors")),
            Shapes = expressions.Shapes,
            Corrections = expressions.Corrections,
            BentJoints = new FlexedMuscles(recipe, anatomy, rig, body, sculptor, sdf)
                .AddTo(new BentJoints(anatomy, rig, body, weights, sdf).Make()),
            Chest = recipe.Get("shirt").Number("chest"),
            Hair = hair.Result,
            HairWeights = [.. hair.Result.Positions.Select((p, i) => skinWeights.OfHair(p, -hair.Result.Depth[i]))],
            Pieces = pieces,
            Gaps = new()
            {
                ["skin"] = [.. body.Modelled.Select((p, i) => MouthGap(p - face, mouth) + LidGap(p) + EarGap(p - face, body.Normals[i]))],
                ["neck"] = [.. body.Modelled.Select(p => JawGap(p - face) + FingerGap(p))],
                ["kneecap"] = [.. body.Modelled.Select(KneeGap)],
                ["toe"] = [.. body.Modelled.Select(ToeGap)],
                ["nails"] = [.. body.Modelled.Select(p => NailGap(p) + FingerGap(p))],
            },
            Lines = [.. body.Modelled.Select((p, i) =>
                FineLine.Nearer(LineOnMouth(p - face, mouth), FineLine.Nearer(skinLines.At(p, body.Normals[i]),
                    FineLine.Nearer(LineOnDigit(p), LineOnAnkle(p)))))],
            LipBareness = lipBareness,
            UpperLids = [.. body.Modelled.Select(p => sculptor.Eyelids.UpperShare(p with { X = MathF.Abs(p.X) } - anatomy.At("Eye")))],
            Softness = [.. cheeks.Zip(FindThinSkin(body, mouth), MathF.Max)],
            BrowBareness = [.. body.Modelled.Select(p => Brows.Bareness(browLine, p - face))],
            // What clothes cover may lose its triangles first.
            Importance = [.. body.Modelled.Select((p, i) => Importance(p - face) * (body.HemShadow[i] > 0.3f ? 0.1f : 1))],
        };
        MovePlaces(model);
        ApplyProportions(model);
        return model;
    }

    /// <summary>Moves places on the finished face. No real one is its own mirror image.</summary>
    void MovePlaces(FigureModel model)
    {
        var moves = recipe.List("moves").SelectMany(Sides).ToArray();
        IEnumerable<(Vector3 At, Vector3 By, float Width)> Sides(RecipeNode move)
        {
            var (at, by, width) = (move.Point("at"), move.Point("by"), move.Number("wide"));
            yield return (at, by, width);
            if (move.Has("both")) yield return (at * new Vector3(-1, 1, 1), by * new Vector3(-1, 1, 1), width);
        }
        var eye = anatomy.At("Eye") - anatomy.Face;
        var eyeRadius = recipe.Get("eyes").Number("radius");
        Vector3 Move(Vector3 p)
        {
            var place = p - anatomy.Face;
            var offset = Vector3.Zero;
            foreach (var (at, by, width) in moves) offset += by * Ease.SmoothStep(1 - Vector3.Distance(place, at) / width);
            var fromEye = Vector3.Distance(place with { X = MathF.Abs(place.X) }, eye) / eyeRadius;
            return p + offset * Ease.SmoothStep((fromEye - 1.15f) / 0.6f);   // The lids stay on the eyeballs.
        }
        var positions = model.Body.Positions;
        model.Body.Move(i => Move(positions[i]));
        foreach (var piece in model.Pieces) piece.Move((p, _) => Move(p));
    }

    /// <summary>The target edge length at a position.</summary>
    float EdgeLength(Vector3 p)
    {
        var size = defaultEdgeLength;
        foreach (var (center, half, length, grow) in detailRegions)
            size = MathF.Min(size, length + Vector3.Max(Vector3.Abs(p - center) - half, Vector3.Zero).Length() * grow);
        return size;
    }

    (string[] Parts, Body Body) MakeBody()
    {
        var settings = recipe.Get("settings");
        float[] Axis(string name, int axis)
        {
            var ends = settings.Get("grid").List(name).Select(e => (anatomy.At(e.Text("from"))[axis] + e.Number("at"), e.Number("step")))
                .ToArray();
            return SurfaceNets.Steps(ends[0].Item1, ends.AsSpan(1));
        }
        var mesh = new SurfaceNets(sdf, Axis("x", 0), Axis("y", 1), Axis("z", 2)).Surface();
        new Remesher(mesh, sdf, EdgeLength).Run((int)settings.Number("rounds"));

        var parts = recipe.List("parts").Select(p => (Name: p.Text("name")!, Border: Border(p), Recipe: p)).ToArray();
        var cutter = new Cutter(mesh, sdf, EdgeLength);
        foreach (var part in parts)
        {
            if (part.Border == null) continue;
            cutter.Cut(part.Border);
            if (part.Recipe.Has("ops")) cutter.Cut(p => part.Border(p) - Clothes.ShadowWidth);
            foreach (var (border, reach, _) in LooseHems(part.Recipe)) cutter.Cut(p => MathF.Max(part.Border(p), border(p) + reach));
        }
        // Cut where the eyelids meet the eyeball; otherwise that edge would be jagged.
        var eye = anatomy.At("Eye");
        var radius = recipe.Get("eyes").Number("radius");
        cutter.Cut(p => (p - eye).Length() - radius);
        cutter.Cut(p => (p - eye).Length() - radius * 1.1f);   // Close to the rims of the lids, which meet there when the eye closes.
        // Triangles of the upper lid get long when the eye closes. They have to lie in rows.
        var upperLid = sculptor.Eyelids.Shape("upper lid");
        cutter.Cut(p => upperLid.Distance(p - eye));
        // A position belongs to the first part that contains it, or else to the skin, which is part 0.
        int PartAt(Vector3 p) => Math.Max(0, Array.FindIndex(parts, part => part.Border != null && part.Border(p) < 0));
        var bare = Body.Mirror(mesh, sdf, EdgeLength, PartAt);

        var worn = Enumerable.Range(0, parts.Length).Where(i => parts[i].Recipe.Has("ops")).ToArray();
        var names = parts.Select(static p => p.Name).ToArray();
        var clothes = new Clothes(bare, sdf);
        for (var i = 0; i < worn.Length; i++)
        {
            var (_, border, cloth) = parts[worn[i]];
            var over = sculptor.Over(sdf, cloth, mirrored: true);
            clothes.Wear(worn[i], parts.Length + i, worn.AsSpan(i + 1), over, border!, Below(cloth, names));
        }
        return ([.. names, .. worn.Select(i => parts[i].Name + " hem")], clothes.Finish());
    }

    /// <summary>Returns the height of the lowest place from which each vertex can take its movement.</summary>
    float[] LowestHolds(string[] parts, Body body)
    {
        var result = new float[body.Positions.Length];
        foreach (var cloth in recipe.List("parts").Where(static part => part.Has("hangs")))
            for (var i = 0; i < body.Indices.Length; i++)
                if (parts[body.Part[i / 3]].StartsWith(cloth.Text("name")!, StringComparison.Ordinal))   // its hem, too
                    result[body.Indices[i]] = anatomy.At("Hips").Y + cloth.Number("hangs");
        return result;
    }

    /// <summary>A field that is negative inside all shapes of the part. Null for a part without shapes.</summary>
    Func<Vector3, float>? Border(RecipeNode part)
    {
        var borders = part.List("in").Select(BorderOf).ToArray();
        if (borders.Length == 0) return null;
        return p =>
        {
            var distance = float.MinValue;
            foreach (var border in borders) distance = MathF.Max(distance, border(p));
            return distance;
        };
    }

    Func<Vector3, float> BorderOf(RecipeNode entry)
    {
        var at = anatomy.At(entry.Text("from"));
        var shape = sculptor.ReadShape(entry, at, sdf);
        var side = entry.Number("side", 1);
        return p => shape.Distance(p with { X = MathF.Abs(p.X) } - at) * side;
    }

    (Func<Vector3, float> Border, float Reach, string Over)[] LooseHems(RecipeNode cloth) =>
        [.. cloth.List("in").Where(static e => e.Has("loose")).Select(e => (BorderOf(e), e.Number("loose"), e.Text("over") ?? "skin"))];

    /// <summary>
    /// Finds the part that continues below loose hems, how far it has done so, and how far it goes on, in centimetres. Null elsewhere.
    /// </summary>
    Func<Vector3, (int Part, float Depth, float ToEnd)?> Below(RecipeNode cloth, string[] parts)
    {
        const float Tolerance = 0.1f;   // The mesh is cut at the end of the reach.
        var hems = LooseHems(cloth);
        return p =>
        {
            foreach (var (border, reach, over) in hems)
                if (-border(p) is var depth && depth < reach + Tolerance)
                    return (Array.IndexOf(parts, over), MathF.Max(depth, 0), MathF.Max(reach - depth, 0));
            return null;
        };
    }

    /// <summary>Lips have no outline: their colour fades into the skin, most softly below them.</summary>
    float[] LipBareness(Body body, Mouth mouth)
    {
        const float Least = 0.15f;   // Skin.glsl knows lips by it.
        var lips = recipe.List("parts").Where(static part => part.Text("name")!.StartsWith("lips", StringComparison.Ordinal))
            .Select(part => Border(part)!).ToArray();
        return [.. body.Modelled.AsParallel().AsOrdered().Select(p =>
        {
            var place = p - anatomy.Face;
            if (place.Length() > 16) return 1;
            var soft = mouth.IsUpper(place) ? 0 : 1 - mouth.CornerShare(place);
            var inside = float.Lerp(0.13f, 0.15f, soft);
            var outside = float.Lerp(0.2f, 0.24f, soft);
            return float.Lerp(Least, 1, Ease.SmoothStep((lips.Min(border => border(p)) + inside) / (inside + outside)));
        })];
    }

    /// <summary>Moves the skin under the hair inward, because it would come through the hair when the neck bends.</summary>
    static void SinkScalp(Body body, DistanceField hair)
    {
        Vector3 Sink(int vertex)
        {
            var p = body.Positions[vertex];
            var cover = -MathF.Max(hair.Distance(p), hair.Distance(p with { X = -p.X }));
            if (cover <= 0) return p;
            var slope = 1 - MathF.Max(0, body.Normals[vertex].Y);   // The crown stays, because it gives the figure its height.
            // Ears would be torn if each place moved against its own normal.
            return p - hair.Normal(p, 0.5f) * slope * MathF.Min(3 * cover, 1);
        }
        body.Move(i =>
        {
            var twin = body.MirrorIndex[i];
            if (twin == i) return Sink(i) with { X = 0 };
            return body.Positions[i].X > 0 ? Sink(i) : Sink(twin) * new Vector3(-1, 1, 1);
        });
    }

    /// <summary>How far each vertex belongs to a cheek, from 0 to 1.</summary>
    float[] FindCheeks(Body body, Mouth mouth)
    {
        var eye = anatomy.At("Eye") - anatomy.Face;
        var eyeRadius = recipe.Get("eyes").Number("radius");
        var bridge = recipe.Get("cheeks").Number("nose");
        var wings = recipe.Get("cheeks").Number("wings");
        return Array.ConvertAll(body.Modelled, p =>
        {
            p -= anatomy.Face;
            p.X = MathF.Abs(p.X);
            if (p.Z < 2 || p.Y is > 1 or < -12) return 0;   // not the body below the face
            var fromMouth = new Vector2(MathF.Max(0, p.X - mouth.Corner.X), p.Y - mouth.Corner.Y).Length();
            var nose = float.Lerp(bridge, wings, Ease.SmoothStep((-p.Y - 2.4f) / 0.8f));
            return Ease.SmoothStep((p.X - nose) / 0.6f) * Ease.SmoothStep(-p.Y / 1.5f) * Ease.SmoothStep((p.Z - 2) / 2)
                * Ease.SmoothStep(((p - eye).Length() / eyeRadius - 1.25f) / 0.3f) * Ease.SmoothStep(fromMouth / 0.6f);
        });
    }

    /// <summary>Turns a normal of the cheek towards the front or the side, so that light shows two planes.</summary>
    /// <param name="share">By how much faster normals turn where the planes meet.</param>
    static Vector3 TurnToPlane(Vector3 normal, float share)
    {
        var yaw = MathF.Atan2(MathF.Abs(normal.X), normal.Z);
        var (x, z) = MathF.SinCos(yaw - share / 4 * MathF.Sin(4 * yaw));
        var level = float.Hypot(normal.X, normal.Z);
        return new(MathF.CopySign(x * level, normal.X), normal.Y, z * level);
    }

    /// <summary>How far each vertex belongs to the skin between an eye and its brow, or between nose and mouth, from 0 to 1.</summary>
    float[] FindThinSkin(Body body, Mouth mouth)
    {
        const float Bridge = 1.2f;   // Half its width. Who is angry has folds there.
        var eye = anatomy.At("Eye") - anatomy.Face;
        var eyeRadius = recipe.Get("eyes").Number("radius");
        return Array.ConvertAll(body.Modelled, p =>
        {
            p -= anatomy.Face;
            p.X = MathF.Abs(p.X);
            var fromEye = (p - eye).Length() / eyeRadius;
            var socket = Ease.SmoothStep((fromEye - 1.2f) / 0.3f) * Ease.SmoothStep((3 - fromEye) / 0.6f) * Ease.SmoothStep(p.Y / 0.8f)
                * Ease.SmoothStep(p.X - Bridge);
            // Pursed lips would deepen the groove below the nose to a dark furrow.
            var aboveLip = mouth.FromSeam(p).Y;
            var groove = Ease.SmoothStep((aboveLip - 0.5f) / 0.3f) * Ease.SmoothStep((2.2f - aboveLip) / 0.5f)
                * Ease.SmoothStep((1.7f - p.X) / 0.6f) * Ease.SmoothStep(p.Z - 7);
            return MathF.Max(socket, groove);
        });
    }

    /// <summary>Smooths the folds above and below the eye, and those around the lips, which are as narrow as the triangles there.</summary>
    void SmoothFolds(Body body, Mouth mouth)
    {
        const int Rounds = 3;
        var eye = anatomy.At("Eye");
        var radius = recipe.Get("eyes").Number("radius");
        body.SmoothNormals(p =>
        {
            p.X = MathF.Abs(p.X);
            var fromEye = (p - eye).Length() / radius;
            var atEye = Ease.SmoothStep((fromEye - 1.1f) / 0.06f) * Ease.SmoothStep((2 - fromEye) / 0.4f) * 0.4f;
            var up = p.Y - anatomy.Face.Y - mouth.Corner.Y;
            var atCorner = Ease.SmoothStep((p.X - mouth.Corner.X + 0.6f) / 0.4f);
            var atMouth = Ease.SmoothStep((1.5f - up) / 0.3f) * Ease.SmoothStep((up + 3) / 0.5f)
                * MathF.Max(atCorner, Ease.SmoothStep((MathF.Abs(up) - 0.4f) / 0.3f))   // not where the lips meet in the middle
                * Ease.SmoothStep((3 - p.X) / 0.5f) * Ease.SmoothStep(p.Z - anatomy.Face.Z - 7);
            return MathF.Max(atEye, atMouth);
        }, Rounds);
    }

    /// <summary>Presses the soles flat, as the body's weight does. Otherwise only a spot of each heel would touch the ground.</summary>
    void FlattenSoles(Body body)
    {
        const float Pressed = 0.45f;   // Up to this height, the skin comes to rest on the ground.
        const float Free = 2.6f;       // From here on, it stays where it is.
        var ground = body.Positions.Min(static p => p.Y);
        float Share(Vector3 p) => Math.Clamp((p.Y - ground - Pressed) / (Free - Pressed), 0, 1);
        body.Move(i =>
        {
            var p = body.Positions[i];
            if (p.Y - ground >= Free) return p;
            var t = Share(p);
            return p with { Y = ground + t * t * (Free * (3 - 2 * t) + (Free - Pressed) * (t - 1)) };
        });
        // The triangles are so large that their own normals would leave dents in the shading.
        body.TurnNormals(p =>
        {
            var sideways = float.Lerp(0.85f, 1, Share(p));
            return Vector3.Normalize(sdf.Normal(p, 0.15f) * new Vector3(sideways, 1, sideways));
        }, p => p.Y - ground < Free ? 1 : 0);
    }

    // Outlines follow the jaw from below the chin and taper off below the ears. The gap is closed again where the neck is hidden.
    static Vector3 JawGap(Vector3 p) => new(0, 0.17f * Ease.SmoothStep((p.Z + 3) / 5) * Ease.SmoothStep(-5.6f - p.Y)
        * Ease.SmoothStep((p.Y + 28) / 12), 0);

    // Ears cover too little of the head for a line around them, for example seen from behind. So they count as further away from it, and so
    // does what is seen inside them from the front.
    Vector3 EarGap(Vector3 p, Vector3 normal)
    {
        var inside = 1.5f * Ease.SmoothStep(3 * normal.Z + 0.5f) * Ease.SmoothStep((p.Z + 2.5f) / 0.5f) * Ease.SmoothStep(p.Y + 4);
        var aside = MathF.Abs(p.X) - recipe.Get("ears").Number("from") - 0.35f * MathF.Min(0, p.Y) + inside;
        var share = Ease.SmoothStep(aside / 1.1f) * Ease.SmoothStep((0.5f - p.Z) / 1.2f) * Ease.SmoothStep((p.Y + 5.5f) / 0.7f);
        return new(0, -0.17f * share, 0);
    }

    // Outlines draw a line between the lips, which is thickest in the middle and near the corners of the mouth.
    Vector3 MouthGap(Vector3 p, Mouth mouth)
    {
        var line = recipe.Get("mouth");
        var aside = MathF.Abs(p.X) / (line.Number("line") * mouth.Corner.X);
        var weight = 0.6f + 0.4f * MathF.Max(1 - Ease.SmoothStep(2 * aside), Ease.SmoothStep(3 * aside - 1.5f));
        var share = MathF.Min(line.Number("ink"), weight) * Ease.SmoothStep(4 * (1.02f - aside))
            * Ease.SmoothStep((3 - MathF.Abs(p.Y + 7)) / 1.5f) * Ease.SmoothStep((p.Z - 5) / 2);
        return new(0, (mouth.IsUpper(p) ? 0.1f : -0.1f) * share, 0);
    }

    // Tells the upper lip from the lower one, without a line of its own.
    static Vector2 LineOnMouth(Vector3 p, Mouth mouth) =>
        p.Z < 5 || MathF.Abs(p.Y + 7) > 3 || MathF.Abs(p.X) > mouth.Corner.X ? default : FineLine.At(mouth.FromSeam(p).Y, 0.001f);

    // They also draw one along the upper eyelid, whether it meets the eyeball or the lower one. The gap closes slowly towards the brow, and
    // before the corners of the eye.
    Vector3 LidGap(Vector3 p)
    {
        var fromEye = p with { X = MathF.Abs(p.X) } - anatomy.At("Eye");
        var place = fromEye / recipe.Get("eyes").Number("radius");
        var closing = sculptor.Eyelids.Offset(fromEye, 1, 1).Y;
        if (place.Z < 0 || closing > 0.01f || closing > -0.01f && place.Y < 0) return default;
        var share = Ease.SmoothStep((place.X + 0.75f) / 0.4f) * Ease.SmoothStep((1 - place.X) / 0.45f)
            * Math.Clamp((1.6f - place.Y) / 1.3f, 0, 1);
        return new(0, 0.17f * share, 0);
    }

    // The big toe and the others are two parts, so that they get a line between them. It ends at the web. A steeper end would leave specks
    // beside it on distant feet.
    Vector3 ToeGap(Vector3 p) => new(0, 0.1f * Ease.SmoothStep(0.65f * PlaceOnToe(p with { X = MathF.Abs(p.X) }) - 0.05f), 0);

    // Neighbouring fingers lie too close to each other for a line where one covers another, so every other one counts as further away.
    Vector3 FingerGap(Vector3 p)
    {
        p.X = MathF.Abs(p.X);
        var finger = anatomy.DigitsOf("Hand").MinBy(f => f.DistanceTo(p))!;
        return finger.Name is "HandIndex" or "HandRing" ? new(0, 0.09f * Ease.SmoothStep(PlaceOn(finger, p)), 0) : default;
    }

    float PlaceOnToe(Vector3 p) => PlaceOn(anatomy.DigitsOf("Foot").MinBy(t => t.DistanceTo(p))!, p);

    /// <summary>How far along a digit a position is: 0 at the first joint, 1 at the second, and so on. 0 outside it.</summary>
    static float PlaceOn(Digit digit, Vector3 p)
    {
        if (digit.DistanceTo(p) > 1) return 0;
        var from = digit[0].AsVector3();
        var phalanx = digit[1].AsVector3() - from;
        return Vector3.Dot(p - from, phalanx) / phalanx.LengthSquared();
    }

    // Their nails go with them, or they would get thick lines.
    Vector3 NailGap(Vector3 p) => ToeOfNail(p with { X = MathF.Abs(p.X) }).Name == "ToeThumb" ? default : ToeGap(p);

    Digit ToeOfNail(Vector3 p) => anatomy.DigitsOf("Foot").MinBy(toe => Vector3.DistanceSquared(toe[3].AsVector3(), p))!;

    // A line around each nail, one across the back of each finger, and one inside each joint.
    Vector2 LineOnDigit(Vector3 p)
    {
        p.X = MathF.Abs(p.X);
        var digit = anatomy.Digits.MinBy(d => d.DistanceTo(p))!;
        if (digit.DistanceTo(p) > 1) return default;
        if (digit.Limb == "Foot") return LineOnToe(p);
        var line = FineLine.Crease(FineLine.At(new Nail(digit, default).Distance(p), 1), 1);
        var first = digit.Name == "HandThumb" ? 2 : 1;
        for (var joint = first; joint <= 2; joint++)
        {
            var (along, across, up) = digit.Axes(joint);
            var place = (p - digit[joint].AsVector3()) / digit[joint].W;
            var aside = Vector3.Dot(place, across);
            var outwards = Vector3.Dot(place, up);
            if (outwards > 0 && joint > first) continue;
            var distance = Vector3.Dot(place, along) * digit[joint].W + 0.2f * aside * aside;
            // Those on the back are short, or they would look like cuts.
            var (reach, thickness, creases) = outwards > 0 ? (1.3f, 0.5f, 3) : (2, 0.4f, 1);
            var share = thickness * Ease.SmoothStep(reach - 2.5f * MathF.Abs(aside)) * Ease.SmoothStep(3 * MathF.Abs(outwards) - 0.5f);
            line = FineLine.Nearer(line, FineLine.Crease(FineLine.At(distance, share), creases));
        }
        return line;
    }

    // A line around the nail of the big toe, and short, fine ones between the others. More would look like a row of beads.
    Vector2 LineOnToe(Vector3 p)
    {
        var toes = anatomy.DigitsOf("Foot").ToArray();
        var line = FineLine.At(new Nail(toes[0], default).Distance(p), 1);
        if (toes.MinBy(toe => toe.DistanceTo(p)) == toes[0]) return line;
        var place = 2.5f * PlaceOnToe(p);
        var share = 2.6f * Ease.SmoothStep(place - 1.3f) * Ease.SmoothStep(4.8f - place);
        for (var i = 2; i < toes.Length; i++)
        {
            // On both sides of a toe, distances have the same sign. Otherwise there would be a third line between them.
            var (first, second) = i % 2 == 0 ? (toes[i - 1], toes[i]) : (toes[i], toes[i - 1]);
            line = FineLine.Nearer(line, FineLine.At((second.DistanceTo(p) - first.DistanceTo(p)) / 2, share));
        }
        return line;
    }

    // A curve below each ankle bone, and a line on either side of the heel's tendon.
    Vector2 LineOnAnkle(Vector3 p)
    {
        var q = p with { X = MathF.Abs(p.X) } - anatomy.At("Foot");
        if (q.Y is < -4 or > 10) return default;
        var (height, forward) = q.X > 0 ? (0f, -0.9f) : (1.1f, 1.2f);
        var place = new Vector2(q.Z - forward, q.Y - height);
        var down = -place.Y / MathF.Max(place.Length(), 0.01f);
        var line = MathF.Abs(q.X) > 1.5f ? FineLine.At(place.Length() - 1.3f, Ease.SmoothStep(2 * down - 0.3f)) : default;
        if (q.Z > 0) return line;
        var ends = Ease.SmoothStep((q.Y + 1) / 1.5f) * Ease.SmoothStep((7 - q.Y) / 3);
        return FineLine.Nearer(line, FineLine.At(MathF.Abs(q.X - 0.5f) - 0.9f - 0.015f * (6 - q.Y) * (6 - q.Y), ends));
    }

    // A short curve below the kneecap. All around it, that would be a hook on bent knees.
    Vector3 KneeGap(Vector3 p)
    {
        var fromKnee = p with { X = MathF.Abs(p.X) } - anatomy.At("Leg");
        var share = Ease.SmoothStep((0.8f - fromKnee.Y) / 1.5f) * Ease.SmoothStep((2.6f - MathF.Abs(fromKnee.X)) / 1.5f);
        return new(0, 0.1f * share, 0);
    }

    /// <summary>The simplification importance: highest at the eyes and lips, lowest inside the mouth and behind the eyeballs.</summary>
    float Importance(Vector3 p)
    {
        var x = MathF.Abs(p.X);
        var fromEye = (new Vector3(x, p.Y, p.Z) + anatomy.Face - anatomy.At("Eye")).Length() / recipe.Get("eyes").Number("radius");
        if (fromEye < 0.98f) return 0.02f;
        if (p.Z is < 7.6f and > 3 && MathF.Abs(p.Y + 7.1f) < 1.6f && x < 2.6f) return 0.02f;
        if (p.Y < -12 || p.Length() > 16) return 1;
        if (p.Z < 2 || p.Length() > 14) return 3;
        // These triangles are much smaller than the body's, so without a high weight they would be collapsed first.
        return fromEye < 1.7f || MathF.Abs(p.Y + 7) < 1.2f && x < 2.8f ? 600 : 20;
    }

    void ApplyProportions(FigureModel model)
    {
        var rig = model.Rig;
        var body = model.Body;
        var proportions = new Proportions(variant.Get("stretch"), rig);
        proportions.Fit(body.Positions.Select((p, i) => proportions.Skin(p, model.Weights[i])), variant.Number("height") / 100);
        var before = body.Positions;
        body.Move(i => proportions.Skin(before[i], model.Weights[i]));
        model.Under = [.. body.Modelled.Select((p, i) => proportions.Skin(p, model.Weights[i]))];
        var head = rig["Head"];
        model.Hair.Move((p, i) => proportions.Skin(p, model.HairWeights[i]));
        foreach (var offsets in model.Hair.Falls)
            for (var i = 0; i < offsets.Length; i++) offsets[i] *= proportions.SizeOf(head);
        foreach (var piece in model.Pieces) piece.Move((p, _) => proportions.Rigid(p, head));
        var shapes = model.Shapes.Concat(model.Corrections.Select(c => c.Shape));
        foreach (var offsets in shapes.SelectMany(s => s.PieceOffsets.Prepend(s.Offsets)))
            for (var i = 0; i < offsets.Length; i++) offsets[i] *= proportions.SizeOf(head);
        foreach (var joint in model.BentJoints)
            for (var i = 0; i < joint.Offsets.Length; i++) joint.Offsets[i] *= proportions.SizeOf(joint.Bone);
        for (var i = 0; i < rig.Bones.Count; i++) rig.Bones[i].At = proportions.Joint(i);
        model.Eyes = [.. new[] { "LeftEye", "RightEye" }.Select(eye =>
            Eyes.Make(eye, rig.Bones[rig[eye]].At, recipe.Get("eyes").Number("radius") * proportions.SizeOf(head), recipe.Get("eyes")))];
    }
}
