using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

/// <summary>Whole pictures of scene cameras, measured as a person would see them.</summary>
public sealed class PictureTests : IDisposable
{
    readonly List<RenderTexture> targets = [];

    public PictureTests() => Stage.Run(() =>
    {
        Quality.Fixed = Quality.Still;
        var s = Drawing.Surroundings;
        (s.Ambient, s.AmbientIntensity, s.SkyColor) = (AmbientMode.Flat, 1, new(0.5f, 0.5f, 0.5f, 1));
    });

    public void Dispose() => Stage.Run(() =>
    {
        Quality.Fixed = null;
        (Drawing.Surroundings.Sky, Drawing.Surroundings.ShadowDistance) = (null, 10);
        foreach (var target in targets) target.Release();
    });

    Camera Look(Vector3 from, Vector3 at, Action<Camera>? set = null)
    {
        var target = RenderTexture.Take(Stage.Width, Stage.Height, Format.Byte);
        targets.Add(target);
        var camera = new SceneObject("eye").Add<Camera>(c =>
        {
            (c.Target, c.FieldOfView) = (target, 45);
            set?.Invoke(c);
        });
        camera.Transform.Position = from;
        camera.Transform.LookAt(at);
        return camera;
    }

    static MeshRenderer Put(Mesh mesh, Vector3 at, Vector4 color, string shader = "Lit")
    {
        var item = new SceneObject(mesh.Name);
        item.Transform.Position = at;
        var material = new Material(shader);
        material.Set("_BaseColor", color);
        material.Set("_Color", color);
        material.Set("_Smoothness", 0f);
        return item.Add<MeshRenderer>(r => (r.Mesh, r.Materials) = (mesh, [material]));
    }

    static Light Sun(Vector3 euler, LightShadows shadows = LightShadows.Soft)
    {
        var sun = new SceneObject("sun").Add<Light>(l => l.Shadows = shadows);
        sun.Transform.Euler = euler;
        return sun;
    }

    static Pixels Picture(Camera camera)
    {
        Stage.Frames();
        return camera.Target!.Read();
    }

    static float Gray(Vector4 c) => (c.X + c.Y + c.Z) / 3;

    static Vector4 At(Camera camera, Pixels picture, Vector3 world)
    {
        var pixel = camera.ToPixel(world);
        return picture[(int)pixel.X, (int)pixel.Y];
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_flat_background_comes_out_as_it_went_in(bool post) => Stage.Run(() =>
    {
        var camera = Look(Vector3.Zero, Vector3.UnitZ, c => c.Post = post);
        for (var grey = 0; grey < 256; grey++)
        {
            camera.Background = new(grey / 255f, grey / 255f, grey / 255f, 1);
            var picture = Picture(camera);
            var wrong = picture.Bytes.Where((b, i) => i % 4 < 3 && b != grey).Take(1).ToArray();
            Assert.True(wrong.Length == 0, $"{grey} became {wrong.FirstOrDefault()}");
        }
    });

    [Fact]
    public void A_ball_over_nothing_has_no_dark_rim_and_can_be_mirrored() => Stage.Run(() =>
    {
        var ball = Put(Shapes.Sphere(), Vector3.Zero, Vector4.One, "Tovix/Picture");
        var camera = Look(new(0, 0, -3), Vector3.Zero, c => c.Background = default);
        var picture = Picture(camera);
        var between = 0;
        for (var y = 0; y < Stage.Height; y++)
            for (var x = 0; x < Stage.Width; x++)
            {
                var c = picture[x, y];
                var onWhite = Gray(c) * c.W + 1 - c.W;
                Assert.True(onWhite > 0.98f, $"{onWhite} at {x}, {y}");
                if (c.W is > 0.1f and < 0.9f) between++;
            }
        Assert.True(between > 50, "the edge is not smooth");

        ball.Materials = Put(Shapes.Sphere(), new(0, 90, 0), new(0.8f, 0.6f, 0.4f, 1)).Materials;
        Sun(new(30, 0, 0));
        var plain = Picture(camera);
        ball.Transform.LocalScale = new(-1, 1, 1);
        var mirrored = Picture(camera);
        for (var y = 0; y < Stage.Height; y += 5)
            for (var x = 0; x < Stage.Width; x += 5) Assert.True(Vector4.Distance(plain[x, y], mirrored[x, y]) < 0.06f, $"{x}, {y}");
    });

    [Theory, InlineData(12f), InlineData(45f), InlineData(80f)]
    public void Lit_ground_has_no_stripes_and_is_darker_under_a_box(float height) => Stage.Run(() =>
    {
        Drawing.Surroundings.SkyColor = new(0.4f, 0.4f, 0.4f, 1);
        Put(Shapes.Plane(30), Vector3.Zero, new(0.7f, 0.7f, 0.7f, 1));
        var box = Put(Shapes.Cube(), new(0, 1, 0), Vector4.One);
        Sun(new(height, 90, 0));
        var camera = Look(new(0, 5, -7), new(0, 0, 0.5f));
        var picture = Picture(camera);

        // In front of the box, across the light, nothing throws a shadow.
        var open = Enumerable.Range(0, 200).Select(i => Gray(At(camera, picture, new(-2 + i * 0.02f, 0, -2.2f)))).ToArray();
        Assert.True(open.Max() - open.Min() < 0.02f, $"{open.Min()} to {open.Max()}");
        var shadow = new Vector3(1 / MathF.Tan(height * Maths.Radians), 0, 0);
        if (height > 20) Assert.True(Gray(At(camera, picture, shadow with { Z = -0.4f })) < open[0] - 0.15f);
        box.CastShadows = false;
        if (height > 20) Assert.Equal(open[0], Gray(At(camera, Picture(camera), shadow with { Z = -0.4f })), 0.03f);
    });

    [Fact]
    public void White_facing_the_main_light_comes_out_white() => Stage.Run(() =>
    {
        Drawing.Surroundings.AmbientIntensity = 0;
        Put(Shapes.Plane(), Vector3.Zero, Vector4.One);
        var sun = Sun(new(90, 0, 0));
        var camera = Look(new(0, 4, -0.01f), Vector3.Zero);
        Assert.Equal(1, Gray(Picture(camera)[160, 100]), 0.01f);
        sun.Intensity = 0.5f;
        Assert.Equal(ColorSpace.ToDisplay(0.5f), Gray(Picture(camera)[160, 100]), 0.01f);

        // A lamp gives as much at one metre, less the fading toward its range.
        sun.Enabled = false;
        var lamp = new SceneObject("lamp").Add<Light>(l => (l.Kind, l.Range, l.Intensity) = (LightKind.Point, 4, 0.5f));
        lamp.Transform.Position = new(0, 1, 0);
        var full = 0.5f * MathF.Pow(1 - MathF.Pow(1 / 4f, 4), 2);
        Assert.Equal(ColorSpace.ToDisplay(full), Gray(Picture(camera)[160, 100]), 0.01f);
        (lamp.Kind, lamp.OuterAngle, lamp.InnerAngle) = (LightKind.Spot, 40, 30);
        lamp.Transform.Euler = new(90, 0, 0);
        var spot = Picture(camera);
        Assert.Equal(ColorSpace.ToDisplay(full), Gray(spot[160, 100]), 0.01f);
        Assert.Equal(0, Gray(At(camera, spot, new(0.5f, 0, 0))), 0.01f);
    });

    [Theory, InlineData(LightKind.Spot), InlineData(LightKind.Point), InlineData(LightKind.Directional)]
    public void Lamps_throw_shadows_too(LightKind kind) => Stage.Run(() =>
    {
        Drawing.Surroundings.AmbientIntensity = 0;
        Put(Shapes.Plane(), Vector3.Zero, Vector4.One);
        Put(Shapes.Sphere(), new(0, 0.5f, 0), Vector4.One).Transform.LocalScale = new(0.4f);
        Sun(new(90, 0, 0)).Intensity = 0.0001f;   // the main light has a map of its own
        var lamp = new SceneObject("lamp").Add<Light>(l => (l.Kind, l.Range, l.Intensity, l.OuterAngle, l.Shadows) = (kind, 8, kind == LightKind.Directional ? 1 : 3, 90, LightShadows.Hard));
        lamp.Transform.Position = new(-1.5f, 2, 0);
        lamp.Transform.LookAt(new(0, 0.5f, 0));
        var camera = Look(new(0, 5, -3), Vector3.Zero);
        var picture = Picture(camera);
        Assert.True(Gray(At(camera, picture, new(0.5f, 0, 0))) < 0.02f);   // behind the ball, on the line from the lamp
        Assert.True(Gray(At(camera, picture, new(0.5f, 0, 0.6f))) > 0.2f);
        Assert.True(Gray(At(camera, picture, new(-0.6f, 0, 0))) > 0.2f);
    });

    // The sharp map lies around small things near the camera; what a house darkens elsewhere comes from another.
    [Fact]
    public void Wide_walls_throw_shadows_far_from_small_things() => Stage.Run(() =>
    {
        Put(Shapes.Plane(200), Vector3.Zero, Vector4.One);
        var ball = Put(Shapes.Sphere(), new(0, 0.5f, 11), Vector4.One);
        var wall = Put(Shapes.Cube(), new(0, 2, 6), Vector4.One);
        wall.Transform.LocalScale = new(20, 4, 0.5f);
        Sun(new(45, 0, 0));
        Drawing.Surroundings.ShadowDistance = 15;
        var camera = Look(new(0, 12, 17), new(0, 0, 9));
        var picture = Picture(camera);
        var (behind, beyond, ballShadow) = (Gray(At(camera, picture, new(4, 0, 8))), Gray(At(camera, picture, new(4, 0, 11.5f))), Gray(At(camera, picture, new(0, 0, 11.6f))));
        Assert.True(behind < beyond - 0.15f, $"{behind} behind the wall, {beyond} beyond its shadow");
        Assert.Equal(behind, ballShadow, 0.03f);
        ball.CastShadows = wall.CastShadows = false;
        Assert.Equal(beyond, Gray(At(camera, Picture(camera), new(4, 0, 8))), 0.03f);
    });

    [Fact]
    public void A_painted_floor_receives_the_shadow() => Stage.Run(() =>
    {
        Shader.AddFrom(typeof(PictureTests).Assembly);
        var grey = new Material("Tests/FlatSky");
        var flat = new Pixels(8, 4);
        for (var i = 0; i < flat.Bytes.Length; i++) flat.Bytes[i] = i % 4 == 3 ? (byte)255 : (byte)128;
        var texture = new Texture(flat);
        grey.Set("_MainTex", texture);
        Drawing.Surroundings.Sky = grey;
        var ball = Put(Shapes.Sphere(), new(0, 0.5f, 0), Vector4.One);
        Sun(new(60, 90, 0));
        var camera = Look(new(0, 4, -4), Vector3.Zero);
        var picture = Picture(camera);
        var (under, beside) = (Gray(At(camera, picture, new(0.6f, 0, 0))), Gray(At(camera, picture, new(0, 0, -1.5f))));
        Assert.True(under < beside - 0.1f, $"{under} under the ball, {beside} beside it");
        ball.CastShadows = false;
        Assert.Equal(beside, Gray(At(camera, Picture(camera), new(0.6f, 0, 0))), 0.01f);
    });

    [Fact]
    public void The_same_picture_twice_is_equal() => Stage.Run(() =>
    {
        Put(Shapes.Plane(), Vector3.Zero, new(0.6f, 0.7f, 0.5f, 1));
        var ball = Put(Shapes.Sphere(), new(0, 0.5f, 0), new(0.9f, 0.5f, 0.4f, 1));
        Sun(new(40, 30, 0));
        var camera = Look(new(0, 2, -4), Vector3.Zero);
        var first = Picture(camera);
        ball.Transform.Position = new(1, 0.5f, 0);
        Assert.NotEqual(first.Bytes, Picture(camera).Bytes);
        Quality.Fixed = Quality.Moving;
        Picture(camera);
        Quality.Fixed = Quality.Still;
        ball.Transform.Position = new(0, 0.5f, 0);
        Assert.Equal(first.Bytes, Picture(camera).Bytes);
    });

    [Fact]
    public void At_rest_no_stage_runs() => Stage.Run(() =>
    {
        var ball = Put(Shapes.Sphere(), Vector3.Zero, Vector4.One);
        var (hidden, also) = (Put(Shapes.Cube(), Vector3.UnitX, Vector4.One), Put(Shapes.Cube(), Vector3.UnitY, Vector4.One));
        Sun(new(40, 30, 0));
        var (one, two) = (Look(new(0, 2, -4), Vector3.Zero), Look(new(0, 2, 4), Vector3.Zero));
        void Hide(Camera c) => (c == one ? hidden : also).Object.Active = false;
        void Show(Camera c) => (c == one ? hidden : also).Object.Active = true;
        Drawing.BeginCamera += Hide;
        Drawing.EndCamera += Show;
        try
        {
            Stage.Frames(3);
            Stages.Reset();
            Stage.Frames(100);
            Assert.Empty(Stages.All);

            // Turning one camera leaves the other, and the shadows, as they are.
            one.Transform.Turn(Vector3.UnitY, 1);
            Stage.Frames();
            Assert.Equal((1, 0), (Stages.Runs("scene"), Stages.Runs("shadow map")));
            Stage.Frames(10);
            Assert.Equal(1, Stages.Runs("scene"));

            ball.Transform.Position = new(0.01f, 0, 0);
            Stage.Frames(10);
            Assert.Equal(3, Stages.Runs("scene"));

            // What moves by itself asks for its next picture while this one is drawn.
            void Again(Camera c) { if (c == one) c.Redraw(); }
            Drawing.SceneDrawn += Again;
            one.Redraw();
            Stage.Frames(10);
            Drawing.SceneDrawn -= Again;
            Assert.Equal(13, Stages.Runs("scene"));
            Stage.Frames(10);
            Assert.Equal(14, Stages.Runs("scene"));

            // After a command or an event only what lies over the scene is drawn again.
            Stages.Reset();
            Drawing.InvalidateOverlays();
            Stage.Frames(10);
            Assert.Equal((0, 2), (Stages.Runs("scene"), Stages.Runs("guides")));
        }
        finally
        {
            Drawing.BeginCamera -= Hide;
            Drawing.EndCamera -= Show;
        }
    });

    [Fact]
    public void A_still_picture_follows_and_a_press_breaks_it_off() => Stage.Run(() =>
    {
        Quality.Fixed = null;
        Put(Shapes.Sphere(), Vector3.Zero, Vector4.One);
        var camera = Look(new(0, 2, -4), Vector3.Zero);
        Stage.Frames(2);
        Stages.Reset();
        Stage.Frames(4);
        Assert.Equal(0, Stages.Runs("scene"));

        var pressed = false;
        void Press(Camera _)
        {
            if (!pressed) Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.A });
            pressed = true;
        }
        Drawing.BeginCamera += Press;
        for (var i = 0; i < 30 && !pressed; i++) Stage.Frames();
        Drawing.BeginCamera -= Press;
        Assert.Equal((true, 0), (pressed, Stages.Runs("scene")));
        Stage.Frames(1);
        Assert.True(Input.Pressed(Key.A));
        Input.Send(new() { Kind = InputKind.KeyUp, Key = Key.A });
        Stage.Frames(30);
        Assert.Equal(1, Stages.Runs("scene"));

        // Something waits for a picture: the next frame is a still one.
        camera.Transform.Turn(Vector3.UnitY, 1);
        var got = false;
        IEnumerator<Wait> Capture() { yield return Wait.Picture; got = true; }
        camera.Start(Capture());
        Stage.Frames();
        Assert.True(got);
        Stages.Reset();
        Stage.Frames(30);
        Assert.Equal(0, Stages.Runs("scene"));
    });

    [Fact]
    public void Overlays_stand_over_the_scene_and_leave_its_depth_alone() => Stage.Run(() =>
    {
        Put(Shapes.Cube(), Vector3.Zero, new(0, 1, 0, 1), "Tovix/Picture");
        var camera = Look(new(0, 0, -3), Vector3.Zero);
        var (behind, before) = (new Material("Tovix/Picture"), new Material("Tovix/Picture"));
        behind.Set("_Color", new Vector4(1, 0, 0, 1));
        before.Set("_Color", new Vector4(0, 0, 1, 0.5f));
        var quad = Shapes.Quad();
        void Draw(Camera c)
        {
            if (c != camera) return;
            Immediate.Use(behind);
            Immediate.Draw(quad, Matrix4x4.CreateScale(4) * Matrix4x4.CreateTranslation(0, 0, 1));
            Immediate.Use(before);
            Immediate.Draw(quad, Matrix4x4.CreateScale(0.3f) * Matrix4x4.CreateTranslation(0, 0, -1));
        }
        Drawing.SceneDrawn += Draw;
        try
        {
            for (var i = 0; i < 4; i++)
            {
                var picture = Picture(camera);
                Assert.Equal([(0f, 0.5f, 0.5f), (0f, 1f, 0f), (1f, 0f, 0f)], new[] { 160, 195, 260 }.Select(x => (picture[x, 100].X, picture[x, 100].Y, picture[x, 100].Z)),
                    (a, b) => Math.Abs(a.Item1 - b.Item1) + Math.Abs(a.Item2 - b.Item2) + Math.Abs(a.Item3 - b.Item3) < 0.02f);
                Drawing.InvalidateOverlays();
            }
        }
        finally { Drawing.SceneDrawn -= Draw; }
    });
}
