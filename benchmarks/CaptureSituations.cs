/*
 * Runs a series of capture tests on one stage and one captured figure, which all of them share.
 * Print creates the instance, calls the tests in turn and disposes it. Tests with stills pass each
 * picture to Follow, which updates the captured figure and saves the result. Tests with films
 * reset the figure first and then give it pictures with the time between them. Because the stage
 * is shared, a test has to leave positions, tables and extra figures as it found them.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using static Tovix.Platform.HumanBone;

namespace Tovix.Benchmarks;

/// <summary>
/// Lets a figure follow pictures with the traits of real ones: somebody sits without feet in the picture, touches their head, stands in a
/// group or works at a desk. Photographs in obj/photographs, which is never committed, are tried as well. Every picture is saved beside its
/// figure, so that people can judge them.
/// </summary>
sealed partial class CaptureSituations : IDisposable
{
    const int Groups = 16;
    const int SmallestGroup = 3;
    const float MetersBetweenPeople = 0.42f;
    const float TopOfGroup = 1.9f;
    /// <summary>
    /// Together with two seconds per pose, this sets how many poses WorkAtDesk needs. Its printed
    /// rows spell out the 20 s.
    /// </summary>
    const int FilmSeconds = 20;
    const int PicturesPerSecond = 15;
    const int MaxPhotographSide = 960;
    const float TouchMeters = 0.05f;
    const float GroundMeters = 0.03f;
    /// <summary>
    /// Subtracted when a table is placed, so that its top and not its foot is set relative to the
    /// hips.
    /// </summary>
    const float TableHeight = 0.74f;
    const float MaxTwistDegrees = 60;

    // A limb that is farther than the first from the person's own, and nearer than the second to somebody else's, is taken from them.
    const float ForeignDegrees = 45;
    const float TakenDegrees = 30;

    static readonly string PhotographFolder = Path.Combine(ShotCache.Root, "obj", "photographs");
    /// <summary>
    /// The constructor creates this folder, because Save writes into it without checking.
    /// </summary>
    static readonly string ResultFolder = Path.Combine(ShotCache.Root, "obj", "capture", "pictures");

    static readonly string[] SeatedPoses = ["onChair", "writing", "kneesHugged"];
    static readonly string[] GroupPoses = ["relaxed", "armsCrossed", "handsOnHips", "waving", "thinking", "crying", "cheering"];

    static readonly string[] ExtraPeople = ["mira", "tomo", "piko", "mira"];

    readonly Stage stage = new();
    /// <summary>
    /// The figure that copies the pictures. Tests pose other figures and read the outcome from this
    /// one.
    /// </summary>
    readonly CapturedFigure captured;

    CaptureSituations()
    {
        var figure = Stage.AddFigure("mira");
        figure.Actor.Transform.Position = new(0, 0, -20);   // out of the pictures
        captured = new(figure.Actor, figure.LibraryPose("relaxed"));
        Directory.CreateDirectory(ResultFolder);
    }

    public static void Print()
    {
        using var situations = new CaptureSituations();
        Limits.PrintTitle("Motion capture: figures that follow pictures like those of real people");
        situations.Sit();
        situations.RaiseHands();
        situations.StandInGroups();
        situations.StandInFront();
        situations.PassEachOther();
        situations.MoveElbowAcrossBorder();
        situations.WorkAtDesk();
        situations.TurnAway();
        situations.RestHands();
        situations.LieOnGround();
        situations.CoverLens();
        situations.FollowPhotographs();
    }

    public void Dispose()
    {
        // Released in the reverse of the order in which they are made.
        captured.Dispose();
        stage.Dispose();
    }

    void Sit()
    {
        var worst = 0f;
        foreach (var id in Stage.FigureIds)
        {
            var figure = stage.ShowOnly(id);
            foreach (var pose in SeatedPoses)
            {
                figure.LibraryPose(pose);
                // The lower edge of the picture is 30 % of the way from knees to ankles, which
                // leaves the feet out. Knees at 0.5 m and ankles at 0.1 m put it at 0.38 m.
                var shins = Vector3.Lerp(Middle(figure, BonePath.LeftLeg), Middle(figure, BonePath.LeftFoot), 0.3f);
                foreach (var degrees in new[] { -30, 10 })
                {
                    Aim(figure, degrees, bottom: shins.Y);
                    Follow($"{pose} {id} {degrees}", stage.Camera.Photograph());
                    // The absolute value makes sinking into the floor count as much as floating
                    // above it.
                    worst = Math.Max(worst, MathF.Abs(FigureSkin.LowestY(captured.Actor)));
                }
            }
        }
        Limits.PrintRow("seated, without feet: cm off the floor", worst * 100, GroundMeters * 100);
    }

    void RaiseHands()
    {
        foreach (var touches in new[] { true, false })
        {
            var hands = Array.FindAll(HandNearHead.All, hand => hand.Touches == touches);
            var misplaced = 0;
            foreach (var id in Stage.FigureIds)
            {
                var figure = stage.ShowOnly(id);
                foreach (var hand in hands)
                {
                    Follow($"{hand.Name} {id}", hand.Photograph(figure, stage.Camera));
                    if (hand.Error(figure.Actor, captured.Actor) > TouchMeters) misplaced++;
                }
            }
            var name = touches ? "hands that miss the head by over 5 cm" : "raised hands that come over 5 cm nearer to it";
            Limits.PrintRow($"{name}, of {hands.Length * Stage.FigureIds.Length}", misplaced, 0);
        }
    }

    void StandInGroups()
    {
        var missed = 0;
        var mixed = 0;
        // The fixed seed gives the same groups, poses and angles in each run, so that results can
        // be compared.
        var random = new Random(1);
        var extras = Array.ConvertAll(ExtraPeople, Stage.AddFigure);
        PosedFigure[] people = [.. stage.ShowAll(), .. extras];
        for (var i = 0; i < Groups; i++)
        {
            random.Shuffle(people);
            // With seven people the sizes run from 3 to 7 and start again: group 6 has 3 + 6 % 5 =
            // 4. The shuffle before it decides who is in it.
            var group = people[..(SmallestGroup + i % (people.Length - SmallestGroup + 1))];
            foreach (var figure in people) figure.Actor.Object.Active = group.Contains(figure);
            foreach (var (place, figure) in group.Index())
            {
                figure.LibraryPose(GroupPoses[random.Next(GroupPoses.Length)]);
                // Centers the row on x = 0, so three people stand at -0.42, 0 and 0.42 m. Every
                // second one is 15 cm off the line in z.
                figure.Actor.Transform.Position = new((place - (group.Length - 1) / 2f) * MetersBetweenPeople, 0, place % 2 * 0.15f);
            }
            // Even groups are cut off at 0.75 m, odd ones are shown down to below their feet.
            var bottom = i % 2 == 0 ? 0.75f : -0.1f;
            // The height alone would cut off the ends of a wide group, so seven people need at
            // least 7 * 0.42 = 2.94 m.
            var distance = MathF.Max(DistanceToShow(bottom, TopOfGroup), group.Length * MetersBetweenPeople);
            stage.Camera.Aim(people[0].Actor, new(0, (bottom + TopOfGroup) / 2, 0), distance, random.Next(-20, 20));
            BenchHost.Frame();   // or somebody would still have the light of their place in the group before
            // The true points depend on the camera, so they are taken after it is aimed.
            var truths = Array.ConvertAll(group, figure => Studio.TruePoints(figure.Actor, stage.Camera));
            Follow($"group {i}", stage.Camera.Photograph());
            if (captured.Seen.Body is not { } body) missed++;
            else if (IsMixture(body, truths)) mixed++;
        }
        foreach (var figure in extras) figure.Actor.Object.Destroy();
        // Later tests place the camera around figures that stand at the origin.
        foreach (var figure in stage.ShowAll()) figure.Actor.Transform.Position = default;
        Limits.PrintRow($"groups of three to seven without a body, of {Groups}", missed, 0);
        Limits.PrintRow("bodies that are taken from two people", mixed, 0);
    }

    /// <summary>Whether limbs follow a neighbour's. Those that are merely guessed wrong follow nobody's.</summary>
    static bool IsMixture(Landmark[] body, Vector3[][] people)
    {
        // IsMixture compares limbs by index, so the errors of each person have to list the same
        // limbs in the same order.
        var errors = Array.ConvertAll(people, person => Studio.LimbErrors(person, body).ToArray());
        // The body is taken to belong to the person with the smallest sum of errors.
        var own = errors.MinBy(static limbs => limbs.Sum())!;
        // An error of 60 degrees to the own limb and 20 to a neighbour's counts as taken. With 60
        // and 50 it is merely wrong. The own person cannot match both conditions, as no error is
        // over 45 and under 30.
        return own.Index().Any(limb => limb.Item > ForeignDegrees && errors.Any(other => other[limb.Index] < TakenDegrees));
    }

    static SceneObject AddTable()
    {
        BenchHost.Send(Method.AddProp, new AddProp { Id = "table", Path = "pro/furniture/table" });
        BenchHost.RunUntil(static () => SceneObject.All<ArchiveProp>().Any(), "the table");
        // Single throws if another prop is in the scene, so callers destroy their table before the
        // next one is added.
        return SceneObject.All<ArchiveProp>().Single().Object;
    }

    /// <summary>
    /// Gives directions from hip to knee and from knee to ankle, as a bone's value plus 2 is the
    /// next joint on that side. The fixed order lets callers pair two results with Zip.
    /// </summary>
    Vector3[] Legs() => Array.ConvertAll(new[] { LeftUpperLeg, RightUpperLeg, LeftLowerLeg, RightLowerLeg }, bone =>
        captured.Actor.rig.Figure.Bone(bone + 2)!.Position - captured.Actor.rig.Figure.Bone(bone)!.Position);

    /// <summary>The edge of the table is where knees could be.</summary>
    void WorkAtDesk()
    {
        const string Id = "tomo";
        var figure = stage.ShowOnly(Id);
        var table = AddTable();
        // Only poses made from "onChair" are used, because table and camera are placed once, by
        // the hips of the first pose.
        var poses = stage.Poses.Where(static pose => MadePose.All.Any(made => made.From == "onChair" && made.Name == pose.Name))
            .Select(static pose => pose.ByFigure[Id]).ToArray();
        new Random(1).Shuffle(poses);
        figure.Show(poses[0]);
        var hips = Middle(figure, BonePath.LeftUpLeg);
        table.Transform.Position = new(hips.X, hips.Y + 0.15f - TableHeight, hips.Z + 0.65f);
        // The picture ends 2 cm above the hips, so no leg is visible and any movement of the
        // captured legs is made up.
        Aim(figure, 15, bottom: hips.Y + 0.02f);
        captured.Reset();
        // Legs and feet are compared with this start throughout, so that slow drift counts as well
        // as jumps.
        var before = Legs();
        var feetBefore = Feet();
        var largestTurn = 0f;
        var longestSlide = 0f;
        for (var i = 0; i < FilmSeconds * PicturesPerSecond; i++)
        {
            const float PicturesPerPose = 2 * PicturesPerSecond;
            // The 300 pictures make 10 steps of 30, and the last one blends poses 9 and 10, so at
            // least 11 poses are needed. Picture 45 gives pose 1 and share 0.5.
            var (pose, share) = ((int)(i / PicturesPerPose), i % PicturesPerPose / PicturesPerPose);
            // The movement ends at half the share, so the figure moves for one second and then
            // holds the pose for another.
            figure.Show(Shoot.Between(poses[pose], poses[pose + 1], Maths.SmoothStep(0, 0.5f, share)));
            var picture = stage.Camera.Photograph();
            captured.Follow(picture, 1f / PicturesPerSecond);
            largestTurn = Math.Max(largestTurn, before.Zip(Legs(), Maths.Angle).Max());
            longestSlide = Math.Max(longestSlide, feetBefore.Zip(Feet(), Vector3.Distance).Max());
            if (i % PicturesPerPose == 0) Save($"desk {i:000}", picture);
        }
        table.Destroy();
        Limits.PrintRow("at a desk for 20 s: largest turn of a leg", largestTurn, 1);
        Limits.PrintRow("at a desk for 20 s: cm that a foot slides", longestSlide * 100, 2);

        // Positions show a slide that the directions from Legs would miss when a whole leg shifts.
        Vector3[] Feet() => Array.ConvertAll(new[] { LeftFoot, RightFoot }, foot => captured.Actor.rig.Figure.Bone(foot)!.Position);
    }

    void FollowPhotographs()
    {
        // The photographs are optional, and without their folder no rows are printed.
        if (!Directory.Exists(PhotographFolder)) return;
        var files = Directory.GetFiles(PhotographFolder);
        var missed = 0;
        var floating = 0;
        var largestTwist = 0f;
        foreach (var file in files.Order())
        {
            Follow(Path.GetFileNameWithoutExtension(file), Pixels.Decode(File.ReadAllBytes(file), MaxPhotographSide)!);
            // A photograph without a body counts as missed only, because the height of the figure
            // says nothing then.
            if (captured.Seen.Body == null) missed++;
            else if (MathF.Abs(FigureSkin.LowestY(captured.Actor)) > GroundMeters) floating++;
            largestTwist = Math.Max(largestTwist, Twist());
        }
        Limits.PrintRow($"photographs without a body, of {files.Length}", missed, 0);
        Limits.PrintRow("photographs whose figure is off the ground", floating, 0);
        Limits.PrintRow("photographs: degrees of twist", largestTwist, MaxTwistDegrees);
    }

    void Follow(string name, Pixels photograph)
    {
        captured.FollowPhotograph(photograph);
        Save(name, photograph);
    }

    /// <summary>Saves the picture with the figure on its right.</summary>
    void Save(string name, Pixels picture)
    {
        var view = stage.Camera.Transform;
        // Films go on with the same camera after a picture is saved, and WorkAtDesk aims only
        // once, so the view is put back after the figure is photographed.
        var (position, rotation) = (view.Position, view.Rotation);
        stage.Camera.Aim(captured.Actor, captured.Actor.Transform.Position + Vector3.UnitY * 0.8f, distance: 3.2f, degrees: 0);
        // The same height as the picture lets the two be joined row by row. A picture 720 high
        // gets a figure 540 wide.
        var figure = stage.Camera.Photograph(picture.Height * 3 / 4, picture.Height);
        (view.Position, view.Rotation) = (position, rotation);

        var both = new Pixels(picture.Width + figure.Width, picture.Height);
        for (var y = 0; y < both.Height; y++)
        {
            // A pixel takes 4 bytes. Each row of the result holds the row of the picture followed
            // by that of the figure.
            var row = both.Bytes.AsSpan(y * both.Width * 4);
            picture.Bytes.AsSpan(y * picture.Width * 4, picture.Width * 4).CopyTo(row);
            figure.Bytes.AsSpan(y * figure.Width * 4, figure.Width * 4).CopyTo(row[(picture.Width * 4)..]);
        }
        // The name becomes the file name, so it has to be valid as one, and an existing file of
        // that name is replaced.
        File.WriteAllBytes(Path.Combine(ResultFolder, $"{name}.png"), both.ToPng());
    }

    /// <summary>Shows everything from that height to a hand's breadth above the head.</summary>
    void Aim(PosedFigure figure, float degrees, float bottom)
    {
        var shoulders = Middle(figure, BonePath.LeftArm);
        // The head can be lower than the shoulders when somebody bends over, so the higher of the
        // two sets the upper edge.
        var top = MathF.Max(figure.Actor.rig.GetBindingNode(BonePath.Head)!.Position.Y, shoulders.Y) + 0.3f;
        stage.Camera.Aim(figure.Actor, shoulders with { Y = (top + bottom) / 2 }, DistanceToShow(bottom, top), degrees);
    }

    /// <summary>
    /// Half the height divided by the tangent of half the field of view. From 0.5 to 1.9 m that is
    /// 0.7 m over the tangent. It holds at the depth of the target, and nearer parts take up more
    /// of the picture.
    /// </summary>
    static float DistanceToShow(float bottom, float top) => (top - bottom) / 2 / MathF.Tan(Shot.FieldOfView / 2 * Maths.Radians);

    /// <summary>
    /// Needs the left bone of a pair, as the value after it has to be its right counterpart.
    /// </summary>
    static Vector3 Middle(PosedFigure figure, BonePath left) =>
        (figure.Actor.rig.GetBindingNode(left)!.Position + figure.Actor.rig.GetBindingNode(left + 1)!.Position) / 2;
}
