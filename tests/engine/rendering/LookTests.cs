/*
 * Renders small scenes and checks numbers taken from their pixels, with no stored reference
 * pictures. A test body goes through Run, fills the scene by messages such as AddProp, and usually
 * calls Photograph, which draws one square picture with a temporary camera. Tone and PixelsIn turn
 * that picture into brightness figures, often as a comparison of two pictures that differ in one
 * thing. Rows count from the bottom, so a larger y is higher up. Photograph sets the global
 * Quality.Fixed and leaves it set; tests that read the window instead set it themselves.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

/// <summary>Measures what artists judge in a picture: form in the shade, weight on the floor, clear skies.</summary>
public sealed class LookTests : FigureTest
{
    /// <summary>
    /// Pictures are Size by Size pixels, and index arithmetic such as i % Size and i / Size relies
    /// on that width.
    /// </summary>
    const int Size = 400;

    /// <summary>
    /// The outline effect for pictures taken with lines. Photograph hands this one profile to each
    /// such camera, so a test that changed it would affect the others.
    /// </summary>
    static readonly VolumeProfile? lines = VolumeProfile.Read("lines",
        """{"ToonOutline": {"Intensity": 1, "Width": 10}}""", static _ => null);

    /// <summary>
    /// Searched again at each use, so it needs a lit light in the current scene and throws if there
    /// is none.
    /// </summary>
    static Light Sun => SceneObject.All<Light>().First(static light => light.IsOn);

    [Theory]
    [InlineData(0.3f, 0.4f, 0.12f)]    // calves
    [InlineData(0.65f, 0.8f, 0.07f)]   // dark shorts
    public void A_figure_has_a_range_of_tones_on_its_shadow_side(float bottom, float top, float leastRange) => Run(() =>
    {
        // The pose is fixed first, because the bands given by bottom and top are heights in metres
        // on a standing figure.
        Play("relaxed", actors: AddActor("tomo"));
        var center = Vector3.UnitY * (bottom + top) / 2;
        foreach (var degrees in new[] { -25, 0, 25 })
        {
            // The sun's yaw turns +Z into the horizontal direction in which its light travels. A
            // camera on that side looks back at the unlit half of the figure, and the degrees vary
            // the view a little around it.
            var awayFromSun = Vector3.Transform(Vector3.UnitZ, Maths.AngleAxis(Sun.Transform.Euler.Y + degrees, Vector3.UnitY));
            var picture = Photograph(center + awayFromSun * 3, center, fieldOfView: 15, withSky: false);
            // From 3 m, a view of 15 degrees covers 2 * 3 * tan(7.5°) = 0.79 m. The calves' band
            // of 0.1 m thus takes 50 of the 400 rows, and starts at row 175 so that it is centred.
            var rows = (int)((top - bottom) / 0.79f * Size);
            // Without a sky, only pixels that the figure covers completely have an alpha of 1.
            // This drops the background and the blended edges, which would widen the range.
            float[] tones = [.. PixelsIn(picture, (Size - rows) / 2, rows).Where(static p => p.W == 1).Select(Tone).Order()];
            // The spread between the 15th and 85th percentiles, so that a few very dark or bright
            // pixels can't pass for a range of tones.
            var range = tones[tones.Length * 85 / 100] - tones[tones.Length * 15 / 100];
            Assert.True(range > leastRange, $"{range} at {degrees} degrees");
        }
    });

    [Theory]
    [InlineData("tomo", false), InlineData("mira", false), InlineData("mira", true)]
    public void A_lamp_behind_the_head_does_not_glow_in_the_nostrils(string id, bool isMoving) => Run(() =>
    {
        var nose = Bone(AddActor(id), BonePath.Head).Position + new Vector3(0, 0.04f, 0.12f);
        // Looks up at the nose from below and in front, where light leaking through the head would
        // show in the nostrils.
        Pixels Nose() => Photograph(nose + new Vector3(0, -0.25f, 0.4f), nose, fieldOfView: 11, quality: isMoving ? Quality.Moving : null);
        // Must be taken before the lamp exists, as it is the reference for the brightening.
        var before = Nose();
        Send(Method.CreateLight, new CreateLight { LType = TXLightType.Point });
        Frames();
        var lamp = All<ArchiveLight>().Single(static light => light.thisLight.Kind == LightKind.Point);
        lamp.isShowRangeSubline = false;
        lamp.thisLight.Intensity = 20;
        lamp.Transform.Position = nose + new Vector3(0, 0.2f, -0.8f);
        var lit = Nose();
        // The greatest brightening of a single pixel. An average would hide a glow that fills only
        // the small nostrils.
        var glow = Enumerable.Range(0, Size * Size).Max(i => Tone(lit[i % Size, i / Size]) - Tone(before[i % Size, i / Size]));
        Assert.True(glow < 0.1f, $"{glow}");
    });

    [Fact]
    public void Skin_stands_out_from_the_ground_of_the_default_sky() => Run(() =>
    {
        var shin = Bone(AddActor("tomo"), BonePath.LeftLeg).Position - Vector3.UnitY * 0.15f;
        var picture = Photograph(shin + new Vector3(0, 1, 2), shin, fieldOfView: 30);
        // Red minus blue: positive for skin colours, near zero for greys and negative for bluish
        // ones.
        static float Warmth(Vector4 color) => color.X - color.Z;
        // The camera aims at the shin, so the middle pixel is skin. It looks down, so a pixel near
        // the lower left corner is ground.
        Assert.True(Warmth(picture[Size / 2, Size / 2]) > Warmth(picture[10, 10]) + 0.15f);
    });

    [Fact]
    public void Selecting_a_room_does_not_hide_it_behind_its_outline() => Run(() =>
    {
        AddBackground("room");
        Pixels View() => Photograph(new(-1.1f, 1.45f, 14), new(0.3f, 1.14f, 0), fieldOfView: 42);   // through the back of a wall
        var before = View();
        ExtTransform.SetHighlightShow(Ring.Get.GetGoEntityCom<ArchiveScene>()!.Transform);
        var flash = View();
        var changed = Enumerable.Range(0, Size * Size)
            .Count(i => Vector4.Distance(before[i % Size, i / Size], flash[i % Size, i / Size]) > 0.1f);
        // The lower limit proves that the highlight is drawn at all, the upper one (8000 pixels, 5
        // % of the picture) that it stays a thin outline and does not cover the room.
        Assert.InRange(changed, 100, Size * Size / 20);
    });

    /// <summary>
    /// Goes through four states in order: bare floor, chair in place, chair moved away, and shadows
    /// off with the chair away and back. A null background leaves the scene without a room.
    /// </summary>
    [Theory]
    [InlineData("room")]
    [InlineData(null)]
    public void A_chair_darkens_the_floor_beneath_it_unless_shadows_are_off(string? background) => Run(() =>
    {
        if (background != null) AddBackground(background);
        var place = new Vector3(1.5f, 0, 1.5f);   // outside the room's patch of sunlight
        float Floor() => Tone(Photograph(place + new Vector3(0, 0.3f, -0.8f), place, fieldOfView: 10)[Size / 2, Size / 2]);
        var bare = Floor();
        var chair = AddProp("pro/chair", place);
        AddProp("pro/ball", new(5000, 0, 5000));   // must not spoil the others' shadows
        // The shadow must be visible but soft: it takes between 10 and 40 % of the bare floor's
        // tone.
        Assert.InRange(Floor(), 0.6f * bare, 0.9f * bare);

        // Three metres away the chair no longer reaches this spot, so the tone must return. A
        // shadow that stayed behind would fail here.
        chair.Transform.Position -= Vector3.UnitX * 3;
        Assert.Equal(bare, Floor(), 0.01f);

        Sun.Shadows = LightShadows.None;
        // Measured anew with the chair still away, since switching off shadows may change the
        // floor's tone by itself. Only the chair's return is then under test.
        var unshadowed = Floor();
        chair.Transform.Position = place;
        Assert.Equal(unshadowed, Floor(), 0.01f);
    });

    [Fact]
    public void A_picture_without_a_background_has_no_shadow_on_the_ground() => Run(() =>
    {
        AddProp("pro/chair");
        var betweenGridLines = new Vector3(0.1f, 0, 0.1f);
        // An alpha of 0 means that nothing at all was drawn there, not even a faint shadow over
        // the transparent background.
        Assert.Equal(0, Photograph(new(0, 0.3f, -0.8f), betweenGridLines, fieldOfView: 10, withSky: false)[Size / 2, Size / 2].W);
    });

    [Fact]
    public void No_shadow_hangs_in_the_sky_when_the_view_is_from_below() => Run(() =>
    {
        // The camera is below the floor and looks up through it, at a point where a shadow drawn
        // on the ground plane would be seen from its underside.
        float Sky() => Tone(Photograph(new(0.1f, -0.3f, -0.8f), new(0.1f, 0, 0.1f), fieldOfView: 10)[Size / 2, Size / 2]);
        var bare = Sky();
        AddProp("pro/chair");
        Assert.Equal(bare, Sky(), 0.005f);
    });

    [Fact]
    public void Distant_eyelashes_do_not_sparkle() => Run(() =>
    {
        var head = Bone(AddActor("mira"), BonePath.Head).Position;
        foreach (var distance in new[] { 2f, 3, 4, 5 })
        {
            var picture = Photograph(head + new Vector3(0, 0, distance), head, fieldOfView: 20, withSky: false);
            // Sparkle is a nearly white pixel. Demanding an alpha of 1 leaves out pixels that are
            // partly background.
            Assert.DoesNotContain(PixelsIn(picture, 0, Size), static pixel => pixel is { X: > 0.9f, Y: > 0.9f, Z: > 0.9f, W: 1 });
        }
    });

    [Theory, InlineData("mira"), InlineData("tomo"), InlineData("piko")]
    public void Outlines_show_whether_the_eyes_are_closed(string id) => Run(() =>
    {
        var figure = AddActor(id);
        // The first renderer whose mesh has blend shapes; the others could not close the eyes.
        var skin = figure.Object.AllBelow<SkinnedRenderer>().First(static r => r.Mesh!.Shapes.Count > 0);
        var eye = figure.Object.AllBelow<Transform>().First(static t => t.Object.Name == "LeftEye").Position;
        foreach (var weight in new[] { 0, 100 })
        {
            skin.SetShape("eyeBlinkLeft", weight);
            Pixels View(bool withLines) => Photograph(eye + Vector3.UnitZ, eye, fieldOfView: 17, withLines: withLines);
            var (plain, lined) = (View(false), View(true));
            // The largest share of the tone that lines take away in the middle column, within 25
            // rows from the given one. A tone of 0.6 that drops to 0.3 gives 0.5. Dividing by the
            // plain picture keeps dark skin or lashes from counting as ink.
            float InkFrom(int row) => Enumerable.Range(row, 25).Max(y => 1 - Tone(lined[Size / 2, y]) / Tone(plain[Size / 2, y]));
            // Both have lines on the upper lid, but only closed lids meet below the middle of the eye.
            var (above, below) = (InkFrom(Size / 2), InkFrom(Size / 2 - 25));
            // Comparison binds tighter than == and that tighter than &&, so this reads: ink above,
            // and ink below exactly if the eyes are closed. With weight 0 and 0.1 below, false ==
            // false passes.
            Assert.True(above > 0.3f && below > 0.3f == weight > 0, $"{above} above and {below} below with {weight}");
        }
    });

    [Theory, InlineData("mira"), InlineData("tomo"), InlineData("piko")]
    public void Drawn_hair_has_a_few_lines_behind_the_head(string id) => Run(() =>
    {
        var figure = AddActor(id);
        var crown = figure.Object.AllBelow<Transform>().First(static t => t.Object.Name == "LeftEye").Position + new Vector3(0, 0.03f, 0);
        // Moves from the left eye to the middle of the head, so that the picture is symmetrical.
        crown.X = 0;
        Pixels View(bool withLines) => Photograph(crown - Vector3.UnitZ, crown, fieldOfView: 17, withLines: withLines);
        var (plain, lined) = (View(false), View(true));
        bool HasInk(int x, int y) => Tone(lined[x, y]) < 0.8f * Tone(plain[x, y]);
        const int Inside = Size / 5;   // half the width that no contour reaches
        var middle = Enumerable.Range(Size / 2 - Inside, 2 * Inside);
        // Counts where lines begin: a pixel with ink whose left neighbour has none. A line three
        // pixels wide counts once. The mean over 160 rows must show about one line at least and
        // five at most.
        Assert.InRange(middle.Average(y => middle.Count(x => HasInk(x, y) && !HasInk(x - 1, y))), 0.8, 5);
    });

    [Theory, InlineData("mira"), InlineData("tomo"), InlineData("piko")]
    public void A_drawn_nose_has_a_line_along_its_bridge_unless_it_is_seen_from_the_front(string id) => Run(() =>
    {
        var figure = AddActor(id);
        var eye = figure.Object.AllBelow<Transform>().First(static t => t.Object.Name == "LeftEye").Position with { X = 0 };
        var bridge = eye + new Vector3(0, -0.02f, 0.035f);
        // The strongest ink on the middle row near the bridge, seen from 1 m away after turning
        // the camera by yaw degrees around the head.
        float Ink(float yaw)
        {
            const int Beside = 50;   // pixels, 13 mm
            var from = bridge + Vector3.Transform(Vector3.UnitZ, Maths.AngleAxis(yaw, Vector3.UnitY));
            Pixels View(bool withLines) => Photograph(from, bridge, fieldOfView: 6, withLines: withLines);
            var (plain, lined) = (View(false), View(true));
            return Enumerable.Range(Size / 2 - Beside, 2 * Beside).Max(x => 1 - Tone(lined[x, Size / 2]) / Tone(plain[x, Size / 2]));
        }
        // From the front the line must be absent; from both sides it must be clear, which also
        // catches a line drawn for one side only.
        Assert.InRange(Ink(0), 0, 0.1f);
        Assert.InRange(Ink(40), 0.3f, 1);
        Assert.InRange(Ink(-40), 0.3f, 1);
    });

    [Theory, InlineData("mira"), InlineData("tomo"), InlineData("piko")]
    public void Outlines_are_fine_at_the_mouth_and_chin_of_a_small_face(string id) => Run(() =>
    {
        const float Height = 2;   // metres
        // 0.17 m of the 2 m in view are 34 rows, so the sum below runs down from the eyes over
        // rows 199 to 166.
        const int ToNeck = (int)(0.17f / Height * Size);
        var figure = AddActor(id);
        var eye = figure.Object.AllBelow<Transform>().First(static t => t.Object.Name == "LeftEye").Position with { X = 0 };
        Pixels View(bool withLines) =>
            Photograph(eye + 5 * Vector3.UnitZ, eye, 2 * MathF.Atan(Height / 10) / Maths.Radians, withLines: withLines);
        var (plain, lined) = (View(false), View(true));
        // Adds up ink as a width in pixels: a black pixel counts 1 and one at half its tone 0.5.
        // Faint wide lines and dark narrow ones are thereby judged alike.
        var ink = Enumerable.Range(Size / 2 - ToNeck, ToNeck).Sum(y => 1 - Tone(lined[Size / 2, y]) / Tone(plain[Size / 2, y]));
        Assert.InRange(ink, 0.5f, 3);   // pixels. A contour alone has 4.
    });

    [Theory, InlineData("mira"), InlineData("tomo"), InlineData("piko")]
    public void Outlines_do_not_fill_the_gaps_between_the_fingers_of_a_whole_figure(string id) => Run(() =>
    {
        const float Height = 0.7f;   // metres. The lines are as wide as usual ones in a picture of 2 m.
        var figure = AddActor(id);
        Play("waving", actors: figure);
        var hand = Bone(figure, BonePath.RightHand).Position + Vector3.UnitY * 0.08f;
        Pixels View(bool withLines) =>
            Photograph(hand + Vector3.UnitZ, hand, 2 * MathF.Atan(Height / 2) / Maths.Radians, withSky: false, withLines: withLines);
        // Counts covered pixels in rows 200 to 299 and columns 0 to 249, around the raised hand.
        // PixelsIn starts at the beginning of a row, so the index modulo Size is the column.
        int Covered(Pixels picture) => PixelsIn(picture, Size / 2, Size / 4).Where(static (_, i) => i % Size < Size * 5 / 8)
            .Count(static pixel => pixel.W > 0.5f);
        var (plain, lined) = (View(false), View(true));
        // Outlines must add at least 10 % to the hand's area, or they are missing, and at most 45
        // %, or they close the gaps.
        Assert.InRange(Covered(lined) / (float)Covered(plain), 1.1f, 1.45f);
    });

    [Fact]
    public void Paving_hides_the_grid() => Run(() =>
    {
        // Window pictures do not pass through Photograph, so the quality is fixed here; otherwise
        // it could differ between the two that are compared.
        Quality.Fixed = Quality.Still;
        var lines = Ring.Get.GetGoEntityCom<SceneLine>()!;
        // Takes the same view without and with the grid and reports whether any byte differs. The
        // first call proves that the grid is visible from here, without which the second would
        // mean nothing.
        bool GridShows()
        {
            var camera = LayerCom.Get.cameraDeputy.Transform;
            camera.Position = new(0, 2, 3);
            camera.LookAt(new(0, 0, 1));
            var pictures = Array.ConvertAll([false, true], isShown =>
            {
                lines.showXYZLine = isShown;
                Frames(2);
                return Drawing.ReadWindow().Bytes;
            });
            return !pictures[0].SequenceEqual(pictures[1]);
        }
        Assert.True(GridShows());
        AddBackground("square");
        Assert.False(GridShows());
    });

    [Fact]
    public void The_skyline_is_as_sharp_as_a_figure_and_stars_are_points() => Run(() =>
    {
        const float FieldOfView = 18;   // as many pixels per degree as the default window has
        AssetsCom.Get.AddDefaultSkybox("outdoor_night");
        var land = Photograph(Vector3.UnitY, new(0, 1, -1), FieldOfView);
        // The greatest brightening in column x between a pixel and the one that many rows above
        // it, which finds the edge from dark land to brighter sky.
        float Rise(int x, int rows) => Enumerable.Range(0, Size - rows).Max(y => Tone(land[x, y + rows]) - Tone(land[x, y]));
        // A sharp edge is complete within 2 rows, which gives a ratio near 1. One blurred evenly
        // over 10 rows would give 0.2.
        Assert.InRange(Enumerable.Range(0, Size).Average(x => Rise(x, 2) / Rise(x, 10)), 0.7f, 1.1f);

        var sky = Photograph(Vector3.UnitY, new(0, 2, -1), FieldOfView);
        // Leaves out the 10 lowest and highest rows, so that Above(9) stays inside the picture.
        var brightest = Enumerable.Range(10 * Size, (Size - 20) * Size).MaxBy(i => Tone(sky[i % Size, i / Size]));
        float Above(int rows) => Tone(sky[brightest % Size, brightest / Size + rows]);
        Assert.True(Above(0) > Above(9) + 0.3f, "no star");
        // Three rows above its brightest pixel a star must have faded to the tone of the sky; a
        // blurred one would still glow there.
        Assert.Equal(Above(9), Above(3), 0.02f);
    });

    [Theory]
    [InlineData("room", 250)]
    [InlineData("classroom", 2000)]   // as on a slow machine, or with many figures
    public void A_room_keeps_its_tones_when_it_is_drawn_in_less_detail(string room, int allAbove) => Run(() =>
    {
        AddBackground(room);
        var figure = AddActor("mira");
        var camera = LayerCom.Get.cameraDeputy;
        camera.Transform.Position = new(0, 1.2f, 4);
        // Slightly downward from 4 m away, so that the row at an eighth of the height shows floor
        // and the one at seven eighths shows wall.
        camera.Transform.LookAt(Vector3.UnitY * 0.5f);
        (float Floor, float Wall) Tones(Quality quality)
        {
            Quality.Fixed = quality;
            figure.Transform.Position += 0.01f * Vector3.UnitX;   // so that the shadows are drawn again
            Frames(2);
            var picture = Drawing.ReadWindow();
            float Row(int y) => Enumerable.Range(0, picture.Width).Average(x => Tone(picture[x, y]));
            return (Row(picture.Height / 8), Row(picture.Height * 7 / 8));
        }
        var atRest = Tones(Quality.Still);
        // The moving picture may use simplified meshes, so they must be finished first. Otherwise
        // the comparison could pass without any of them.
        Stage.StepUntil(static () => LodGenerator.Pending == 0);
        var moving = Tones(Quality.Moving with { AllAbove = allAbove });
        Assert.Equal(atRest.Floor, moving.Floor, 0.02f);
        Assert.Equal(atRest.Wall, moving.Wall, 0.02f);
    });

    /// <summary>
    /// Runs a few frames after the message, so that the background is there when the caller takes
    /// its picture.
    /// </summary>
    static void AddBackground(string name)
    {
        Send(Method.AddScene, new AddScene { Id = name, Path = "bg/" + name });
        Frames(5);
    }

    /// <summary>
    /// Draws one picture with a camera made for it and removed again, so calls don't influence each
    /// other except through Quality.Fixed. The view angle is in degrees.
    /// </summary>
    static Pixels Photograph(
        Vector3 from, Vector3 at, float fieldOfView, bool withSky = true, Quality? quality = null, bool withLines = false)
    {
        Quality.Fixed = quality ?? Quality.Still;
        var target = RenderTexture.Take(Size, Size, Format.Byte);
        var camera = new SceneObject("photographer").Add<Camera>();
        camera.Target = target;
        camera.FieldOfView = fieldOfView;
        camera.Post = withLines;
        if (withLines) camera.Add<Volume>(static volume => volume.OwnProfile = lines);
        // Without a sky, pixels that nothing covers keep an alpha of 0. Tests that filter by W
        // depend on this.
        camera.Background = withSky ? Vector4.UnitW : Vector4.Zero;
        // Sees what the main camera sees, minus the layers of light and camera objects, whose
        // markers would disturb the measurements.
        camera.Mask = LayerCom.Get.cameraDeputy.Mask & ~(1u << SceneLayers.Light | 1u << SceneLayers.Camera);
        camera.Transform.Position = from;
        camera.Transform.LookAt(at);
        Drawing.Render(camera);
        // The pixels must be read before the target is released for reuse.
        var picture = target.Read();
        camera.Object.DestroyNow();
        target.Release();
        return picture;
    }

    /// <summary>
    /// Yields whole rows from left to right, beginning at firstRow. Only for pictures that are Size
    /// pixels wide.
    /// </summary>
    static IEnumerable<Vector4> PixelsIn(Pixels picture, int firstRow, int rows) =>
        Enumerable.Range(firstRow * Size, rows * Size).Select(i => picture[i % Size, i / Size]);

    /// <summary>
    /// Brightness from 0 to 1 for colours in that range: the weights add up to 1 and alpha is
    /// ignored. Pure green gives 0.59.
    /// </summary>
    static float Tone(Vector4 color) => Vector4.Dot(color, new(0.3f, 0.59f, 0.11f, 0));

    [Fact]
    public void A_spear_keeps_its_shaft_at_all_levels_of_detail() => Run(() =>
    {
        Send(Method.AddProp, new AddProp { Id = "spear", Path = "pro/spear" });
        WaitFor(Method.SceneSnapshot);
        var meshes = SceneObject.All<MeshRenderer>().Select(static renderer => renderer.Mesh).OfType<Mesh>();
        // The tallest mesh in the scene is taken to be the spear.
        var mesh = meshes.MaxBy(static mesh => mesh.Bounds.Size.Y)!;
        LodGenerator.Request(mesh);
        Stage.StepUntil(static () => LodGenerator.Pending == 0);
        // The cut is made at mid-height, where only the thin shaft is, the part that
        // simplification is likeliest to collapse.
        var height = mesh.Bounds.Center.Y;
        var thickness = ThicknessAt(0);
        for (var level = 1; level <= 3; level++)
            Assert.True(ThicknessAt(level) > thickness / 2, $"{ThicknessAt(level)} of {thickness} m are left at level {level}");

        // Cuts the mesh with a horizontal plane and returns the smaller side of the box around the
        // cut. Level 0 is the full mesh; level n reads Lods[n - 1].
        float ThicknessAt(int level)
        {
            var section = Bounds.Empty;
            foreach (var part in mesh.Parts)
                foreach (var corners in (level == 0 ? part.Indices : part.Lods[level - 1]).Chunk(3))
                    for (var i = 0; i < 3; i++)
                    {
                        var (a, b) = (mesh.Positions[corners[i]], mesh.Positions[corners[(i + 1) % 3]]);
                        // Going round a triangle that crosses the plane, exactly one edge leads
                        // upward through it, so each adds one point. The strict comparison for a
                        // keeps the divisor above zero. With a.Y = 0, b.Y = 4 and height = 1 the
                        // point lies a quarter of the way along.
                        if (a.Y < height && b.Y >= height) section = section.With(Vector3.Lerp(a, b, (height - a.Y) / (b.Y - a.Y)));
                    }
            return Math.Min(section.Size.X, section.Size.Z);
        }
    });
}
