/*
 * Runs small scenes on the Stage and measures how dark balls become and what shadow they leave on
 * the ground. Most tests place balls with AddBall, run frames, and then read the vertex that faces
 * a direction with OcclusionToward, which relies on Posed being set by then. Others run no frames
 * and work directly with an Occluder's patches and footprint or with a ContactMap. Quality.Fixed
 * is shared state that some tests replace while they run.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

/// <summary>Tests the occlusion of skinned meshes on balls, high above the ground.</summary>
public sealed class OcclusionTests : IDisposable
{
    const float Diameter = 0.3f;
    static readonly Vector3 origin = new(0, 2, 0);

    /// <summary>
    /// xUnit creates an instance for each test case, so every case starts with Quality.Still and
    /// Dispose undoes whatever the case has set.
    /// </summary>
    public OcclusionTests() => Stage.Run(() => Quality.Fixed = Quality.Still);

    public void Dispose() => Stage.Run(() => Quality.Fixed = null);

    // A sphere seen head-on covers (radius / distance)² of a surface's ambient light.
    [Theory]
    [InlineData(1, 1, 1)]
    [InlineData(-1, 1, 1)]
    [InlineData(100, 100, 100)]
    public void Patches_occlude_as_much_as_the_sphere_that_they_stand_for(float x, float y, float z) => Stage.Run(() =>
    {
        var mesh = Shapes.Sphere();
        // Dividing by y cancels the scale below, so all cases have the same size in the world and
        // differ only in their transform: plain, mirrored or enlarged a hundredfold.
        mesh.Positions = Array.ConvertAll(mesh.Positions, p => p / y);
        var ball = new SceneObject("ball").Add<MeshRenderer>(r => r.Mesh = mesh);
        ball.Transform.LocalScale = new(x, y, z);
        ball.Transform.Position = Vector3.UnitY;
        var sum = 0f;
        foreach (var patch in ball.Occluder.Patches)
        {
            var p = patch.Position;
            // The receiver is the world's origin, facing up, so p.Y is also the dot product of p
            // with its normal. The sphere has radius 0.5 at distance 1, hence the expected sum of
            // 0.5² = 0.25.
            sum += patch.Occlusion(new(p.X), new(p.Y), new(p.Z), new(p.Y), reach: 100)[0];
        }
        Assert.Equal(0.25f, sum, 0.015f);
    });

    // The legs of trousers lie so close together that one patch covers pieces of both.
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_patch_moves_with_the_limb_that_has_the_larger_part_of_it(bool isLargeLast) => Stage.Run(() =>
    {
        var large = new SceneObject("large").Transform;
        var small = new SceneObject("small").Transform;
        // Vertices 0 to 2 follow bone 0 and form a triangle with nine times the area of the other,
        // whose vertices 3 to 5 follow bone 1. Both orders of the triangles are tried, so neither
        // the first nor the last may win by its place.
        var mesh = new Mesh("legs")
        {
            Positions = [new(0, 0, 0), new(0, 0.06f, 0), new(0.06f, 0, 0), new(0, 0, 0.01f), new(0, 0.02f, 0.01f), new(0.02f, 0, 0.01f)],
            Parts = [new(isLargeLast ? [3, 4, 5, 0, 1, 2] : [0, 1, 2, 3, 4, 5])],
            Skin = new(
                [0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0],
                [.. Enumerable.Repeat(new[] { 1f, 0, 0, 0 }, 6).SelectMany(weights => weights)],
                [Matrix4x4.Identity, Matrix4x4.Identity]),
        };
        mesh.Normals = [.. Enumerable.Repeat(-Vector3.UnitZ, mesh.Positions.Length)];
        var legs = new SceneObject("legs").Add<SkinnedRenderer>(r =>
        {
            r.Mesh = mesh;
            r.Bones = [large, small];
        });
        // Moving only the small limb must leave the patch at its old height; the large one then
        // takes it along by 2.
        small.Position = Vector3.UnitY;
        Assert.InRange(Assert.Single(legs.Occluder.Patches).Position.Y, 0, 0.06f);
        large.Position = Vector3.UnitY * 2;
        Assert.InRange(Assert.Single(legs.Occluder.Patches).Position.Y, 2, 2.06f);
    });

    [Fact]
    public void Occlusion_follows_the_neighbours_and_not_the_camera() => Stage.Run(() =>
    {
        var camera = AddCamera();
        var ball = AddBall(origin);
        Stage.Frames();
        Assert.InRange(ball.Posed!.Occlusion.Max(), 0, 0.01f);

        // The centres are 0.33 apart, which leaves a gap of 3 cm between the surfaces.
        var neighbour = AddBall(origin + Vector3.UnitX * (Diameter + 0.03f));
        Stage.Frames();
        Assert.InRange(OcclusionToward(ball, Vector3.UnitX), 0.4f, 0.9f);
        Assert.InRange(OcclusionToward(ball, -Vector3.UnitX), 0, 0.01f);

        // The counts start anew here, after the frames that computed the occlusion, so that they
        // cover only the camera's move.
        Stages.Reset();
        camera.Transform.Position += Vector3.UnitX;
        Stage.Frames();
        Assert.Equal((1, 0, 0), (Stages.Runs("scene"), Stages.Runs("occlusion"), Stages.Runs("contact map")));

        neighbour.Object.Active = false;
        Stage.Frames();
        Assert.InRange(OcclusionToward(ball, Vector3.UnitX), 0, 0.01f);
    });

    [Fact]
    public void What_touches_the_ground_is_dark_there_and_light_a_finger_above() => Stage.Run(() =>
    {
        AddCamera();
        // With its centre half a diameter up, the ball just touches the ground at y = 0.
        var ball = AddBall(Vector3.UnitY * (Diameter / 2));
        Stage.Frames();
        Assert.InRange(OcclusionToward(ball, -Vector3.UnitY), 0.9f, 1);
        ball.Transform.Position += Vector3.UnitY * 0.015f;
        Stage.Frames();
        Assert.InRange(OcclusionToward(ball, -Vector3.UnitY), 0.4f, 0.7f);
    });

    [Fact]
    public void A_mesh_that_stops_casting_shadows_does_not_keep_its_old_occlusion() => Stage.Run(() =>
    {
        AddCamera();
        var ball = AddBall(origin);
        AddBall(origin + Vector3.UnitX * (Diameter + 0.03f));
        // The last round shows that the occlusion also comes back once the ball casts shadows
        // again.
        foreach (var castsShadows in new[] { true, false, true })
        {
            ball.CastShadows = castsShadows;
            Stage.Frames();
            Assert.Equal(castsShadows, OcclusionToward(ball, Vector3.UnitX) > 0);
        }
    });

    [Fact]
    public void Moving_frames_share_the_work_and_reach_every_mesh() => Stage.Run(() =>
    {
        AddCamera();
        var balls = Enumerable.Range(0, 40).Select(i => AddBall(origin + Vector3.UnitX * i)).ToArray();
        // This runs while the quality is still Still, before the balls drop from 2 to 0.2, where
        // the ground lies 5 cm below them.
        Stage.Frames();
        Quality.Fixed = Quality.Moving;
        Stages.Reset();
        foreach (var ball in balls) ball.Transform.Position -= Vector3.UnitY * 1.8f;
        Stage.Frames();
        Assert.InRange(Stages.Runs("occlusion"), 1, balls.Length / 2);

        for (var frame = 0; frame < 12; frame++)
        {
            // The balls keep moving, so each must get its turn without ever coming to rest.
            foreach (var ball in balls) ball.Transform.Position += Vector3.UnitZ * 0.01f;
            Stage.Frames();
        }
        Assert.All(balls, ball => Assert.True(OcclusionToward(ball, -Vector3.UnitY) > 0.3f && !ball.Occluder.Footprint.Area.IsEmpty));
    });

    [Fact]
    public void A_crowd_that_vanishes_while_it_moves_leaves_no_shadow_on_the_ground() => Stage.Run(() =>
    {
        AddCamera();
        var balls = Enumerable.Range(0, 20).Select(i => AddBall(new(i, 0.2f, 0))).ToArray();
        Stage.Frames();
        Assert.NotNull(Drawing.Lights.Contact);
        Quality.Fixed = Quality.Moving;
        // All balls move under Quality.Moving just before they are destroyed, so the ground must
        // forget them even right after such a frame.
        foreach (var ball in balls) ball.Transform.Position += Vector3.UnitZ * 0.01f;
        Stage.Frames();
        foreach (var ball in balls) ball.Object.DestroyNow();
        Stage.Frames();
        Assert.Null(Drawing.Lights.Contact);
    });

    [Fact]
    public void The_shadow_below_a_thing_that_rises_fades_to_nothing() => Stage.Run(() =>
    {
        var ball = AddBall(Vector3.Zero);
        var footprint = ball.Occluder.Footprint;
        var darkest = 1f;
        for (var bottom = 0.9f; bottom < 1.15f; bottom += 0.01f)
        {
            ball.Transform.Position = Vector3.UnitY * (bottom + Diameter / 2);
            footprint.Begin();
            footprint.Compute();
            // Only the first Width * Height texels belong to the current footprint. An empty one
            // counts as a single texel without shadow, as Min and Max throw on an empty sequence.
            var texels = footprint.Area.IsEmpty ? [0] : footprint.Texels[..(footprint.Width * footprint.Height)];
            // Some texel must stay near zero at each height, while the darkest may never get
            // darker as the ball rises.
            Assert.Equal(0, texels.Min(), 1e-4f);
            Assert.InRange(texels.Max(), 0, darkest);
            darkest = texels.Max();
        }
        Assert.Equal(0, darkest);
    });

    [Fact]
    public void Contact_shadows_do_not_depend_on_where_things_were() => Stage.Run(() =>
    {
        var balls = new[] { -1, -0.2f, 0, 0.2f, 1 }.Select(x => AddBall(new(x, 0.2f, 0))).ToList<Renderer>();
        var map = new ContactMap();
        Update(map);
        balls[2].Transform.Position += new Vector3(0.1f, 0, 0.05f);
        balls[3].Transform.Position += Vector3.UnitY * 5;   // leaves no shadow
        Assert.False(Update(map).IsEmpty);
        // The texels are copied out now because Read goes through the global _ContactMap, which
        // the new map below has to replace for the comparison to mean anything. The check for W >
        // 0 keeps two blank maps from passing as equal.
        var texels = Read();
        Assert.Contains(texels, static texel => texel.W > 0);
        Update(new());
        Assert.Equal(Read(), texels);

        Bounds Update(ContactMap map)
        {
            foreach (var ball in balls)
            {
                // Each footprint is brought up to date for the ball's present position before the
                // map gathers them.
                ball.Occluder.Footprint.Begin();
                ball.Occluder.Footprint.Compute();
            }
            return map.Update(balls);
        }

        static Vector4[] Read()
        {
            var texture = (Texture)Painter.Globals.Find(Properties.Id("_ContactMap"))!.Value.Reference!;
            var copy = RenderTexture.Take(texture.Width, texture.Height, Format.Byte);
            Drawing.Blit(texture, copy);
            var pixels = copy.Read();
            copy.Release();
            return [.. from y in Enumerable.Range(0, copy.Height) from x in Enumerable.Range(0, copy.Width) select pixels[x, y]];
        }
    });

    [Fact]
    public void A_camera_that_comes_closer_sees_the_occlusion_of_the_vertices_that_it_adds() => Stage.Run(() =>
    {
        Quality.Fixed = Quality.Moving with { AllAbove = 100 };
        var camera = AddCamera();
        camera.Transform.Position = origin - Vector3.UnitZ * 50;
        var ball = AddBall(origin);
        var part = ball.Mesh!.Parts[0];
        // Each level of detail keeps only the first 30 indices, or ten triangles. The vertex
        // toward the neighbour is not among those computed from afar, so its occlusion stays
        // exactly 0 until the camera comes close.
        part.Lods = [.. Enumerable.Repeat(part.Indices[..30], 3)];
        AddBall(origin + Vector3.UnitX * (Diameter + 0.03f));
        Stage.Frames(8);
        Assert.Equal(0, OcclusionToward(ball, Vector3.UnitX));
        camera.Transform.Position = origin - Vector3.UnitZ * 0.5f;
        Stage.Frames(4);
        Assert.InRange(OcclusionToward(ball, Vector3.UnitX), 0.4f, 0.9f);
    });

    static Camera AddCamera()
    {
        var camera = new SceneObject("eye").Add<Camera>();
        camera.Transform.Position = origin - Vector3.UnitZ * 3;
        return camera;
    }

    static SkinnedRenderer AddBall(Vector3 position)
    {
        var mesh = Shapes.Sphere();
        // All four influences of a vertex name bone 0, as a new array holds zeros, and their
        // weights add up to 1. The ball thus follows its own transform rigidly, and the bind
        // matrix shrinks the sphere of diameter 1 to Diameter.
        var weights = Enumerable.Repeat(0.25f, 4 * mesh.Positions.Length).ToArray();
        mesh.Skin = new(new ushort[weights.Length], weights, [Matrix4x4.CreateScale(Diameter)]);
        var item = new SceneObject("ball");
        item.Transform.Position = position;
        return item.Add<SkinnedRenderer>(r =>
        {
            r.Mesh = mesh;
            r.Bones = [item.Transform];
            r.Materials = [new Material("Lit")];
        });
    }

    /// <summary>
    /// Takes the posed vertex that lies farthest along the direction and reads the occlusion at the
    /// same index.
    /// </summary>
    static float OcclusionToward(SkinnedRenderer ball, Vector3 direction) =>
        ball.Posed!.Occlusion[ball.Posed.Positions.Index().MaxBy(vertex => Vector3.Dot(vertex.Item, direction)).Index];
}
