/*
 * Checks skinned meshes, from posing by bones and shape weights to outlines, skull, bounds and
 * mirrored drawing, and also the simplified levels of detail of meshes. Most tests start from
 * Figure, change its mesh, bones or weights, and compare the result with values worked out by
 * hand. Posed holds the drawn vertices in world space, while Bake returns them relative to the
 * object, so tests that mix the two convert with ToWorld. Some tests add a second renderer that
 * shares the figure's mesh and bones, after the mesh has received its extra shapes.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class SkinTests
{
    /// <summary>A capsule skinned to a vertical chain of three bones, with blended weights.</summary>
    static SkinnedRenderer Figure(int around = 16, int up = 16)
    {
        var mesh = Shapes.Capsule(0.3f, 2, around, up);
        var count = mesh.Positions.Length;
        // Each vertex has four slots for bones and weights. Only the first two are filled below,
        // and the others keep a weight of zero.
        var skin = new Skin(new ushort[count * 4], new float[count * 4], new Matrix4x4[3]);
        for (var v = 0; v < count; v++)
        {
            // Moves the range of heights from -1..1 to 0..2 and stops just short of 2, so that low
            // + 1 is at most 2, the last bone. At y = 0.25 the height is 1.25, which gives bone 1
            // a weight of 0.75 and bone 2 a weight of 0.25.
            var height = Math.Clamp(mesh.Positions[v].Y + 1, 0, 1.999f);
            var low = (int)height;
            skin.Bones[v * 4] = (ushort)low;
            skin.Bones[v * 4 + 1] = (ushort)(low + 1);
            skin.Weights[v * 4] = 1 - height + low;
            skin.Weights[v * 4 + 1] = height - low;
        }
        var item = new SceneObject("figure");
        var bones = new Transform[3];
        for (var i = 0; i < 3; i++)
        {
            bones[i] = new SceneObject("bone" + i, i == 0 ? item.Transform : bones[i - 1]).Transform;
            // The first bone sits at -1 and each later one a unit above its parent, so they stand
            // at heights -1, 0 and 1.
            bones[i].LocalPosition = new(0, i == 0 ? -1 : 1, 0);
            // Taken while the figure is unmoved at the origin, where mesh space and world space
            // agree. A parent must be placed before its child, or the child's matrix would be
            // recorded for the wrong spot.
            skin.BindPoses[i] = bones[i].WorldToLocal;
        }
        mesh.Skin = skin;
        // Adds each vertex's own X and Z to it, so a weight of 100 doubles the width and 50 makes
        // it 1.5 times as wide. Heights stay as they are.
        mesh.Shapes = [new("wide", [.. Enumerable.Range(0, count)], [.. mesh.Positions.Select(p => new Vector3(p.X, 0, p.Z))])];
        return item.Add<SkinnedRenderer>(r =>
        {
            r.Mesh = mesh;
            r.Bones = bones;
            r.Materials = [new Material("Tovix/Normal")];
        });
    }

    [Fact]
    public void A_bone_that_moves_poses_only_the_meshes_that_follow_it() => Stage.Run(() =>
    {
        var body = Figure();
        var hat = Figure();
        // All four slots now name bone 2 and the weights still add up to 1, so the hat follows
        // that bone rigidly.
        hat.Mesh!.Skin = hat.Mesh.Skin! with { Bones = [.. Enumerable.Repeat((ushort)2, hat.Mesh.Skin!.Bones.Length)] };
        hat.Bones = body.Bones;
        var versions = (Body: body.GeometryVersion, Hat: hat.GeometryVersion);
        body.Bones[1].LocalPosition += Vector3.UnitX;
        // Bone 2 is a child of bone 1, so this cancels the step before it: bone 2 is back where it
        // was in the world, and only the body, which also follows bone 1, has to be posed again.
        body.Bones[2].LocalPosition -= Vector3.UnitX;
        Assert.Equal((true, false), (body.GeometryVersion > versions.Body, hat.GeometryVersion > versions.Hat));
        body.Bones[2].LocalPosition += Vector3.UnitY;
        var top = hat.WorldBounds.Max.Y;
        // The hat rises by exactly the one unit that its bone was lifted.
        Assert.Equal((true, 1), (hat.GeometryVersion > versions.Hat, top - hat.Mesh.Bounds.Max.Y));
        hat.SetShape(0, 100);
        Assert.True(hat.WorldBounds.Size.X > hat.Mesh.Bounds.Size.X);
    });

    [Fact]
    public void An_expression_adds_its_lines_to_those_of_the_skin_and_covers_thinner_ones() => Stage.Run(() =>
    {
        var figure = Figure();
        var thinner = new Vector2(0.03f, 0.01f);
        figure.Mesh!.OutlineShape = new("nail", [3, 5], [default, default], Lines: [new(0.01f, 0.1f), thinner]);
        figure.Mesh.Shapes = [new("frown", [5], [default], Lines: [new(-0.02f, 0.2f)])];
        // The weight goes back to 0 last, to show that the skin's own line returns. At 50 the
        // frown's second component is 0.2 * 0.5 = 0.1, which beats the 0.01 of the skin's line at
        // vertex 5. Vertex 3 has no frown and keeps its line in both cases.
        foreach (var weight in (float[])[50, 0])
        {
            figure.SetShape(0, weight);
            var lines = figure.Posed!.FoldLines;
            var frown = new Vector2(-0.02f, 0.2f * weight / 100);   // It gets thinner, in the same place.
            Assert.Equal((new Vector2(0.01f, 0.1f), weight == 0 ? thinner : frown), (lines[3], lines[5]));
        }
    });

    [Fact]
    public void A_correction_shows_as_far_as_both_of_its_shapes_do() => Stage.Run(() =>
    {
        var figure = Figure();
        var top = figure.Mesh!.Positions.Index().MaxBy(static p => p.Item.Y).Index;
        // These become shapes 1 and 2, after "wide" at 0. "other" moves nothing, so what the
        // corrections do can be seen on its own.
        figure.Mesh.Shapes.AddRange([new("other", [], []), new("same", [top], [Vector3.UnitZ])]);
        figure.Mesh.Corrections =
        [
            new(0, 1, new("late", [top], [Vector3.UnitZ]), Replaced: 2),
            new(0, 1, new("early", [top], [Vector3.UnitX]), Peak: 0.5f),
        ];
        var renderer = new SceneObject("corrected").Add<SkinnedRenderer>(r =>
        {
            r.Mesh = figure.Mesh;
            r.Bones = figure.Bones;
        });
        var start = figure.Mesh.Positions[top].X;
        (float Late, float Early) Corrected(float first, float second, float same = 0)
        {
            renderer.SetShape(0, first);
            renderer.SetShape(1, second);
            renderer.SetShape(2, same);
            var moved = renderer.Bake().Positions[top];
            // The two corrections push along different axes, late along Z and early along X, so a
            // single vertex shows the strength of both.
            return (moved.Z, moved.X - start);
        }
        // The late correction follows the product of both weights: 0.4 * 0.25 = 0.1. The early one
        // divides that product by its peak of 0.5 and stops at 1, so it gives 0.2 there and is
        // already full at weights of 100 and 50.
        Assert.Equal([(0, 0), (0, 0), (0.1f, 0.2f), (0.5f, 1), (1, 1)],
            [Corrected(100, 0), Corrected(0, 100), Corrected(40, 25), Corrected(100, 50), Corrected(100, 100)]);
        // Shape 2 moves the vertex along Z as well and is named as replaced by the late
        // correction. The total therefore stays at 1, where plain addition would give 1.1 and 2.
        Assert.Equal([(1, 0), (1, 0.2f), (1, 1)], [Corrected(0, 0, 100), Corrected(40, 25, 100), Corrected(100, 100, 100)]);
    });

    [Fact]
    public void A_joint_shape_follows_from_how_far_its_joint_is_bent() => Stage.Run(() =>
    {
        var figure = Figure();
        var top = figure.Mesh!.Positions.Index().MaxBy(static p => p.Item.Y).Index;
        // The first bone has no part in the top of the capsule.
        figure.Mesh.JointShapes = [new(0, Vector3.UnitY, 70, new("bent", [top], [Vector3.UnitY]))];
        var renderer = new SceneObject("bent").Add<SkinnedRenderer>(r =>
        {
            r.Mesh = figure.Mesh;
            r.Bones = figure.Bones;
        });
        var height = renderer.Bake().Positions[top].Y;
        float Raised(float degrees)
        {
            // A turn about the vertical axis leaves the skinned height alone, so any rise comes
            // from the joint shape.
            figure.Bones[0].LocalRotation = Maths.AngleAxis(degrees, Vector3.UnitY);
            return MathF.Round(renderer.Bake().Positions[top].Y - height, 3);
        }
        // The shape grows evenly up to its angle of 70 degrees and fades over the next 70, as 1 -
        // |angle - 70| / 70 with a floor of 0. At 105 degrees that is 1 - 35 / 70 = 0.5. Bending
        // the other way, at -70, gives nothing.
        Assert.Equal([0, 0.5f, 1, 0.5f, 0, 0, 0], [Raised(0), Raised(35), Raised(70), Raised(105), Raised(140), Raised(170), Raised(-70)]);
    });

    [Fact]
    public void Hanging_shapes_keep_what_hangs_below_its_place_however_a_bone_is_tilted() => Stage.Run(() =>
    {
        var figure = Figure();
        var bottom = figure.Mesh!.Positions.Index().MinBy(static p => p.Item.Y).Index;
        figure.Mesh.Skin = figure.Mesh.Skin! with
        {
            // A new array holds zeros, so with the full weight in the first slot the whole mesh
            // follows bone 0 rigidly, and only the hanging shapes can move the vertex relative to
            // it.
            Bones = new ushort[figure.Mesh.Skin.Bones.Length],
            Weights = [.. figure.Mesh.Skin.Weights.Select(static (_, i) => i % 4 == 0 ? 1f : 0)],
        };
        // There is a shape for each direction but straight down, because the vertex already hangs
        // that way at rest.
        figure.Mesh.HangingShapes = [.. new[] { Vector3.UnitX, -Vector3.UnitX, Vector3.UnitZ, -Vector3.UnitZ, Vector3.UnitY }
            .Select(to => new HangingShape(0, to, new($"{to}", [bottom], [to])))];
        var renderer = new SceneObject("hanging").Add<SkinnedRenderer>(r =>
        {
            r.Mesh = figure.Mesh;
            r.Bones = figure.Bones;
        });
        // The vertex hangs from a place one metre above it.
        var place = Vector3.Transform(figure.Mesh.Positions[bottom] + Vector3.UnitY, figure.Mesh.Skin.BindPoses[0]);
        // The roll of 180 degrees is the extreme case: seen from the bone, the vertex must go from
        // one unit below its place to one unit above it, a move of two units.
        foreach (var (pitch, roll) in new[] { (0, 0), (30, 0), (90, 0), (-70, 20), (0, 90), (0, 180), (140, -50) })
        {
            figure.Bones[0].LocalEuler = new(pitch, 25, roll);
            var hangs = renderer.Bake().Positions[bottom] - Vector3.Transform(place, figure.Bones[0].LocalToWorld);
            Assert.Equal(0, Vector3.Distance(-Vector3.UnitY, hangs), 1e-4f);
        }
    });

    [Fact]
    public void The_skull_follows_the_head_of_a_mesh_with_a_face() => Stage.Run(() =>
    {
        var figure = Figure();
        var mesh = figure.Mesh!;
        // The whole mesh follows bone 2, which is then named "Head", so the skull should move
        // exactly as that bone does.
        mesh.Skin = mesh.Skin! with
        {
            Bones = [.. mesh.Skin!.Bones.Select(static _ => (ushort)2)],
            Weights = [.. mesh.Skin.Weights.Select(static (_, i) => i % 4 == 0 ? 1f : 0)],
        };
        figure.Bones[2].Object.Name = "Head";
        // Without an outline shape the mesh has no skull yet. The next line adds an empty one, and
        // that is enough.
        Assert.Equal(default, figure.Skull);
        mesh.OutlineShape = new("face", [], []);
        var up = Vector3.UnitY * (mesh.Bounds.Size.Y / 2);
        Assert.Equal((mesh.Bounds.Center, up, up.Length() * Vector3.UnitZ), figure.Skull);
        figure.Bones[0].LocalScale = new(2);
        // Bone 2 inherits both changes from bone 0: the scale doubles the up vector and the shift
        // moves the centre to X = 1.
        figure.Bones[0].LocalPosition += Vector3.UnitX;
        Assert.Equal((1, 2 * up), (figure.Skull.Center.X, figure.Skull.Up));
    });

    [Fact]
    public void Objects_that_cannot_be_drawn_do_not_stop_the_camera() => Stage.Run(() =>
    {
        var figure = Figure();
        // No vertex has this index, so posing the figure fails during the render.
        figure.Mesh!.Shapes = [new("broken", [int.MaxValue], [Vector3.One])];
        figure.SetShape(0, 100);
        var picture = RenderTexture.Take(4, 4, Format.Byte);
        // The texture is already released when the left cube refers to it, which makes that cube
        // the second object that cannot be drawn.
        picture.Release();
        AddCube("textured", new("Lit"), new(-1, 0, 0)).Own().Set("_BaseMap", picture);
        AddCube("intact", new("Tovix/Normal"), new(1, 0, 0));
        new SceneObject("sun").Add<Light>();
        var camera = new SceneObject("eye").Add<Camera>(static added => added.Background = new(0, 0, 0, 1));
        camera.Transform.Position = new(0, 0, -5);
        camera.Target = RenderTexture.Take(80, 40, Format.Byte);
        // Both errors are announced before the render that logs them.
        LoggedErrors.Expect("cannot be posed");
        LoggedErrors.Expect("textured cannot be drawn");

        Drawing.Render(camera);

        var seen = camera.Target.Read();
        // Column 32 looks at the left cube and column 48 at the right one, both clear of the
        // figure in the middle. Black on the left and colour on the right show that one failure
        // did not stop the rest.
        Assert.Equal((false, true), (seen[32, 20].AsVector3() != Vector3.Zero, seen[48, 20].AsVector3() != Vector3.Zero));
        camera.Target.Release();

        static MeshRenderer AddCube(string name, Material material, Vector3 at)
        {
            var cube = new SceneObject(name).Add<MeshRenderer>(r =>
            {
                r.Mesh = Shapes.Cube();
                r.Materials = [material];
            });
            cube.Transform.Position = at;
            return cube;
        }
    });

    [Fact]
    public void Vertices_follow_their_bones_and_shapes() => Stage.Run(() =>
    {
        var figure = Figure(40, 60);
        figure.Object.Transform.Position = new(3, 1, 2);
        figure.Bones[1].LocalEuler = new(20, 30, 40);
        figure.Bones[2].LocalEuler = new(-50, 0, 10);
        Assert.True(figure.SetShape("wide", 50));
        Assert.False(figure.SetShape("none", 50));

        var mesh = figure.Mesh!;
        var skin = figure.Mesh!.Skin!;
        for (var v = 0; v < mesh.Positions.Length; v++)
        {
            // "wide" at 50 percent, applied to the rest position before any bone moves it.
            var rest = mesh.Positions[v] * new Vector3(1.5f, 1, 1.5f);
            var expected = Vector3.Zero;
            // Works out the skinning independently: each bone takes the shaped vertex from mesh
            // space to its own and on to the world, and the weights blend the results.
            for (var k = v * 4; k < v * 4 + 4; k++)
                expected += skin.Weights[k] * figure.Bones[skin.Bones[k]].ToWorld(Vector3.Transform(rest, skin.BindPoses[skin.Bones[k]]));
            Assert.True(Vector3.Distance(expected, figure.Posed!.Positions[v]) < 1e-4f);
            // Extending the bounds by the expected point must hardly enlarge them, so they enclose
            // each vertex but for rounding.
            Assert.True(figure.WorldBounds.With(expected).Size.Length() - figure.WorldBounds.Size.Length() < 1e-3f);
        }
        var baked = figure.Bake();
        for (var v = 0; v < baked.Positions.Length; v += 50)
            Assert.True(Vector3.Distance(figure.Object.Transform.ToWorld(baked.Positions[v]), figure.Posed!.Positions[v]) < 1e-4f);
    });

    [Theory, InlineData(-0.03f, -0.005f), InlineData(-0.1f, -0.1f)]   // Who is buried deeper stands in a pit.
    public void Who_sinks_into_the_ground_a_little_is_drawn_flat_but_measured_where_that_is(float lowest, float drawn) => Stage.Run(() =>
    {
        var figure = Figure();
        var bottom = figure.Mesh!.Positions.Index().MinBy(static p => p.Item.Y).Index;
        // Moves the whole figure so that its lowest vertex ends up at the height under test.
        figure.Object.Transform.Position += (lowest - figure.Posed!.Positions[bottom].Y) * Vector3.UnitY;
        Vector3[] measured = [.. figure.Bake().Positions.Select(figure.Object.Transform.ToWorld)];
        Assert.Equal(lowest, measured[bottom].Y, 1e-4f);
        Assert.Equal(drawn, figure.Posed!.Positions[bottom].Y, 1e-4f);
        // Bake reports the real positions in both cases. The drawn ones differ from them only at
        // -0.03, where the part in the ground was flattened.
        Assert.Equal(drawn != lowest, measured.Zip(figure.Posed.Positions, Vector3.Distance).Any(static distance => distance > 1e-3f));
    });

    [Fact]
    public void Skinning_runs_only_after_a_change() => Stage.Run(() =>
    {
        var figure = Figure();
        var version = figure.Posed!.Version;
        // This rotation and the weight below equal the current values, and the third change
        // concerns an unrelated object, so the pose must be reused.
        figure.Bones[1].LocalEuler = Vector3.Zero;
        figure.SetShape(0, 0);
        new SceneObject("elsewhere").Transform.Position = Vector3.One;
        Assert.Equal(version, figure.Posed!.Version);
        figure.SetShape(0, 10);
        // Arguments are evaluated from left to right: the old version is compared with the new
        // one, which is then kept for the next check.
        Assert.NotEqual(version, version = figure.Posed!.Version);
        figure.Object.Transform.Position = Vector3.One;
        Assert.NotEqual(version, figure.Posed!.Version);
    });

    [Fact]
    public void A_mirrored_figure_shows_its_front_faces() => Stage.Run(() =>
    {
        var figure = Figure();
        var plain = Snapshot.Take(new(0, 0, -4), Vector3.Zero);
        figure.Object.Transform.LocalScale = new(-1, 1, 1);
        var mirrored = Snapshot.Take(new(0, 0, -4), Vector3.Zero);
        // The blue channel is near its maximum where the normal points at the viewer, which proves
        // that a front face was seen.
        Assert.True(plain[160, 100].Z > 0.95f);
        for (var x = 140; x < 180; x++) Assert.True(Vector4.Distance(plain[x, 100], mirrored[x, 100]) < 0.05f);
    });

    [Theory]
    [InlineData(1), InlineData(0.02f)]   // a large and a tiny sphere
    public void Lods_stay_watertight_and_keep_their_volume(float size)
    {
        // The sphere has a UV seam and two submeshes, and must not tear at either.
        var ball = Shapes.Sphere(80, 40);
        var all = ball.Parts[0].Indices;
        // Rounded down to a multiple of 3 so that no triangle is split between the surfaces: 303
        // indices give 151, then 50 triangles, then a cut at 150.
        int[][] surfaces = [all[..(all.Length / 2 / 3 * 3)], all[(all.Length / 2 / 3 * 3)..]];
        var levels = new Simplifier([.. ball.Positions.Select(p => p * size)], null, surfaces).Run([0.5f, 0.25f, 0.1f]);
        for (var level = 0; level < 3; level++)
        {
            int[] indices = [.. levels[0][level], .. levels[1][level]];
            Assert.InRange(indices.Length, all.Length * 0.08f, all.Length * (level == 0 ? 0.5f : level == 1 ? 0.25f : 0.1f));
            // Keyed by position and not by index, because vertices on either side of the UV seam
            // have different indices at the same place.
            var edges = new Dictionary<(Vector3, Vector3), int>();
            var volume = 0f;
            for (var i = 0; i < indices.Length; i += 3)
            {
                var (a, b, c) = (ball.Positions[indices[i]], ball.Positions[indices[i + 1]], ball.Positions[indices[i + 2]]);
                // Adds up the signed volumes of tetrahedra from the origin to each triangle. The
                // unscaled positions are used, so the same limits hold for both sizes.
                volume += Vector3.Dot(a, Vector3.Cross(b, c)) / 6;
                foreach (var edge in new[] { (a, b), (b, c), (c, a) }) edges[edge] = edges.GetValueOrDefault(edge) + 1;
            }
            // In a closed surface the neighbouring triangle runs along each edge once in the
            // opposite direction. A hole, a doubled face or a flipped one breaks this.
            Assert.All(edges, e => Assert.Equal(1, edges.GetValueOrDefault((e.Key.Item2, e.Key.Item1))));
            // A perfect sphere of diameter 1 has a volume of pi / 6, about 0.524.
            Assert.InRange(volume, 0.5f, 0.53f);
        }
    }

    [Fact]
    public void Large_meshes_get_lods_automatically() => Stage.Run(() =>
    {
        var mesh = Shapes.Sphere(100, 50);
        new SceneObject("ball").Add<MeshRenderer>(r =>
        {
            r.Mesh = mesh;
            r.Materials = [new Material("Lit")];
        });
        // Collecting the draw items is what sets off the generation. It finishes later, so the
        // test has to step until nothing is pending.
        Snapshot.Items(new SceneObject().Add<Camera>());
        Stage.StepUntil(static () => LodGenerator.Pending == 0);
        Assert.Equal(3, mesh.Parts[0].Lods.Length);
    });
}
