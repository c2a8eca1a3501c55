/*
 * Renders small scenes through a camera into a byte texture and checks the picture, or how often
 * the renderer's stages ran to make it. Test bodies run inside Stage.Run: they build objects with
 * AddMesh, AddSun and AddCamera, call Render to advance the stage and read the target back, then
 * look up world points with ColorAt. Quality.Fixed, Drawing and its Surroundings are static, so
 * the constructor sets a common starting point and Dispose undoes what single tests changed. Tests
 * that hook events, add features or change the shader warm-up step undo that themselves. A camera
 * at rest is not rendered again, so comparing two renderings of an unchanged view takes a Redraw
 * in between.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

/// <summary>Renders complete scenes and checks the resulting pixels.</summary>
public sealed class PictureTests : IDisposable
{
    /// <summary>
    /// A layer's number, not a mask: the test that uses it assigns it to an object as it is, but
    /// shifts it to 1u &lt;&lt; 9 = 512 for Drawing.CharacterLayers.
    /// </summary>
    const int CharacterLayer = 9;

    /// <summary>
    /// The targets taken by AddCamera, kept for release in Dispose. xUnit creates a new instance
    /// for each test case, so the list holds one case's targets.
    /// </summary>
    readonly List<RenderTexture> targets = [];

    /// <summary>
    /// xUnit runs this before each test case. Flat grey surroundings light surfaces evenly from all
    /// sides; tests that measure a lamp alone set AmbientIntensity to 0 afterwards.
    /// </summary>
    public PictureTests() => Stage.Run(() =>
    {
        // Pins the quality, so that a picture does not depend on how long the view has been at
        // rest. Tests of the refinement itself set it to null, which lets the renderer first draw
        // quickly and refine later.
        Quality.Fixed = Quality.Still;
        var s = Drawing.Surroundings;
        s.Ambient = AmbientMode.Flat;
        s.AmbientIntensity = 1;
        s.SkyColor = new(0.5f, 0.5f, 0.5f, 1);
    });

    public void Dispose() => Stage.Run(() =>
    {
        Quality.Fixed = null;
        // Sky, shadow distance and character layers are changed by single tests and not set by the
        // constructor, so they must be put back here. The ambient values need no reset, since the
        // constructor sets them anew.
        Drawing.Surroundings.Sky = null;
        Drawing.Surroundings.ShadowDistance = 10;
        Drawing.CharacterLayers = 0;
        foreach (var target in targets) target.Release();
    });

    Camera AddCamera(Vector3 from, Vector3 at, Action<Camera>? set = null)
    {
        var target = RenderTexture.Take(Stage.Width, Stage.Height, Format.Byte);
        targets.Add(target);
        var camera = new SceneObject("eye").Add<Camera>(c =>
        {
            c.Target = target;
            c.FieldOfView = 45;
            // Runs after the defaults, so that a test can override them as well as add settings
            // such as Post or Background.
            set?.Invoke(c);
        });
        // The position must come first, because the direction to the target point depends on it.
        // Tests that look straight down shift the camera a little along Z: for an exactly vertical
        // view, an up axis along Y would not determine the picture's rotation.
        camera.Transform.Position = from;
        camera.Transform.LookAt(at);
        return camera;
    }

    /// <summary>
    /// Creates a material of its own for the object, so a test can change one object's look without
    /// touching the others. The colour is set under two property names so that the helper serves
    /// shaders that read either of them.
    /// </summary>
    static MeshRenderer AddMesh(Mesh mesh, Vector3 at, Vector4 color, string shader = "Lit")
    {
        var item = new SceneObject(mesh.Name);
        item.Transform.Position = at;
        var material = new Material(shader);
        material.Set("_BaseColor", color);
        material.Set("_Color", color);
        material.Set("_Smoothness", 0f);
        return item.Add<MeshRenderer>(r =>
        {
            r.Mesh = mesh;
            r.Materials = [material];
        });
    }

    /// <summary>
    /// The angles are in degrees and turn a light that shines along +Z: (90, 0, 0) shines straight
    /// down, (-90, 0, 0) straight up, and (0, 90, 0) along +X. The kind is not set, so the tests
    /// rely on a new Light being directional.
    /// </summary>
    static Light AddSun(Vector3 euler, LightShadows shadows = LightShadows.Soft)
    {
        var sun = new SceneObject("sun").Add<Light>(l => l.Shadows = shadows);
        sun.Transform.Euler = euler;
        return sun;
    }

    /// <summary>
    /// Reads whatever the target holds after the stage has advanced. If nothing has changed since
    /// the last call, that is the earlier picture, not a new rendering. The camera must have a
    /// target.
    /// </summary>
    static Pixels Render(Camera camera)
    {
        Stage.Frames();
        return camera.Target!.Read();
    }

    /// <summary>
    /// The plain mean of the three colour channels, without weights for the eye's sensitivity;
    /// alpha is left out.
    /// </summary>
    static float Gray(Vector4 c) => (c.X + c.Y + c.Z) / 3;

    /// <summary>
    /// Projects the point with the camera's present position, so the camera must not have moved
    /// since the picture was taken, and the point must lie in view. It returns what is visible at
    /// that pixel, which is another surface if something stands in front of the point.
    /// </summary>
    static Vector4 ColorAt(Camera camera, Pixels picture, Vector3 world)
    {
        var pixel = camera.ToPixel(world);
        return picture[(int)pixel.X, (int)pixel.Y];
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_flat_background_colour_is_reproduced_exactly(bool post) => Stage.Run(() =>
    {
        var camera = AddCamera(Vector3.Zero, Vector3.UnitZ, c => c.Post = post);
        for (var grey = 0; grey < 256; grey++)
        {
            camera.Background = new(grey / 255f, grey / 255f, grey / 255f, 1);
            var picture = Render(camera);
            // Every fourth byte is alpha and is skipped. The length of the array decides, not the
            // value found, because FirstOrDefault gives 0 both for no error and for a wrong pixel
            // that became 0.
            var wrong = picture.Bytes.Where((b, i) => i % 4 < 3 && b != grey).Take(1).ToArray();
            Assert.True(wrong.Length == 0, $"{grey} became {wrong.FirstOrDefault()}");
        }
    });

    [Fact]
    public void Skin_in_a_cast_shadow_gets_no_light_where_its_dark_side_begins() => Stage.Run(() =>
    {
        AddMesh(Shapes.Sphere(40, 20), Vector3.Zero, Vector4.One, "Tovix/Skin");
        // A thin wall between the sun, which shines along +X, and the ball. It covers the whole
        // ball, so the sun should add nothing to the skin.
        AddMesh(Shapes.Cube(), new(-2, 0, 0), Vector4.One).Object.Transform.LocalScale = new(0.1f, 3, 3);
        var camera = AddCamera(new(0, 0, -3), Vector3.Zero);
        var sun = AddSun(new(0, 90, 0));
        // Samples nine points from x = -0.2 to 0.2 on the side of the ball that faces the camera.
        // With light along +X, the border between the lit and the dark side is at x = 0, in the
        // middle of the row.
        float[] Row()
        {
            var picture = Render(camera);
            return [.. Enumerable.Range(-4, 9).Select(i => Gray(ColorAt(camera, picture, new(0.05f * i, 0, -0.45f))))];
        }
        var shaded = Row();
        // The second row has only the ambient light, so the difference of the rows is what the sun
        // adds despite the wall. The largest of the nine differences counts.
        sun.Intensity = 0;
        Assert.InRange(shaded.Zip(Row(), static (on, off) => on - off).Max(), 0, 0.01f);
    });

    [Fact]
    public void A_sphere_on_a_transparent_background_has_no_dark_fringe_and_can_be_mirrored() => Stage.Run(() =>
    {
        var ball = AddMesh(Shapes.Sphere(), Vector3.Zero, Vector4.One, "Tovix/Picture");
        var camera = AddCamera(new(0, 0, -3), Vector3.Zero, c => c.Background = default);
        var picture = Render(camera);
        var partlyCovered = 0;
        for (var y = 0; y < Stage.Height; y++)
            for (var x = 0; x < Stage.Width; x++)
            {
                var c = picture[x, y];
                // Composites the pixel over white, with colour not multiplied by alpha. A half
                // covered white pixel gives 1 * 0.5 + 1 - 0.5 = 1. Had the transparent black
                // background been mixed into its colour, it would give 0.5 * 0.5 + 0.5 = 0.75 and
                // fail. Empty pixels give 1 whatever their colour is.
                var onWhite = Gray(c) * c.W + 1 - c.W;
                Assert.True(onWhite > 0.98f, $"{onWhite} at {x}, {y}");
                // A hard edge without partly covered pixels would pass the check above, so the
                // test also demands that such pixels exist.
                if (c.W is > 0.1f and < 0.9f) partlyCovered++;
            }
        Assert.True(partlyCovered > 50, "the edge is not smooth");

        // The second sphere, 90 m up and out of view, is made only for its lit material. The unlit
        // look used so far would hide wrong normals.
        ball.Materials = AddMesh(Shapes.Sphere(), new(0, 90, 0), new(0.8f, 0.6f, 0.4f, 1)).Materials;
        AddSun(new(30, 0, 0));
        var plain = Render(camera);
        // A negative scale reverses the winding of the triangles, so culling and normals must take
        // it into account. The ball is symmetric and the sun has no sideways part, so the mirrored
        // picture should look like the plain one.
        ball.Transform.LocalScale = new(-1, 1, 1);
        var mirrored = Render(camera);
        for (var y = 0; y < Stage.Height; y += 5)
            for (var x = 0; x < Stage.Width; x += 5) Assert.True(Vector4.Distance(plain[x, y], mirrored[x, y]) < 0.06f, $"{x}, {y}");
    });

    [Theory, InlineData(12f), InlineData(45f), InlineData(80f)]
    public void The_ground_receives_shadows_without_shadow_acne(float height) => Stage.Run(() =>
    {
        Drawing.Surroundings.SkyColor = new(0.4f, 0.4f, 0.4f, 1);
        AddMesh(Shapes.Plane(30), Vector3.Zero, new(0.7f, 0.7f, 0.7f, 1));
        var box = AddMesh(Shapes.Cube(), new(0, 1, 0), Vector4.One);
        // The sun shines toward +X, so the shadows fall to the right and the strip at z = -2.2
        // stays free of them.
        AddSun(new(height, 90, 0));
        var camera = AddCamera(new(0, 5, -7), new(0, 0, 0.5f));
        var picture = Render(camera);

        // No shadow falls on this strip in front of the box.
        var unshadowed = Enumerable.Range(0, 200).Select(i => Gray(ColorAt(camera, picture, new(-2 + i * 0.02f, 0, -2.2f)))).ToArray();
        // Acne would show as dark stripes or dots on evenly lit ground, hence the limit on the
        // spread between the brightest and the darkest of the 200 samples.
        Assert.True(unshadowed.Max() - unshadowed.Min() < 0.02f, $"{unshadowed.Min()} to {unshadowed.Max()}");
        // The box's centre is 1 m above the ground, so its shadow lands 1 / tan(height) to the
        // right: 1 m at 45 degrees, 0.18 m at 80. At 12 degrees it would be 4.7 m away, and only
        // the strip is checked.
        var shadow = new Vector3(1 / MathF.Tan(height * Maths.Radians), 0, 0);
        // Z = -0.4 is still within the shadow, which reaches to -0.5, but near its front edge,
        // where the floating box does not cover the ground from the camera's view.
        if (height > 20) Assert.True(Gray(ColorAt(camera, picture, shadow with { Z = -0.4f })) < unshadowed[0] - 0.15f);
        // The same point must now be as bright as the strip, which shows that the darkness came
        // from the cast shadow and not from the surface or the ambient light.
        box.CastShadows = false;
        if (height > 20) Assert.Equal(unshadowed[0], Gray(ColorAt(camera, Render(camera), shadow with { Z = -0.4f })), 0.03f);
    });

    // In moving pictures, it is solid where at least half of the strands are.
    [Theory]
    [InlineData(false, 1, 1, 1), InlineData(false, 0.7f, 0.6f, 0.85f), InlineData(false, 0.3f, 0.1f, 0.4f), InlineData(false, 0, 0, 0)]
    [InlineData(true, 0.7f, 1, 1), InlineData(true, 0.3f, 0, 0)]
    public void Hair_gets_thinner_with_the_alpha_of_its_vertices(bool isMoving, float alpha, float least, float most) => Stage.Run(() =>
    {
        Quality.Fixed = isMoving ? Quality.Moving : Quality.Still;
        var hair = Shapes.Quad();
        // All vertices get the same alpha, so the expected coverage is the same across the quad.
        hair.Colors = [.. hair.Positions.Select(_ => new Vector4(1, 1, 1, alpha))];
        AddMesh(hair, Vector3.Zero, new(0, 0, 0, 1), "Tovix/Hair");
        var picture = Render(AddCamera(new(0, 0, -1), Vector3.Zero, static c => c.Background = Vector4.One));
        // Black hair on a white background makes one minus the brightness the covered share of a
        // pixel. With 70 of the 100 pixels black and the rest white, the average is 0.7. Averaging
        // is needed because single strands are either there or not.
        var row = Enumerable.Range(Stage.Width / 2 - 50, 100).Select(x => 1 - Gray(picture[x, Stage.Height / 2]));
        Assert.InRange(row.Average(), least - 0.05f, most + 0.05f);
    });

    [Fact]
    public void A_white_surface_facing_the_main_light_renders_white() => Stage.Run(() =>
    {
        Drawing.Surroundings.AmbientIntensity = 0;
        AddMesh(Shapes.Plane(), Vector3.Zero, Vector4.One);
        var sun = AddSun(new(90, 0, 0));
        var camera = AddCamera(new(0, 4, -0.01f), Vector3.Zero);
        // The pixel (160, 100) is the centre of the picture, where the camera looks at the origin.
        Assert.Equal(1, Gray(Render(camera)[160, 100]), 0.01f);
        sun.Intensity = 0.5f;
        // Intensities are linear while the picture holds values encoded for display, so the
        // expected value has to be converted before comparing.
        Assert.Equal(ColorSpace.ToDisplay(0.5f), Gray(Render(camera)[160, 100]), 0.01f);

        // A point light is as bright at one metre, apart from the falloff toward its range.
        sun.Enabled = false;
        var lamp = new SceneObject("lamp").Add<Light>(l =>
        {
            l.Kind = LightKind.Point;
            l.Range = 4;
            l.Intensity = 0.5f;
        });
        lamp.Transform.Position = new(0, 1, 0);
        // At one metre the inverse square of the distance is 1, which leaves only the fade toward
        // the range: 0.5 * (1 - (1/4)^4)^2 = 0.496.
        var full = 0.5f * MathF.Pow(1 - MathF.Pow(1 / 4f, 4), 2);
        Assert.Equal(ColorSpace.ToDisplay(full), Gray(Render(camera)[160, 100]), 0.01f);
        lamp.Kind = LightKind.Spot;
        // The angles span the whole cone. With 40 degrees, the light reaches 20 degrees to either
        // side, which is 0.36 m on the ground 1 m below. The point at 0.5 m is therefore dark,
        // while the centre has the full brightness of the point light.
        lamp.OuterAngle = 40;
        lamp.InnerAngle = 30;
        lamp.Transform.Euler = new(90, 0, 0);
        var spot = Render(camera);
        Assert.Equal(ColorSpace.ToDisplay(full), Gray(spot[160, 100]), 0.01f);
        Assert.Equal(0, Gray(ColorAt(camera, spot, new(0.5f, 0, 0))), 0.01f);
    });

    [Theory, InlineData(LightKind.Spot), InlineData(LightKind.Point), InlineData(LightKind.Directional)]
    public void Additional_lights_cast_shadows(LightKind kind) => Stage.Run(() =>
    {
        Drawing.Surroundings.AmbientIntensity = 0;
        AddMesh(Shapes.Plane(), Vector3.Zero, Vector4.One);
        AddMesh(Shapes.Sphere(), new(0, 0.5f, 0), Vector4.One).Transform.LocalScale = new(0.4f);
        AddSun(new(90, 0, 0)).Intensity = 0.0001f;   // a dim main light, so that the tested light uses the additional shadow maps
        var lamp = new SceneObject("lamp").Add<Light>(l =>
        {
            l.Kind = kind;
            l.Range = 8;
            // A directional light does not fade with distance. The others lose most of their light
            // on the way of almost 3 m to the points measured, so they start brighter.
            l.Intensity = kind == LightKind.Directional ? 1 : 3;
            l.OuterAngle = 90;
            l.Shadows = LightShadows.Hard;
        });
        // The line from here through the ball's centre at (0, 0.5, 0) falls 1.5 m for 1.5 m to the
        // right and meets the ground at x = 0.5, the first point checked. The other two points lie
        // beside the shadow and on the lamp's side of the ball.
        lamp.Transform.Position = new(-1.5f, 2, 0);
        lamp.Transform.LookAt(new(0, 0.5f, 0));
        var camera = AddCamera(new(0, 5, -3), Vector3.Zero);
        var picture = Render(camera);
        Assert.True(Gray(ColorAt(camera, picture, new(0.5f, 0, 0))) < 0.02f);   // in the ball's shadow
        Assert.True(Gray(ColorAt(camera, picture, new(0.5f, 0, 0.6f))) > 0.2f);
        Assert.True(Gray(ColorAt(camera, picture, new(-0.6f, 0, 0))) > 0.2f);
    });

    // Such points are at infinity in its shadow map. Bloom would spread an undefined pixel into a bright square.
    [Fact]
    public void A_spot_light_does_not_light_what_stands_exactly_beside_it() => Stage.Run(() =>
    {
        Drawing.Surroundings.AmbientIntensity = 0;
        var beside = Shapes.Quad();
        beside.Normals = [.. beside.Normals.Select(static _ => Vector3.UnitY)];   // the offset against acne keeps it in the lamp's plane
        AddMesh(beside, Vector3.Zero, Vector4.One);
        AddSun(new(-90, 0, 0));   // from below, so that the tested light uses the additional shadow maps
        var lamp = new SceneObject("lamp").Add<Light>(l =>
        {
            l.Kind = LightKind.Spot;
            l.Shadows = LightShadows.Hard;
        });
        // The lamp is not turned and looks along Z, so the quad in the plane z = 0 has no depth
        // along its axis. Dividing by that zero depth is what could yield undefined values.
        lamp.Transform.Position = new(0, 1, 0);
        new SceneObject("volume").Add<Volume>(v =>
        {
            v.OwnProfile = new();
            var bloom = v.OwnProfile.Get<Bloom>();
            bloom.Active = true;
            bloom.Intensity.Override = true;
            bloom.Intensity.Value = 1;
        });
        var picture = Render(AddCamera(new(0, 0, -3), Vector3.Zero, c => c.Post = true));
        // Expects black in all pixels, so even one undefined pixel fails the test once bloom has
        // spread it. Distinct cuts the bytes down to few values before the assertion visits them.
        Assert.All(picture.Bytes.Where(static (_, i) => i % 4 < 3).Distinct(), static part => Assert.Equal(0, part));
    });

    // Then the shadow maps of both qualities are valid.
    [Fact]
    public void Shadows_do_not_flicker_when_the_view_moves_after_a_still_picture() => Stage.Run(() =>
    {
        AddMesh(Shapes.Plane(), Vector3.Zero, Vector4.One);
        AddMesh(Shapes.Sphere(), new(0, 1, 0), Vector4.One);
        AddSun(new(50, 30, 0)).Intensity = 3;
        var camera = AddCamera(new(0, 2, -2), Vector3.Zero);
        // Renders in both qualities first, so that the switch back to moving finds shadow maps
        // already filled by either.
        Quality.Fixed = Quality.Moving;
        Render(camera);
        Quality.Fixed = Quality.Still;
        Render(camera);
        Quality.Fixed = Quality.Moving;
        var first = Render(camera);
        // Without this, the unchanged view would not be rendered again and the picture would be
        // compared with itself.
        camera.Redraw();
        Assert.Equal(first.Bytes, Render(camera).Bytes);
    });

    // While something moves, the shadows of the objects at rest are kept.
    [Fact]
    public void A_moving_object_takes_its_shadow_along_and_leaves_the_others() => Stage.Run(() =>
    {
        AddMesh(Shapes.Plane(), Vector3.Zero, Vector4.One);
        foreach (var x in new[] { -2, 0, 2 }) AddMesh(Shapes.Cube(), new(x, 1.5f, 1), Vector4.One);
        AddMesh(Shapes.Cube(), new(4, 1.5f, -1), Vector4.One);
        // The sun is overhead, so a cube's shadow lies exactly below it.
        AddSun(new(90, 0, 0)).Intensity = 3;
        var camera = AddCamera(new(0, 4, -8), Vector3.Zero);
        // The still picture's larger shadow map shows the same objects that are at rest later.
        Quality.Fixed = Quality.Still;
        Render(camera);
        Quality.Fixed = Quality.Moving;
        var moving = AddMesh(Shapes.Cube(), new(-2, 1.5f, -1), Vector4.One);
        Render(camera);
        for (var x = -2; x <= 2; x++)
        {
            moving.Transform.Position = new(x, 1.5f, -1);
            var picture = Render(camera);
            bool IsDark(float atX, float atZ) => Gray(ColorAt(camera, picture, new(atX, 0, atZ))) < 0.8f;
            // The first three points lie on the moving cube's track, the others under the cubes at
            // rest. At x = -1 the moving shadow covers -1.5 to -0.5 and none of the first three is
            // dark; at x = 0 only the second is. A shadow left behind would show as an extra true.
            Assert.Equal([x == -2, x == 0, x == 2, true, true, true],
                [IsDark(-2, -1), IsDark(0, -1), IsDark(2, -1), IsDark(-2, 0.7f), IsDark(0, 0.7f), IsDark(2, 0.7f)]);
        }
        // No pixels are compared here. Huge coordinates must merely get through the shadow code
        // without an error, which would fail the test, and so must the return to a normal place.
        foreach (var x in (ReadOnlySpan<float>)[1e12f, 1.5e12f, 0])   // as objects do that are deleted and restored
        {
            moving.Transform.Position = new(x, 1.5f, -1);
            Render(camera);
        }
    });

    [Fact]
    public void Many_objects_that_move_at_once_leave_no_trace() => Stage.Run(() =>
    {
        Quality.Fixed = Quality.Moving;
        var camera = AddCamera(new(0, 0, -8), Vector3.Zero);
        // A grid of 20 by 20 places, 0.25 m apart and centred on the origin: x runs from -9.5 / 4
        // = -2.375 to 2.375. The integer division i / 20 gives the row.
        var places = Enumerable.Range(0, 400).Select(static i => new Vector3(i % 20 - 9.5f, i / 20 - 9.5f, 0) / 4).ToArray();
        // The array is needed: a lazy query would add the 400 objects again each time it is
        // enumerated.
        var cubes = places.Select(place => AddMesh(Shapes.Cube(), place, Vector4.One)).ToArray();
        foreach (var cube in cubes) cube.Transform.LocalScale = new(0.1f);
        Render(camera);
        // The step is larger than a cube's width of 0.1 m, so the old places are uncovered
        // completely, and smaller than the spacing, so that no cube lands on its neighbour's old
        // place.
        foreach (var cube in cubes) cube.Transform.Position += new Vector3(0.12f, 0, 0);
        var changed = Render(camera);
        // Asks for the scene anew, with nothing moving since. Anything left over from the old
        // places in the picture before would make the bytes differ.
        camera.Redraw();
        Assert.Equal(Render(camera).Bytes, changed.Bytes);
    });

    [Fact]
    public void A_bone_that_shows_through_a_wall_reveals_nothing_else_behind_it() => Stage.Run(() =>
    {
        AddMesh(Shapes.Cube(), Vector3.Zero, new(0.8f, 0.2f, 0.2f, 1)).Transform.LocalScale = new(3, 3, 0.1f);
        var hidden = AddMesh(Shapes.Quad(), new(0, 0, 1), Vector4.One, "Tovix/Picture");
        var bone = AddMesh(Shapes.Sphere(), new(0, 0, 2), new(0.2f, 0.2f, 0.8f, 0.5f), "Tovix/Tube");
        // Lets the bone be drawn although the wall is nearer to the camera.
        bone.Materials[0].Set("_ZTest", 8);
        var camera = AddCamera(new(0, 0, -4), Vector3.Zero);
        var before = ColorAt(camera, Render(camera), bone.Transform.Position);
        // The quad stands between the wall and the bone. The bone is half transparent, so a quad
        // that shone through would change the mixed colour; the comparison is exact to catch even
        // a trace.
        hidden.Enabled = false;
        Assert.Equal(ColorAt(camera, Render(camera), bone.Transform.Position), before);
    });

    // The near shadow map covers only small objects close to the camera; shadows of large objects elsewhere come from the far map.
    [Fact]
    public void Large_objects_cast_shadows_outside_the_near_shadow_map() => Stage.Run(() =>
    {
        AddMesh(Shapes.Plane(200), Vector3.Zero, Vector4.One);
        var ball = AddMesh(Shapes.Sphere(), new(0, 0.5f, 11), Vector4.One);
        var wall = AddMesh(Shapes.Cube(), new(0, 2, 6), Vector4.One);
        // The sun falls at 45 degrees toward +Z, so the wall, 4 m high, shades the ground up to
        // about z = 10.25. The point at z = 8 is in its shadow, the one at 11.5 is beyond it.
        wall.Transform.LocalScale = new(20, 4, 0.5f);
        AddSun(new(45, 0, 0));
        // The point behind the wall is sqrt(16 + 144 + 81) = 15.5 m from the camera, slightly more
        // than this distance, whereas the ball's shadow is about 13 m away.
        Drawing.Surroundings.ShadowDistance = 15;
        var camera = AddCamera(new(0, 12, 17), new(0, 0, 9));
        var picture = Render(camera);
        var behind = Gray(ColorAt(camera, picture, new(4, 0, 8)));
        var beyond = Gray(ColorAt(camera, picture, new(4, 0, 11.5f)));
        var ballShadow = Gray(ColorAt(camera, picture, new(0, 0, 12)));   // beyond its contact shadow
        Assert.True(behind < beyond - 0.15f, $"{behind} behind the wall, {beyond} beyond its shadow");
        // Both shadows must be equally dark, whichever map they come from.
        Assert.Equal(behind, ballShadow, 0.03f);
        ball.CastShadows = wall.CastShadows = false;
        Assert.Equal(beyond, Gray(ColorAt(camera, Render(camera), new(4, 0, 8))), 0.03f);
    });

    // Such as a path without points.
    [Fact]
    public void What_has_no_extent_casts_no_shadow() => Stage.Run(() =>
    {
        AddSun(new(45, 0, 0));
        Drawing.Surroundings.Sky = new("Tovix/Sky");
        // The ground does not cast shadows either, so the scene has no caster at all, with or
        // without the path.
        AddMesh(Shapes.Plane(5, cells: 1), Vector3.Zero, Vector4.One).CastShadows = false;
        var camera = AddCamera(new(0, 2, -4), Vector3.Zero);
        var before = Render(camera);
        new SceneObject("path").Add<LineRenderer>();
        Assert.Equal(before.Bytes, Render(camera).Bytes);   // An error in the log would fail the test, too.
    });

    [Theory, InlineData(false), InlineData(true)]
    public void The_shadow_of_a_large_object_has_no_seam_where_the_near_shadow_map_ends(bool isMoving) => Stage.Run(() =>
    {
        AddMesh(Shapes.Plane(30), Vector3.Zero, Vector4.One);
        var roof = AddMesh(Shapes.Cube(), new(0, 5, 0), Vector4.One);
        roof.Transform.LocalScale = new(20, 0.1f, 20);
        AddMesh(Shapes.Sphere(), new(0, 2, 0), Vector4.One);   // The near map ends beside it, between 0.5 and 0.9 m from its centre.
        AddSun(new(90, 0, 0));
        Quality.Fixed = isMoving ? Quality.Moving : Quality.Still;
        // From so low, the camera sees only about half a metre of ground around x = 0.7, which is
        // where the near map ends. All of it lies under the roof, so the row should have a single
        // brightness.
        var picture = Render(AddCamera(new(0.7f, 0.4f, -0.001f), new(0.7f, 0, 0)));
        var shadow = Enumerable.Range(0, Stage.Width).Select(x => Gray(picture[x, Stage.Height / 3])).ToList();
        Assert.True(shadow.Max() - shadow.Min() < 0.02f, $"{shadow.Min()} to {shadow.Max()}");
    });

    // Each tap of the shadow's filter sees the edge in another place.
    [Theory]
    [InlineData(0), InlineData(25)]
    public void The_edge_of_a_shadow_from_far_away_has_no_steps(float yaw) => Stage.Run(() =>
    {
        Drawing.Surroundings.AmbientIntensity = 0;
        AddMesh(Shapes.Plane(30), Vector3.Zero, Vector4.One);
        // The roof is 4 m wide and its centre 2 m to the left, so one edge is right above the
        // origin. Turning both the place and the roof by the same yaw keeps it there while the
        // edge crosses the shadow map's texels at an angle. The height of 14 m makes the edge on
        // the ground wide and soft.
        var roof = AddMesh(Shapes.Cube(), Vector3.Transform(new(-2, 14, 0), Maths.FromEuler(new(0, yaw, 0))), Vector4.One);
        roof.Transform.LocalScale = new(4, 0.1f, 8);
        roof.Transform.Euler = new(0, yaw, 0);
        AddSun(new(90, 0, 0));
        var camera = AddCamera(new(0, 0.4f, -0.001f), Vector3.Zero);
        var picture = Render(camera);
        var edge = Enumerable.Range(0, Stage.Width).Select(x => Gray(picture[x, 100])).Where(static g => g is > 0.3f and < 0.9f).ToList();
        // Counts neighbours of nearly equal brightness. A smooth edge changes from pixel to pixel,
        // whereas steps consist of runs of equal pixels.
        var flat = edge.Zip(edge.Skip(1)).Count(static pair => Math.Abs(pair.First - pair.Second) < 0.006f);
        // More than 20 pixels must belong to the edge, or there would be too little to judge. Of
        // 60 such pixels, 10 flat pairs pass and 11 fail, as the limit is 10.8.
        Assert.True(edge.Count > 20 && flat < 0.18f * edge.Count, $"{flat} of {edge.Count}: {string.Join(" ", edge)}");
    });

    // It is only drawn where it is dark.
    [Fact]
    public void A_thing_darkens_the_ground_of_a_sky_without_an_edge() => Stage.Run(() =>
    {
        Drawing.Surroundings.Sky = new("Tovix/Sky");
        AddMesh(Shapes.Cube(), new(0.3f, 0.5f, 0), Vector4.One);
        var camera = AddCamera(new(0, 4, -0.001f), Vector3.Zero);
        var picture = Render(camera);
        // The row passes in front of the cube, whose near side is at z = -0.5, so it shows only
        // ground.
        var row = (int)camera.ToPixel(new(0, 0, -0.8f)).Y;
        var ground = Enumerable.Range(0, Stage.Width).Select(x => Gray(picture[x, row])).ToArray();
        // The upper limit proves that the cube darkens the ground at all; without it, an evenly
        // white floor would pass the next check.
        Assert.InRange(ground.Min(), 0.5f, 0.95f);
        // Allows neighbours to differ by little more than three of the 255 steps of a byte, so the
        // border of the darkened area cannot be seen as a line.
        Assert.All(ground.Zip(ground.Skip(1)), static pair => Assert.Equal(pair.First, pair.Second, 0.013f));
    });

    [Theory, InlineData(0.2f), InlineData(0.45f)]
    public void A_thing_darkens_what_it_lies_on(float height) => Stage.Run(() =>
    {
        var seat = AddMesh(Shapes.Cube(), new(0, height / 2, 0), Vector4.One);
        seat.Transform.LocalScale = new(1, height, 1);
        var ball = AddMesh(Shapes.Sphere(), default, Vector4.One);
        ball.Transform.LocalScale = new(0.2f);
        var camera = AddCamera(new(0, height + 2, -0.5f), new(0, height, 0));
        float LightWithBallAt(float x)
        {
            ball.Transform.Position = new(x, height + 0.1f, 0);
            // The point is 0.12 m in front of the middle of the seat, just outside the ball's
            // radius of 0.1 m. The pixel stays the same in both calls; only the ball moves.
            var pixel = camera.ToPixel(new(0, height, -0.12f));
            return Render(camera)[(int)pixel.X, (int)pixel.Y].X;
        }
        // At x = -0.4 the ball is still on the seat, so both pictures show the same objects. No
        // light is added, so the difference is in the ambient light alone.
        var (near, far) = (LightWithBallAt(0), LightWithBallAt(-0.4f));
        Assert.True(near < 0.95f * far, $"{near} beside the ball, {far} without it");
    });

    [Fact]
    public void A_painted_floor_receives_the_shadow() => Stage.Run(() =>
    {
        // Makes the shaders in the test assembly known, which must happen before the material asks
        // for one by name.
        Shader.AddFrom(typeof(PictureTests).Assembly);
        var grey = new Material("Tests/FlatSky");
        var flat = new Pixels(8, 4);
        // Fills the picture with opaque mid grey: each fourth byte is alpha. Since the sky has no
        // pattern, brightness differences on the floor come from the ball.
        for (var i = 0; i < flat.Bytes.Length; i++) flat.Bytes[i] = i % 4 == 3 ? (byte)255 : (byte)128;
        var texture = new Texture(flat);
        grey.Set("_MainTex", texture);
        Drawing.Surroundings.Sky = grey;
        var ball = AddMesh(Shapes.Sphere(), new(0, 0.5f, 0), Vector4.One);
        AddSun(new(60, 90, 0));
        var camera = AddCamera(new(0, 4, -4), Vector3.Zero);
        var picture = Render(camera);
        // The floor belongs to the sky; the ball is the only mesh. The sun at 60 degrees toward +X
        // puts the ball's shadow from about x = -0.29 to 0.87, so 0.6 lies in it.
        var under = Gray(ColorAt(camera, picture, new(0.6f, 0, 0)));
        var beside = Gray(ColorAt(camera, picture, new(0, 0, -1.5f)));
        Assert.True(under < beside - 0.1f, $"{under} under the ball, {beside} beside it");
        Quality.Fixed = Quality.Moving;
        var moving = Render(camera);
        foreach (var x in (ReadOnlySpan<float>)[0.6f, -0.3f, -0.5f])   // in the sun's shadow, and where the ball is close to the floor
            Assert.Equal(Gray(ColorAt(camera, picture, new(x, 0, 0))), Gray(ColorAt(camera, moving, new(x, 0, 0))), 0.02f);
        Quality.Fixed = Quality.Still;
        // Without its shadow, the floor at the same place must return to the brightness measured
        // beside the ball.
        ball.CastShadows = false;
        Assert.Equal(beside, Gray(ColorAt(camera, Render(camera), new(0.6f, 0, 0))), 0.01f);
    });

    /// <summary>
    /// Draws a plane at y = 0 as a render feature, not as an object of the scene, so a test can
    /// check how such a drawing combines with the depth of real objects.
    /// </summary>
    sealed class GreenGround : RenderFeature
    {
        readonly Mesh plane = Shapes.Plane();
        readonly Material green = new("Custom/Lines");

        public override void Draw(CameraFrame frame)
        {
            green.Set("_Color", new Vector4(0, 1, 0, 1));
            green.Set("_ZTest", 4);
            frame.Draw(plane, Matrix4x4.Identity, green);
        }
    }

    [Theory]
    [InlineData(0.5f, 0.5f)]    // both stand on the ground
    [InlineData(0.5f, -0.6f)]   // one lies below it
    public void Only_objects_above_the_ground_hide_what_is_drawn_on_it(float left, float right) => Stage.Run(() =>
    {
        var ground = new GreenGround();
        // The list is static and affects later pictures of any test, so the feature is removed
        // again right after the picture, before the assertion can throw.
        Drawing.BuiltInFeatures.Add(ground);
        // The cube's edges are 1 m long: at 0.5 it stands on the ground, and at -0.6 it ends 0.1 m
        // below.
        AddMesh(Shapes.Cube(), new(-1, left, 0), new(1, 0, 0, 1));
        AddMesh(Shapes.Cube(), new(1, right, 0), new(1, 0, 0, 1));
        var camera = AddCamera(new(0, 6, -0.01f), Vector3.Zero);
        var picture = Render(camera);
        Drawing.BuiltInFeatures.Remove(ground);
        bool IsGreen(float x) => ColorAt(camera, picture, new(x, 0, 0)) is var color && color.Y > color.X;
        // A cube below the ground must be covered by green, one above must hide it, and the middle
        // is free. For (0.5, -0.6) this gives false, true, true.
        Assert.Equal([left < 0, true, right < 0], [IsGreen(-1), IsGreen(0), IsGreen(1)]);
    });

    [Fact]
    public void Rendering_is_deterministic() => Stage.Run(() =>
    {
        AddMesh(Shapes.Plane(), Vector3.Zero, new(0.6f, 0.7f, 0.5f, 1));
        var ball = AddMesh(Shapes.Sphere(), new(0, 0.5f, 0), new(0.9f, 0.5f, 0.4f, 1));
        AddSun(new(40, 30, 0));
        var camera = AddCamera(new(0, 2, -4), Vector3.Zero);
        var first = Render(camera);
        ball.Transform.Position = new(1, 0.5f, 0);
        // Makes sure that the ball's move shows in the picture; otherwise equal bytes at the end
        // would prove nothing.
        Assert.NotEqual(first.Bytes, Render(camera).Bytes);
        // The detour through another place and another quality replaces cached shadows and
        // buffers, so the final picture must not depend on what was rendered before it.
        Quality.Fixed = Quality.Moving;
        Render(camera);
        Quality.Fixed = Quality.Still;
        ball.Transform.Position = new(0, 0.5f, 0);
        Assert.Equal(first.Bytes, Render(camera).Bytes);
    });

    [Theory, InlineData("Tovix/Picture", 0f, false), InlineData("Tovix/Picture", 0.8f, false), InlineData("LitTransparent", 0f, true)]
    public void A_moving_picture_has_the_colours_of_the_still_one(string cubeShader, float vignette, bool hasLamp) => Stage.Run(() =>
    {
        AddMesh(Shapes.Plane(), Vector3.Zero, new(0.1f, 0.3f, 0.2f, 1));
        AddMesh(Shapes.Sphere(), new(-0.8f, 0.5f, 0), new(1, 0.6f, 0.3f, 1));   // lit beyond white
        AddMesh(Shapes.Sphere(), new(0, 0.5f, 0.8f), new(0.5f, 0.4f, 0.3f, 1)).Object.Layer = CharacterLayer;
        Drawing.CharacterLayers = 1u << CharacterLayer;
        // The extra 0.01 m of height keeps the cube's bottom from coinciding with the ground,
        // where it would be undecided which surface is in front.
        AddMesh(Shapes.Cube(), new(0.8f, 0.51f, 0), new(0.9f, 0.9f, 1, 0.4f), cubeShader);
        AddSun(new(40, 30, 0), LightShadows.None).Intensity = 3;
        // Neither of the suns casts shadows, so the comparison concerns colours and not the shadow
        // maps of the two qualities.
        if (hasLamp) AddSun(new(20, -50, 0), LightShadows.None);
        var effect = new SceneObject("volume").Add<Volume>(static volume => volume.OwnProfile = new()).OwnProfile!.Get<Vignette>();
        effect.Active = true;
        effect.Intensity.Override = true;
        effect.Intensity.Value = vignette;
        var camera = AddCamera(new(0, 2, -4), Vector3.Zero, static c => c.Post = true);
        camera.Background = new(0.3f, 0.5f, 0.7f, 1);
        camera.Guides += static _ => DrawOverlay(new(0, 0, -1.2f));

        var still = Render(camera);
        Quality.Fixed = Quality.Moving;
        camera.Redraw();
        var differences = still.Bytes.Zip(Render(camera).Bytes, static (a, b) => Math.Abs(a - b)).ToArray();
        // At most 2 % of the bytes may differ by more than 2. At least one must, because two
        // identical pictures would mean that the quality had not changed.
        Assert.InRange(differences.Count(static difference => difference > 2), 1, differences.Length / 50);   // only the edges
    });

    // Of so many triangles, a software renderer gets only those that it will show.
    [Fact]
    public void A_moving_picture_of_many_triangles_has_no_holes() => Stage.Run(() =>
    {
        var ball = Shapes.Sphere(400, 200);
        // The only level of detail is the full mesh, so the moving picture cannot switch to fewer
        // triangles and has to cope with all of them.
        ball.Parts[0].Lods = [ball.Parts[0].Indices];
        AddMesh(ball, -Vector3.UnitX, Vector4.One);
        // The mirrored copy has the opposite winding, so leaving out the triangles that face away
        // must work the other way round for it.
        AddMesh(ball, Vector3.UnitX, Vector4.One).Transform.LocalScale = new(-1, 1, 1);
        var camera = AddCamera(new(0, 0, -4), Vector3.Zero);
        var still = Render(camera);
        Quality.Fixed = Quality.Moving;
        camera.Redraw();
        var differences = still.Bytes.Zip(Render(camera).Bytes, static (a, b) => Math.Abs(a - b)).ToArray();
        Assert.InRange(differences.Count(static difference => difference > 2), 1, differences.Length / 50);   // only the edges
    });

    [Fact]
    public void A_room_is_seen_through_the_back_of_its_front_wall() => Stage.Run(() =>
    {
        var room = Shapes.Cube();
        // Reversing the whole list also reverses the order within each triangle: 0, 1, 2, 3, 4, 5
        // becomes 5, 4, 3, 2, 1, 0. The faces therefore point inward.
        room.Parts = [new([.. room.Parts[0].Indices.Reverse()])];
        AddMesh(room, Vector3.Zero, new(0, 1, 0, 1)).Transform.LocalScale = new(6);
        AddMesh(Shapes.Cube(), Vector3.Zero, new(1, 0, 0, 1));
        // The walls are 3 m from the centre, so the camera is outside the room. Its front wall
        // turns its back and must be left out: the red cube shows in the middle and the green far
        // wall beside it.
        var camera = AddCamera(new(0, 0, -7), Vector3.Zero);
        var picture = Render(camera);
        Assert.True(ColorAt(camera, picture, Vector3.Zero) is { X: > 0.3f, Y: < 0.1f });
        Assert.True(ColorAt(camera, picture, new(1.5f, 0, 0)) is { X: < 0.1f, Y: > 0.3f });
    });

    [Fact]
    public void An_overlay_that_moves_over_a_moving_picture_leaves_no_trace() => Stage.Run(() =>
    {
        Quality.Fixed = Quality.Moving;
        var camera = AddCamera(new(0, 0, -4), Vector3.Zero);
        var place = Vector3.UnitX;
        // The lambda captures the variable, not its value, so the assignment below moves the
        // overlay. The renderer cannot notice such a change, hence the call of InvalidateOverlays.
        camera.Guides += _ => DrawOverlay(place);
        Assert.Equal(0.5f, ColorAt(camera, Render(camera), Vector3.UnitX).X, 0.01f);
        place = -Vector3.UnitX;
        Drawing.InvalidateOverlays();
        var picture = Render(camera);
        // The place that was red before must be exactly black again, so the overlay must not have
        // been blended into the stored scene.
        Assert.Equal(0, ColorAt(camera, picture, Vector3.UnitX).X);
        Assert.Equal(0.5f, ColorAt(camera, picture, place).X, 0.01f);
    });

    /// <summary>
    /// Draws a half transparent red quad, which gives 0.5 on black. Use has to precede Draw because
    /// it selects the material. Call it from a drawing callback such as a camera's Guides.
    /// </summary>
    static void DrawOverlay(Vector3 place)
    {
        var material = new Material("Custom/Lines");
        material.Set("_Color", new Vector4(1, 0, 0, 0.5f));
        Immediate.Use(material);
        Immediate.Draw(Shapes.Quad(), Matrix4x4.CreateTranslation(place));
    }

    [Fact]
    public void A_crowd_is_drawn_more_coarsely_than_one_of_its_members_but_only_in_motion() => Stage.Run(() =>
    {
        var mesh = Shapes.Sphere(100, 50);
        var part = mesh.Parts[0];
        // The levels have 5,000, 2,500 and 1,000 triangles. The coarser ones are merely the
        // beginning of the index list and no complete spheres, which does no harm as the test
        // reads the chosen level, not the picture.
        part.Lods = [part.Indices[..15_000], part.Indices[..7_500], part.Indices[..3_000]];
        var camera = AddCamera(new(0, 0, -2.2f), Vector3.Zero);   // a mesh that fills the picture would keep its level
        // Renders one picture at the given quality and returns the level chosen for the first
        // opaque entry of the camera's draw list. The list exists only after rendering.
        int LevelAt(Quality quality)
        {
            Quality.Fixed = quality;
            Render(camera);
            return Drawing.ListOf(camera)!.Opaque[0].Level;
        }

        AddMesh(mesh, Vector3.Zero, Vector4.One);
        Assert.Equal(0, LevelAt(Quality.Moving));
        // With the first one, 21 spheres are now in the same place. Each is as large in the
        // picture as before, so only their number can explain the coarser level.
        for (var i = 0; i < 20; i++) AddMesh(mesh, Vector3.Zero, Vector4.One);
        Assert.Equal(2, LevelAt(Quality.Moving));
        Assert.Equal(0, LevelAt(Quality.Still));
    });

    [Fact]
    public void At_rest_no_stage_runs() => Stage.Run(() =>
    {
        var ball = AddMesh(Shapes.Sphere(), Vector3.Zero, Vector4.One);
        var hidden = AddMesh(Shapes.Cube(), Vector3.UnitX, Vector4.One);
        var hiddenToo = AddMesh(Shapes.Cube(), Vector3.UnitY, Vector4.One);
        AddSun(new(40, 30, 0));
        var one = AddCamera(new(0, 2, -4), Vector3.Zero);
        var two = AddCamera(new(0, 2, 4), Vector3.Zero);
        // Each camera hides another object for the duration of its own rendering. These switches
        // happen in each rendering and must not count as changes of the scene, or it would never
        // come to rest.
        void Hide(Camera c) => (c == one ? hidden : hiddenToo).Object.Active = false;
        void Show(Camera c) => (c == one ? hidden : hiddenToo).Object.Active = true;
        Drawing.BeginCamera += Hide;
        Drawing.EndCamera += Show;
        try
        {
            // Lets the first pictures be finished before counting starts.
            Stage.Frames(3);
            Stages.Reset();
            Stage.Frames(100);
            Assert.Empty(Stages.All);

            // Rotating one camera renders neither the other camera nor the shadow maps again.
            one.Transform.Turn(Vector3.UnitY, 1);
            Stage.Frames();
            Assert.Equal((1, 0), (Stages.Runs("scene"), Stages.Runs("shadow map")));
            Stage.Frames(10);
            Assert.Equal(1, Stages.Runs("scene"));

            ball.Transform.Position = new(0.01f, 0, 0);
            Stage.Frames(10);
            // Both cameras see the ball, so its move adds two runs to the one from the rotation,
            // and the frames after that add none.
            Assert.Equal(3, Stages.Runs("scene"));

            // Animated content requests its next frame while the current one is being rendered.
            void RequestRedraw(Camera c) { if (c == one) c.Redraw(); }
            Drawing.SceneDrawn += RequestRedraw;
            one.Redraw();
            Stage.Frames(10);
            Drawing.SceneDrawn -= RequestRedraw;
            // The first camera is drawn in all ten frames: 3 + 10 = 13.
            Assert.Equal(13, Stages.Runs("scene"));
            Stage.Frames(10);
            // The last of the ten drawings had already requested another one before the handler
            // was removed, hence one more run.
            Assert.Equal(14, Stages.Runs("scene"));

            // After a command or an input event only the overlays are rendered again.
            Stages.Reset();
            Drawing.InvalidateOverlays();
            Stage.Frames(10);
            Assert.Equal((0, 2), (Stages.Runs("scene"), Stages.Runs("overlays")));
        }
        finally
        {
            // The events are static, so the handlers must go even if an assertion fails; otherwise
            // they would act on the cameras of later tests.
            Drawing.BeginCamera -= Hide;
            Drawing.EndCamera -= Show;
        }
    });

    [SoftwareFact]
    public void A_full_quality_render_follows_motion_and_input_interrupts_it() => Stage.Run(() =>
    {
        Quality.Fixed = null;
        AddMesh(Shapes.Sphere(), Vector3.Zero, Vector4.One);
        var camera = AddCamera(new(0, 2, -4), Vector3.Zero);
        Stage.Frames(2);
        Stages.Reset();
        Stage.Frames(4);
        // After so few frames the refinement has not yet been completed, so the quick picture
        // remains the last one.
        Assert.Equal(0, Stages.Runs("scene"));

        // The refinement begins, is broken off by the key and must start anew later; exactly one
        // completed run is then expected.
        InterruptRefinement();
        Stages.Reset();
        Stage.Frames(30);
        Assert.Equal(1, Stages.Runs("scene"));

        // While a coroutine waits for a capture, the next frame is rendered at full quality.
        camera.Transform.Turn(Vector3.UnitY, 1);
        var captured = false;
        IEnumerator<Wait> Capture()
        {
            yield return Wait.Picture;
            captured = true;
        }
        camera.Start(Capture());
        Stage.Frames();
        Assert.True(captured);
        Stages.Reset();
        Stage.Frames(30);
        // The captured picture already had full quality, so no refinement follows.
        Assert.Equal(0, Stages.Runs("scene"));
    });

    [SoftwareFact]
    public void A_picture_waits_for_new_shaders_but_movements_and_captures_do_not() => Stage.Run(() =>
    {
        const int Objects = 30;
        Quality.Fixed = null;
        var stepMs = ShaderWarmUp.StepMs;
        ShaderWarmUp.StepMs = 0;   // one draw call in each frame
        try
        {
            // Six columns and five rows. As the warm-up takes one draw call per frame, 30 objects
            // keep it busy for at least as many frames as the next step waits.
            for (var i = 0; i < Objects; i++) AddMesh(Shapes.Sphere(), new(i % 6 - 2.5f, 0, i / 6), Vector4.One);
            var lamp = new SceneObject("lamp").Add<Light>(static l => l.Kind = LightKind.Point);
            lamp.Transform.Position = new(0, 2, 0);
            var camera = AddCamera(new(0, 2, -4), Vector3.Zero);
            Stage.Frames(2);
            var moving = camera.Target!.Read();
            Stages.Reset();
            Stage.Frames(Objects);
            Assert.Equal((0, true), (Stages.Runs("scene"), Drawing.RefinementPending));
            // While shaders are being prepared, the earlier picture stays on the target unchanged.
            Assert.Equal(moving.Bytes, camera.Target!.Read().Bytes);

            camera.Transform.Turn(Vector3.UnitY, 1);
            Stage.Frames();
            // The turn is shown at once in a quick picture, although the full quality is still
            // pending.
            Assert.Equal(1, Stages.Runs("scene"));
            Stage.Frames(Objects);
            Assert.Equal(1, Stages.Runs("scene"));
            Stage.Frames(30);
            Assert.Equal((2, false), (Stages.Runs("scene"), Drawing.RefinementPending));
            var still = camera.Target!.Read();

            camera.Redraw();
            camera.Start(Capture());
            Stage.Frames();
            // The capture does not wait: its frame is rendered at full quality at once, and
            // nothing remains to be refined.
            Assert.Equal((3, false), (Stages.Runs("scene"), Drawing.RefinementPending));
            Assert.Equal(still.Bytes, camera.Target!.Read().Bytes);

            lamp.Object.DestroyNow();
            Stage.Frames(Objects / 2);
            // The lamp is gone, but after 15 frames the old picture is still shown, because the
            // changed lighting waits for its shaders.
            Assert.Equal(still.Bytes, camera.Target!.Read().Bytes);
            Stage.Frames(2 * Objects + 30);
            Assert.Equal((5, false), (Stages.Runs("scene"), Drawing.RefinementPending));
            Assert.NotEqual(still.Bytes, camera.Target!.Read().Bytes);
        }
        finally { ShaderWarmUp.StepMs = stepMs; }

        static IEnumerator<Wait> Capture()
        {
            yield return Wait.Picture;
        }
    });

    [Fact]
    public void The_view_moves_on_while_shaders_for_a_lower_resolution_are_compiled() => Stage.Run(() =>
    {
        const int Objects = 10;
        Quality.Fixed = null;
        var stepMs = ShaderWarmUp.StepMs;
        ShaderWarmUp.StepMs = 0;   // one draw call in each frame
        for (var i = 0; i < Objects; i++) AddMesh(Shapes.Sphere(), new(i - 5, 0, 0), Vector4.One);
        var camera = AddCamera(new(0, 2, -4), Vector3.Zero);
        // The test drives this stage itself instead of advancing frames, so each DrawScene call is
        // one step of the warm-up.
        var stage = new CameraStage(camera);
        var reduced = Quality.Moving with { Scale = 0.5f };
        try
        {
            // Draws once at a quality that is complete, which gives the stage something to fall
            // back on while the next one is prepared.
            stage.DrawScene(Quality.Moving);
            for (var i = 0; i < 3; i++)
            {
                camera.Transform.Turn(Vector3.UnitY, 1);
                var before = camera.Target!.Read();
                Assert.True(stage.DrawScene(reduced, canWait: true));
                // The stage still draws at the former quality, but with the new view, as the
                // changed bytes below confirm.
                Assert.Equal((Quality.Moving, true), (stage.Drawn, stage.IsWarmingUp));
                Assert.NotEqual(before.Bytes, camera.Target.Read().Bytes);
            }
            // Three steps were taken above, so these ten are enough for the ten objects, and the
            // stage can change to the reduced scale.
            for (var i = 0; i < Objects; i++) stage.DrawScene(reduced, canWait: true);
            Assert.Equal((reduced, false), (stage.Drawn, stage.IsWarmingUp));
        }
        finally
        {
            ShaderWarmUp.StepMs = stepMs;
            stage.Dispose();
        }
    });

    [Fact]
    public void After_a_rest_the_overlays_change_at_once_and_the_scene_is_refined_again() => Stage.Run(() =>
    {
        Quality.Fixed = null;
        AddMesh(Shapes.Sphere(), Vector3.Zero, Vector4.One);
        AddCamera(new(0, 2, -4), Vector3.Zero);
        Stage.Frames(30);
        // Gives the buffers up while the picture is complete. This alone must not cause any
        // rendering, as the next assertion checks.
        Drawing.ReleaseBuffers();
        Stages.Reset();
        Stage.Frames(30);
        Assert.Equal((0, 0), (Stages.Runs("scene"), Stages.Runs("overlays")));
        Drawing.InvalidateOverlays();
        Stage.Frames();
        Assert.Equal((0, 1), (Stages.Runs("scene"), Stages.Runs("overlays")));
        // Nothing in the scene has changed, but after the release the overlays' picture is
        // followed by a new refinement, which this call interrupts. It needs the count of scene
        // runs to be still 0.
        InterruptRefinement();
        Stage.Frames(30);
        Assert.Equal(1, Stages.Runs("scene"));
    });

    /// <summary>Presses a key while the objects of the next picture are drawn.</summary>
    sealed class KeyPress : RenderFeature
    {
        public bool IsDone { get; private set; }

        public override void Draw(CameraFrame frame)
        {
            // Sends the key only for the first drawing. Sending it in later ones too would
            // interrupt the refinement again and again.
            if (!IsDone) Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.A });
            IsDone = true;
        }
    }

    /// <summary>
    /// Waits until a refinement starts to draw, which triggers the key press, and checks that it
    /// was broken off. The caller must have reset the stage counts, with no scene completed since,
    /// because an interrupted run must leave the count at 0.
    /// </summary>
    static void InterruptRefinement()
    {
        var press = new KeyPress();
        Drawing.BuiltInFeatures.Add(press);
        // The limit of 30 frames makes the test fail in the assertion below, rather than hang, if
        // no refinement ever starts.
        for (var i = 0; i < 30 && !press.IsDone; i++) Stage.Frames();
        Drawing.BuiltInFeatures.Remove(press);
        Assert.Equal((true, 0), (press.IsDone, Stages.Runs("scene")));
        // The key was sent in the middle of a frame, so the input reports it only in the next one.
        // It is then released, so that it does not stay pressed for other tests.
        Stage.Frames(1);
        Assert.True(Input.Pressed(Key.A));
        Input.Send(new() { Kind = InputKind.KeyUp, Key = Key.A });
        Stage.Frames(1);
    }

    [Fact]
    public void Overlays_are_depth_tested_and_preserve_the_scene_depth_also_after_a_rest() => Stage.Run(() =>
    {
        AddMesh(Shapes.Cube(), Vector3.Zero, new(0, 1, 0, 1), "Tovix/Picture");
        var camera = AddCamera(new(0, 0, -3), Vector3.Zero);
        var behind = new Material("Tovix/Picture");
        var before = new Material("Tovix/Picture");
        behind.Set("_Color", new Vector4(1, 0, 0, 1));
        before.Set("_Color", new Vector4(0, 0, 1, 0.5f));
        var quad = Shapes.Quad();
        void Draw(Camera c)
        {
            // The event is raised for cameras in general, not just for this one.
            if (c != camera) return;
            Immediate.Use(behind);
            // The scale must come first in the product. The other way round it would apply to the
            // translation too, and the small quad would be at z = -0.3, inside the cube, instead
            // of at -1 in front of it.
            Immediate.Draw(quad, Matrix4x4.CreateScale(4) * Matrix4x4.CreateTranslation(0, 0, 1));
            Immediate.Use(before);
            Immediate.Draw(quad, Matrix4x4.CreateScale(0.3f) * Matrix4x4.CreateTranslation(0, 0, -1));
        }
        Drawing.SceneDrawn += Draw;
        try
        {
            for (var i = 0; i < 6; i++)
            {
                var picture = Render(camera);
                // The pixels show, from the centre outward, half transparent blue over green, the
                // bare cube, and the red quad where the cube does not hide it.
                Assert.Equal([(0f, 0.5f, 0.5f), (0f, 1f, 0f), (1f, 0f, 0f)],
                    new[] { 160, 195, 260 }.Select(x => (picture[x, 100].X, picture[x, 100].Y, picture[x, 100].Z)),
                    (a, b) => Math.Abs(a.Item1 - b.Item1) + Math.Abs(a.Item2 - b.Item2) + Math.Abs(a.Item3 - b.Item3) < 0.02f);
                // These steps affect the next round's picture: the second and third redraw only
                // the overlays, the fourth and fifth do so after the buffers were released, and
                // the sixth redraws the scene as well. The stored depth must therefore survive
                // overlays and be restored after a release.
                if (i >= 2) Drawing.ReleaseBuffers();
                if (i == 4) camera.Redraw();
                Drawing.InvalidateOverlays();
            }
        }
        finally { Drawing.SceneDrawn -= Draw; }
    });
}
