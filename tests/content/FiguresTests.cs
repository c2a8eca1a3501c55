/*
 * Checks the shapes of the generated figures as numbers, so that a change to their geometry that
 * would only show on screen fails here instead. Most tests take a model from PosedFigure, pick
 * vertices by their place relative to a bone or by the part they belong to, and compare distances
 * with limits in metres. Y points up, Z to the front, and the figure's own left is at negative X.
 * Tests for holes go through EdgesOf, which turns triangles into directed edges, and two tests of
 * the lids share AssertCovered. Offsets, weights and other data per vertex are matched with
 * positions by index, so their order must agree.
 */
using System.Numerics;
using System.Text.Json;
using Tovix.Platform;
using Xunit;

namespace Tovix.Content.Tests;

public sealed class FiguresTests
{
    [Theory, InlineData("tomo", 1.8f), InlineData("mira", 1.68f), InlineData("piko", 1.6f)]
    public void The_body_is_closed_mirrored_and_as_tall_as_asked(string id, float height)
    {
        var body = PosedFigure.Get(id).Model.Body;
        AssertClosed(body.Indices);
        // By Euler's formula, a closed surface in one piece without handles has V - E + F = 2.
        // With E = 3F / 2 and F = Indices.Length / 3, that becomes V - Indices.Length / 6: a
        // tetrahedron gives 4 - 12 / 6 = 2. A handle lowers the result by 2, while a second
        // separate piece or an unused vertex raises it.
        Assert.Equal(2, body.Positions.Length - body.Indices.Length / 6);   // Less if a bridge joins two fingers.
        Assert.All(body.Positions.Zip(body.MirrorIndex), vertex =>
        {
            var (p, twin) = vertex;
            // The front of the head may differ from its mirror image by 5 mm, the rest by only 0.1
            // mm. For a height of 1.8, this looser limit starts above 1.44.
            var isFace = p.Y > 0.8f * height && p.Z > 0;
            Assert.InRange(Vector3.Distance(p, body.Positions[twin] * new Vector3(-1, 1, 1)), 0, isFace ? 0.005f : 1e-4f);
        });
        Assert.Equal(0, body.Positions.Min(p => p.Y), 0.001f);
        Assert.Equal(height, body.Positions.Max(p => p.Y), 0.001f);
    }

    // The parts are separate meshes, so a border vertex that only one of them keeps would leave a hole.
    [Fact]
    public void Lighter_parts_still_fit_together()
    {
        var model = PosedFigure.Get("mira").Model;
        // Parts may share a name, and ToDictionary throws on a repeated key, hence Distinct.
        var meshes = new FigureMeshes(model, model.Parts.Distinct().ToDictionary(p => p, _ => Vector3.One));
        for (var level = 0; level < 3; level++)
        {
            var numbers = new Dictionary<Vector3, int>();
            // Indices of different meshes can't be compared, so vertices get a common number by
            // position. The match is exact: a border vertex that differs in its last bit counts as
            // another one and leaves an open edge. Count is read before the new entry is added, so
            // numbers start at 0.
            int IndexOf(Vector3 p) => numbers.TryGetValue(p, out var known) ? known : numbers[p] = numbers.Count;
            var parts = new[] { (meshes.Skin, 0), (meshes.Skin, 1), (meshes.Top, 0), (meshes.Bottom, 0) };
            // The brows and the teeth are not part of this surface, so use the LODs that omit them.
            var first = level == 0 ? 1 : level;
            // Whole triangles are joined into one list, so an edge on the border of one part finds
            // its reverse in the neighbouring part.
            AssertClosed([.. parts.SelectMany(p => p.Item1.Parts[p.Item2].Lods[first].Select(c => IndexOf(p.Item1.Positions[c])))]);
        }
    }

    [Fact]
    public void Triangles_that_share_vertices_follow_each_other()
    {
        // The queue below imitates a vertex cache that drops its oldest entry first. A hit doesn't
        // move a vertex back to the end.
        const int CacheSize = 32;
        var mesh = Shapes.Sphere(60, 30);
        // Only the order of the triangles is shuffled. Their corners stay in place, because the
        // comparison below takes (0, 1, 2) and (1, 2, 0) for different triangles.
        var shuffled = mesh.Parts[0].Indices.Chunk(3).Shuffle().SelectMany(static t => t).ToArray();
        var ordered = TriangleOrder.Optimize(shuffled);
        static IEnumerable<(int, int, int)> Triangles(int[] indices) => indices.Chunk(3).Select(static t => (t[0], t[1], t[2])).Order();
        Assert.Equal(Triangles(shuffled), Triangles(ordered));
        var cache = new Queue<int>();
        var misses = 0;
        foreach (var vertex in ordered)
        {
            if (cache.Contains(vertex)) continue;
            misses++;
            cache.Enqueue(vertex);
            if (cache.Count > CacheSize) cache.Dequeue();
        }
        // A vertex in use misses at least once, so about one miss per vertex is the best possible.
        // A grid like this has about six corners per vertex, and a random order would miss on
        // nearly all of them.
        Assert.InRange(misses, 1, 1.4 * mesh.Positions.Length);
    }

    /// <summary>
    /// Collects the edges in the direction in which their triangles run through them: (4, 7, 9)
    /// gives 4-7, 7-9 and 9-4. Neighbours with the same winding run through their common edge in
    /// opposite directions, so a direction that occurs twice means a flipped triangle or a third
    /// one on the same edge.
    /// </summary>
    static HashSet<(int From, int To)> EdgesOf(int[] indices)
    {
        var edges = new HashSet<(int, int)>();
        for (var i = 0; i < indices.Length; i++)
            Assert.True(edges.Add((indices[i], indices[i % 3 == 2 ? i - 2 : i + 1])), "two triangles lie on the same side of an edge");
        return edges;
    }

    /// <summary>
    /// On a closed surface, the triangle on the other side of an edge supplies its reverse. An edge
    /// without one borders a hole.
    /// </summary>
    static void AssertClosed(int[] indices)
    {
        var edges = EdgesOf(indices);
        Assert.DoesNotContain(edges, e => !edges.Contains((e.To, e.From)));
    }

    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Hair_is_closed_and_leaves_the_eyes_free(string id)
    {
        var model = PosedFigure.Get(id).Model;
        AssertClosedBeyondRoots(model.Hair);
        var eyes = model.Rig.Bones[model.Rig["LeftEye"]].At;
        // The forbidden region lies in front of the eye joint, between the eyes, and reaches from
        // 1 cm above them downwards. It tests vertices only, not the area of triangles between
        // them.
        Assert.DoesNotContain(model.Hair.Positions, p => p.Z > eyes.Z && MathF.Abs(p.X) < MathF.Abs(eyes.X) && p.Y < eyes.Y + 0.01f);
    }

    /// <summary>An open lock would show its inside, except near the roots, where it lies closely against others.</summary>
    static void AssertClosedBeyondRoots(RigidMesh hair)
    {
        var edges = EdgesOf(hair.Indices);
        // A union-find over vertices: two of them belong to the same lock if edges connect them. A
        // vertex that refers to itself stands for its lock, and Lock shortens the chain to it
        // while searching.
        var lockOf = Enumerable.Range(0, hair.Positions.Length).ToArray();
        int Lock(int vertex) => lockOf[vertex] == vertex ? vertex : lockOf[vertex] = Lock(lockOf[vertex]);
        foreach (var (from, to) in edges) lockOf[Lock(from)] = Lock(to);
        // Uv.Y grows from the root to the tip, so its maximum within a lock serves as the length
        // of that lock. This must come after the loop that joins the vertices, or groups would be
        // incomplete.
        var lengths = hair.Uv.Index().GroupBy(v => Lock(v.Index), v => v.Item.Y).ToDictionary(static v => v.Key, static v => v.Max());
        var open = edges.Where(e => !edges.Contains((e.To, e.From))).ToArray();
        // Open edges are accepted in the first 70 % of a lock. If its largest Uv.Y is 0.2, an open
        // edge may end at 0.14 but not beyond.
        Assert.DoesNotContain(open, e => hair.Uv[e.To].Y > 0.7f * lengths[Lock(e.To)]);
    }

    // Textures run along the strands, too, but their direction changes from triangle to triangle.
    [Fact]
    public void Highlights_of_hair_follow_its_strands()
    {
        var model = PosedFigure.Get("tomo").Model;
        var mesh = new HairMesh(model.Hair, model.HairWeights, model.Rig).Make();
        // Uv2 holds the direction of the strand in a frame whose Y axis is the normal, so it is
        // turned by the rotation that takes Y to the normal. For a normal of +Z, that is 90
        // degrees about X, and a Uv2 of (0, 1) becomes -Y, a strand that hangs down.
        Vector3 StrandAt(int vertex)
        {
            var normal = mesh.Normals[vertex];
            var upToNormal = Quaternion.CreateFromAxisAngle(Vector3.Normalize(Vector3.Cross(Vector3.UnitY, normal)), MathF.Acos(normal.Y));
            return Vector3.Transform(new(mesh.Uv2[vertex].X, 0, mesh.Uv2[vertex].Y), upToNormal);
        }
        // Only triangles whose three corners belong to the outline shape are counted as locks; the
        // others are left out of the share below.
        var onLocks = mesh.OutlineShape!.Vertices.ToHashSet();
        var locks = mesh.Parts[0].Indices.Chunk(3).Where(t => t.All(onLocks.Contains)).ToArray();
        var along = locks.Count(t =>
        {
            var (ab, ac) = (mesh.Uv[t[1]] - mesh.Uv[t[0]], mesh.Uv[t[2]] - mesh.Uv[t[0]]);
            // Solves for the direction on the surface in which Uv.Y grows while Uv.X stays
            // constant. The sign below corrects for mirrored textures: with ab = (1, 0) and ac =
            // (0, 1), this is minus the edge to the third corner, and the sign of -1 turns it
            // round.
            var texture = ac.X * (mesh.Positions[t[1]] - mesh.Positions[t[0]]) - ab.X * (mesh.Positions[t[2]] - mesh.Positions[t[0]]);
            var strand = StrandAt(t[0]) + StrandAt(t[1]) + StrandAt(t[2]);
            // A cosine of 0.8 allows about 37 degrees between the two. A triangle without area in
            // Uv yields NaN, which fails the comparison and counts as not aligned.
            return Vector3.Dot(Vector3.Normalize(texture * MathF.Sign(ac.X * ab.Y - ab.X * ac.Y)), Vector3.Normalize(strand)) > 0.8f;
        });
        Assert.InRange(along / (float)locks.Length, 0.9f, 1);
    }

    [Fact]
    public void Long_hair_falls_where_the_head_is_tilted()
    {
        var model = PosedFigure.Get("mira").Model;
        var hair = model.Hair;
        // The lowest vertex on the figure's right, more than 3 cm from the middle, stands for the
        // free end of the long hair.
        var tip = hair.Positions.Index().Where(static p => p.Item.X > 0.03f).MinBy(static p => p.Item.Y).Index;
        // Blends the stored offsets for a direction of gravity as seen from the head. Upright,
        // down is -Y, the sum with UnitY is zero and nothing moves. For a down of +Z it is (0, 1,
        // 1), and offsets count by how far their direction agrees with it; opposite ones are cut
        // off at 0. Directions and Falls must have the same order.
        Vector3 Fallen(int vertex, Vector3 down)
        {
            var sum = Vector3.Zero;
            foreach (var (to, offsets) in HairFall.Directions.Zip(hair.Falls))
                sum += MathF.Max(0, Vector3.Dot(down + Vector3.UnitY, to)) * offsets[vertex];
            return sum;
        }
        // The hair at the side is pressed flat, or lies on the cheek.
        foreach (var to in new[] { Vector3.UnitZ, -Vector3.UnitZ, Vector3.UnitY })
            Assert.InRange(Vector3.Dot(Fallen(tip, to), to), 0.03f, 0.3f);
        // Gravity for a head bent forward by 45 degrees.
        var bent = Vector3.Normalize(new(0, -1, 1));
        var head = model.Rig.Bones[model.Rig["Head"]].At;
        // Hair on the nape slides round the neck, and not through it.
        var nape = hair.Positions.Index().Where(p => p.Item.Y < head.Y && p.Item.Z < head.Z - 0.03f && hair.Depth[p.Index] < 0);
        float FromNeck(Vector3 place) => ((place - head) with { Y = 0 }).Length();
        // Compares horizontal distances from the vertical axis through the head joint. The vertex
        // that comes closest must keep at least half of its distance, or the hair would sink into
        // the neck.
        Assert.InRange(nape.Min(p => FromNeck(p.Item + Fallen(p.Index, bent)) / FromNeck(p.Item)), 0.5f, 1);
        Assert.Empty(PosedFigure.Get("tomo").Model.Hair.Falls);
    }

    [Theory, InlineData("tomo"), InlineData("piko")]
    public void Ears_stick_out_of_short_hair(string id)
    {
        var model = PosedFigure.Get(id).Model;
        var chin = model.Rig.Bones[model.Rig["Jaw"]].At.Y;
        // The ear is found as the body vertex furthest to the right within 10 cm above the jaw
        // joint. Hair at that height, within 1 cm, must end at least 5 mm short of it.
        var ear = model.Body.Positions.Where(p => p.Y > chin && p.Y < chin + 0.1f).MaxBy(static p => p.X);
        Assert.DoesNotContain(model.Hair.Positions, p => p.X > ear.X - 0.005f && MathF.Abs(p.Y - ear.Y) < 0.01f);
    }

    // Skin that kept some of the chest's weight would stay behind when the head turns, and the ears would come through the hair.
    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void The_skull_and_ears_follow_only_the_head(string id)
    {
        var model = PosedFigure.Get(id).Model;
        var eyeHeight = model.Rig.Bones[model.Rig["LeftEye"]].At.Y;
        var skull = model.Weights.Where((_, vertex) => model.Body.Positions[vertex].Y > eyeHeight + 0.015f);
        // The first weight must be exactly 1 on the head, so a small remainder on another bone
        // already fails.
        Assert.All(skull, weights => Assert.Equal((model.Rig["Head"], 1f), weights[0]));
    }

    // The clothes of strong thighs nearly touch.
    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void No_leg_follows_the_other_one(string id)
    {
        var model = PosedFigure.Get(id).Model;
        var bones = model.Rig.Bones;
        // Halfway between the hip and the knee. Further up, near the crotch, weights of both legs
        // are allowed to mix.
        var middle = (bones[model.Rig["RightUpLeg"]].At.Y + bones[model.Rig["RightLeg"]].At.Y) / 2;
        // Side has the sign of the X on which a bone lies, so a negative product means a bone of
        // the other side. Bones in the middle, with a Side of 0, never match. The pattern with var
        // only names the position.
        var strangers = model.Weights.Where((weights, vertex) => model.Body.Positions[vertex] is var p && p.Y < middle
            && weights.Any(weight => bones[weight.Bone].Side * p.X < 0));
        Assert.Empty(strangers);
    }

    // Scenes and hosts refer to them.
    [Fact]
    public void Blend_shapes_keep_their_names() => Assert.Equal(
    [
        "browUpLeft", "browUpRight", "browDownLeft", "browDownRight", "eyeBlinkLeft", "eyeBlinkRight", "eyeWideLeft", "eyeWideRight",
        "jawOpen", "mouthSmileLeft", "mouthSmileRight", "mouthFrownLeft", "mouthFrownRight", "mouthFunnel", "mouthWide", "cheekPuff",
    ], PosedFigure.Get("piko").Model.Shapes.Select(static shape => shape.Name));

    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Hairs_of_the_brows_stay_on_the_skin_that_moves(string id)
    {
        var model = PosedFigure.Get(id).Model;
        var brows = model.Pieces[0];
        foreach (var shape in model.Shapes.Where(static s => s.Name.StartsWith("brow")))
        {
            Vector3[] skin = [.. model.Body.Positions.Zip(shape.Offsets, static (p, offset) => p + offset)];
            Vector3[] hairs = [.. brows.Positions.Zip(shape.PieceOffsets[0], static (p, offset) => p + offset)];
            // Heights are measured along the normals of the skin after it has moved; the normals
            // at rest would be tilted against it.
            var normals = Surfaces.Normals(skin, model.Body.Indices);
            var heights = brows.Indices.Chunk(3).Select(t => (hairs[t[0]] + hairs[t[1]] + hairs[t[2]]) / 3).Select(p =>
            {
                // The nearest vertex stands for the skin beneath the centre of a triangle of
                // hairs. A negative height means the hairs are under the skin, for which 0.1 mm is
                // tolerated.
                var below = Enumerable.Range(0, skin.Length).MinBy(i => Vector3.DistanceSquared(skin[i], p));
                return Vector3.Dot(p - skin[below], normals[below]);
            }).ToArray();
            Assert.InRange(heights.Min(), -0.0001f, 0.001f);
            Assert.InRange(heights.Max(), 0, 0.001f);
        }
    }

    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Half_a_smile_lifts_one_corner_of_the_mouth(string id)
    {
        var model = PosedFigure.Get(id).Model;
        var lips = Enumerable.Range(0, model.Body.Positions.Length).Where(i => model.LipBareness[i] < 0.5f).ToArray();
        var left = lips.MinBy(i => model.Body.Positions[i].X);
        var right = lips.MaxBy(i => model.Body.Positions[i].X);
        var smile = model.Shapes.Single(static s => s.Name == "mouthSmileLeft").Offsets;
        Assert.InRange(smile[left].Y, 0.013f, 0.019f);
        // The opposite corner may move by 0.6 mm at most, so that two half smiles add up without
        // pulling on each other's side.
        Assert.InRange(smile[right].Length(), 0, 0.0006f);
    }

    // Smoothing that came after the fold made it invisible.
    [Theory, InlineData("tomo"), InlineData("mira")]
    public void A_smile_has_a_fold_between_the_nose_and_the_cheek(string id)
    {
        var model = PosedFigure.Get(id).Model;
        var smile = model.Shapes.Single(static s => s.Name == "mouthSmileRight");
        Vector3[] smiling = [.. model.Body.Positions.Zip(smile.Offsets, static (p, offset) => p + offset)];
        var corner = smiling.Where((_, i) => model.LipBareness[i] < 0.5f).MaxBy(static p => p.X);
        // A patch of skin 5 to 12 mm above the raised corner of the mouth, selected by positions
        // after the smile.
        int[] above = [.. Enumerable.Range(0, smiling.Length).Where(i =>
            smiling[i] - corner is { X: > -0.015f and < 0.015f, Y: > 0.005f and < 0.012f, Z: > -0.02f })];
        Assert.InRange(above.Max(i => smile.FoldNormals[i].Length()), 0.1f, 1);
        // The shaded edge of the fold passes between them.
        float[] fromEdge = [.. above.Select(i => smile.Lines[i]).Where(static line => line.Y > 0.3f).Select(static line => line.X - 2)];
        // Line.X - 2 serves as a signed distance from the edge. One vertex must lie 1 to 8 mm on
        // its negative side and another as far on its positive side, so the edge runs through the
        // patch.
        Assert.InRange(fromEdge.Min(), -0.008f, -0.001f);
        Assert.InRange(fromEdge.Max(), 0.001f, 0.008f);
    }

    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void The_upper_lip_lies_in_front_of_bared_teeth(string id)
    {
        var model = PosedFigure.Get(id).Model;
        var lips = Array.IndexOf(model.Parts, "lips");
        var wide = model.Shapes.Single(static s => s.Name == "mouthWide").Offsets;
        var jaw = model.Shapes.Single(static s => s.Name == "jawOpen").Offsets;
        var both = model.Corrections.Where(c => c.Shape.Name.StartsWith("mouthWide and jawOpen")).ToArray();
        var teeth = model.Pieces.First(static p => p.Bone == "Head" && p.Anchors.Length == 0 && p.Roots.Length == 0).Positions;
        // Combines the wide mouth at full weight, the jaw at the weight where the first correction
        // peaks, and the matching corrections at full strength.
        Vector3 Move(int i) => wide[i] + both[0].Peak * jaw[i] + both.Select(c => c.Shape.Offsets[i]).Aggregate(Vector3.Add);
        // Index i counts corners, so i / 3 is the triangle whose part decides. Of the lips, only a
        // strip of 3 mm to each side of the middle and above the lower edge of the teeth counts;
        // its foremost point is compared.
        var front = model.Body.Indices.Where((_, i) => model.Body.Part[i / 3] == lips)
            .Where(i => MathF.Abs(model.Body.Positions[i].X) < 0.003f)
            .Select(i => model.Body.Positions[i] + Move(i))
            .Where(p => p.Y > teeth.Min(static t => t.Y)).Max(static p => p.Z);
        Assert.InRange(front - teeth.Max(static t => t.Z), 0.005f, 0.02f);
    }

    // From there, an eye is a wedge between its lids. It was a sliver while its outer corner lay too far forward.
    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Eyes_are_open_to_the_side(string id)
    {
        var model = PosedFigure.Get(id).Model;
        var center = model.Rig.Bones[model.Rig["RightEye"]].At;
        var radius = model.Eyes[1].Positions.Max(p => p.X) - center.X;
        Vector3 At(int corner) => model.Body.Positions[corner];
        var near = model.Body.Indices.Chunk(3)
            .Where(t => Vector3.Distance(At(t[0]), center) < 2 * radius && At(t[0]).X > center.X).ToArray();
        // Looks along X from outside. If the three cross products have the same sign, the point is
        // inside the triangle as seen from there, and the triangle hides it if it reaches further
        // out.
        bool IsCovered(Vector3 p) => near.Any(t =>
        {
            var sides = Enumerable.Range(0, 3).Select(i => Vector3.Cross(At(t[(i + 1) % 3]) - At(t[i]), p - At(t[i])).X).ToArray();
            return t.Max(corner => At(corner).X) > p.X && (sides.Min() > 0 || sides.Max() < 0);
        });
        // Points on the eyeball's horizontal arc, one per degree from the front towards the outer
        // side.
        var seen = Enumerable.Range(0, 90).Select(degrees => Maths.AngleAxis(degrees, Vector3.UnitY))
            .Select(turn => center + Vector3.Transform(Vector3.UnitZ, turn) * radius).Where(p => !IsCovered(p)).ToArray();
        // The visible points must span at least half a radius in depth. If those from 0 to 60
        // degrees are free, the span is 1 - 0.5 = 0.5.
        Assert.InRange((seen.Max(p => p.Z) - seen.Min(p => p.Z)) / radius, 0.5f, 1);
    }

    // Lids move on a straight line, which cuts through the eyeball. Pupils looked out above the lashes.
    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Half_closed_lids_cover_the_cornea(string id)
    {
        var model = PosedFigure.Get(id).Model;
        foreach (var (name, weight) in new[] { ("eyeBlinkRight", 0.5f), ("browDownRight", 1), ("mouthSmileRight", 1) })
        {
            var shape = model.Shapes.Single(s => s.Name == name);
            // Lashes are moved by the same shape and weight as the skin, since they mark the lower
            // limit of what the lid has to cover.
            var lashes = model.Pieces[1].Positions.Zip(shape.PieceOffsets[1], (p, offset) => p + offset * weight).ToArray();
            AssertCovered(model, lashes, model.Eyes[1].Positions, i => model.Body.Positions[i] + shape.Offsets[i] * weight);
        }
    }

    // The crease above the lid was so deep that a pupil came through it.
    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Eyes_that_look_up_stay_below_the_lids(string id)
    {
        // In degrees; a negative turn about X raises the gaze.
        const float Highest = -20;
        var model = PosedFigure.Get(id).Model;
        var center = model.Rig.Bones[model.Rig["RightEye"]].At;
        var turn = Maths.AngleAxis(Highest, Vector3.UnitX);
        Vector3[] eye = [.. model.Eyes[1].Positions.Select(p => center + Vector3.Transform(p - center, turn))];
        AssertCovered(model, model.Pieces[1].Positions, eye, i => model.Body.Positions[i]);
    }

    /// <summary>Checks that the front of the right eyeball lies behind the skin wherever it is above the lashes.</summary>
    static void AssertCovered(FigureModel model, Vector3[] lashes, Vector3[] eye, Func<int, Vector3> skin)
    {
        var center = model.Rig.Bones[model.Rig["RightEye"]].At;
        var near = model.Body.Indices.Chunk(3).Where(t => Vector3.Distance(skin(t[0]), center) < 0.04f).ToArray();
        bool IsCovered(Vector3 p) => near.Any(t =>
        {
            // Looks along Z. The cross products are twice the signed areas of the triangles that p
            // forms with two corners, in the order of the corner opposite to them. Equal signs
            // mean that p is inside, and as weights they give the depth of the skin at that point.
            var shares = Enumerable.Range(1, 3).Select(i => Vector3.Cross(skin(t[i % 3]) - p, skin(t[(i + 1) % 3]) - p).Z).ToArray();
            var depth = shares.Zip(t, (share, corner) => share * skin(corner).Z).Sum() / shares.Sum();
            return (shares.Min() > 0 || shares.Max() < 0) && depth > p.Z;
        });
        // Takes the part of the eyeball within about 37 degrees of straight ahead. The highest
        // lash within 2 mm sideways sets the limit for a point, and Max throws if no lash is that
        // near.
        var aboveLashes = eye.Where(p => Vector3.Normalize(p - center).Z > 0.8f
            && p.Y > lashes.Where(lash => MathF.Abs(lash.X - p.X) < 0.002f).Max(static lash => lash.Y)).ToArray();
        // Without this, an empty selection would let the next check pass without testing anything.
        Assert.NotEmpty(aboveLashes);
        Assert.All(aboveLashes, p => Assert.True(IsCovered(p)));
    }

    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Lashes_move_with_the_lids(string id)
    {
        const float Fall = 0.005f;   // Their tips move further, and point down when the eye is closed.
        var model = PosedFigure.Get(id).Model;
        var lashes = model.Pieces[1].Positions;
        foreach (var shape in model.Shapes.Where(static s => s.Name.StartsWith("eye")))
            Assert.All(lashes.Zip(shape.PieceOffsets[1]), lash =>
            {
                var lid = model.Body.Positions.Index().Where(skin => Vector3.Distance(skin.Item, lash.First) < 0.01f);
                // Compares movements, not places: some skin vertex within 1 cm at rest must move
                // like the lash to within 5 mm.
                Assert.InRange(lid.Min(skin => Vector3.Distance(shape.Offsets[skin.Index], lash.Second)), 0, Fall);
            });
    }

    [Fact]
    public void Turning_the_head_tightens_the_neck_on_the_other_side()
    {
        using var recipe = JsonDocument.Parse(Output.Data("figure.json"));
        // This test writes a package and loads it again, so it also covers the way joint shapes
        // are stored. The recipe has to stay undisposed while Write reads its root element.
        var package = new PackageWriter("tomo");
        Figures.Write(recipe.RootElement, ["tomo"], _ => package);
        var figure = Package.Open(package.ToBytes())!.Load<SceneObject>("tomo")!;
        var skin = figure.AllBelow<SkinnedRenderer>(hidden: true).First(static r => r.Mesh!.JointShapes.Length > 0);
        foreach (var side in new[] { -1, 1 })
        {
            var turned = Maths.AngleAxis(45 * side, Vector3.UnitY);
            // Single also demands that exactly one shape of the neck responds to this turn.
            var tight = skin.Mesh!.JointShapes.Single(j => skin.Bones[j.Bone].Object.Name == "Neck" && j.WeightAt(turned) > 0).Shape;
            // A positive turn takes the face towards positive X, so the vertices of the tightened
            // shape must lie at negative X on average, and the other way round.
            Assert.Equal(-side, MathF.Sign(tight.Vertices.Average(v => skin.Mesh.Positions[v].X)));
        }
    }

    // Skin behind the lips is dark with shade, so it would show as a wedge in them when the mouth opens.
    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Skin_meets_the_lips_only_along_their_outline(string id)
    {
        var model = PosedFigure.Get(id).Model;
        var edges = model.Body.Indices.Select((from, i) => (From: from, To: model.Body.Indices[i % 3 == 2 ? i - 2 : i + 1],
            Part: model.Parts[model.Body.Part[i / 3]].Replace("lips inside", "lips")))
            .ToLookup(static edge => edge.Part, static edge => (edge.From, edge.To));
        var skin = edges["skin"].ToHashSet();
        Assert.DoesNotContain(edges["mouth"], edge => skin.Contains((edge.To, edge.From)));
        // Maps the start of a lip edge to its end where skin lies on the other side. ToDictionary
        // throws if two such edges start at the same vertex, where the outline would touch itself.
        var next = edges["lips"].Where(edge => skin.Contains((edge.To, edge.From))).ToDictionary();
        var length = 1;
        // Walks round the outline once. For 1-2, 2-5 and 5-1 it counts 3, equal to the number of
        // edges. A second, separate ring would leave the count too low, and a gap makes the lookup
        // throw.
        for (var at = next[next.Keys.First()]; at != next.Keys.First(); at = next[at]) length++;
        Assert.Equal(next.Count, length);
    }

    // A collar that followed the neck would bulge over one shoulder.
    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void The_shirt_stays_in_place_when_the_neck_turns(string id)
    {
        var figure = PosedFigure.Get(id);
        var body = figure.Model.Body;
        var shirt = body.Indices.Where((_, i) => figure.Model.Parts[body.Part[i / 3]] == "top").Distinct();
        figure.Pose(new HumanPose { Position = Vector3.UnitY });
        // Skinned before the neck turns, so that the difference below comes from this joint alone.
        var before = figure.Skin();
        figure.Bones[figure.Model.Rig["Neck"]].LocalRotation *= Maths.AngleAxis(40, Vector3.UnitY);
        var after = figure.Skin();
        Assert.InRange(shirt.Max(i => Vector3.Distance(before[i].Position, after[i].Position)), 0, 0.01f);
    }

    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Seams_run_along_the_hems_of_sleeves(string id)
    {
        var model = PosedFigure.Get(id).Model;
        var distances = Hems.Measure(model.Body, model.Parts, "top", "bottom");
        var shirt = model.Body.Indices.Where((_, i) => model.Parts[model.Body.Part[i / 3]] == "top").Distinct();
        // Measure returns distances as fractions of LongestMetres; the product is in metres.
        var sleeves = shirt.Select(i => (ToSide: model.Body.Positions[i].X, Distance: distances[i] * Hems.LongestMetres)).ToArray();
        // The arms extend sideways, so the largest X of the shirt is the end of the right sleeve.
        var end = sleeves.Max(static p => p.ToSide);
        var belowSeam = sleeves.Where(p => p.ToSide > end - 0.002f).ToArray();
        var aboveSeam = sleeves.Where(p => p.ToSide > end - 0.06f && p.ToSide < end - 0.04f).ToArray();
        Assert.All(belowSeam, static p => Assert.InRange(p.Distance, 0, 0.005f));
        // Further up the sleeve, the measured distance must grow with the way to its end: 5 cm
        // from it, 3 to 7 cm are accepted.
        Assert.All(aboveSeam, p => Assert.Equal(end - p.ToSide, p.Distance, 0.02f));
    }

    [Theory, InlineData("RightUpLeg", -120), InlineData("RightLeg", 130)]
    public void The_outside_of_a_bent_joint_keeps_its_volume(string joint, float degrees)
    {
        var figure = PosedFigure.Get("mira");
        var index = figure.Model.Rig[joint];
        var center = figure.Model.Rig.Bones[index].At;
        var rest = figure.Model.Body.Positions;
        figure.Pose(new HumanPose { Position = Vector3.UnitY });
        figure.Bones[index].LocalRotation = Maths.AngleAxis(degrees, Vector3.UnitX);
        var bent = figure.Skin();
        // The outside is behind the hip, which bends by a negative angle, and in front of the
        // knee, which bends by a positive one. Multiplying by the angle covers both.
        var outside = Enumerable.Range(0, rest.Length)
            .Where(i => MathF.Abs(rest[i].X - center.X) < 0.02f && (rest[i].Z - center.Z) * degrees > 0);
        // The vertex that comes closest to the joint must keep 70 % of its distance at rest.
        Assert.InRange(outside.Min(i => Vector3.Distance(bent[i].Position, center) / Vector3.Distance(rest[i], center)), 0.7f, 1);
    }

    [Fact]
    public void The_ends_of_the_bone_tube_are_where_callers_stretch_them()
    {
        var package = new PackageWriter("tube");
        BoneTube.Make(package);
        var mesh = Package.Open(package.ToBytes())!.Load<SceneObject>("ik/Model/TubeModel")!.Get<MeshRenderer>()!.Mesh!;
        Assert.Equal(502, mesh.Positions.Length);
        // Vertices below 230, number 461 and the even ones from 462 belong to the far end, the
        // rest to the near end: 462 is far, 463 near. Callers that move an end by index depend on
        // this order.
        Assert.All(Enumerable.Range(0, 502), i => Assert.Equal(i < 230 || i == 461 || i >= 462 && i % 2 == 0, mesh.Positions[i].Z > 0.5f));
        Assert.Equal((Vector3.UnitZ, Vector3.Zero), (mesh.Positions[171], mesh.Positions[459]));
    }
}
