/*
 * Measures how well flat joints are turned into bodies and hands with depth. Most tests pose a
 * figure, take its true joints as a camera sees them, project these to pixels, lift them again and
 * compare the directions of the limbs in degrees, since directions do not depend on the size of
 * the body. Others use fixed joints of a photograph or of an invented pose. The last one tests
 * HeadFit, which needs no lifter.
 */
using System.Numerics;
using RuruzAdi;
using RuruzAdi.Vision;
using Tovix.Platform;
using Tovix3;
using Xunit;
using Xunit.Abstractions;
using static Tovix.Benchmarks.Studio;
using static Tovix3.PlayPose.Types;

namespace Tovix.Tests;

/// <summary>The lifters are trained on random poses, so the library poses are new to them.</summary>
public sealed class LandmarkLifterTests(ITestOutputHelper output) : StudioTest
{
    const float PixelsPerMeter = 200;

    static readonly Pixels Picture = new(640, 480);

    readonly LandmarkLifter lifter = new();

    [Fact]
    public void Noisy_joints_of_the_library_poses_are_lifted_close_to_the_truth() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor();
        var random = new Random(1);
        var errors = new List<float>();
        foreach (var pose in LibraryPoses)
        {
            Play(pose, actors: mira);
            foreach (var degrees in new[] { -45, -20, 0, 20, 45 })
            {
                var truth = TruePoints(mira, AimAtBody(mira, degrees));
                // The noise shifts each joint by up to 0.01 * sqrt(12), about 3.5 cm, across the
                // view and not in depth. A uniform value of width w has the deviation w /
                // sqrt(12), hence that factor.
                var seen = Array.ConvertAll(truth, joint => InPicture(Project(joint + new Vector3(Noise(), Noise(), 0))));
                var body = lifter.LiftBody(seen, Picture)!;
                errors.AddRange(LimbErrors(truth, body));
                // The origin of a lifted body is the middle of its hips, so the two positions must
                // cancel out.
                var hips = body[LandmarkIds.Pose.LEFT_HIP].Position + body[LandmarkIds.Pose.RIGHT_HIP].Position;
                Assert.InRange(hips.Length(), 0, 0.001f);
                // Rules out a body of the wrong scale, which the angles alone would not show.
                Assert.InRange(body[LandmarkIds.Pose.LEFT_SHOULDER].Position.Length(), 0.3f, 0.8f);
            }
        }
        output.WriteLine($"Mean limb error: {errors.Average()} degrees");
        // The limit is for the mean over all poses and views; single limbs may be further off.
        Assert.InRange(errors.Average(), 0, 16);

        // Uniform, with a standard deviation of 2 cm.
        float Noise() => (random.NextSingle() - 0.5f) * 0.02f * MathF.Sqrt(12);
    });

    [Fact]
    public void A_figure_at_the_side_of_a_picture_from_above_is_lifted_as_in_one_from_the_front() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor();
        Play("relaxed", actors: mira);
        var camera = AimAtBody(mira, 0);
        // Must be taken before the camera moves, because Directions reads the same camera again
        // for the second view.
        var front = Directions();
        camera.Transform.Position += Vector3.UnitY;
        camera.Transform.LookAt(Bone(mira, BonePath.Spine).Position);
        // The camera has just been aimed at the spine from a metre higher. Turning it by 12
        // degrees now pushes the figure to the side of the picture.
        camera.Transform.Rotation = Maths.AngleAxis(12, Vector3.UnitY) * camera.Transform.Rotation;
        var errors = front.Zip(Directions(), Maths.Angle).ToArray();
        output.WriteLine($"Degrees between the trunks, the legs and the shoulders: {string.Join(", ", errors)}");
        Assert.All(errors, static error => Assert.InRange(error, 0, 10));

        Vector3[] Directions()
        {
            var seen = Array.ConvertAll(TruePoints(mira, camera), static joint => InPicture(Project(joint)));
            var body = lifter.LiftBody(seen, Picture, isLevel: false)!;
            var (left, right) = (Joint(LandmarkIds.Pose.LEFT_SHOULDER), Joint(LandmarkIds.Pose.RIGHT_SHOULDER));
            // With the origin between the hips, the sum of the shoulders points along the trunk
            // and that of the ankles along the legs. The difference of the shoulders points across
            // the body.
            return [left + right, Joint(LandmarkIds.Pose.LEFT_ANKLE) + Joint(LandmarkIds.Pose.RIGHT_ANKLE), left - right];

            Vector3 Joint(int landmark) => body[landmark].Position;
        }
    });

    /// <summary>Somebody holds out the wide skirt that they wear. The lifter alone lets the arm hang.</summary>
    [Fact]
    public void An_arm_in_a_photograph_points_where_it_is_seen()
    {
        Vector2[] places =
        [
            new(318, 134), new(333, 123), new(302, 125), new(351, 131), new(282, 135), new(358, 218), new(267, 227), new(361, 333),
            new(252, 358), new(430, 392), new(334, 431), new(381, 433), new(309, 443), new(383, 645), new(294, 648), new(373, 832),
            new(252, 825),
        ];
        // The order is the nose and then pairs with the left joint first. Y grows downwards.
        var seen = Array.ConvertAll(places, static place => new KeyPoint(place, 0.65f));
        // The elbow is seen less clearly than the rest, yet the forearm must still follow the
        // picture.
        seen[LinkModel.Elbow] = seen[LinkModel.Elbow] with { Score = 0.33f };
        var body = lifter.LiftBody(seen, new Pixels(675, 960), isLevel: false)!;
        var expected = places[LinkModel.Wrist] - places[LinkModel.Elbow];
        var forearm = body[LandmarkIds.Pose.LEFT_WRIST].Position - body[LandmarkIds.Pose.LEFT_ELBOW].Position;
        // The left forearm goes from (361, 333) to (430, 392), so by (69, 59), about 40 degrees
        // below the horizontal. Depth is left out, because the picture says nothing about it.
        Assert.InRange(Maths.Angle(new(expected, 0), forearm with { Z = 0 }), 0, 5);
    }

    [Fact]
    public void A_body_says_what_is_outside_the_picture_and_how_large_the_head_is() => Run(() =>
    {
        var mira = AddActor();
        var truth = TruePoints(mira, AimAtBody(mira, 0));
        var seen = Array.ConvertAll(truth, static joint => Project(joint));
        var hips = (seen[LinkModel.Hip].Position + seen[LinkModel.Hip + 1].Position) / 2;
        // The picture ends a little below the hips.
        var body = Lift(headSize: 1);
        Assert.Equal(1, body[LandmarkIds.Pose.LEFT_SHOULDER].Visibility);
        // The three values differ in meaning: 1 is seen, 0 is inside the picture but marked as not
        // visible, and -1 is beyond its border.
        Assert.Equal(0, body[LandmarkIds.Pose.LEFT_HIP].Visibility);
        Assert.Equal(-1, body[LandmarkIds.Pose.LEFT_ANKLE].Visibility);
        // A head drawn 1.5 times as large must come out about that much larger, and not with a
        // standard size.
        Assert.InRange(EarDistance(Lift(headSize: 1.5f)) / EarDistance(body), 1.3f, 1.7f);

        Landmark[] Lift(float headSize)
        {
            // Puts the hips 50 pixels above the lower border, at y = 430, so that the ankles fall
            // outside. A head size above 1 makes Lerp go past the point: one that is 10 pixels
            // from the nose moves to 15.
            var shift = new Vector2(Picture.Width / 2, Picture.Height - 50 - hips.Y);
            var points = seen.Select((point, i) => new KeyPoint(
                (i < LinkModel.Shoulder ? Vector2.Lerp(seen[LinkModel.Nose].Position, point.Position, headSize) : point.Position) + shift,
                1, IsVisible: i < LinkModel.Hip));
            return lifter.LiftBody([.. points], Picture)!;
        }

        static float EarDistance(Landmark[] body) =>
            Vector3.Distance(body[LandmarkIds.Pose.LEFT_EAR].Position, body[LandmarkIds.Pose.RIGHT_EAR].Position);
    });

    /// <summary>The network that estimates depths has never seen anything like it.</summary>
    [Fact]
    public void A_backflip_is_lifted_by_the_way_that_joints_bend()
    {
        // The left side of somebody who is seen from there, in metres from the middle of the hips: ear, shoulder, elbow, wrist, hip, knee
        // and ankle.
        Vector3[] left =
        [
            new(0.53f, 0.38f, -0.07f), new(0.45f, 0.2f, -0.17f), new(0.44f, -0.08f, -0.17f), new(0.68f, -0.1f, -0.17f),
            new(0, 0, -0.1f), new(-0.34f, 0.25f, -0.1f), new(-0.06f, 0.55f, -0.1f),
        ];
        Vector3[] face = [new(0.62f, 0.39f, 0), new(0.6f, 0.41f, -0.03f), new(0.6f, 0.41f, 0.03f)];
        // Gives the usual order of 17 points: three of the face, then each left joint followed by
        // its mirror image in Z.
        Vector3[] truth = [.. face, .. left.SelectMany(static joint => new[] { joint, joint * new Vector3(1, 1, -1) })];
        var middle = new Vector2(Picture.Width, Picture.Height) / 2;
        // Projects without perspective, unlike Project: the left ear at (0.53, 0.38) lands at (320
        // + 106, 240 + 76) = (426, 316).
        var seen = Array.ConvertAll(truth, joint => new KeyPoint(joint.AsVector2() * PixelsPerMeter + middle, 0.5f));
        var body = lifter.LiftBody(seen, Picture)!;
        // The worst limb counts here and not the mean, since one joint bent the wrong way would
        // hardly show in an average.
        Assert.InRange(LimbErrors(truth, body).Max(), 0, 30);
        // The true difference is 0.17 + 0.17 = 0.34 metres. Its sign tells which shoulder is
        // nearer, which a flat picture leaves open.
        Assert.InRange(body[LandmarkIds.Pose.RIGHT_SHOULDER].Position.Z - body[LandmarkIds.Pose.LEFT_SHOULDER].Position.Z, 0.2f, 0.5f);
    }

    [Fact]
    public void A_hand_gets_its_depth_and_its_mirror_image_gives_the_mirrored_answer() => Run(() =>
    {
        var mira = AddActor();
        Play("fist", PoseType.LeftPalm, actors: mira);
        BonePath[] roots =
            [BonePath.LeftHandThumb1, BonePath.LeftHandIndex1, BonePath.LeftHandMiddle1, BonePath.LeftHandRing1, BonePath.LeftHandPincky1];
        // The wrist and four points for each of the five fingers make 21. Adding to a root relies
        // on the bones of a finger being consecutive in BonePath.
        var bones = roots.SelectMany(static root => new[] { root, root + 1, root + 2, root + 3 }).Prepend(BonePath.LeftHand).ToArray();
        var errors = new List<float>();
        // Twelve views around the hand, so palm, back and edges all count towards the mean.
        for (var degrees = 0; degrees < 360; degrees += 30)
        {
            var camera = Aim(mira, Bone(mira, BonePath.LeftHand).Position, 2, degrees).Transform;
            // Y is negated because it grows upwards in the camera's space but downwards in a
            // picture.
            var truth = Array.ConvertAll(bones, bone => camera.ToLocal(Bone(mira, bone).Position) * new Vector3(1, -1, 1));
            var left = lifter.LiftHand(Array.ConvertAll(truth, Project), isLeft: true, Picture)!;
            var right = lifter.LiftHand(Array.ConvertAll(truth, static point => Project(Mirror(point))), isLeft: false, Picture)!;
            // Compared without a tolerance: a right hand must go through the same calculation as
            // its mirrored left one.
            Assert.Equal(left.Select(static point => Mirror(point.Position)), right.Select(static point => point.Position));
            errors.AddRange(LinkModel.Hand.Links.Select(link =>
                Maths.Angle(truth[link.To] - truth[link.From], left[link.To].Position - left[link.From].Position)));
        }
        output.WriteLine($"Mean bone error: {errors.Average()} degrees");
        Assert.InRange(errors.Average(), 0, 15);

        static Vector3 Mirror(Vector3 point) => point with { X = -point.X };
    });

    /// <summary>
    /// Project measures from the axis of the camera, and this moves the origin to the corner of the
    /// picture by adding (320, 240).
    /// </summary>
    static KeyPoint InPicture(KeyPoint point) =>
        point with { Position = point.Position + new Vector2(Picture.Width, Picture.Height) / 2 };

    /// <summary>
    /// At a depth of 3 metres one metre spans 200 pixels, and at 6 metres 100. The depth must not
    /// be 0.
    /// </summary>
    static KeyPoint Project(Vector3 inCamera) => new(new Vector2(inCamera.X, inCamera.Y) * 3 / inCamera.Z * PixelsPerMeter, 1);

    /// <summary>Such a head is bowed or turned away, and would otherwise look straight ahead.</summary>
    [Fact]
    public void A_head_without_a_face_looks_where_its_nose_points()
    {
        // A turn about each axis in turn covers a nod, a turn to the side and a tilt.
        foreach (var axis in new[] { Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ })
        {
            var turn = Maths.AngleAxis(50, axis);
            var body = new Landmark[Detection.BodyPoints];
            body[LandmarkIds.Pose.LEFT_EAR] = new(Vector3.Transform(new(0.07f, 0, 0), turn));
            body[LandmarkIds.Pose.RIGHT_EAR] = new(Vector3.Transform(new(-0.07f, 0, 0), turn));
            body[LandmarkIds.Pose.NOSE] = new(Vector3.Transform(new(0, 0.03f, -0.11f), turn));
            var face = HeadFit.LandmarksOfHead(body, 100, 100)!;
            // The line from point 234 to 454 runs along the X axis of the head and the one from 10
            // to 152 along its Y axis. Both have to follow the turn, since one alone would leave a
            // rotation about itself open.
            Assert.InRange(Maths.Angle(face[454].Position - face[234].Position, Vector3.Transform(Vector3.UnitX, turn)), 0, 1);
            Assert.InRange(Maths.Angle(face[152].Position - face[10].Position, Vector3.Transform(Vector3.UnitY, turn)), 0, 1);

            // Without a nose the ears do not settle where the head looks, so null is expected
            // instead of a guess.
            body[LandmarkIds.Pose.NOSE] = default;
            Assert.Null(HeadFit.LandmarksOfHead(body, 100, 100));
        }
    }
}
