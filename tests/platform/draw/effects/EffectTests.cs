/*
 * Renders small scenes through the camera pipeline and measures the effects in the pixels that
 * come back. Most tests build a Scene inside Stage.Run, draw it plain, switch on an effect with
 * Enable, give it values with Set and draw again; the quotient or difference of the two pictures
 * then shows the effect without the shading of the scene. Scene also sets static state of Quality
 * and Drawing, so a test that changes the quality relies on the next Scene to set it back. Rows of
 * a picture count from the bottom.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

/// <summary>Tests the effects on a scene with a lit box and a character on a plane.</summary>
public class EffectTests
{
    const int CharacterLayer = 9;

    /// <summary>
    /// Owns the camera, its target and the one volume profile that the tests edit. The camera
    /// stands 4 units before the origin and looks along positive z, slightly down: its middle ray
    /// passes y = 1.4 - 0.7 * 3 / 4 = 0.875 at z = -1, where many tests put their things.
    /// </summary>
    sealed class Scene
    {
        public readonly Camera Camera;
        public readonly VolumeProfile Profile = new();
        readonly RenderTexture target;

        public Scene(int width = Stage.Width, int height = Stage.Height)
        {
            target = RenderTexture.Take(width, height, Format.Byte);
            Quality.Fixed = Quality.Still;
            // The layers are a bit mask, so layer 9 becomes the value 512. The capsule is on it
            // and the box and the plane are not, which lets tests tell the treatment of characters
            // from that of other things.
            Drawing.CharacterLayers = 1u << CharacterLayer;
            Drawing.Surroundings.Sky = null;
            Add(Shapes.Cube(), new(-0.8f, 0.5f, 0), 0, new(0.7f, 0.7f, 0.6f, 1));
            Add(Shapes.Capsule(0.3f, 1.6f), new(0.6f, 0.8f, 0), CharacterLayer, new(0.8f, 0.4f, 0.3f, 1));
            Add(Shapes.Plane(20, 1), new(0, 0, 0), 0, new(0.5f, 0.55f, 0.4f, 1));
            new SceneObject("sun").Add<Light>(l =>
            {
                l.Kind = LightKind.Directional;
                l.Intensity = 0.8f;
            }).Transform.Euler = new(40, 30, 0);
            Camera = new SceneObject("camera").Add<Camera>(c =>
            {
                c.Target = target;
                c.Post = true;
                c.FieldOfView = 40;
                c.Background = new(0.5f, 0.6f, 0.8f, 1);
            });
            Camera.Transform.Position = new(0, 1.4f, -4);
            Camera.Transform.LookAt(new(0, 0.7f, 0));
            new SceneObject("volume").Add<Volume>(v => v.OwnProfile = Profile);
        }

        /// <summary>
        /// Gives each thing a material of its own, so that its colour does not reach the others.
        /// The transform is returned for callers that go on to scale or turn the thing, or that
        /// reach its object through it.
        /// </summary>
        public static Transform Add(Mesh mesh, Vector3 at, int layer, Vector4 color)
        {
            var item = new SceneObject("thing") { Layer = layer };
            item.Transform.Position = at;
            var material = new Material("Lit");
            material.Set("_BaseColor", color);
            item.Add<MeshRenderer>(r =>
            {
                r.Mesh = mesh;
                r.Materials = [material];
            });
            return item.Transform;
        }

        /// <summary>
        /// Lets the stage run its frames, which draw the camera, and then reads the texture made in
        /// the constructor. It reads that texture even if the camera's Target has been replaced
        /// since.
        /// </summary>
        public Pixels Draw()
        {
            Stage.Frames();
            return target.Read();
        }

        /// <summary>
        /// Switches the effect on but overrides none of its parameters. Later calls of Profile.Get
        /// with the same type reach the same effect, which is how the tests set further parameters.
        /// </summary>
        public T Enable<T>() where T : VolumeEffect, new()
        {
            var effect = Profile.Get<T>();
            effect.Active = true;
            return effect;
        }
    }

    /// <summary>Two blocks side by side, one of them further away, as parts of a figure.</summary>
    /// <param name="apart">The distance between them before the figure is posed.</param>
    static void AddLimbs(float apart, float outlineGap, float step = 0.01f, bool isHair = false)
    {
        const float Height = 1;   // Lines are thinner at the feet.
        var block = Shapes.Cube();
        var count = block.Positions.Length;
        // The second block is moved by apart in the unposed mesh only. Its bind matrix takes
        // Height + apart away again and both bones are the figure itself, so in the picture the
        // blocks stand level and touch at x = 0. What remains is the depth: 2 * step, halved by
        // the figure's scale, leaves the second block step units further away. The outline shape
        // moves the vertices of the second block up by outlineGap.
        var mesh = new Mesh("limbs")
        {
            Positions =
            [
                .. block.Positions.Select(static p => p + new Vector3(0, Height, 0)),
                .. block.Positions.Select(p => p + new Vector3(1, Height + apart, 2 * step)),
            ],
            Normals = [.. block.Normals, .. block.Normals],
            Parts = [new([.. block.Parts[0].Indices, .. block.Parts[0].Indices.Select(i => i + count)])],
            Skin = new(new ushort[count * 8], new float[count * 8],
                [Matrix4x4.CreateTranslation(0, -Height, 0), Matrix4x4.CreateTranslation(0, -Height - apart, 0)]),
            OutlineShape = new("gap", [.. Enumerable.Range(count, count)], [.. Enumerable.Repeat(new Vector3(0, outlineGap, 0), count)],
                Lines: new Vector2[count]),
        };
        // Each vertex has four bone slots and uses only the first, with full weight. The division
        // gives bone 0 for the first block's vertices and bone 1 for those of the second.
        for (var i = 0; i < count * 2; i++)
        {
            mesh.Skin.Bones[i * 4] = (ushort)(i / count);
            mesh.Skin.Weights[i * 4] = 1;
        }
        var figure = new SceneObject("figure") { Layer = CharacterLayer };
        figure.Transform.Position = new(-0.25f, 1, -1);
        figure.Transform.LocalScale = new(0.5f);
        var material = new Material(isHair ? "Tovix/Hair" : "Lit");
        figure.Add<SkinnedRenderer>(r =>
        {
            r.Mesh = mesh;
            r.Bones = [figure.Transform, figure.Transform];
            r.Materials = [material];
        });
    }

    [Fact]
    public void A_picture_drawn_in_strips_shows_no_seams() => Stage.Run(() =>
    {
        var scene = new Scene();
        Set(scene.Enable<ToonOutline>().Intensity, 1);
        Set(scene.Enable<ToonOutline>().Width, 10);
        Set(scene.Enable<DepthOfField>().FocusDistance, 3);
        Set(scene.Enable<Bloom>().Intensity, 1);
        // A translucent sphere joins the scene, so that the seams are also looked for where
        // blending depends on what was drawn behind.
        Scene.Add(Shapes.Sphere(), new(0, 1.2f, -0.5f), 0, new(1, 1, 1, 0.5f));
        scene.Draw();
        // A translucent quad over the middle of the picture. If a strip drew it twice or left it
        // out, the blue would differ there by far more than the tolerance.
        void DrawOverlay(Camera camera)
        {
            Immediate.Begin(Primitive.Quads);
            Immediate.Color(new(0, 0, 1, 0.5f));
            foreach (var (x, y) in ((float, float)[])[(-1, 0), (-1, 3), (1, 3), (1, 0)]) Immediate.Vertex(new(x, y, -0.2f));
            Immediate.End();
        }
        Drawing.SceneDrawn += DrawOverlay;
        // The event is static, so the handler has to go even if an assertion fails; otherwise it
        // would draw into the pictures of later tests.
        try
        {
            var whole = Draw(scene.Camera, rows: Stage.Height);
            // 31 rows do not divide the height evenly, so the last strip is a smaller one.
            var strips = Draw(scene.Camera, rows: 31);
            // Where corners of triangles are rounded to another fraction of a pixel, single samples differ.
            var different = whole.Bytes.Zip(strips.Bytes).Count(static both => Math.Abs(both.First - both.Second) > 2);
            Assert.True(different < 200, $"{different} values differ");
        }
        finally { Drawing.SceneDrawn -= DrawOverlay; }

        // Drives a CameraStage directly, because only its constructor takes the limit, a number of
        // pixels. With as many rows as the picture has, everything fits at once; with fewer, the
        // picture has to be put together from strips.
        static Pixels Draw(Camera camera, int rows)
        {
            var stage = new CameraStage(camera, rows * Stage.Width);
            Assert.True(stage.DrawScene(Quality.Still));
            stage.Dispose();
            return camera.Target!.Read();
        }
    });

    [Fact]
    public void A_picture_can_be_one_pixel_wide() => Stage.Run(() =>
    {
        var scene = new Scene(1, 64);
        Set(scene.Enable<ToonOutline>().Intensity, 1);
        scene.Draw();   // the driver's errors would fail the test
    });

    [Fact]
    public void A_large_picture_is_given_up_when_the_program_has_to_end() => Stage.Run(() =>
    {
        var scene = new Scene(2048, 2048);
        // A complete picture comes first, so that the count that follows concerns the cancelled
        // one alone.
        scene.Draw();
        Stages.Reset();
        var questions = 0;
        // Only the third question is answered with yes. Code that ignored that answer would hear
        // no from then on, finish the picture and fail the test, because nothing would be thrown.
        Drawing.IsCancelled = () => ++questions == 3;
        try { Assert.Throws<OperationCanceledException>(() => Drawing.Render(scene.Camera)); }
        finally { Drawing.IsCancelled = null; }
        // The exception has to come before the scene stage is counted as run, not after the work
        // is done.
        Assert.Equal(0, Stages.Runs("scene"));
    });

    /// <summary>
    /// The three cases are limbs that are together in the unposed mesh too, limbs that only the
    /// pose brings together, and limbs that only the outline shape parts. Their posed blocks look
    /// alike, so the line has to come from the mesh data and not from the picture.
    /// </summary>
    [Theory, InlineData(0, 0, false), InlineData(1, 0, true), InlineData(0, 0.3f, true)]
    public void Outlines_separate_limbs_that_touch_but_not_folds(float apart, float outlineGap, bool hasLine) => Stage.Run(() =>
    {
        var scene = new Scene();
        AddLimbs(apart, outlineGap);
        var plain = scene.Draw();
        Set(scene.Enable<ToonOutline>().Intensity, 1);
        Set(scene.Profile.Get<ToonOutline>().Width, 10);
        foreach (var quality in new[] { Quality.Still, Quality.Moving })
        {
            Quality.Fixed = quality;
            var drawn = scene.Draw();
            // The blocks meet in the middle of the picture, near column 160, and these twenty
            // columns enclose that place. Dividing by the plain picture removes the shading, so 1
            // means no ink.
            var darkest = Enumerable.Range(150, 20).Min(x => drawn[x, 100].X / plain[x, 100].X);
            // The comparison binds more tightly than the equality: the test is whether being
            // darker than 0.6 agrees with hasLine.
            Assert.True(darkest < 0.6f == hasLine, $"{quality}: {darkest}");
        }
    });

    // Such as a nose, whose line would be a scar if it were as wide as that around the head.
    [Theory, InlineData(0.003f, 0, 0.02f), InlineData(0.02f, 0.1f, 0.35f), InlineData(0.3f, 0.6f, 1.3f),
     InlineData(0.08f, 0.2f, 0.45f, true)]
    public void Skin_that_covers_itself_by_a_little_has_a_fine_line(float step, float minShare, float maxShare, bool isHair = false) =>
        Stage.Run(() =>
    {
        const int size = 1200;
        const float width = 6;
        var scene = new Scene(size, size);
        AddLimbs(apart: 0, outlineGap: 0, step, isHair);
        var plain = scene.Draw();
        Set(scene.Enable<ToonOutline>().Intensity, 1);
        Set(scene.Profile.Get<ToonOutline>().Width, width);
        var drawn = scene.Draw();
        drawn.Save($"step-{step}");
        // Adds up the darkness along the middle row from column 480 to 719. A pixel half covered
        // by ink counts as half, so the sum is the width of the line in pixels.
        var ink = Enumerable.Range(size * 4 / 10, size / 5).Sum(x => 1 - drawn[x, size / 2].X / plain[x, size / 2].X);
        // The width setting is in thousandths of the picture: 6 of them are 7.2 pixels at a size
        // of 1200. Ink of 7.2 pixels therefore gives a share of 1, and the range from 0.1 to 0.35
        // means 0.72 to 2.52 pixels.
        Assert.InRange(1000 * ink / size / width, minShare, maxShare);
    });

    /// <summary>
    /// Each entry places things so that at most one feature crosses the middle fifth of the middle
    /// row, and gives the ink expected there as a multiple of the set width. At a distance of 3
    /// that fifth is about 0.44 units wide, so the outer rims of unit cubes stay outside it.
    /// </summary>
    static readonly Dictionary<string, (Action AddThings, float Share)> linesAcross = new()
    {
        ["two things that touch"] = (() =>
        {
            // The cubes are one unit wide and stand at x = -0.5 and 0.5, so they meet at x = 0
            // with their fronts level.
            for (var i = -1; i <= 1; i += 2) Scene.Add(Shapes.Cube(), new(i * 0.5f, 0.9f, -1), 0, Vector4.One);
        }, 1),
        ["a thing close before another"] = (() =>
        {
            // The large face lies at z = -1.5 and the front of the cube before it at -1.55. The
            // left side of that cube is at x = 0, so a step of 0.05 crosses the measured columns.
            Scene.Add(Shapes.Cube(), new(0, 0.9f, -1), 0, Vector4.One).LocalScale = new(3, 3, 1);
            Scene.Add(Shapes.Cube(), new(0.5f, 0.9f, -1.05f), 0, Vector4.One);
        }, 1.2f),   // it also covers the rim of the nearer one
        ["a hard edge"] = (() => Scene.Add(Shapes.Cube(), new(0, 0.9f, -1), 0, Vector4.One).Euler = new(0, 45, 0), 0.5f),
        ["a string before a face of the same thing"] = (() =>
        {
            var mesh = new Mesh("string");
            // Half widths of the two quads: the wide face and a string of 0.003 units, 0.01 before
            // it. At this distance the string is about half a pixel wide in a picture of 400
            // pixels and about two in one of 1600. It is part of the same mesh and must get no
            // line.
            float[] halfWidths = [1, 0.0015f];
            mesh.Positions = [.. halfWidths.SelectMany(static (x, i) =>
                (Vector3[])[new(-x, -1, -0.01f * i), new(-x, 1, -0.01f * i), new(x, 1, -0.01f * i), new(x, -1, -0.01f * i)])];
            // Vertices 0 to 3 are the face and 4 to 7 the string, with two triangles each.
            mesh.Parts = [new([0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7])];
            mesh.MakeNormals();
            Scene.Add(mesh, new(0, 0.9f, -1), 0, Vector4.One);
        }, 0),
        ["an even face"] = (() => Scene.Add(Shapes.Cube(), new(0, 0.9f, -1), 0, Vector4.One).LocalScale = new(3, 3, 1), 0),
    };

    // In the window as in an exported page.
    public static IEnumerable<object[]> LinesInSizes =>
        from name in linesAcross.Keys from height in new[] { 400, 1600 } select new object[] { name, height };

    /// <summary>
    /// Passes the name of an entry and not the entry itself, so the test cases are told apart by
    /// readable text. The five entries at two heights make ten cases.
    /// </summary>
    [Theory, MemberData(nameof(LinesInSizes))]
    public void Outlines_have_the_same_share_of_small_and_large_pictures(string things, int height) => Stage.Run(() =>
    {
        const float width = 5;
        var scene = new Scene(height, height);
        var (addThings, share) = linesAcross[things];
        addThings();
        var plain = scene.Draw();
        Set(scene.Enable<ToonOutline>().Intensity, 1);
        Set(scene.Profile.Get<ToonOutline>().Width, width);
        var drawn = scene.Draw();
        drawn.Save($"{things}-{height}");
        // Covers the columns from 40 to 60 percent of the picture, 160 to 239 at a height of 400,
        // and so scales with it.
        var ink = Enumerable.Range(height * 4 / 10, height / 5).Sum(x => 1 - drawn[x, height / 2].X / plain[x, height / 2].X);
        // Both sides are in thousandths of the height. A width of 5 means 2 pixels at 400 and 8 at
        // 1600; the tolerance of 1.25 is half a pixel in the small picture.
        Assert.Equal(share * width, 1000 * ink / height, 0.25f * width);
    });

    [Fact]
    public void A_small_picture_has_the_outlines_of_a_large_one() => Stage.Run(() =>
    {
        const int size = 300;
        const int scale = 4;
        var scene = new Scene(size, size);
        // Twelve boxes in four columns and three rows. Their heights grow from 0.02 to 0.35 and
        // each is turned differently, so that lines of many directions and spacings are compared.
        for (var i = 0; i < 12; i++)
        {
            var box = Scene.Add(Shapes.Cube(), new(i % 4 * 0.5f - 0.75f, i / 4 * 0.5f + 0.4f, -1), 0, Vector4.One);
            box.LocalScale = new(0.3f, 0.02f + 0.03f * i, 0.2f);
            box.Euler = new(20, 40 + 3 * i, 7 * i);
        }
        Set(scene.Enable<ToonOutline>().Intensity, 1);
        Set(scene.Profile.Get<ToonOutline>().Width, 5);
        var small = scene.Draw();
        small.Save("boxes-small");
        scene.Camera.Target = RenderTexture.Take(scale * size, scale * size, Format.Byte);
        // The picture is read from the new target here, because Draw would return the small one
        // again.
        Stage.Frames();
        var large = scene.Camera.Target.Read();
        large.Save("boxes-large");
        // Averages the 4 by 4 pixels of the large picture that cover one pixel of the small one.
        // For x = 10 these are the columns 40 to 43.
        float ScaledDown(int x, int y) =>
            Enumerable.Range(0, scale * scale).Average(i => large[x * scale + i % scale, y * scale + i / scale].X);
        // The mean over the whole picture, so single pixels may differ more; a line that is too
        // wide, too thin or missing throughout would raise it.
        var difference = Enumerable.Range(0, size * size)
            .Average(i => MathF.Abs(small[i % size, i / size].X - ScaledDown(i % size, i / size)));
        Assert.True(difference < 0.009f, $"{difference}");
    });

    [Fact]
    public void Outlines_are_as_wide_at_the_border_of_a_picture_as_elsewhere() => Stage.Run(() =>
    {
        const int size = 1200;
        var scene = new Scene(size, size);
        // Looks straight ahead, so that the post runs through the picture at the same distance
        // from bottom to top.
        scene.Camera.Transform.Euler = default;
        var post = Scene.Add(Shapes.Cube(), new(0, 1.4f, -1), 0, Vector4.One);
        // About 2 units are visible in height where the post stands. With 4 it leaves the picture
        // at both ends, and its two sides cross the border.
        post.LocalScale = new(0.5f, 4, 0.5f);
        post.Euler = new(0, 0, 5);
        Set(scene.Enable<ToonOutline>().Intensity, 1);
        Set(scene.Profile.Get<ToonOutline>().Width, 10);
        var drawn = scene.Draw();
        // Counts the dark pixels of a whole row, which holds both sides of the post.
        float InkAt(int y) => Enumerable.Range(0, size).Count(x => drawn[x, y].X < 0.3f);
        // Each line is 10 / 1000 * 1200 = 12 pixels wide, so the two make 24. The rows 1 and 5
        // pixels from the top border are then compared with this one, which is well inside.
        Assert.InRange(InkAt(size - 100), 20, 30);
        Assert.Equal(InkAt(size - 100), InkAt(size - 1), 3f);
        Assert.Equal(InkAt(size - 100), InkAt(size - 5), 3f);
    });

    [Fact]
    public void Wrinkles_that_are_seen_from_the_side_have_no_outlines() => Stage.Run(() =>
    {
        const int columns = 200;
        var cloth = new Mesh("cloth");
        // Vertices come in pairs, the lower one at y = 0 and the upper one at 1.5, with 0.005
        // between columns. The sine has an amplitude of 0.005 and repeats about every 0.2 units,
        // which makes nearly five waves.
        cloth.Positions = [.. Enumerable.Range(0, 2 * columns).Select(static i =>
        {
            var along = i / 2 * 0.005f;
            return new Vector3(along, i % 2 * 1.5f, 0.005f * MathF.Sin(31 * along));
        })];
        // Two triangles join each column to the next. For i = 0 they are 0, 1, 2 and 2, 1, 3.
        cloth.Parts = [new([.. Enumerable.Range(0, columns - 1).SelectMany(static i =>
            (int[])[2 * i, 2 * i + 1, 2 * i + 2, 2 * i + 2, 2 * i + 1, 2 * i + 3])])];
        cloth.MakeNormals();
        var scene = new Scene(1200, 1200);
        scene.Camera.Transform.Euler = default;
        // The waves are at most 0.005 * 31 = 0.155 steep, about 9 degrees, while the turned cloth
        // is still 10 degrees away from the direction of view. The folds therefore come close to
        // covering one another, and depth changes fast from pixel to pixel.
        Scene.Add(cloth, new(-0.2f, 0.9f, -1.5f), CharacterLayer, Vector4.One).Euler = new(0, -80, 0);
        var plain = scene.Draw();
        Set(scene.Enable<ToonOutline>().Intensity, 1);
        Set(scene.Profile.Get<ToonOutline>().Width, 3);
        var drawn = scene.Draw();
        drawn.Save("wrinkles");
        // The background has a blue of 0.8, so the pixels with less blue in this row are those of
        // the cloth.
        var cloths = Enumerable.Range(0, 1200).Where(x => plain[x, 700].Z < 0.6f).ToArray();
        // Ten pixels are cut from each side, because the cloth's own rim may have a line, here 3.6
        // pixels wide.
        var ink = cloths[10..^10].Select(x => 1 - drawn[x, 700].X / plain[x, 700].X).ToArray();
        // The length is checked too, so that the test cannot pass on a cloth that is hardly in the
        // picture.
        Assert.True(ink.Length > 50 && ink.Max() < 0.2f, $"{ink.Length} pixels, {ink.Max()}");
    });

    [Fact]
    public void The_line_along_a_thin_detail_has_no_gaps_in_a_still_picture() => Stage.Run(() =>
    {
        var scene = new Scene();
        // The wire has the colour of the background, so what darkens the picture there is its line
        // and not the wire itself.
        var wire = Scene.Add(Shapes.Cube(), new(0, 1.9f, 0), 0, new(0.5f, 0.6f, 0.8f, 1));
        wire.LocalScale = new(2, 0.006f, 0.006f);   // less than half a pixel
        // The slight slope moves the wire by about 2.6 rows over the hundred columns measured, so
        // it passes between sample positions, where gaps would appear.
        wire.Euler = new(0, 0, 1.5f);
        var plain = scene.Draw();
        Set(scene.Enable<ToonOutline>().Intensity, 1);
        Set(scene.Profile.Get<ToonOutline>().Width, 5);
        var drawn = scene.Draw();
        // Takes the darkest pixel of each column and then the palest of these. One column without
        // a line would bring the result close to 1, however dark the others are.
        var palest = Enumerable.Range(110, 100).Max(x => Enumerable.Range(165, 34).Min(y => drawn[x, y].X / plain[x, y].X));
        Assert.True(palest < 0.8f, $"{palest}");
    });

    [Fact]
    public void Ink_has_no_specks() => Stage.Run(() =>
    {
        const int size = 64;
        var paper = new Pixels(size, size);
        var ink = new Pixels(size, size);
        // The paper is white. In the ink picture, one means ink: a stripe in the columns 10 to 13
        // over the full height and, set after the loop, a single pixel away from it.
        for (var i = 0; i < size * size; i++)
        {
            paper[i % size, i / size] = Vector4.One;
            if (i % size is >= 10 and < 14) ink[i % size, i / size] = Vector4.One;
        }
        ink[40, 32] = Vector4.One;
        // The pen width is a share of the picture, here four of its 64 pixels and so as wide as
        // the stripe.
        Painter.Globals.Set("_Pen", 4f / size);
        var drawn = Outlines.Compose(new Texture(paper), new Texture(ink)).Read();
        // The lone pixel has to vanish, the stripe has to stay dark and the column just beside it
        // has to stay fairly light, so removing specks may neither weaken a line nor widen it.
        Assert.InRange(drawn[40, 32].X, 0.95f, 1);
        Assert.InRange(drawn[11, 32].X, 0, 0.2f);
        Assert.InRange(drawn[14, 32].X, 0.6f, 1);
    });

    // They lie outside it, before other things that are blurred differently.
    [Theory, InlineData(4), InlineData(18)]
    public void Outlines_are_as_sharp_as_their_surface(float aperture) => Stage.Run(() =>
    {
        const int size = 1200;
        var scene = new Scene(size, size);
        // A thin bar one unit before the camera, far nearer than the focus at 3.5. The front of
        // the scene's box is about 3.5 away and therefore in focus.
        var near = Scene.Add(Shapes.Cube(), new(0, 1.5f, -3), 0, Vector4.One);
        near.LocalScale = new(2, 0.08f, 0.08f);
        near.Euler = new(0, 0, 5);
        Set(scene.Enable<DepthOfField>().FocusDistance, 3.5f);
        Set(scene.Profile.Get<DepthOfField>().FocalLength, 100);
        Set(scene.Profile.Get<DepthOfField>().Aperture, aperture);
        var plain = scene.Draw();
        Set(scene.Enable<ToonOutline>().Intensity, 1);
        Set(scene.Profile.Get<ToonOutline>().Width, 3);
        var drawn = scene.Draw();
        drawn.Save($"focused-lines-{aperture}");
        float Darkest(int x, int y, int width, int height) =>
            Enumerable.Range(0, width * height).Min(i => drawn[x + i % width, y + i / width].X / plain[x + i % width, y + i / width].X);
        // The first patch, at the left border, holds the left side of the box. The second, in the
        // upper part of the picture, holds the bar. Sharp ink stays dark, while blur spreads the
        // same ink over more pixels and makes it paler.
        var (sharp, soft) = (Darkest(0, 300, 30, 150), Darkest(0, 900, 700, size - 900));
        Assert.True(sharp < 0.35f && soft > 0.7f, $"{sharp} in focus, {soft} near the camera");
    });

    [Fact]
    public void A_sharp_outline_is_even_where_it_crosses_blurred_ones() => Stage.Run(() =>
    {
        const int size = 1200;
        const float width = 4;
        var scene = new Scene(size, size);
        scene.Camera.Transform.Euler = default;
        // The bar's distance from the camera is the focus distance of 3.5. Its tilt makes its line
        // cross the posts behind it at changing heights.
        var bar = Scene.Add(Shapes.Cube(), new(0, 1.4f, -0.5f), 0, Vector4.One);
        bar.LocalScale = new(4, 0.2f, 0.1f);
        bar.Euler = new(0, 0, 7);
        // Eleven posts 8 units away, well out of focus. They are about 125 pixels apart in the
        // picture, so the 200 columns measured include both posts and the gaps between them.
        for (var i = -5; i <= 5; i++) Scene.Add(Shapes.Cube(), new(i * 0.6f, 1.4f, 4), 0, Vector4.One).LocalScale = new(0.3f, 8, 0.3f);
        Set(scene.Enable<DepthOfField>().FocusDistance, 3.5f);
        Set(scene.Profile.Get<DepthOfField>().FocalLength, 100);
        Set(scene.Profile.Get<DepthOfField>().Aperture, 2);
        Set(scene.Enable<ToonOutline>().Intensity, 1);
        Set(scene.Profile.Get<ToonOutline>().Width, width);
        var drawn = scene.Draw();
        drawn.Save("crossing-lines");
        // The bar has a line above it and one below. Between these columns, only blurred things lie behind.
        int[] inked = [.. Enumerable.Range(500, 200).Select(x => Enumerable.Range(0, size).Count(y => drawn[x, y].X < 0.3f))];
        // Two lines of 4.8 pixels each make 9.6. Each column may have between about 6.7 and 15.4
        // dark pixels, so neither a gap nor a thickening where a post passes behind is accepted.
        var expected = 2 * width * size / 1000;
        Assert.True(inked.Min() > 0.7f * expected && inked.Max() < 1.6f * expected, $"from {inked.Min()} to {inked.Max()} pixels");
    });

    // On a page, nothing lies behind the figures.
    [Fact]
    public void The_edge_of_a_blurred_thing_is_soft_where_nothing_lies_behind_it() => Stage.Run(() =>
    {
        var scene = new Scene(600, 400);
        // With a transparent background, alpha tells how much of a pixel is covered.
        scene.Camera.Background = Vector4.Zero;
        // Counts the partly covered pixels in one row, which is the width of the two edges
        // together. Sharp edges allow at most 4, from smoothing alone; blurred ones need at least
        // 8.
        float Softest(Pixels p) => Enumerable.Range(0, 600).Count(x => p[x, 300].W is > 0.1f and < 0.9f);
        Scene.Add(Shapes.Cube(), new(0, 2.2f, 0), 0, Vector4.One);
        Assert.InRange(Softest(scene.Draw()), 0, 4);
        Set(scene.Enable<DepthOfField>().FocusDistance, 1);
        Set(scene.Profile.Get<DepthOfField>().FocalLength, 100);
        Set(scene.Profile.Get<DepthOfField>().Aperture, 4);
        var drawn = scene.Draw();
        drawn.Save("soft-edge");
        Assert.InRange(Softest(drawn), 8, 80);
    });

    // What lies behind it is blurred much more.
    [Theory, InlineData(30), InlineData(50)]
    public void The_edge_of_a_near_blurred_thing_is_smooth(float focalLength) => Stage.Run(() =>
    {
        const int size = 1200;
        var scene = new Scene(size, size);
        // An opaque black cube whose front is one unit from the camera, slightly nearer than the
        // focus at 1.2. Its turn gives it a slanted edge.
        Scene.Add(Shapes.Cube(), new(0.5f, 1.4f, -2.5f), 0, Vector4.UnitW).Euler = new(0, 0, 30);
        Set(scene.Enable<DepthOfField>().FocusDistance, 1.2f);
        Set(scene.Profile.Get<DepthOfField>().FocalLength, focalLength);
        Set(scene.Profile.Get<DepthOfField>().Aperture, 1);
        var drawn = scene.Draw();
        drawn.Save($"near-edge-{focalLength}");
        // The first dark column from the left. The search throws if a row has none, so the cube
        // has to reach all rows that are asked for, 780 to 1119.
        float EdgeAt(int y) => Enumerable.Range(0, size).First(x => drawn[x, y].Z < 0.5f);
        // On a straight edge, a point lies midway between its neighbours 20 rows below and above.
        // Edges at 400, 410 and 424 give |410 - 412| = 2, which is already too rough.
        var roughness = Enumerable.Range(800, 300).Max(y => Math.Abs(EdgeAt(y) - (EdgeAt(y - 20) + EdgeAt(y + 20)) / 2));
        Assert.True(roughness < 2, $"{roughness}");
    });

    /// <summary>
    /// Marks the parameter as overridden together with its new value. Values stay in the profile
    /// when an effect is switched off, so they are still there when it is enabled again.
    /// </summary>
    static void Set<T>(Param<T> param, T value)
    {
        param.Override = true;
        param.Value = value;
    }

    /// <summary>The largest difference in any channel, from 0 to 255.</summary>
    static int Difference(Pixels a, Pixels b) => a.Bytes.Zip(b.Bytes, (x, y) => Math.Abs(x - y)).Max();

    /// <summary>
    /// The average colour of a rectangle whose lower left corner is x, y; alpha is left out. The
    /// rectangle has to lie within the picture and must not be empty.
    /// </summary>
    static Vector3 Mean(Pixels p, int x, int y, int width, int height)
    {
        var sum = Vector3.Zero;
        for (var i = 0; i < width * height; i++)
        {
            var c = p[x + i % width, y + i / width];
            sum += new Vector3(c.X, c.Y, c.Z);
        }
        return sum / (width * height);
    }

    static float Light(Vector3 c) => (c.X + c.Y + c.Z) / 3;

    /// <summary>
    /// Each entry only activates an effect and sets no parameter, so the picture should stay as it
    /// is.
    /// </summary>
    static readonly Action<Scene>[] activators =
    [
        s => s.Enable<ToonOutline>(),
        s => s.Enable<AnimeLight>(),
        s => s.Enable<MotionBlur>(),
        s => s.Enable<LensDistortion>(),
        s => s.Enable<ChromaticAberration>(),
        s => s.Enable<Bloom>(),
        s => s.Enable<Vignette>(),
        s => s.Enable<WhiteBalance>(),
        s => s.Enable<ColorAdjustments>(),
        s => s.Enable<LiftGammaGain>(),
        s => s.Enable<ShadowsMidtonesHighlights>(),
        s => s.Enable<Tonemapping>(),
        s => s.Enable<ColorLookup>(),
        s => s.Enable<FilmGrain>(),
        s => s.Enable<EnvironmentLook>(),
        s => s.Enable<ShadowLook>(),
        s => s.Enable<CharacterLook>(),
    ];

    [Fact]
    public void An_effect_at_its_defaults_changes_nothing() => Stage.Run(() =>
    {
        var scene = new Scene();
        var plain = scene.Draw();
        foreach (var turnOn in activators)
        {
            // Leaves one effect active at a time, so that a difference can be put down to the
            // effect named in the message.
            foreach (var effect in scene.Profile.Effects) effect.Active = false;
            turnOn(scene);
            var name = scene.Profile.Effects[^1].GetType().Name;
            // The lookup table and the dithering may each be off by one step.
            Assert.True(Difference(plain, scene.Draw()) <= 2, name);
        }
    });

    /// <summary>For each effect: a strong setting, and a check that compares the image without it (a) and with it (b).</summary>
    static readonly (string Name, Action<Scene> Set, Func<Pixels, Pixels, bool> Check)[] strongSettings =
    [
        ("outlines are dark", s =>
        {
            Set(s.Enable<ToonOutline>().Intensity, 1);
            Set(s.Profile.Get<ToonOutline>().Width, 10);
        }, (a, b) => DarkPixels(b) > DarkPixels(a) + 200),
        ("outlines spare characters", s =>
        {
            // The box is in the left half of the picture and the capsule in the right. The check
            // wants many more dark pixels on the left and hardly any more on the right.
            Set(s.Enable<ToonOutline>().Intensity, 1);
            Set(s.Profile.Get<ToonOutline>().Width, 10);
            Set(s.Profile.Get<ToonOutline>().CharacterIntensity, 0);
        },
            (a, b) => DarkPixels(b, 0, 160) > DarkPixels(a, 0, 160) + 150 && DarkPixels(b, 170, 150) < DarkPixels(a, 170, 150) + 30),
        ("light from the top, dark from the bottom", s => Set(s.Enable<AnimeLight>().Intensity, 1),
            (a, b) => Top(b) > Top(a) + 0.05f && Bottom(b) < Bottom(a) - 0.1f),
        ("what is out of focus is soft", s =>
        {
            // The focus is one unit away and the things are about four, so the whole scene should
            // be blurred and the steps between neighbouring pixels should shrink.
            Set(s.Enable<DepthOfField>().FocusDistance, 1);
            Set(s.Profile.Get<DepthOfField>().FocalLength, 100);
            Set(s.Profile.Get<DepthOfField>().Aperture, 2);
        }, (a, b) => Edges(b) < 0.4f * Edges(a)),
        ("what is in focus is sharp", s =>
        {
            // Sets no aperture, so the 2 from the entry before stays in force. The entries share
            // one scene and depend on this order.
            Set(s.Enable<DepthOfField>().FocusDistance, 4);
            Set(s.Profile.Get<DepthOfField>().FocalLength, 50);
        }, (a, b) => Edges(b) > 0.85f * Edges(a)),
        ("barrel", s => Set(s.Enable<LensDistortion>().Intensity, 1), (a, b) => Difference(a, b) > 50 && b[0, 0].W == 1),
        ("fringes have colours", s => Set(s.Enable<ChromaticAberration>().Intensity, 1), (a, b) => Difference(a, b) > 10),
        ("bright parts shine", s =>
        {
            Set(s.Enable<Bloom>().Intensity, 10);
            Set(s.Profile.Get<Bloom>().Threshold, 0.2f);
        }, (a, b) => Light(Mean(b, 0, 0, 320, 200)) > Light(Mean(a, 0, 0, 320, 200)) + 0.05f),
        ("dark corners", s => Set(s.Enable<Vignette>().Intensity, 1),
            (a, b) => Light(Mean(b, 0, 180, 20, 20)) < 0.1f && Difference(a, b) > 50 && MathF.Abs(Center(a) - Center(b)) < 0.03f),
        ("warm", s => Set(s.Enable<WhiteBalance>().Temperature, 100), (a, b) => Warmth(b) > Warmth(a) + 0.15f),
        ("twice as bright", s => Set(s.Enable<ColorAdjustments>().Exposure, 1), (a, b) => Center(b) > 1.2f * Center(a)),
        ("grey", s => Set(s.Enable<ColorAdjustments>().Saturation, -100), (a, b) => MathF.Abs(Warmth(b)) < 0.01f),
        ("lifted", s => Set(s.Enable<LiftGammaGain>().Lift, new(1, 1, 1, 0.5f)), (a, b) => Center(b) > Center(a) + 0.02f),
        ("darker shadows", s => Set(s.Enable<ShadowsMidtonesHighlights>().Midtones, new(1, 1, 1, -1)),
            (a, b) => Center(b) < Center(a) - 0.02f),
        ("inverted by its picture", s => Set(s.Enable<ColorLookup>().Texture, Negative()),
            (a, b) => MathF.Abs(1 - Center(a) - Center(b)) < 0.02f),
        ("grain", s => Set(s.Enable<FilmGrain>().Intensity, 1),
            (a, b) => Difference(a, b) > 15 && MathF.Abs(Center(a) - Center(b)) < 0.02f),
        ("no light from around", s => Set(s.Enable<EnvironmentLook>().Tint, new(0, 0, 0, 1)), (a, b) => Center(b) < Center(a) - 0.03f),
        ("only characters turn blue", s =>
        {
            // Of the two pixels checked, (204, 100) is on the capsule and (110, 80) on the box.
            // The box has to keep exactly its colour.
            Set(s.Enable<CharacterLook>().LerpUsage, 1);
            Set(s.Profile.Get<CharacterLook>().LerpColor, new(0, 0, 1, 1));
        }, (a, b) => b[204, 100].Z > 0.95f && b[204, 100].X < 0.05f && a[110, 80] == b[110, 80]),
    ];

    /// <summary>Counts the dark pixels below the horizon.</summary>
    static int DarkPixels(Pixels p, int x = 0, int width = Stage.Width)
    {
        const int horizon = 115;
        var count = 0;
        for (var i = 0; i < width * horizon; i++) if (p[x + i % width, i / width].X < 0.2f) count++;
        return count;
    }

    /// <summary>
    /// For each column, finds the largest step in red between a pixel and its left neighbour, and
    /// averages these. Sharp outlines of things give large steps; blur spreads a step over several
    /// pixels and lowers the value.
    /// </summary>
    static float Edges(Pixels p) =>
        Enumerable.Range(60, 200).Average(x => Enumerable.Range(40, 120).Max(y => MathF.Abs(p[x, y].X - p[x - 1, y].X)));
    static float Top(Pixels p) => Light(Mean(p, 0, 190, 320, 10));
    static float Bottom(Pixels p) => Light(Mean(p, 0, 0, 320, 10));
    static float Center(Pixels p) => Light(Mean(p, 140, 90, 40, 20));
    /// <summary>
    /// Red minus blue over the whole picture: positive for warm light and zero for grey.
    /// </summary>
    static float Warmth(Pixels p)
    {
        var c = Mean(p, 0, 0, 320, 200);
        return c.X - c.Z;
    }

    /// <summary>
    /// Builds a lookup table of 16 slices side by side, in which red runs along a slice, green up
    /// the rows and blue from slice to slice. For i = 291 the pixel is (35, 1) and the colour is
    /// red 3, green 1, blue 2, as 2 * 16 + 3 = 35. It stores one minus these values over 15: 0.8,
    /// 0.93 and 0.87.
    /// </summary>
    static Texture Negative()
    {
        const int n = 16;
        var strip = new Pixels(n * n, n);
        for (var i = 0; i < n * n * n; i++)
            strip[i % (n * n), i / (n * n)] = new(Vector3.One - new Vector3(i % n, i / (n * n), i / n % n) / (n - 1), 1);
        return new(strip);
    }

    [Fact]
    public void Drawn_skin_has_one_shadow_and_is_flat_otherwise() => Stage.Run(() =>
    {
        var scene = new Scene();
        var ball = Scene.Add(Shapes.Sphere(40, 20), new(0, 0.7f, -1), CharacterLayer, Vector4.One).Object.Get<MeshRenderer>()!;
        ball.Materials = [new("Tovix/Skin")];
        ball.Materials[0].Set("_BaseColor", new Vector4(0.6f, 0.6f, 0.6f, 1));
        // Counts the places along the middle row where the brightness changes noticeably within
        // two pixels. A modelled ball changes along much of the row, a flat one only at the edge
        // of its shadow.
        int Gradient()
        {
            var picture = scene.Draw();
            float At(int x) => Light(picture[x, Stage.Height / 2].AsVector3());
            return Enumerable.Range(Stage.Width / 2 - 40, 100).Count(x => MathF.Abs(At(x + 2) - At(x)) > 0.008f);
        }
        var modelled = Gradient();
        Set(scene.Enable<ToonOutline>().FlatSkin, 1);
        // At least 3 places have to remain, because a ball without any shadow would be flat too.
        Assert.InRange(Gradient(), 3, modelled / 2);
    });

    [Theory, InlineData(60), InlineData(130), InlineData(180), InlineData(230)]
    public void Drawn_cloth_has_light_and_one_tone_of_shade_wherever_the_sun_is(float sunYaw) => Stage.Run(() =>
    {
        const int Tones = 50;
        const int Radius = 30;
        var scene = new Scene();
        // The ball's centre lies on the middle ray of the camera, so the square measured below is
        // centred on it.
        Scene.Add(Shapes.Sphere(80, 40), new(0, 0.875f, -1), CharacterLayer, new(0.6f, 0.6f, 0.6f, 1));
        LightSetup.FindMainLight()!.Transform.Euler = new(40, sunYaw, 0);
        Set(scene.Enable<ToonOutline>().FlatSkin, 1);
        var picture = scene.Draw();
        // A histogram of brightness in steps of 1 / 50. It has one more slot than steps, because a
        // brightness of exactly 1 falls into slot 50.
        var counts = new int[Tones + 1];
        for (var y = -Radius; y < Radius; y++)
            for (var x = -Radius; x < Radius; x++)
                counts[(int)(Tones * Light(picture[Stage.Width / 2 + x, Stage.Height / 2 + y].AsVector3()))]++;
        // Two percent of the 60 by 60 pixels, which is 72. Rarer tones, such as those on the
        // smoothed border of the shade, are ignored.
        const int Few = 4 * Radius * Radius / 50;
        // A tone between two of these numbers counts once.
        Assert.Equal(2, Enumerable.Range(1, Tones).Count(i => counts[i] > Few && counts[i - 1] <= Few));
    });

    /// <summary>
    /// The two cases are mirror images: with the sun on the other side, the shade has to change
    /// sides as well.
    /// </summary>
    [Theory, InlineData(30, -1), InlineData(-30, 1)]
    public void Deep_drawn_folds_have_shade_where_they_turn_away_from_the_sun(float sunYaw, int shadedSide) => Stage.Run(() =>
    {
        const int Near = 1;
        var scene = new Scene();
        var cloth = Scene.Add(Shapes.Quad(), new(0, 0.875f, -1), CharacterLayer, new(0.6f, 0.6f, 0.6f, 1)).Object.Get<MeshRenderer>()!;
        LightSetup.FindMainLight()!.Transform.Euler = new(40, sunYaw, 0);
        Set(scene.Enable<ToonOutline>().FlatSkin, 1);
        float Contrast(float thickness)
        {
            cloth.Mesh = Shapes.Quad();
            // The first component is the place across the fold, zero at the middle of the quad,
            // and the second is the thickness. A new mesh is made for each measurement, so no
            // lines of the one before remain.
            cloth.Mesh.FoldLines = [.. cloth.Mesh.Positions.Select(place => new Vector2(place.X, thickness))];
            var picture = scene.Draw();
            // The pixels compared are one to the left and one to the right of the middle, just
            // beside the fold. The quad is flat, so without shade from the fold they are equally
            // bright.
            float At(int side) => Light(picture[Stage.Width / 2 + side * Near, Stage.Height / 2].AsVector3());
            return At(shadedSide) / At(-shadedSide);
        }
        // A thick fold has to darken its shaded side clearly without turning it black. One with a
        // tenth of the thickness may change the two sides by at most 2 percent.
        Assert.InRange(Contrast(1), 0.3f, 0.85f);
        Assert.InRange(Contrast(0.1f), 0.98f, 1.02f);
    });

    [Fact]
    public void A_strong_lamp_does_not_burn_out_the_colours_of_a_drawing() => Stage.Run(() =>
    {
        var scene = new Scene();
        Scene.Add(Shapes.Sphere(40, 20), new(0, 0.7f, -1), CharacterLayer, new(0.8f, 0.3f, 0.2f, 1));
        new SceneObject("lamp").Add<Light>(static l =>
        {
            l.Kind = LightKind.Point;
            l.Range = 10;
            l.Intensity = 100;
        }).Transform.Position = new(0, 0.7f, -3);
        // Blue over red. The ball's own colour has 0.2 / 0.8 = 0.25, and a burnt-out pixel
        // approaches 1 as its channels reach their limit.
        float Paleness()
        {
            var pixel = scene.Draw()[Stage.Width / 2, Stage.Height / 2];
            return pixel.Z / pixel.X;
        }
        var photo = Paleness();
        Set(scene.Enable<ToonOutline>().FlatSkin, 1);
        Assert.InRange(Paleness(), 0, 0.9f * photo);
    });

    [Fact]
    public void A_drawing_of_unpainted_skin_shows_its_dark_paint_only() => Stage.Run(() =>
    {
        var scene = new Scene();
        // Hides the method of the same name within this test. It draws a ball whose vertices all
        // have the given paint and removes it again, so that each picture holds one ball only.
        float Light(Vector4 paint)
        {
            var mesh = Shapes.Sphere(40, 20);
            mesh.Colors = [.. mesh.Positions.Select(_ => paint)];
            var ball = Scene.Add(mesh, new(0, 0.7f, -1), CharacterLayer, Vector4.One).Object;
            ball.Get<MeshRenderer>()!.Materials = [new("Tovix/Skin")];
            // With this at zero, the paint in the vertex colours should not show in an ordinary
            // picture.
            ball.Get<MeshRenderer>()!.Materials[0].Set("_Paint", 0f);
            var light = Center(scene.Draw());
            ball.DestroyNow();
            return light;
        }
        var (brow, lip) = (new Vector4(0.4f, 0.3f, 0.2f, 0), new Vector4(0.8f, 0.6f, 0.5f, 0));
        // Without the drawing style both paints give the same brightness. With it, the darker brow
        // has to stand out from the lip, to at most 0.6 of its brightness.
        Assert.Equal(Light(lip), Light(brow), 0.01f);
        Set(scene.Enable<ToonOutline>().FlatSkin, 1);
        Assert.InRange(Light(brow) / Light(lip), 0, 0.6f);
    });

    [Fact]
    public void Each_effect_has_its_visible_result() => Stage.Run(() =>
    {
        var scene = new Scene();
        var plain = scene.Draw();
        plain.Save("effect-plain");
        var failed = new List<string>();
        // Failures are collected, so one run names all the effects that miss their check. Only the
        // active state is reset between entries; parameter values carry over to the next entry
        // that uses the same effect.
        foreach (var (name, set, check) in strongSettings)
        {
            foreach (var effect in scene.Profile.Effects) effect.Active = false;
            set(scene);
            var picture = scene.Draw();
            picture.Save("effect-" + name);
            if (!check(plain, picture)) failed.Add(name);
        }
        Assert.Empty(failed);
    });

    // With the settings of the wide-angle, the fisheye and the panorama lens, and pincushion distortion.
    [Theory, InlineData(0.37f, 1.23f, 1), InlineData(0.85f, 1, 1), InlineData(0.5f, 1, 0), InlineData(-0.6f, 1, 1)]
    public void A_lens_moves_pixels_and_overlays_with_the_picture(float intensity, float scale, float vertical) => Stage.Run(() =>
    {
        var scene = new Scene(600, 400);
        var lens = scene.Enable<LensDistortion>();
        Set(lens.Intensity, intensity);
        Set(lens.Scale, scale);
        Set(lens.Vertical, vertical);
        var camera = scene.Camera;
        // A world point 3 units away that the lens shows at this pixel. It lies well off the
        // middle at (300, 200), where the distortion is noticeable; converting it back has to give
        // the same pixel.
        var place = camera.ToWorld(new(480, 330), 3);
        Assert.Equal(new Vector2(480, 330), camera.ToPixel(place).AsVector2(), new NearEquality(0.05f));
        var plain = scene.Draw();
        Scene.Add(Shapes.Sphere(), place, 0, new(1, 0, 0, 1)).LocalScale = new(0.05f);
        AssertSeen(scene.Draw());

        camera.Guides += camera =>
        {
            Immediate.Begin(Primitive.Triangles, Space.Screen);
            Immediate.Color(new(0, 1, 0, 1));
            var middle = camera.ToPixel(place).AsVector2();
            // The offsets add up to zero, so the triangle's centre is the pixel itself. Screen
            // space wants shares of the picture, hence the division by its size.
            foreach (var corner in new Vector2[] { new(-5, -4), new(5, -4), new(0, 8) })
                Immediate.Vertex(new((middle + corner) / camera.SizePx, 0));
            Immediate.End();
        };
        camera.Redraw();
        AssertSeen(scene.Draw());

        // Takes the middle of all pixels that differ from the plain picture, measured at pixel
        // centres. If nothing changed, the division by zero gives a value that equals nothing
        // within the tolerance, and the assertion fails.
        void AssertSeen(Pixels drawn)
        {
            var changed = new List<Vector2>();
            for (var i = 0; i < 600 * 400; i++)
                if ((drawn[i % 600, i / 600] - plain[i % 600, i / 600]).Length() > 0.3f) changed.Add(new(i % 600 + 0.5f, i / 600 + 0.5f));
            Assert.Equal(new Vector2(480, 330), changed.Aggregate((a, b) => a + b) / changed.Count, new NearEquality(1.5f));
        }
    });

    sealed class NearEquality(float pixels) : IEqualityComparer<Vector2>
    {
        public bool Equals(Vector2 a, Vector2 b) => Vector2.Distance(a, b) < pixels;
        /// <summary>
        /// Places within a tolerance have no hash in common that could be computed from one of
        /// them, so a constant keeps equal ones together.
        /// </summary>
        public int GetHashCode(Vector2 v) => 0;
    }

    [Fact]
    public void Bloom_is_as_bright_in_motion_as_at_rest() => Stage.Run(() =>
    {
        var scene = new Scene();
        Set(scene.Enable<Bloom>().Intensity, 3);
        Set(scene.Profile.Get<Bloom>().Threshold, 0.3f);
        var atRest = scene.Draw();
        // Only the quality changes between the pictures; the scene and the settings stay. The top,
        // middle and bottom are compared, so a glow that is equally strong but reaches less far is
        // noticed too.
        Quality.Fixed = Quality.Moving;
        var moving = scene.Draw();
        moving.Save("effect-moving-bloom");
        Assert.Equal(Top(atRest), Top(moving), 0.02f);
        Assert.Equal(Center(atRest), Center(moving), 0.02f);
        Assert.Equal(Bottom(atRest), Bottom(moving), 0.02f);
    });

    [Fact]
    public void A_larger_picture_is_as_soft_as_the_view()
    {
        const int width = 80;
        // Averages each block of scale by scale pixels into one colour. Both sizes therefore give
        // 80 colours per row and can be compared one by one, although the pictures have 160 and
        // 800 columns.
        static Vector3[] Blocks(int scale)
        {
            var scene = new Scene(scale * width, scale * Stage.Height);
            Set(scene.Enable<DepthOfField>().FocusDistance, 20);
            Set(scene.Profile.Get<DepthOfField>().FocalLength, 300);
            Set(scene.Profile.Get<DepthOfField>().Aperture, 1);
            var picture = scene.Draw();
            picture.Save($"focus-{scale}");
            return [.. from i in Enumerable.Range(0, width * Stage.Height)
                       select Mean(picture, i % width * scale, i / width * scale, scale, scale)];
        }

        Vector3[] view = [];
        Vector3[] larger = [];
        // Each size has a run of its own, because a second scene would add its things to those of
        // the first. The results leave the runs through the captured variables.
        Stage.Run(() => view = Blocks(2));
        Stage.Run(() => larger = Blocks(10));
        var difference = view.Zip(larger, Vector3.Distance).Max();
        Assert.True(difference < 0.06f, $"{difference}");
    }

    [Fact]
    public void A_larger_picture_is_as_grainy_as_the_view()
    {
        const int rows = 800;
        static float Roughness(int scale)
        {
            var scene = new Scene(scale * 40, scale * rows);
            Set(scene.Enable<FilmGrain>().Intensity, 1);
            var picture = scene.Draw();
            picture.Save($"grain-{scale}");
            // Takes the top 40 rows of blocks, where there is only background, so that the
            // differences in tone come from the grain.
            float[] sky = [.. from i in Enumerable.Range(0, 40 * 40)
                              select Light(Mean(picture, i % 40 * scale, (rows - 1 - i / 40) * scale, scale, scale))];
            var mean = sky.Average();
            return sky.Average(tone => MathF.Abs(tone - mean));
        }

        float view = 0;
        float larger = 0;
        Stage.Run(() => view = Roughness(1));
        Stage.Run(() => larger = Roughness(4));
        // If the grain were one pixel in size in both pictures, averaging 4 by 4 independent
        // pixels would leave about a quarter of the roughness. At least 0.6 is asked for, so the
        // grain has to grow with the picture.
        Assert.InRange(larger, 0.6f * view, view);
    }

    [Fact]
    public void Motion_blur_ends_when_the_camera_stops() => Stage.Run(() =>
    {
        var scene = new Scene();
        Set(scene.Enable<MotionBlur>().Intensity, 1);
        // Gives the effect an earlier camera position to compare with. The next picture follows a
        // move and the one after it has none, so only the first of the two may be blurred.
        scene.Draw();
        scene.Camera.Transform.Position += new Vector3(0.3f, 0, 0);
        var moving = scene.Draw();
        var rest = scene.Draw();
        moving.Save("effect-moving");
        Assert.True(Edges(moving) < 0.85f * Edges(rest), $"{Edges(moving)}, at rest {Edges(rest)}");
    });

    [Fact]
    public void Corners_are_darker_with_occlusion() => Stage.Run(() =>
    {
        var scene = new Scene();
        var plain = scene.Draw();
        // Occlusion is a feature of the renderer and not a volume effect, so it is looked up by
        // name and switched directly. It is switched off before the first assertion, so a failure
        // there does not leave it on for later tests.
        var occlusion = Drawing.Feature("ScreenSpaceAmbientOcclusion")!;
        occlusion.Active = true;
        var dark = scene.Draw();
        occlusion.Active = false;
        Assert.True(Difference(plain, dark) > 15);
        Assert.True(Difference(plain, scene.Draw()) <= 1);
        // Occlusion may only take light away. One step of 255 is allowed for rounding.
        for (var i = 0; i < plain.Bytes.Length; i++) Assert.True(dark.Bytes[i] <= plain.Bytes[i] + 1);
    });
}
