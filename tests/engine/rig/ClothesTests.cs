/*
 * Poses figures on the stage and measures how their shorts and shirts fold, lie on the skin and
 * stay closed at the hems. Each test adds a figure, plays a pose by name and steps the stage until
 * no FoldingClothes is settling, because the places measured earlier would still change.
 * Clothes[0] is the pair of shorts and Clothes[^1] the shirt. A garment counts in particles:
 * IsHem, Slack, Normals and Under are indexed by particle, while Vertices turns a particle into
 * the index of a vertex in Posed or PosedRefined. Mixing up the two indices would measure
 * unrelated places.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class ClothesTests : FigureTest
{
    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Shorts_lie_on_a_raised_thigh_instead_of_sliding_to_the_hip(string id) => Run(() =>
    {
        var figure = AddActor(id);
        Play("climbing", actors: figure);
        Stage.StepUntil(static () => !FoldingClothes.IsAnySettling);
        var folding = figure.Object.AllBelow<FoldingClothes>().Single();
        var shorts = folding.Clothes[0];
        var garment = shorts.Mesh!.Garment.Value;
        var knee = Bone(figure, BonePath.LeftLeg);
        var lower = Bone(figure, BonePath.RightLeg);
        // Climbing raises one leg, and which one is not assumed: after the swap, knee is the
        // higher of the two and belongs to the raised thigh.
        if (knee.Position.Y < lower.Position.Y) (knee, lower) = (lower, knee);
        var hip = knee.Parent!.Position;
        var thigh = knee.Position - hip;
        // Takes the loose hem particles, then keeps those nearer to the raised knee than to the
        // other one, which leaves the hem of the raised leg.
        Vector3[] hem = [.. garment.Vertices.Where((_, i) => garment.IsHem[i] && garment.Slack[i] > 0)
            .Select(vertex => shorts.PosedRefined!.Positions[vertex])
            .Where(p => Vector3.Distance(p, knee.Position) < Vector3.Distance(p, lower.Position))];
        // The projection on the thigh is 0 at the hip and 1 at the knee. With a thigh of 0.4 m, a
        // hem that lies 0.2 m along it gives 0.5 and passes; one that slid to 0.1 m gives 0.25 and
        // fails.
        Assert.InRange(hem.Average(p => Vector3.Dot(p - hip, thigh) / thigh.LengthSquared()), 0.42f, 0.7f);
        var gaps = hem.Select(p => folding.Skin!.Posed!.Positions.Min(skin => Vector3.Distance(p, skin)));
        // The median of the distances to the nearest skin vertex is tested, so a few places that
        // stand off do not decide the result.
        Assert.InRange(gaps.Order().ElementAt(hem.Length / 2), 0, 0.035f);
    });

    [Theory, InlineData("climbing"), InlineData("running"), InlineData("kneeling"), InlineData("leaningBack")]
    [InlineData("handsOnHips", 0, 2)]   // A hole below the fingers had four.
    public void Shirts_lie_on_shorts(string pose, float depthMetres = 0.005f, int mostPlaces = 36) => Run(() =>
    {
        foreach (var id in new[] { "tomo", "mira", "piko" })
        {
            var figure = AddActor(id);
            Play(pose, actors: figure);
            Stage.StepUntil(static () => !FoldingClothes.IsAnySettling);
            var folding = figure.Object.AllBelow<FoldingClothes>().Single();
            var shorts = folding.Clothes[0].Posed!;
            var garment = folding.Clothes[^1].Mesh!.Garment.Value;
            // Only the first Coarse.Count particles are taken, and of these only the ones with a
            // normal; particles without one belong to the inside of the cloth.
            int[] outside = [.. garment.Vertices[..garment.Coarse.Count].Where((_, i) => garment.Normals[i] != default)];
            var depths = outside.Select(vertex =>
            {
                var place = folding.Clothes[^1].Posed!.Positions[vertex];
                var nearest = Enumerable.Range(0, shorts.Positions.Length).MinBy(i => Vector3.DistanceSquared(shorts.Positions[i], place));
                // Positive where the shirt lies behind the surface of the shorts, measured along
                // the normal of their nearest vertex. A shirt vertex 6 mm below that surface gives
                // 0.006 and counts against the default depth of 0.005; one that lies above gives a
                // negative number and never counts.
                return Vector3.Dot(shorts.Positions[nearest] - place, Maths.Normal(shorts.Normals[nearest]));
            });
            Assert.InRange(depths.Count(depth => depth > depthMetres), 0, mostPlaces);
        }
    });

    [Theory, InlineData("tomo"), InlineData("piko")]
    public void A_shirt_does_not_cover_the_arm_that_lies_beside_it(string id) => Run(() =>
    {
        var figure = AddActor(id);
        Play("lyingSide", actors: figure);
        Stage.StepUntil(static () => !FoldingClothes.IsAnySettling);
        var elbow = Bone(figure, BonePath.RightForeArm).Position;
        var arm = elbow - Bone(figure, BonePath.RightArm).Position;
        // A point on the upper arm, four fifths of the way from shoulder to elbow.
        var belowSleeve = elbow - 0.2f * arm;
        var fromTrunk = belowSleeve - Bone(figure, BonePath.Spine1).Position;
        // Removing the part along the arm leaves the direction that points straight away from the
        // trunk, at a right angle to the arm.
        var outward = Maths.Normal(fromTrunk - arm * Vector3.Dot(fromTrunk, arm) / arm.LengthSquared());
        var shirt = figure.Object.AllBelow<FoldingClothes>().Single().Clothes[^1].Posed!.Positions;
        // The cross product with a unit vector is the distance from the line along it. So no
        // vertex of the shirt may lie within 3 cm of the line that leaves the arm outward; the
        // positive dot product leaves out cloth on the side of the trunk.
        Assert.DoesNotContain(shirt.Select(p => p - belowSleeve),
            p => Vector3.Dot(p, outward) > 0 && Vector3.Cross(p, outward).Length() < 0.03f);
    });

    [Theory, InlineData("crossLegged"), InlineData("kneesHugged")]
    public void The_seams_of_sleeves_do_not_zigzag(string pose) => Run(() =>
    {
        var figure = AddActor("tomo");
        Play(pose, actors: figure);
        Stage.StepUntil(static () => !FoldingClothes.IsAnySettling);
        var shirt = figure.Object.AllBelow<FoldingClothes>().Single().Clothes[^1];
        shirt.FoldShading = 0;   // Creases tilt the normals.
        var posed = shirt.PosedRefined!;
        var garment = shirt.Mesh!.Garment.Value;
        var rest = garment.Mesh;
        // Negating the translation of a bind pose gives the joint's place at rest as long as that
        // bind pose has no rotation or scale.
        var shoulder = -rest.Skin!.BindPoses[Array.IndexOf(shirt.Bones, Bone(figure, BonePath.RightArm))].Translation;
        var seam = new Dictionary<(int, int), List<Vector3>>();   // for each edge that it crosses at the back, the next places
        foreach (var corners in garment.Triangles.Select(particle => garment.Vertices[particle]).Chunk(3))
        {
            (int A, int B)[] edges = [(corners[0], corners[1]), (corners[1], corners[2]), (corners[2], corners[0])];
            // Putting the smaller index first gives both triangles at an edge the same key, and
            // lets At judge the edge by the same corner each time.
            var crossed = edges.Select(static edge => edge.A < edge.B ? edge : (edge.B, edge.A)).Where(edge => At(edge) != null).ToArray();
            // A triangle cut by the plane through the shoulder has two crossed edges. With any
            // other number, it adds no piece to the line.
            if (crossed.Length != 2) continue;
            foreach (var (edge, next) in new[] { (crossed[0], crossed[1]), (crossed[1], crossed[0]) })
            {
                if (!seam.TryGetValue(edge, out var places)) seam[edge] = places = [];
                places.Add(At(next)!.Value);
            }
        }
        // A crossing with two neighbours lies inside the line; at its ends there is only one, and
        // no bend can be measured.
        var bends = seam.Where(static crossing => crossing.Value.Count == 2).Select(crossing =>
        {
            // This direction lies in the cloth, across the chord between both neighbours.
            // Measuring along it ignores how the line curves with the arm and leaves only its
            // sideways steps, the zigzag. If the neighbours lie at 0 and the crossing is 0.1 mm to
            // the side, the bend is 0.0001, below the limit for the average.
            var aside = Vector3.Cross(Maths.Normal(crossing.Value[1] - crossing.Value[0]), posed.Normals[crossing.Key.Item1]);
            return MathF.Abs(Vector3.Dot(At(crossing.Key)!.Value - crossing.Value[0], aside));
        });
        Assert.InRange(bends.Average(), 0, 0.00014f);

        // Finds where an edge crosses the plane of the shoulder's X in the rest mesh, then returns
        // that same share of the edge in the posed mesh. With X of 0.10 and 0.14 at the ends and
        // the shoulder at 0.11, the share is 0.25. An edge that runs parallel to the plane divides
        // by zero, and the infinite or undefined share fails the range test, so it gives null.
        Vector3? At((int A, int B) edge)
        {
            var (a, b) = (rest.Positions[edge.A], rest.Positions[edge.B]);
            var share = (shoulder.X - a.X) / (b.X - a.X);
            var isAtBack = a.Y > shoulder.Y - 0.05f && rest.Normals[edge.A].Z < 0;
            return isAtBack && share is > 0 and < 1 ? Vector3.Lerp(posed.Positions[edge.A], posed.Positions[edge.B], share) : null;
        }
    });

    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Outlines_draw_the_folds_of_a_pulled_shirt(string id) => Run(() =>
    {
        var figure = AddActor(id);
        Play("throwing", actors: figure);
        Stage.StepUntil(static () => !FoldingClothes.IsAnySettling);
        var lines = figure.Object.AllBelow<FoldingClothes>().Single().Clothes[^1].Posed!.FoldLines;
        // Asks for a strong fold line on both sides of X = 0, so folds on one side alone do not
        // pass.
        Assert.Contains(lines, static line => line is { X: > 0, Y: > 0.3f });
        Assert.Contains(lines, static line => line is { X: < 0, Y: > 0.3f });
    });

    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Shirts_of_runners_have_higher_folds_than_those_of_standing_people(string id) => Run(() =>
    {
        var figure = AddActor(id);
        // The running pose is measured first, then the relaxed one on the same figure, so
        // differences of build do not enter the ratio.
        Assert.InRange(HeightOfFolds("running") / HeightOfFolds("relaxed"), 1.05f, float.PositiveInfinity);

        float HeightOfFolds(string pose)
        {
            Play(pose, actors: figure);
            Stage.StepUntil(static () => !FoldingClothes.IsAnySettling);
            var shirt = figure.Object.AllBelow<FoldingClothes>().Single().Clothes[^1];
            var garment = shirt.Mesh!.Garment.Value;
            Vector3[] cloth = [.. garment.Vertices.Select(vertex => shirt.PosedRefined!.Positions[vertex])];
            // BlurWidely changes its array in place, so it needs a copy; the distance between
            // cloth and copy is then the height of the folds. Only particles that face almost
            // straight along Z count.
            Vector3[] smooth = [.. cloth];
            garment.BlurWidely(smooth, 5);
            return cloth.Zip(smooth, Vector3.Distance).Where((_, i) => garment.Normals[i].Z > 0.9f).Average();
        }
    });

    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void The_lining_of_shorts_does_not_come_out_on_hugged_knees(string id) => Run(() =>
    {
        var figure = AddActor(id);
        Play("kneesHugged", actors: figure);
        Stage.StepUntil(static () => !FoldingClothes.IsAnySettling);
        var shorts = figure.Object.AllBelow<FoldingClothes>().Single().Clothes[0];
        var garment = shorts.Mesh!.Garment.Value;
        var posed = shorts.PosedRefined!;
        // Particles with a normal form the outer cloth; the others are the lining that the next
        // step compares with it.
        int[] outside = [.. Enumerable.Range(0, garment.Vertices.Length).Where(i => garment.Normals[i] != default)];
        var heights = Enumerable.Range(0, garment.Vertices.Length).Except(outside).Select(end =>
        {
            // The outer partner is chosen by the places in Under, not by the posed ones: once
            // folded, a quite different part of the cloth can be nearest.
            var over = outside.MinBy(i => Vector3.DistanceSquared(garment.Under[i], garment.Under[end]));
            // Positive where the lining has come out through the cloth, along the normal of its
            // partner.
            return Vector3.Dot(At(end) - At(over), posed.Normals[garment.Vertices[over]]);
        });
        Assert.InRange(heights.Count(static height => height > 0.01f), 0, 10);   // At deep folds, these lie beside the cloth over them.

        Vector3 At(int particle) => posed.Positions[garment.Vertices[particle]];
    });

    [Theory]
    [InlineData("tomo", "kneesHugged"), InlineData("mira", "kneesHugged"), InlineData("piko", "kneesHugged")]
    [InlineData("tomo", "sleeping"), InlineData("mira", "sleeping"), InlineData("piko", "sleeping")]
    public void Hems_of_people_who_sit_or_lie_do_not_stand_off_their_hips(string id, string pose) => Run(() =>
    {
        var figure = AddActor(id);
        Play(pose, actors: figure);
        Stage.StepUntil(static () => !FoldingClothes.IsAnySettling);
        var folding = figure.Object.AllBelow<FoldingClothes>().Single();
        var shorts = folding.Clothes[0].Posed!.Positions;
        var shirt = folding.Clothes[^1];
        var garment = shirt.Mesh!.Garment.Value;
        // The hem particles with the greatest slack form the loose lower hem; other hems of the
        // shirt have less and are left out.
        var hem = garment.Vertices.Where((_, i) => garment.IsHem[i] && garment.Slack[i] == garment.Slack.Max());
        // Each gap is the distance to the nearest vertex of the shorts, and the largest one is
        // tested, so a single corner that stands off is enough to fail.
        var gaps = hem.Select(vertex => shorts.Min(p => Vector3.Distance(p, shirt.PosedRefined!.Positions[vertex])));
        Assert.InRange(gaps.Max(), 0, 0.08f);
    });

    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Hems_stay_closed_where_still_pictures_have_more_triangles(string id) => Run(() =>
    {
        var figure = AddActor(id);
        Play("climbing", actors: figure);
        Stage.StepUntil(static () => !FoldingClothes.IsAnySettling);
        foreach (var piece in figure.Object.AllBelow<FoldingClothes>().Single().Clothes)
        {
            var mesh = piece.Mesh!;
            var refined = mesh.Refined;
            var places = mesh.Positions;
            // Edges are compared by the places of their ends, because several vertices can share
            // one place. Both directions are stored, since OpenEdges returns directed edges.
            var halved = refined.HalvedEdges.Select(edge => (places[edge.A], places[edge.B])).ToHashSet();
            halved.UnionWith(refined.HalvedEdges.Select(edge => (places[edge.B], places[edge.A])));
            // A halved open edge becomes two open edges and any other stays one: 10 open edges of
            // which 3 are halved must give 13. More would mean that a crack has opened.
            Assert.Equal(OpenEdges(mesh).Sum(edge => halved.Contains(edge) ? 2 : 1), OpenEdges(refined).Count);
            var posed = piece.PosedRefined!.Positions;
            // Collars are fixed, and their insides lie below them.
            var hems = Enumerable.Range(0, posed.Length).GroupBy(i => refined.Positions[i])
                .Where(place => place.Count() > 1 && place.Any(i => refined.Cloth!.Slack[i] > 0)).ToArray();
            // A group whose smallest index is past the vertices of the unrefined mesh consists
            // only of added ones. At least one must exist, or the next check would say nothing
            // about the halved edges.
            Assert.Contains(hems, place => place.Min() >= mesh.Positions.Length);
            // Vertices that share a place at rest must still share it once posed, within a
            // hundredth of a millimetre.
            Assert.All(hems, place => Assert.All(place, i => Assert.InRange(Vector3.Distance(posed[i], posed[place.First()]), 0, 1e-5f)));
        }

        // Neighbouring triangles run along their common edge in opposite directions, so the second
        // one removes what the first one added. What remains are the edges with a triangle on one
        // side only.
        static HashSet<(Vector3, Vector3)> OpenEdges(Mesh mesh)
        {
            var open = new HashSet<(Vector3, Vector3)>();
            foreach (var corners in mesh.Parts.SelectMany(static part => part.Indices.Chunk(3)))
                for (var i = 0; i < 3; i++)
                {
                    var (from, to) = (mesh.Positions[corners[i]], mesh.Positions[corners[(i + 1) % 3]]);
                    if (!open.Remove((to, from))) open.Add((from, to));
                }
            return open;
        }
    });

    // In these poses, rounding errors of the joints would grow to other folds.
    [Theory, InlineData("tomo", "running"), InlineData("mira", "crossLegged"), InlineData("piko", "kneeling")]
    public void Folds_are_the_same_after_undo_copying_and_loading(string id, string pose) => Run(() =>
    {
        var figure = AddActor(id, new(0.3f, 0, -1.7f));
        Play(pose, actors: figure);
        // These folds are the reference for the three comparisons below.
        var folded = Settle(figure);

        // Another pose is settled in between, so that undo has to fold the cloth anew from a
        // different state.
        Play("waving", actors: figure);
        Settle(figure);
        Undo();
        AssertSame(figure);

        Select(figure);
        Send(Method.CopyObject, new CopyObject { OperType = CopyObject.Types.OperType.CopySelf });
        Frames(5);
        var copy = All<ArchiveActor>().Single(other => other != figure);
        // The copy is moved away to show that the folds do not depend on where the figure stands.
        copy.Transform.Position += new Vector3(2.1f, 0, 3.3f);
        AssertSame(copy);

        SaveAndReload();
        // Loading replaces the figures, so they are looked up again; the array fixes the list
        // before Settle runs further frames.
        Assert.All(All<ArchiveActor>().ToArray(), AssertSame);

        void AssertSame(ArchiveActor other) =>
            Assert.InRange(folded.Zip(Settle(other), Vector3.Distance).Max(), 0, 5e-5f);

        Vector3[] Settle(ArchiveActor actor)
        {
            Stage.StepUntil(static () => !FoldingClothes.IsAnySettling);
            var folding = actor.Object.AllBelow<FoldingClothes>().Single();
            // Places are taken relative to the folding object, which lets figures that stand apart
            // be compared vertex by vertex.
            return [.. folding.Clothes.SelectMany(static piece => piece.Posed!.Positions).Select(folding.Transform.ToLocal)];
        }
    });
}
