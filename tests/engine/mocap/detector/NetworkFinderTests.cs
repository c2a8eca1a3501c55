/*
 * Checks the finder, with the shipped networks, against figures that are posed in a rendered
 * scene, where the true joints are known. A test poses and places its actors, aims a camera and
 * hands the photograph to the finder. FindAfresh makes each answer independent of the one before,
 * while repeated calls of Find with the seconds between pictures test how a person is followed
 * over time. FindInPhotograph takes a single picture. Bodies are mostly judged by the mean angle
 * between true and found limbs, faces by their expression weights or by the direction from cheek
 * to cheek.
 */
using System.Numerics;
using RuruzAdi;
using RuruzAdi.Vision;
using Tovix.Benchmarks;
using Tovix.Platform;
using Tovix3;
using Xunit;
using Xunit.Abstractions;
using static Tovix.Benchmarks.Studio;

namespace Tovix.Tests;

/// <summary>
/// The measured values are mostly written out before they are asserted, so that a failing run still
/// shows by how much a limit was missed.
/// </summary>
public sealed class NetworkFinderTests(ITestOutputHelper output) : StudioTest
{
    [WeightsFact]
    public void A_waving_figure_is_found_from_several_sides_and_an_empty_scene_gives_nothing() => Run(() =>
    {
        using var finder = CreateFinder();
        var mira = AddActor();
        Play("waving", actors: mira);
        var errors = new List<float>();
        foreach (var degrees in new[] { -30, 0, 30 })
        {
            var camera = AimAtBody(mira, degrees);
            // Here the finder has to forget the last angle first. Otherwise a body followed from
            // the previous side could influence this one.
            errors.AddRange(LimbErrors(TruePoints(mira, camera), FindAfresh(finder, Photograph(camera)).Body!));
        }
        output.WriteLine($"Mean limb error: {errors.Average()} degrees");
        // Three sides with eight limbs each give 24 errors. Without this check, an average over
        // fewer limbs could pass unnoticed.
        Assert.Equal(3 * 8, errors.Count);
        Assert.InRange(errors.Average(), 0, 15);

        // The camera looks at a point 50 m in front of the figure, and from the side, so the
        // figure at the origin is not in view.
        var away = Aim(mira, new(0, 1, 50), distance: 3, degrees: 90);
        Assert.True(FindAfresh(finder, Photograph(away)).IsEmpty);
    });

    [WeightsFact]
    public void A_face_is_read_with_its_smile_brows_and_eyelids() => Run(() =>
    {
        using var finder = CreateFinder();
        var tomo = AddActor("tomo");
        var camera = Aim(tomo, Bone(tomo, BonePath.Head).Position + new Vector3(0, 0.06f, 0), distance: 0.9f, degrees: 10);
        // The neutral face is checked before any shape is set. A reading that is high for every
        // face would otherwise pass the checks below.
        Assert.DoesNotContain(Read(), static shape => shape.Value > 0.5f);
        // The first name is the shape that must be read, on both sides. The list is what the
        // figure shows, sometimes with a second shape that may disturb the reading but is not
        // itself checked.
        Shows("mouthSmile", ("mouthSmile", 90));
        Shows("mouthFrown", ("mouthFrown", 90), ("browUp", 40));
        Shows("browUp", ("browUp", 90), ("jawOpen", 45));
        Shows("eyeBlink", ("eyeBlink", 100), ("mouthSmile", 50));

        void Shows(string expected, params (string Shape, float Weight)[] face)
        {
            // The jaw has a single shape, the others have one for each side: ("browUp", 90)
            // becomes browUpLeft and browUpRight with 90 each. The figure's weights go up to 100,
            // while those that are read back end at 1.
            tomo.rig.mpr.SetWeights(face.SelectMany(static f => f.Shape == "jawOpen"
                ? [KeyValuePair.Create(f.Shape, f.Weight)]
                : new[] { "Left", "Right" }.Select(side => KeyValuePair.Create(f.Shape + side, f.Weight))).ToDictionary());
            var read = Read();
            output.WriteLine($"{expected}: {string.Join(", ", read.Where(static shape => shape.Value > 0.05f))}");
            Assert.InRange(read[expected + "Left"], 0.4f, 1);
            Assert.InRange(read[expected + "Right"], 0.4f, 1);
        }
        IReadOnlyDictionary<string, float> Read() => finder.FindInPhotograph(Photograph(camera, 1280, 960)).Expression!.Weights;
    });

    [WeightsFact]
    public void The_face_of_a_photographed_head_that_hangs_is_read() => Run(() =>
    {
        using var finder = CreateFinder();
        var tomo = AddActor("tomo");
        Bone(tomo, BonePath.Neck).Turn(Vector3.UnitZ, 50);
        Bone(tomo, BonePath.Head).Turn(Vector3.UnitZ, 50);
        // The camera aims at the upper spine instead of the head, so the hanging face is not in
        // the middle of the picture. Only the presence of an expression is asserted, not its
        // values.
        var camera = Aim(tomo, Bone(tomo, BonePath.Spine2).Position, distance: 1.5f, degrees: 0);
        Assert.NotNull(finder.FindInPhotograph(Photograph(camera, 1280, 960)).Expression);
    });

    [WeightsFact]
    public void The_large_person_in_front_is_found_and_not_a_whole_one_behind() => Run(() =>
    {
        using var finder = CreateFinder();
        var front = AddActor();
        var behind = AddActor("tomo");
        behind.Transform.Position = new(-0.9f, 0, -2.5f);
        var chest = Bone(front, BonePath.Spine2).Position;
        var picture = Photograph(Aim(front, chest with { X = -0.15f }, distance: 1.2f, degrees: 0));
        Assert.Equal(0, finder.FindInPhotograph(picture).Body![LandmarkIds.Pose.LEFT_KNEE].Visibility, 1f);
        // The same view without the front figure shows that the one behind can be found as a whole
        // person, down to the knee. So it is a real rival in the picture before.
        front.Object.Active = false;
        picture = Photograph(Aim(front, chest with { X = -0.15f }, distance: 1.2f, degrees: 0));
        Assert.Equal(1, finder.FindInPhotograph(picture).Body![LandmarkIds.Pose.LEFT_KNEE].Visibility);
    });

    /// <summary>The network mixes up people who stand so close together.</summary>
    [WeightsFact]
    public void Of_several_people_the_one_in_the_middle_is_copied_without_limbs_of_the_others() => Run(() =>
    {
        const float MetersApart = 0.45f;
        using var finder = CreateFinder();
        ArchiveActor[] people = [AddActor(), AddActor("tomo"), AddActor(), AddActor("tomo"), AddActor()];
        foreach (var (i, pose) in new[] { "handsOnHips", "crying", "cheering", "waving", "armsCrossed" }.Index())
        {
            Play(pose, actors: people[i]);
            // The five stand at x = -0.9, -0.45, 0, 0.45 and 0.9 m, which puts the third, with
            // index 2, in the middle. The camera aims at that one.
            people[i].Transform.Position = new((i - 2) * MetersApart, 0, 0);
        }
        var camera = Aim(people[2], new(0, 0.95f, 0), distance: 3.4f, degrees: 0);
        var body = finder.FindInPhotograph(camera.Photograph(960, 540, Quality.Still)).Body!;
        // The one body found is compared with all five people. Only the error against the middle
        // one is asserted. The others help to see whose limbs got mixed in when it fails.
        var errors = Array.ConvertAll(people, person => LimbErrors(TruePoints(person, camera), body).Average());
        output.WriteLine($"Mean limb errors, as each of them: {string.Join(", ", errors)}");
        Assert.InRange(errors[2], 0, 20);
    });

    [WeightsFact]
    public void Somebody_upside_down_is_found_in_a_photograph() => Run(() =>
    {
        using var finder = CreateFinder();
        var mira = AddActor();
        foreach (var pose in new[] { "cheering", "running" })
        {
            Play(pose, actors: mira);
            var camera = AimAtBody(mira, 20);
            // Rolls the camera about its own line of sight, so the figure stays in the middle but
            // stands on its head in the picture. The true points are taken through the same rolled
            // camera and so still match.
            camera.Transform.Rotation *= Maths.AngleAxis(180, Vector3.UnitZ);
            var picture = camera.Photograph(quality: Quality.Still);
            var errors = LimbErrors(TruePoints(mira, camera), finder.FindInPhotograph(picture).Body!).ToArray();
            output.WriteLine($"{pose}: mean limb error: {errors.Average()} degrees");
            Assert.Equal(8, errors.Length);
            Assert.InRange(errors.Average(), 0, 20);
        }
    });

    /// <summary>They walk past each other, and the one in front hides the other for a moment.</summary>
    [WeightsFact]
    public void Somebody_who_passes_behind_another_is_followed_and_not_mixed_up() => Run(() =>
    {
        using var finder = CreateFinder();
        var followed = AddActor();
        var other = AddActor("tomo");
        Play("cheering", actors: followed);
        Play("handsOnHips", actors: other);
        var camera = Aim(followed, new(0, 0.95f, 0), distance: 3.4f, degrees: 0);
        followed.Transform.Position = new(-1, 0, -0.4f);
        // The other figure is out of view in the first picture, so that the finder can only settle
        // on the one to be followed.
        other.Transform.Position = new(50, 0, 0);
        Frames();
        finder.Find(Photograph(camera), 1);
        // At 15 pictures a second, 0.08 m a picture is 1.2 m/s for each of them, in opposite
        // directions. They meet at x = 0, the followed one 0.8 m farther from the camera. After
        // the crossing, x = 0.92 is the first position that is checked again, so a swap of the two
        // that lasts would show there.
        for (var x = -1f; x <= 1; x += 0.08f)
        {
            followed.Transform.Position = new(x, 0, -0.4f);
            other.Transform.Position = new(-x, 0, 0.4f);
            Frames();
            var body = finder.Find(Photograph(camera), 1 / 15f).Body;
            if (x is > -0.6f and < 0.9f) continue;   // It takes half a second to be sure who is who again.
            Assert.NotNull(body);
            Assert.InRange(LimbErrors(TruePoints(followed, camera), body).Average(), 0, 30);
        }
    });

    /// <summary>A slow computer looks at only a few pictures a second.</summary>
    [WeightsFact]
    public void Somebody_who_passes_in_front_is_not_copied_however_few_pictures_arrive() => Run(() =>
    {
        using var finder = CreateFinder();
        var followed = AddActor();
        var passing = AddActor("tomo");
        Play("waving", actors: followed);
        Play("walking", actors: passing);
        passing.Transform.Rotation = Maths.AngleAxis(90, Vector3.UnitY);
        var camera = Aim(followed, new(0, 0.95f, 0), distance: 3.6f, degrees: 0);
        foreach (var picturesPerSecond in new[] { 4, 8 })
        {
            // The second rate must not start with the person remembered from the first.
            finder.Restart();
            Landmark[]? body = null;
            for (var seconds = 0f; seconds < 4.5f; seconds += 1f / picturesPerSecond)
            {
                // Starts at x = -2.4 m and is right in front of the followed figure after 2 s. At
                // 4 pictures a second, that is a step of 0.3 m between pictures, at 8 it is 0.15
                // m.
                passing.Transform.Position = new((seconds - 2) * 1.2f, 0, 0.7f);
                Frames();
                body = finder.Find(Photograph(camera), 1f / picturesPerSecond).Body;
                // No body counts as no error, since the finder may hold back while it is unsure.
                // Copying the wrong person is what the limit catches. The check after the loop
                // keeps a finder that never answers from passing.
                var error = body == null ? 0 : LimbErrors(TruePoints(followed, camera), body).Average();
                output.WriteLine($"{picturesPerSecond} pictures a second, {seconds} s: {(body == null ? "held" : error)}");
                Assert.InRange(error, 0, 45);
            }
            Assert.NotNull(body);
        }
    });

    /// <summary>The network takes an arm before the lens for somebody.</summary>
    [WeightsFact]
    public void Nobody_is_found_while_something_covers_the_person() => Run(() =>
    {
        using var finder = CreateFinder();
        var followed = AddActor();
        var other = AddActor("tomo");
        Play("relaxed", actors: followed);
        var arm = new PosedFigure(other);
        arm.LibraryPose("relaxed");
        foreach (var isLeft in new[] { true, false }) arm.PlaceHand(isLeft, new(1.3f, 0, 0), elbow: -Vector3.UnitY);
        other.Transform.Position = new(50, 0, 0);
        var camera = Aim(followed, new(0, 1.33f, 0), distance: 1.17f, degrees: 0);
        // The arm will be only 0.2 m before the lens, so the near plane has to be closer than that
        // for the arm to be drawn.
        camera.Near = 0.05f;
        var lens = camera.Transform.Position;
        for (var i = 0; i < 4; i++) Assert.NotNull(finder.Find(Photograph(camera), 1 / 15f).Body);
        // Shifts the figure vertically by the difference between lens and forearm, which brings
        // the forearm to the height of the lens. This works because the figure stood at y = 0 when
        // the bone was measured.
        other.Transform.Position = new(0.5f, lens.Y - Bone(other, BonePath.LeftForeArm).Position.Y, lens.Z - 0.2f);
        Frames();
        finder.Find(Photograph(camera), 1 / 15f);   // The first answer is still the last body, with its earlier legs.
        for (var i = 0; i < 10; i++) Assert.Null(finder.Find(Photograph(camera), 1 / 15f).Body);
        other.Transform.Position = new(50, 0, 0);
        Frames();
        Assert.NotNull(finder.Find(Photograph(camera), 1 / 15f).Body);
    });

    /// <summary>Without legs, the network is less sure of them.</summary>
    [WeightsFact]
    public void Somebody_who_steps_behind_a_desk_is_still_followed() => Run(() =>
    {
        using var finder = CreateFinder();
        var mira = AddActor();
        Play("waving", actors: mira);
        var camera = AimAtBody(mira, 0);
        // These pictures let the finder get to know the whole person. Find is used without
        // forgetting, because what counts is that the desk does not end the following.
        for (var i = 0; i < 4; i++) Assert.NotNull(finder.Find(Photograph(camera), 1 / 15f).Body);
        AddDesk(height: Bone(mira, BonePath.LeftUpLeg).Position.Y);
        for (var i = 0; i < 4; i++) Assert.NotNull(finder.Find(Photograph(camera), 1 / 15f).Body);
    });

    /// <summary>Only its points fail there. The network that finds faces still sees one.</summary>
    [WeightsFact]
    public void A_blurred_face_does_not_throw_the_head_to_its_side() => Run(() =>
    {
        using var finder = CreateFinder();
        var mira = AddActor();
        var picture = Photograph(Aim(mira, Bone(mira, BonePath.Head).Position, distance: 1.8f, degrees: 15));
        // Finding no face is accepted in so blurred a picture. Only a face that is reported has to
        // be level.
        if (FindAfresh(finder, Blurred(picture, sizePx: 10)).Face is not { } face) return;
        var toLeftCheek = face[454].Position - face[234].Position;
        // The points are fractions of the picture's width and height, so they are scaled to pixels
        // before the angle is taken. In 640 by 480, a step of 0.1 both ways is 64 by 48 pixels,
        // which is 37 degrees and not 45.
        Assert.InRange(MathF.Atan2(toLeftCheek.Y * picture.Height, toLeftCheek.X * picture.Width) * Maths.Degrees, -30, 30);
    });

    /// <summary>
    /// Averages sizePx neighbours along the rows, then along the columns. A pixel has 4 bytes, so a
    /// step of 4 reaches the same channel of the next pixel and a step of Width * 4 that of the
    /// next row. The window runs on into the next row, and past the end it wraps to the start. Each
    /// pass writes to new Pixels, so the given picture stays as it is.
    /// </summary>
    static Pixels Blurred(Pixels picture, int sizePx)
    {
        var blurred = picture;
        foreach (var step in new[] { 4, picture.Width * 4 })
        {
            var sharper = blurred.Bytes;
            blurred = new(picture.Width, picture.Height);
            for (var i = 0; i < sharper.Length; i++)
            {
                var sum = 0;
                for (var j = 0; j < sizePx; j++) sum += sharper[(i + j * step) % sharper.Length];
                blurred.Bytes[i] = (byte)(sum / sizePx);
            }
        }
        return blurred;
    }

    [WeightsFact]
    public void A_photograph_has_one_answer_however_often_it_is_shown() => Run(() =>
    {
        var mira = AddActor();
        Play("waving", actors: mira);
        var picture = Photograph(AimAtBody(mira, 0));
        using var finder = CreateFinder(new() { isPhotograph = true });
        var first = finder.Find(picture, 0.1f);
        Assert.NotNull(first.Body);
        // The second call claims that 3 seconds have passed, yet must return the very same object.
        // The other finder, started afresh and with another time, must come to equal points.
        Assert.Same(first, finder.Find(picture, 3));
        using var again = CreateFinder(new() { isPhotograph = true });
        Assert.Equal(first.Body, again.Find(picture, 0.5f).Body);
    });

    /// <summary>A guess for hidden hips is too high, which would make the figure bow by 20 degrees and more.</summary>
    [WeightsFact]
    public void Hips_are_not_guessed_behind_a_desk_or_below_the_picture() => Run(() =>
    {
        using var finder = CreateFinder();
        var mira = AddActor();
        // Just below the middle between hip joint and shoulder, so a desk of this height covers
        // the hips.
        var waist = Vector3.Lerp(Bone(mira, BonePath.LeftUpLeg).Position, Bone(mira, BonePath.LeftArm).Position, 0.45f).Y;
        var desk = AddDesk(waist);
        desk.Enabled = false;
        Assert.True(SeesHips("crossLegged", lowerEdge: -0.2f, degrees: -45));
        Assert.True(SeesHips("waving", lowerEdge: 0.65f, degrees: 0));
        Assert.False(SeesHips("handsOnHips", lowerEdge: 1, degrees: 0));
        desk.Enabled = true;
        Assert.False(SeesHips("armsCrossed", lowerEdge: 0.3f, degrees: 0));

        bool SeesHips(string pose, float lowerEdge, float degrees)
        {
            const float Distance = 2.2f;
            Play(pose, actors: mira);
            // Half the height of the view spans 20 degrees, which is 0.80 m at this distance.
            // Aiming that much higher puts the lower edge of the picture at lowerEdge: for 0.65,
            // the camera aims at 1.45 m.
            var middle = lowerEdge + Distance * MathF.Tan(20 * Maths.Radians);
            var picture = Photograph(Aim(mira, new(0, middle, 0), Distance, degrees));
            var body = FindAfresh(finder, picture).Body!;
            output.WriteLine($"{pose} {lowerEdge}: {body[LandmarkIds.Pose.LEFT_HIP]}");
            return body[LandmarkIds.Pose.LEFT_HIP].Visibility > 0;
        }
    });

    /// <summary>A lean towards the camera only shortens the trunk in the picture, and trunks differ in length anyway.</summary>
    [WeightsFact]
    public void People_cut_off_below_the_hips_are_upright_unless_they_really_bow() => Run(() =>
    {
        using var finder = CreateFinder();
        var mira = AddActor();
        foreach (var metresBelowShoulders in new[] { 0.57f, 0.75f })
        {
            Assert.InRange(Lean("handsOnHips", metresBelowShoulders), -10, 10);
            Assert.InRange(Lean("onChair", metresBelowShoulders), -10, 10);
            Assert.InRange(Lean("bowing", metresBelowShoulders), 20, 55);
        }

        float Lean(string pose, float metresBelowShoulders)
        {
            Play(pose, actors: mira);
            // Measured after the pose is set, as a bow moves the shoulders and the head, and with
            // them the frame.
            var shoulders = (Bone(mira, BonePath.LeftArm).Position + Bone(mira, BonePath.RightArm).Position) / 2;
            var top = Bone(mira, BonePath.Head).Position.Y + 0.3f;
            var bottom = shoulders.Y - metresBelowShoulders;
            // The distance at which the picture reaches just from top to bottom. A span of 1.5 m
            // needs 0.75 / tan 20° = 2.06 m.
            var distance = (top - bottom) / 2 / MathF.Tan(20 * Maths.Radians);
            var camera = Aim(mira, shoulders with { Y = (top + bottom) / 2 }, distance, degrees: 0);
            var degrees = ForwardLean(PointsOf(FindAfresh(finder, Photograph(camera)).Body!));
            output.WriteLine($"{pose}, {metresBelowShoulders} m: {degrees} degrees");
            return degrees;
        }
    });

    /// <summary>From the front, both shorten the trunk alike. At a desk, the hips are not even in the picture.</summary>
    [WeightsFact]
    public void A_lean_backwards_is_not_mistaken_for_a_bow() => Run(() =>
    {
        using var finder = CreateFinder();
        foreach (var id in new[] { "mira", "tomo" })
        {
            var figure = AddActor(id);
            // Negative is backwards. The ranges are wide because the direction of the lean matters
            // here more than its exact size.
            foreach (var (lean, min, max) in new[] { (-45, -75, -15), (0, -10, 10), (45, 12, 75) })
            {
                Play("relaxed", actors: figure);
                Turn(BonePath.Hips, lean);
                // The thighs are turned back by the same angle, so the legs stay upright and only
                // the trunk leans. The head is turned back by a part of it.
                Turn(BonePath.LeftUpLeg, -lean);
                Turn(BonePath.RightUpLeg, -lean);
                Turn(BonePath.Head, -lean * 0.4f);
                var aboveWaist = Vector3.Lerp(Bone(figure, BonePath.Spine2).Position, Bone(figure, BonePath.Head).Position, 0.6f);
                foreach (var camera in new[] { AimAtBody(figure, 0), Aim(figure, aboveWaist, distance: 1, degrees: 0) })
                {
                    var found = ForwardLean(PointsOf(FindAfresh(finder, Photograph(camera)).Body!));
                    output.WriteLine($"{id} leans by {ForwardLean(TruePoints(figure, camera))} degrees, read as {found}");
                    Assert.InRange(found, min, max);
                }
            }
            // Out of view, as the next figure is added at the same place.
            figure.Transform.Position = new(50, 0, 0);

            void Turn(BonePath path, float degrees)
            {
                var bone = Bone(figure, path);
                // Multiplying from the left turns the bone about the figure's right axis,
                // whichever way the bone's own axes point. The turn comes on top of the current
                // rotation, so the pose is played again before each lean.
                bone.Rotation = Maths.AngleAxis(degrees, figure.Transform.Right) * bone.Rotation;
            }
        }
    });

    [WeightsFact]
    public void A_turned_head_reads_as_turned_to_that_side() => Run(() =>
    {
        using var finder = CreateFinder();
        var mira = AddActor();
        foreach (var side in new[] { -1, 1 })
        {
            var picture = Photograph(Aim(mira, Bone(mira, BonePath.Head).Position, distance: 1, degrees: 30 * side));
            var face = FindAfresh(finder, picture).Face!;
            // From the figure's right side, its left cheek is the farther one.
            var toLeftCheek = face[454].Position - face[234].Position;
            // Depth grows away from the camera, so a farther left cheek gives a positive angle.
            // Multiplied by side, both turns must land in the same positive range.
            var degrees = MathF.Atan2(toLeftCheek.Z, toLeftCheek.X) * Maths.Degrees;
            output.WriteLine($"Turned by {30 * side}, read as {degrees} degrees");
            Assert.InRange(degrees * side, 20, 42);   // Real faces read as less than those of figures.
            Assert.True(face[10].Position.Y < face[152].Position.Y, "The forehead is below the chin");
        }
    });

    [WeightsFact]
    public void Smoothing_steadies_the_limbs_in_a_noisy_video_of_a_still_figure() => Run(() =>
    {
        var mira = AddActor();
        Play("waving", actors: mira);
        var still = Photograph(AimAtBody(mira, 0), 320, 240);
        var smoothed = Jitter(new() { smoothLandmarks = true });
        var raw = Jitter(new() { smoothLandmarks = false });
        output.WriteLine($"Degrees per picture: {smoothed} smoothed, {raw} raw");
        // The lower limit fails a finder that repeats one body unchanged, which would have no
        // jitter at all.
        Assert.InRange(smoothed, 0.001f, MathF.Min(1, raw / 2));

        float Jitter(DetectorOptions options)
        {
            using var finder = CreateFinder(options);
            // The same seed gives both runs the same noise, so only the smoothing differs.
            var random = new Random(1);
            var bodies = Enumerable.Range(0, 20).Select(_ => finder.Find(WithNoise(still, random), 1 / 30f).Body!).ToArray();
            // Twenty bodies make 19 pairs of neighbours. The first 8 are left out while the
            // smoothing settles, and the other 11 are averaged.
            return bodies.Zip(bodies[1..], static (before, after) => LimbErrors(PointsOf(before), after).Average()).Skip(8).Average();
        }
    });

    [WeightsFact]
    public void With_one_network_missing_the_other_works_and_the_user_is_told() => Run(() =>
    {
        // Only the face network is copied, and the finder gets the folder above it, where there is
        // none for the body.
        var folder = Directory.CreateDirectory(Path.Combine(Folder, "face only", "face"));
        foreach (var file in new DirectoryInfo(Path.Combine(NetworkFinder.ShippedWeights, "face")).GetFiles())
            file.CopyTo(Path.Combine(folder.FullName, file.Name));
        using var finder = new NetworkFinder(new(), folder.Parent!.FullName);
        Assert.StartsWith("缺少身体模型", finder.Notice);

        var mira = AddActor();
        var detection = finder.Find(Photograph(Aim(mira, Bone(mira, BonePath.Head).Position, distance: 1, degrees: 0)), 1);
        Assert.Null(detection.Body);
        Assert.NotNull(detection.Face);
    });

    /// <summary>In front of a figure in the middle.</summary>
    static MeshRenderer AddDesk(float height)
    {
        var desk = new SceneObject("desk").Add<MeshRenderer>(static added =>
        {
            added.Mesh = Shapes.Cube();
            added.Materials = [new("Lit")];
        });
        desk.Transform.LocalScale = new(1.6f, height, 0.5f);
        // The position is the middle of the cube, so half the height puts its underside on the
        // floor and its top at the given height.
        desk.Transform.Position = new(0, height / 2, 0.55f);
        return desk;
    }

    static NetworkFinder CreateFinder(DetectorOptions? options = null) => new(options ?? new(), NetworkFinder.ShippedWeights);

    /// <summary>
    /// Picks the landmarks in the order of LinkModel's indices, which ForwardLean relies on and
    /// which the true points share.
    /// </summary>
    static Vector3[] PointsOf(Landmark[] body) => Array.ConvertAll(LandmarkLifter.BodyLandmarks, index => body[index].Position);

    /// <summary>
    /// Degrees by which the shoulders are nearer to the camera than the hips, seen along the trunk.
    /// Y grows downwards and Z away from the camera, so an upright trunk gives 0, and one that goes
    /// up as far as it comes forward gives 45. Sums of left and right do instead of means, as only
    /// the ratio counts.
    /// </summary>
    static float ForwardLean(Vector3[] points)
    {
        var trunk = points[LinkModel.Shoulder] + points[LinkModel.Shoulder + 1] - points[LinkModel.Hip] - points[LinkModel.Hip + 1];
        return MathF.Atan2(-trunk.Z, -trunk.Y) * Maths.Degrees;
    }

    /// <summary>
    /// Adds -10 to 10 to each byte, in a copy. Saturating matters at the ends: 250 + 10 becomes
    /// 255, where a plain cast would wrap to 4 and make a bright spot dark.
    /// </summary>
    static Pixels WithNoise(Pixels picture, Random random) =>
        new(picture.Width, picture.Height, Array.ConvertAll(picture.Bytes, value => byte.CreateSaturating(value + random.Next(-10, 11))));
}
