/*
 * Checks how cloth folds on a simple figure: a tube of cloth around a body tube, both skinned to a
 * bottom and a top bone. Dress builds the figure, a test moves the top bone to press, bend or
 * twist the cloth, and Settle runs frames until no folding is pending and returns the cloth in the
 * figure's own coordinates. Tests of fold lines and pulls skip the figure and feed made-up depths
 * or stretched positions to the calculations. All of them number vertices ring by ring from the
 * bottom, with Sides vertices to a ring.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

/// <summary>A tube of cloth around a cylinder that can be pressed together.</summary>
public class FoldingClothesTests
{
    /// <summary>
    /// In metres: 13 rings leave 12 gaps of about 17 mm, and the cloth starts 5 mm off the body.
    /// </summary>
    const float Height = 0.2f;
    const float BodyRadius = 0.1f;
    const float ClothRadius = 0.105f;
    const float Slack = 0.04f;
    const int Rings = 13;
    const int Sides = 32;

    /// <summary>
    /// Integer division gives the ring and the remainder the side. Vertex 40 is side 8 of ring 1, a
    /// quarter turn from the X axis, at (0, 0.0167, radius).
    /// </summary>
    static Vector3 PlaceAt(int vertex, float radius)
    {
        var (sin, cos) = MathF.SinCos(vertex % Sides * MathF.Tau / Sides);
        return new(cos * radius, vertex / Sides * Height / (Rings - 1), sin * radius);
    }

    /// <summary>It goes on below the cloth.</summary>
    static Mesh Body()
    {
        var body = Tube(BodyRadius);
        // Only the lowest ring moves, to 15 mm below the hem, so that there is skin beyond the end
        // of the cloth. The numbering stays the same as the cloth's.
        body.Positions = [.. body.Positions.Select(static (p, i) => i < Sides ? p with { Y = -0.015f } : p)];
        return body;
    }

    static Mesh Tube(float radius)
    {
        int[] vertices = [.. Enumerable.Range(0, Rings * Sides)];
        // Weight of the top bone: 0 in ring 0, 0.5 in ring 6 and 1 in ring 12. The bottom bone
        // gets the rest, so lowering the top bone presses the tube together evenly.
        float[] shares = [.. vertices.Select(static v => v / Sides / (Rings - 1f))];
        return new("tube")
        {
            Positions = [.. vertices.Select(v => PlaceAt(v, radius))],
            Normals = [.. vertices.Select(static v => PlaceAt(v, 1) with { Y = 0 })],
            Parts = [new([.. vertices.SkipLast(Sides).SelectMany(static v =>
            {
                // The last side joins the first: after vertex 31 comes 0, not 32, which is in the
                // next ring. The top ring is left out because no ring lies above it to make
                // triangles with.
                var next = v % Sides == Sides - 1 ? v + 1 - Sides : v + 1;
                return new[] { v, v + Sides, next, next, v + Sides, next + Sides };
            })])],
            Skin = new([.. vertices.SelectMany(static _ => new ushort[] { 0, 1, 0, 0 })],
                [.. shares.SelectMany(static share => new[] { 1 - share, share, 0, 0 })],
                [Matrix4x4.Identity, Matrix4x4.CreateTranslation(0, -Height, 0)]),
        };
    }

    static FoldingClothes Dress(out Transform top)
    {
        var figure = new SceneObject("figure");
        figure.Transform.Position = Vector3.UnitY;   // The ground would press the hem flat.
        var bottom = new SceneObject("bottom", figure.Transform).Transform;
        var upper = new SceneObject("top", bottom).Transform;
        // Matches the bind pose of the second bone in Tube, so the unmoved figure shows the mesh
        // undeformed.
        upper.LocalPosition = new(0, Height, 0);
        var cloth = Tube(ClothRadius);
        // Perfectly even cloth would not know where to fold.
        cloth.Positions = [.. cloth.Positions.Select(static (_, i) => PlaceAt(i, ClothRadius + 0.001f * MathF.Sin(i)))];
        // The top ring gets no slack and so holds the cloth up; all rings below may leave their
        // place by up to Slack.
        cloth.Cloth = new(Tube(BodyRadius).Positions, cloth.Positions,
            [.. Enumerable.Range(0, Rings * Sides).Select(static v => (v / Sides) switch { Rings - 1 => 0, _ => Slack })]);
        SkinnedRenderer Show(Mesh mesh) => new SceneObject(mesh.Name, figure.Transform).Add<SkinnedRenderer>(renderer =>
        {
            renderer.Mesh = mesh;
            renderer.Bones = [bottom, upper];
        });
        // The bones go through a local variable because a local function cannot capture an out
        // parameter.
        top = upper;
        return figure.Add<FoldingClothes>(clothes =>
        {
            clothes.Clothes = [Show(cloth)];
            clothes.Skin = Show(Body());
        });
    }

    /// <summary>
    /// The flag covers all figures, so this also waits for any other one in the stage.
    /// </summary>
    static Vector3[] Settle(FoldingClothes clothes)
    {
        Stage.StepUntil(static () => !FoldingClothes.IsAnySettling);
        return Shown(clothes);
    }

    /// <summary>
    /// In the figure's coordinates, so that moving the whole figure does not look like a change of
    /// the cloth. It needs at least one frame before, as it relies on a posed mesh.
    /// </summary>
    static Vector3[] Shown(FoldingClothes clothes) => [.. clothes.Clothes[0].Posed!.Positions.Select(clothes.Transform.ToLocal)];

    /// <summary>
    /// Distance from the axis of the tube, which is right only for points in the figure's
    /// coordinates.
    /// </summary>
    static float Radius(Vector3 p) => new Vector2(p.X, p.Z).Length();

    [Fact]
    public void Pressed_cloth_folds_outward_and_keeps_its_length() => Stage.Run(() =>
    {
        var clothes = Dress(out var top);
        Assert.All(Settle(clothes), static p => Assert.InRange(Radius(p), BodyRadius, ClothRadius + 0.005f));
        top.LocalPosition *= 0.8f;
        top.LocalRotation = Maths.AngleAxis(30, Vector3.UnitX);
        var folded = Settle(clothes);
        var body = clothes.Skin!.Bake();
        var heights = folded.Select(p =>
        {
            // Height above the skin is measured along the normal of the nearest body vertex, so it
            // is negative for cloth inside the body. This works on the bent body too, where the
            // distance from the axis would not.
            var nearest = Enumerable.Range(0, body.Positions.Length).MinBy(i => Vector3.DistanceSquared(p, body.Positions[i]));
            return Vector3.Dot(p - body.Positions[nearest], Maths.Normal(body.Normals[nearest]));
        }).ToArray();
        Assert.InRange(heights.Min(), -0.001f, 0.01f);
        // Cloth at rest lies about 5 mm above the skin, so more than 12 mm shows that it bulged
        // outward.
        Assert.True(heights.Max() > 0.012f);
        var lengths = Enumerable.Range(0, Sides).Select(side => Enumerable.Range(0, Rings - 1)
            .Sum(ring => Vector3.Distance(folded[ring * Sides + side], folded[(ring + 1) * Sides + side])));
        // Adds up the 12 gaps along each side and averages over the sides. The unpressed tube
        // measures 0.2 m, and 0.156 to 0.206 m is accepted.
        Assert.InRange(lengths.Average(), Height * 0.78f, Height * 1.03f);
        // Checks the hem against its place in the unpressed tube, with 3 mm to spare beyond the
        // slack.
        Assert.All(Enumerable.Range(0, Sides),
            side => Assert.InRange(Vector3.Distance(PlaceAt(side, ClothRadius), folded[side]), 0, Slack + 0.003f));
    });

    [Fact]
    public void Cloth_stays_below_a_finger_that_lies_on_it() => Stage.Run(() =>
    {
        const float FingerRadius = 0.007f;
        // The finger's centre line lies one finger radius outside the cloth, so the finger just
        // touches it.
        const float Axis = ClothRadius + FingerRadius;
        var clothes = Dress(out var top);
        var body = clothes.Skin!;
        // 20 rings of 12 vertices, with directions taken from the 32 sides of the tube. Vertex 3
        // uses side 3 * 32 / 12 = 8, a quarter turn; vertex 1 is rounded down to side 2.
        Vector3[] normals = [.. Enumerable.Range(0, 20 * 12).Select(static i => PlaceAt(i % 12 * Sides / 12, 1) with { Y = 0 })];
        Vector3[] finger = [.. normals.Select(static (normal, i) =>
            normal * FingerRadius + new Vector3(Axis, 0.05f + i / 12 * 0.005f, 0))];
        var tube = Body();
        // The finger's vertices follow those of the body, so the body's triangles stay valid, and
        // the finger has none itself. It hangs wholly on bone 2, which is why its bone must be
        // appended third below.
        body.Mesh = new("body")
        {
            Positions = [.. tube.Positions, .. finger],
            Normals = [.. tube.Normals, .. normals],
            Parts = tube.Parts,
            Skin = new([.. tube.Skin!.Bones, .. finger.SelectMany(static _ => new ushort[] { 2, 0, 0, 0 })],
                [.. tube.Skin.Weights, .. finger.SelectMany(static _ => new[] { 1f, 0, 0, 0 })],
                [.. tube.Skin.BindPoses, Matrix4x4.Identity]),
        };
        var hand = new SceneObject("hand", top.Parent!).Transform;
        body.Bones = [.. body.Bones, new SceneObject("finger", hand).Transform];
        var below = Settle(clothes).Where(static p => p.X > 0 && MathF.Abs(p.Z) < FingerRadius && p.Y is > 0.05f and < 0.14f).ToArray();
        // Without this, the next check would pass if the filter had found no vertices.
        Assert.NotEmpty(below);
        Assert.All(below, static p => Assert.InRange(Radius(p), BodyRadius, Axis));
    });

    [Fact]
    public void Folds_of_twisted_cloth_run_where_it_is_pulled() => Stage.Run(() =>
    {
        var clothes = Dress(out var top);
        top.LocalPosition *= 0.75f;
        top.LocalRotation = Maths.AngleAxis(-60, Vector3.UnitY);
        Settle(clothes);
        var normals = clothes.Clothes[0].PosedRefined!.Normals;
        // Neighbours along one diagonal must differ at most 70% as much as along the other, since
        // normals change little along a fold and much across it.
        Assert.InRange(Unevenness(1), 0, 0.7f * Unevenness(-1));

        float Unevenness(int aside) => Enumerable.Range(Rings / 3 * Sides, Rings / 3 * Sides).Average(i =>
        {
            // The neighbour is one ring up and one side over, wrapping around the tube: from
            // vertex 128 with aside -1 it is 160 + 31 = 191. The rotation of 11.25 degrees takes
            // out the roundness of the tube, so that only folds count.
            var next = i / Sides * Sides + Sides + (i + aside + Sides) % Sides;
            var round = Maths.AngleAxis(-aside * 360f / Sides, Vector3.UnitY);
            return Vector3.Distance(Vector3.Transform(normals[i], round), normals[next]);
        });
    });

    [Fact]
    public void The_picture_waits_for_the_folds_of_a_new_figure_or_another_pose_but_not_for_those_of_a_movement() => Stage.Run(() =>
    {
        var clothes = Dress(out var top);
        Stage.Frames();
        Assert.True(FoldingClothes.HoldsPicture);
        Settle(clothes);
        // Steps of 5 degrees count as a movement, so the picture goes on without waiting. The
        // later jump from 40 to -40 degrees is another pose and holds it until the folds have
        // settled.
        for (var degrees = 5; degrees <= 40; degrees += 5)
        {
            top.LocalRotation = Maths.AngleAxis(degrees, Vector3.UnitX);
            Stage.Frames();
            Assert.False(FoldingClothes.HoldsPicture);
        }
        Settle(clothes);
        top.LocalRotation = Maths.AngleAxis(-40, Vector3.UnitX);
        Stage.Frames();
        Assert.True(FoldingClothes.HoldsPicture);
        Settle(clothes);
        Assert.False(FoldingClothes.HoldsPicture);

        // With the button down, the first change of pose counts as a click and holds the picture.
        // The following ones count as dragging and do not, even the jump of 80 degrees.
        Input.Send(new() { Kind = InputKind.Down });
        foreach (var (degrees, isClick) in new[] { (0, true), (40, false), (-40, false) })
        {
            top.LocalRotation = Maths.AngleAxis(degrees, Vector3.UnitX);
            Stage.Frames();
            Assert.Equal(isClick, FoldingClothes.HoldsPicture);
            Settle(clothes);
        }
        Input.Send(new() { Kind = InputKind.Up });
    });

    [Fact]
    public void Outlines_draw_no_folds_on_smooth_cloth() => Stage.Run(() =>
    {
        var clothes = Dress(out _);
        Settle(clothes);
        // Y is positive only where a line is drawn.
        Assert.DoesNotContain(clothes.Clothes[0].Posed!.FoldLines, static line => line.Y > 0);
    });

    /// <summary>
    /// A valley 9 rings long and 1.4 mm deep gets a line. One that is too shallow or only 3 rings
    /// long gets none, nor does one at side 8, a quarter turn from the side of the body.
    /// </summary>
    [Theory]
    [InlineData(9, 0.0014f, 0.84f)]
    [InlineData(9, 0.0001f, 0)]
    [InlineData(3, 0.0014f, 0)]
    [InlineData(9, 0.0014f, 0, Sides / 4)]   // Nothing pulls the cloth in the middle of the front.
    public void Lines_of_folds_follow_deep_long_valleys_and_taper_off(int length, float depth, float thickness, int side = 0)
    {
        const int First = 2;
        var lines = LinesOf(Enumerable.Range(First, length).Select(ring => ring * Sides + side), depth);
        Assert.InRange(lines.Max(static line => MathF.Max(line.Y, 0)), thickness, thickness * 1.2f);
        // The second vertex of the valley must already be thinner than the full line: for 0.84,
        // between 0.084 and 0.588. The vertex before the valley has no line at all.
        Assert.InRange(MathF.Max(lines[(First + 1) * Sides + side].Y, 0), thickness * 0.1f, thickness * 0.7f);
        Assert.True(lines[(First - 1) * Sides + side].Y <= 0);
    }

    [Fact]
    public void Lines_of_folds_run_out_from_the_side_of_the_body()
    {
        // This is the first vertex of the middle ring, 6 * 32 = 192, not the number of the ring.
        const int Ring = Rings / 2 * Sides;
        var lines = LinesOf(Enumerable.Range(Ring, Sides / 4), 0.0014f);
        // Compares side 2, near the side of the body, with side 5, farther to the front, where the
        // line must be thinner but still there.
        Assert.InRange(lines[Ring + 2].Y, 1.5f * lines[Ring + Sides / 4 - 3].Y, 1);
        Assert.True(lines[Ring + Sides / 4 - 3].Y > 0);
    }

    [Theory]
    [InlineData(0, false)]          // at the side of the body, from where folds come
    [InlineData(Sides / 4, true)]
    public void Upright_valleys_are_dents_unless_they_come_from_a_pull(int side, bool isDent)
    {
        var middle = Rings / 2 * Sides + side;
        var (lines, depths) = Valley(Enumerable.Range(2, 9).Select(ring => ring * Sides + side), 0.0014f);
        // Pulls of zero everywhere leave the valley's position as the only sign of where it comes
        // from. A dent gets no tilt anywhere, while a fold must tilt some normals.
        var (_, tilts, dents) = lines.FindCreases(depths, new Vector3[depths.Length]);
        Assert.Equal(isDent ? 1 : 0, dents[middle]);
        Assert.Equal(isDent, tilts.All(static tilt => tilt == default));
    }

    static Vector2[] LinesOf(IEnumerable<int> valley, float depth)
    {
        var (lines, depths) = Valley(valley, depth);
        return lines.Find(depths);
    }

    static (FoldLines Lines, float[] Depths) Valley(IEnumerable<int> valley, float depth)
    {
        var cloth = Tube(ClothRadius);
        float[] slack = [.. cloth.Positions.Select(static _ => 0.06f)];
        cloth.Cloth = new(Tube(BodyRadius).Positions, cloth.Positions, slack);
        // Positive depths are valleys, so all vertices outside the given ones stand 6 mm on the
        // other side of zero.
        float[] depths = [.. cloth.Positions.Select(static _ => -0.006f)];
        foreach (var i in valley) depths[i] = depth;
        return (new(new Garment(cloth), cloth.Positions, cloth.Normals), depths);
    }

    [Theory]
    [InlineData(1, 0, 0)]
    [InlineData(1.2f, 0, 0.1f)]     // pulled: upright folds
    [InlineData(0.8f, 90, 0.2f)]    // pushed together: level ones
    public void Folds_run_along_the_pull_of_a_pose(float scale, float degreesFromUpright, float strength)
    {
        var cloth = Tube(ClothRadius);
        cloth.Cloth = new(Tube(BodyRadius).Positions, cloth.Positions, [.. cloth.Positions.Select(static _ => 0.06f)]);
        var garment = new Garment(cloth);
        // Stretches the tube in height only: 0.2 m becomes 0.24 m at a scale of 1.2 and 0.16 m at
        // 0.8.
        ContactPoint[] skinned = [.. cloth.Positions.Select((p, i) => new ContactPoint(p with { Y = p.Y * scale }, cloth.Normals[i]))];
        var pulls = PulledCloth.FoldsAt(garment, skinned, [.. skinned.Select(static point => point.Position)], cloth.Normals);
        var middle = pulls[Rings / 2 * Sides];
        // Allows half to twice the expected strength. The extra 0.001 leaves room for rounding
        // where the strength is 0, and there the test ends, because a pull of no length has no
        // direction to check.
        Assert.InRange(middle.Length(), 0.5f * strength, 2 * strength + 0.001f);
        if (strength == 0) return;
        // A fold's direction has no sign, hence the absolute value: 1 is upright and 0 level.
        Assert.Equal(MathF.Cos(degreesFromUpright * Maths.Radians), MathF.Abs(Maths.Normal(middle).Y), 0.2f);

        // All depths are zero here, so lines and tilts can come only from the pulls.
        var (lines, tilts, _) = new FoldLines(garment, cloth.Positions, cloth.Normals).FindCreases(new float[pulls.Length], pulls);
        Assert.Contains(lines, static line => line.Y > 0.5f);
        Assert.Contains(tilts, static tilt => tilt.Length() > 0.2f);
    }

    [Fact]
    public void Drawn_light_sees_rounder_cloth_than_there_is() => Stage.Run(() =>
    {
        var clothes = Dress(out var top);
        top.LocalPosition *= 0.6f;
        Settle(clothes);
        var folded = Unevenness();
        // Takes effect on the next reading of the normals, without a frame in between. The cloth
        // keeps its folds; only its normals must vary at least 15% less.
        clothes.Clothes[0].FoldShading = 0;
        Assert.InRange(Unevenness(), 0, 0.85f * folded);

        float Unevenness()
        {
            var normals = clothes.Clothes[0].PosedRefined!.Normals;
            // Folds lie across, so they differ from ring to ring.
            return Enumerable.Range(Rings / 3 * Sides, Rings / 3 * Sides)
                .Average(i => 1 - Vector3.Dot(Maths.Normal(normals[i]), Maths.Normal(normals[i + Sides])));
        }
    });

    [Fact]
    public void Loose_hems_shade_the_skin_until_the_pose_changes() => Stage.Run(() =>
    {
        var clothes = Dress(out var top);
        Settle(clothes);
        var shadows = clothes.Skin!.Posed!.Creases;
        // The lowest ring of the skin, next to the hem, is shaded, but nothing from the middle
        // ring up. A large bend then clears all shading at once, before new folds have settled.
        Assert.All(shadows[..Sides], static share => Assert.InRange(share, 0.05f, 1));
        Assert.All(shadows[(Rings / 2 * Sides)..], static share => Assert.Equal(0, share));
        top.LocalRotation = Maths.AngleAxis(70, Vector3.UnitX);
        Stage.Frames();
        Assert.All(clothes.Skin!.Posed!.Creases, static share => Assert.Equal(0, share));
    });

    [Fact]
    public void Drawn_skin_turns_to_where_a_hem_ends_so_that_light_from_above_leaves_a_shadow() => Stage.Run(() =>
    {
        var clothes = Dress(out _);
        Settle(clothes);
        // The upward part of a skin normal: 0 is level and -1 straight down. At -0.7 or less, the
        // normal points at least 44 degrees downward.
        float Height(int vertex) => Maths.Normal(clothes.Skin!.Posed!.Normals[vertex]).Y;
        Assert.Equal(0, Height(0), 0.001f);
        clothes.Skin!.FoldShading = 0;
        Assert.InRange(Height(0), -1, -0.7f);
        Assert.Equal(0, Height((Rings - 1) * Sides), 0.001f);
    });

    [Fact]
    public void Folds_follow_from_the_pose_alone() => Stage.Run(() =>
    {
        var clothes = Dress(out var top);
        var start = top.LocalPosition;
        top.LocalPosition = start * 0.75f;
        var folded = Settle(clothes);
        top.LocalRotation = Maths.AngleAxis(70, Vector3.UnitX);
        Settle(clothes);
        top.LocalRotation = Quaternion.Identity;
        // Compares exactly, without a tolerance: the bend in between must leave no trace in the
        // result.
        Assert.Equal(folded, Settle(clothes));
    });

    [Fact]
    public void Rounding_errors_of_a_pose_do_not_change_folds() => Stage.Run(() =>
    {
        var clothes = Dress(out var top);
        top.LocalPosition *= 0.6f;
        var rotation = top.LocalRotation = Maths.AngleAxis(80, Vector3.UnitX);
        var folded = Settle(clothes);
        // Another pose in between makes the cloth fold anew, so that the last result is not merely
        // the first one kept.
        top.LocalRotation = Quaternion.Identity;
        Settle(clothes);
        top.LocalRotation = rotation * Maths.AngleAxis(1e-4f, Vector3.One);
        Assert.InRange(folded.Zip(Settle(clothes), Vector3.Distance).Max(), 0, 1e-5f);
    });

    [Fact]
    public void Folds_fade_in_a_drag_and_vanish_in_another_pose() => Stage.Run(() =>
    {
        var clothes = Dress(out var top);
        top.LocalPosition *= 0.75f;
        Settle(clothes);
        var rotation = top.LocalRotation;
        // The farthest any vertex of these rings is from its unfolded place. Only the numbers of
        // the range are read, so it must count from the start, and its end is not included.
        float Depth(Range rings) => Shown(clothes).Zip(clothes.Clothes[0].Bake().Positions, Vector3.Distance)
            .Take((rings.Start.Value * Sides)..(rings.End.Value * Sides)).Max();
        var atBottom = 0..2;
        // Rings 9 to 11. The top ring is left out because it has no slack to fold with.
        var atTop = (Rings - 4)..(Rings - 1);
        var depth = Depth(atTop);
        var depthAtBottom = Depth(atBottom);
        Assert.True(depth > 0.01f);
        Assert.True(depthAtBottom > 0.01f);
        // Six steps add up to 36 degrees. Folds at the top, near the moving bone, fade to between
        // 30% and 90%, while those at the bottom keep at least 90%.
        for (var i = 1; i <= 6; i++)
        {
            top.LocalRotation = Maths.AngleAxis(6 * i, Vector3.UnitX) * rotation;
            Stage.Frames(2);   // a slow hand does not move in every frame
        }
        Assert.InRange(Depth(atTop), 0.3f * depth, 0.9f * depth);
        Assert.InRange(Depth(atBottom), 0.9f * depthAtBottom, depthAtBottom + 1e-5f);
        top.LocalRotation = rotation;
        Stage.Frames(2);
        Settle(clothes);
        Assert.Equal(depth, Depth(atTop), 1e-5f);
        // The same 36 degrees as the whole drag, but in one jump, which removes all folds instead
        // of fading them.
        top.LocalRotation = Maths.AngleAxis(36, Vector3.UnitX) * rotation;
        Stage.Frames();
        Assert.InRange(Depth(0..Rings), 0, 1e-5f);
    });

    [Fact]
    public void A_figure_that_is_only_moved_keeps_its_folds() => Stage.Run(() =>
    {
        var clothes = Dress(out var top);
        top.LocalPosition *= 0.75f;
        var folded = Settle(clothes);
        clothes.Transform.Position += new Vector3(1, 0, 2);
        Stage.Frames();
        // Checked at once and again after settling, so neither the move nor a new calculation may
        // change the folds. The tolerance is for rounding, as positions pass through world
        // coordinates.
        Assert.InRange(folded.Zip(Shown(clothes), Vector3.Distance).Max(), 0, 1e-5f);
        Assert.InRange(folded.Zip(Settle(clothes), Vector3.Distance).Max(), 0, 1e-5f);
    });

    [Fact]
    public void Nobody_waits_for_a_figure_that_keeps_moving_or_is_gone() => Stage.Run(() =>
    {
        var clothes = Dress(out var top);
        for (var i = 0; i < 10; i++)
        {
            top.LocalPosition -= new Vector3(0, 0.001f, 0);
            Stage.Frames();
        }
        // While the pose keeps changing, the figure does not count as settling; it does once the
        // pose has stood still for a moment.
        Assert.False(FoldingClothes.IsAnySettling);
        Stage.Frames();
        Assert.True(FoldingClothes.IsAnySettling);
        clothes.Object.Destroy();
        Assert.False(FoldingClothes.IsAnySettling);
        // Gives work left over from the destroyed figure a chance to fail within the test.
        Stage.Frames(30);
    });

    [Fact]
    public void Nobody_waits_for_a_figure_whose_pose_follows_a_slow_camera() => Stage.Run(() =>
    {
        var clothes = Dress(out var top);
        Settle(clothes);
        // The pose rests between changes, so at first each rest counts as settling. After 50
        // changes nobody waits any more, until 60 quiet frames make a new change count again.
        for (var i = 0; i < 50; i++)
        {
            top.LocalPosition -= new Vector3(0, 0.001f, 0);
            Stage.Frames(3);
            if (i == 10) Assert.True(FoldingClothes.IsAnySettling);   // Somebody may only try a few poses.
        }
        Assert.False(FoldingClothes.IsAnySettling);
        Stage.Frames(60);
        top.LocalPosition -= new Vector3(0, 0.001f, 0);
        Stage.Frames();
        Assert.True(FoldingClothes.IsAnySettling);
    });

    // Coarse pictures lack the triangles for folds.
    [SoftwareFact]
    public void Folds_appear_with_the_still_picture() => Stage.Run(() =>
    {
        var clothes = Dress(out var top);
        var camera = new SceneObject("eye").Add<Camera>();
        camera.Transform.Position = new(0, 0.2f, -1);
        Settle(clothes);
        Stage.Frames(60);
        // Counting starts after the first pictures are finished, so the runs below belong to the
        // new pose alone.
        Stages.Reset();
        top.LocalPosition *= 0.75f;
        Stage.Frames();
        var smooth = Shown(clothes);
        while (FoldingClothes.IsAnySettling)
        {
            // The smooth picture is drawn once and kept while the folds are calculated. The second
            // run comes only with the folds, and no refinement may be left after it.
            Assert.Equal(1, Stages.Runs("scene"));
            Assert.Equal(smooth, Shown(clothes));
            Stage.Frames();
        }
        Assert.Equal((2, false), (Stages.Runs("scene"), Drawing.RefinementPending));
        Assert.NotEqual(smooth, Shown(clothes));
    });

    [Fact]
    public void Only_still_pictures_pose_and_draw_the_triangles_on_which_clothes_fold() => Stage.Run(() =>
    {
        var moving = new ViewPoint(default, Vector3.UnitZ, false, 100) { AllAbove = 250 };
        var clothes = Dress(out var top);
        Settle(clothes);
        var renderer = clothes.Clothes[0];
        renderer.Materials = [new("Lit")];
        var still = Collect(moving with { AllAbove = 0 });
        var coarse = Collect(moving);
        // Halving all edges splits each triangle into four. The fine mesh starts with the coarse
        // vertices, followed by one for each halved edge, so the middle of edge i is at Rings *
        // Sides + i.
        Assert.Equal(4 * coarse.Triangles, still.Triangles);
        Assert.Equal(Rings * Sides, coarse.Mesh.Positions.Length);
        Assert.Equal(coarse.Mesh.Positions, still.Mesh.Positions[..(Rings * Sides)]);

        // A copy, because collecting again updates the positions of the same mesh. Collecting for
        // a moving view must leave the fine mesh alone; only the still view poses it again.
        Vector3[] before = [.. still.Mesh.Positions];
        top.LocalPosition += new Vector3(0.1f, 0, 0);
        Collect(moving);
        Assert.Equal(before, still.Mesh.Positions);
        Collect(moving with { AllAbove = 0 });
        Assert.Equal(coarse.Mesh.Positions, still.Mesh.Positions[..(Rings * Sides)]);
        foreach (var (i, (a, b)) in renderer.Mesh!.Refined.HalvedEdges.Index())
        {
            var middle = (still.Mesh.Positions[a] + still.Mesh.Positions[b]) / 2;
            Assert.InRange(Vector3.Distance(middle, still.Mesh.Positions[Rings * Sides + i]), 0, 0.006f);
        }

        DrawItem Collect(ViewPoint from)
        {
            var items = new List<DrawItem>();
            renderer.Collect(from, items);
            return items.Single();
        }
    });

    [Fact]
    public void Clothes_of_a_package_that_does_not_say_how_they_are_cut_stay_smooth() => Stage.Run(() =>
    {
        var clothes = Dress(out var top);
        // Without this data the cloth never counts as settling and keeps its skinned shape,
        // however far it is pressed.
        clothes.Clothes[0].Mesh!.Cloth = null;
        top.LocalPosition *= 0.75f;
        Stage.Frames();
        Assert.False(FoldingClothes.IsAnySettling);
        var smooth = Shown(clothes);
        Stage.Frames(30);
        Assert.Equal(smooth, Shown(clothes));
    });

    [Fact]
    public void Measurements_of_the_skin_do_not_see_folds() => Stage.Run(() =>
    {
        var clothes = Dress(out var top);
        top.LocalPosition *= 0.75f;
        // Baked positions leave out folds, so they must agree before and after the cloth has
        // settled in the same pose.
        var before = clothes.Clothes[0].Bake().Positions;
        Settle(clothes);
        Assert.All(before.Zip(clothes.Clothes[0].Bake().Positions),
            static pair => Assert.InRange(Vector3.Distance(pair.First, pair.Second), 0, 1e-5f));
    });
}
