/*
 * Tests how figures sit, lie, lean and climb on furniture, and how they leave it again when
 * another pose is played. A typical test adds a prop and an actor, plays a pose, aligns the figure
 * with the prop as a person would, and plays further poses. The result is judged by the figure's
 * position and by Fit, which sends rays from points of the skin to measure how deep the body is in
 * the furniture or how far above it. Direct moves of a figure during a test are mostly followed by
 * ReportEdit before the next pose is played.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;
using Edits = Tovix3.EditCurSelectNodes.Types.OperType;

namespace Tovix.Tests;

public sealed class SeatTests : FigureTest
{
    /// <summary>
    /// Limits two things: how deep a body may be inside furniture, and how far above it a figure
    /// may be and still count as resting on it.
    /// </summary>
    const float GiveMetres = 0.06f;   // cushions give way
    const float PlatformMetres = 0.4f;

    /// <summary>
    /// Must stay above the next array, which includes it: static fields are initialised in the
    /// order of the text, and spreading a null array would throw.
    /// </summary>
    static readonly string[] lying = ["lyingSide", "sleeping"];

    /// <summary>In these, the hips rest on something, or would like to.</summary>
    static readonly string[] seated = ["onChair", "writing", "playingGuitar", "falling", "kneesHugged", "crossLegged", "leaningBack",
        "kneeling", .. lying];

    [Theory]
    [InlineData("chair", "tomo"), InlineData("sofa", "mira"), InlineData("bed", "piko")]
    public void People_stand_up_in_front_of_furniture_and_return_to_it(string prop, string id) => Run(() =>
    {
        var seat = AddProp("pro/furniture/" + prop, at: new(2, 0, 1));
        // The hips are tested against this box at height 0, so only their horizontal place
        // matters. The margin keeps the result from hanging on the exact lower face of the box.
        var box = TovixUtils.CalculateBounds(seat.Transform).Grown(new(0.03f));
        var figure = AddActor(id);
        OpenLibrary();
        Play("sleeping", actors: figure);
        AlignWith(seat, figure);
        var poses = AssetsCom.Get.GetPoseInfoByID("basic")!.poses.Select(static clip => clip.stateName);
        // Names the preceding pose in the failure message, since where a figure ends up can depend
        // on where it came from.
        var last = "";
        foreach (var (i, pose) in poses.Index())
        {
            PlayAndCheck(pose);
            var place = figure.Transform.Position;
            Play(pose, actors: figure);
            Near(place, figure.Transform.Position);
            // Brings the figure back onto the furniture before the next pose. On a sofa or bed,
            // poses with an even index are followed by sleeping and the others by sitting; on a
            // chair, which carries no sleeper, it is sitting each time.
            PlayAndCheck(i % 2 == 0 && RestsOn(prop, "sleeping") ? "sleeping" : "onChair");
        }

        void PlayAndCheck(string pose)
        {
            Play(pose, actors: figure);
            var place = figure.Transform.Position;
            var (depth, gap) = Fit(figure, seat);
            Assert.True(depth < GiveMetres, $"{pose} at {place} after {last}: {depth} m inside the {prop}");
            last = pose;
            var isAbove = box.Contains(Bone(figure, BonePath.Hips).Position with { Y = 0 });
            // A resting pose needs the hips over the furniture and a small gap. Any other pose
            // needs the hips outside the box and the figure exactly on the floor, so standing on
            // the seat fails.
            Assert.True(RestsOn(prop, pose) ? isAbove && gap < GiveMetres : !isAbove && place.Y == 0, $"{pose} at {place}, {gap} m");
        }
    });

    [Theory]
    [InlineData("furniture/chair", "mira", 5), InlineData("outdoors/bench", "piko", 5), InlineData("furniture/chair", "tomo", 2)]
    public void Furniture_can_stand_on_a_platform(string prop, string id, float width) => Run(() =>
    {
        AddPlatform(width);
        var seat = AddProp("pro/" + prop, at: new(0, PlatformMetres, 0));
        var figure = AddActor(id);
        Play("onChair", actors: figure);
        AlignWith(seat, figure);
        // Resting and upright poses are mixed so that the figure has to leave the seat and return
        // to it several times.
        foreach (var pose in new[] { "leaningBack", "throwing", "onChair", "relaxed", "walking", "writing", "sleeping" })
        {
            Play(pose, actors: figure);
            var (depth, gap) = Fit(figure, seat);
            Assert.True(depth < GiveMetres, $"{pose}: {depth} m inside the {prop}");
            // Who leaves the seat must stand on the platform at 0.4 m, not on the floor at 0.
            // Sleeping is such a case on the chair, whereas on the bench the sleeper must rest on
            // the seat.
            if (RestsOn(prop, pose)) Assert.True(gap < GiveMetres, $"{pose}: {gap} m above the {prop}");
            else Near(PlatformMetres, figure.Transform.Position.Y, 0.01f);
        }
    });

    [Theory]
    [InlineData("sofa", "mira", "onChair", 35), InlineData("sofa", "piko", "crossLegged", 90), InlineData("sofa", "mira", "relaxed", 200)]
    [InlineData("bed", "piko", "onChair", 90), InlineData("bed", "mira", "crossLegged", 35)]
    [InlineData("sofa", "tomo", "onChair", 35, false), InlineData("stool", "piko", "onChair", 0, false)]
    public void Who_sleeps_lies_along_the_furniture_or_on_the_floor(
        string prop, string id, string before, float turn, bool fits = true) => Run(() =>
    {
        var furniture = AddProp("pro/furniture/" + prop, at: new(2, 0, 1));
        // Furniture and figure are turned by different angles, so lying along the world's axes is
        // not enough to pass.
        furniture.Transform.Euler = new(0, 20, 0);
        var figure = AddActor(id);
        figure.Transform.Euler = new(0, turn, 0);
        ReportEdit();
        Play(before, actors: figure);
        AlignWith(furniture, figure);
        Play("sleeping", actors: figure);
        Assert.InRange(Fit(figure, furniture).Depth, 0, GiveMetres);
        var surfaces = furniture.Object.AllBelow<MeshCollider>().ToList<Collider>();
        foreach (var bone in new[] { BonePath.Head, BonePath.Hips, BonePath.LeftLeg, BonePath.LeftFoot })
        {
            // A bone counts as on the furniture if a ray straight down meets it within 0.3 m. The
            // four bones reach from head to foot and must agree: all of them on it if the figure
            // fits, none if it does not.
            var isOn = Physics.Ray(new(Bone(figure, bone).Position, -Vector3.UnitY), surfaces, out var below) && below.Distance < 0.3f;
            Assert.Equal(fits, isOn);
        }
        if (!fits) Near(0, figure.Transform.Position.Y, 0.01f);
        var length = Vector3.Normalize(Bone(figure, BonePath.Neck).Position - Bone(figure, BonePath.Hips).Position);
        // The long side of the bed runs along its forward axis, that of the sofa along its right
        // axis.
        var side = prop == "bed" ? furniture.Transform.Forward : furniture.Transform.Right;
        // The absolute value accepts a head at either end. A product of at least 0.98 allows about
        // 11 degrees between body and furniture.
        if (fits) Near(1, Math.Abs(Vector3.Dot(length, side)), 0.02f);
    });

    [Fact]
    public void Who_sits_down_on_a_platform_without_a_seat_keeps_the_place() => Run(() =>
    {
        AddPlatform(5);
        var figure = AddActor("mira");
        figure.Transform.Position = new(0.5f, PlatformMetres, 0.3f);
        ReportEdit();
        var place = figure.Transform.Position;
        // There is nothing to sit on but the platform itself, so the pose may change but not the
        // position.
        Play("onChair", actors: figure);
        Near(place, figure.Transform.Position);
    });

    [Theory]
    [InlineData("onChair", "bed", 0), InlineData("writing", "table", 0.3f), InlineData("playingGuitar", "bed", 0, 90)]
    [InlineData("onChair", "sofa", 0), InlineData("onChair", "stool", 0), InlineData("sleeping", "sofa", 0.45f)]
    [InlineData("kneeling", "stool", 0.45f), InlineData("leaningBack", "table", 0.74f), InlineData("relaxed", "bookshelf", 0)]
    public void People_aligned_with_furniture_are_on_it(string pose, string prop, float height, float turn = 0) => Run(() =>
    {
        var furniture = AddProp("pro/furniture/" + prop, at: new(2, 0, 1));
        // The turn also chooses the figure: the cases with a turn are played by tomo, the others
        // by mira.
        var figure = AddActor(turn == 0 ? "mira" : "tomo");
        figure.Transform.Euler = new(0, turn, 0);
        Play(pose, actors: figure);
        Select(figure);
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = Edits.BindAlign, OptValue = furniture.index });
        // The same two operations are sent in two ways. Sent plainly, they put the figure at the
        // furniture's position; sent as by a person, they must also find a fitting place on it.
        Align(Send);
        Assert.Equal(new(2, 0, 1), figure.Transform.Position);   // a host gets exactly what it asks for
        Align(SendByPerson);
        var position = figure.Transform.Position;
        // This is the height of the figure's own position, not of its hips. Sitting on a bed
        // therefore expects about 0, and leaning back on a table about 0.74.
        Near(height, position.Y, 0.1f);
        // The horizontal axis to the figure's side. Measured along it, the figure must stay near
        // the middle of the furniture, while it may move forwards or backwards to reach the edge.
        var side = Vector3.Cross(Vector3.UnitY, figure.Transform.Forward);
        Near(0, Vector3.Dot(position - furniture.Transform.Position, side), 0.151f);   // three steps beside the gap between two cushions
        if (prop != "bookshelf") Assert.InRange(Fit(figure, furniture).Depth, 0, GiveMetres);
        // Aligning once more from the place already found must not make the figure wander.
        Align(SendByPerson);
        Near(position, figure.Transform.Position, 0.05f);
    });

    [Theory, InlineData("mira"), InlineData("tomo"), InlineData("piko")]
    public void Who_climbs_has_both_feet_on_the_stairs(string id) => Run(() =>
    {
        var stairs = AddProp("pro/blocks/stairs", at: new(2, 0, 1));
        var figure = AddActor(id);
        Play("climbing", actors: figure);
        AlignWith(stairs, figure);
        // The ray starts at the right toes and goes straight down, so it finds the stair under
        // that foot. The gap checked below is the smallest of the whole body and could not tell
        // which foot is near a stair.
        Assert.True(Physics.Ray(new(Bone(figure, BonePath.RightToeBase).Position, -Vector3.UnitY),
            [.. stairs.Object.AllBelow<MeshCollider>()], out var stair));
        Assert.InRange(stair.Distance, 0, 0.1f);   // the upper foot
        var (depth, gap) = Fit(figure, stairs);
        Assert.InRange(depth, 0, 0.02f);
        Assert.InRange(gap, 0, 0.025f);
        Undo();
        Undo();
        Undo();
        // X and Z are blanked on purpose: after three undo steps only the height and the rotation
        // are compared with those of an actor just added.
        Near(default, figure.Transform.Position with { X = 0, Z = 0 });
        Assert.InRange(Maths.Angle(figure.Transform.Rotation, Quaternion.Identity), 0, 1);
    });

    [Theory]
    [InlineData("leaningBack", "furniture/chair", 4), InlineData("leaningBack", "outdoors/bench", 4)]
    [InlineData("leaningBack", "furniture/sofa", 4), InlineData("onChair", "blocks/stairs", 2)]
    [InlineData("leaningBack", "furniture/chair", 4, "tomo", 2.02f, 1.01f)]   // where the backrest was nearer to a hand than the seat
    public void Hands_and_feet_find_hold(string pose, string prop, int count, string id = "mira", float x = 2, float z = 1) => Run(() =>
    {
        const float AnkleMetres = 0.12f;
        var furniture = AddProp("pro/" + prop, at: new(x, 0, z));
        var figure = AddActor(id);
        Play(pose, actors: figure);
        var before = JointRotations(figure);
        AlignWith(furniture, figure);
        var surfaces = furniture.Object.AllBelow<MeshCollider>().ToList<Collider>();
        // A hand or foot has hold if it is lower than the hips and either close to the floor or
        // close above the furniture. A foot at 0.09 m counts without a ray; a hand at 0.5 m counts
        // over a seat at 0.45 m, as 0.05 is less than 0.12.
        var resting = new[] { BonePath.LeftFoot, BonePath.RightFoot, BonePath.LeftHand, BonePath.RightHand }
            .Count(bone => Bone(figure, bone).Position is var end && end.Y < Bone(figure, BonePath.Hips).Position.Y && (end.Y < AnkleMetres
                || Physics.Ray(new(end, -Vector3.UnitY), surfaces, out var below) && below.Distance < AnkleMetres));
        Assert.True(resting >= count, $"{resting} hands and feet have hold");
        Assert.InRange(Fit(figure, furniture).Depth, 0, GiveMetres);

        // Finding hold bends arms and legs, so the joints are recorded again. Undo must bring back
        // the rotations from before aligning, and redo, saving and loading must keep these.
        var after = JointRotations(figure);
        var place = figure.Transform.Position;
        Undo();
        AssertSamePose(before, figure);
        Redo();
        SaveAndReload();
        // The actor is fetched anew because the reference held so far belongs to the scene before
        // loading.
        figure = All<ArchiveActor>().Single();
        AssertSamePose(after, figure);
        Near(place, figure.Transform.Position);
    });

    [Theory]
    [InlineData("mira", "blocks/stairs"), InlineData("tomo", "blocks/stairs"), InlineData("piko", "blocks/stairs")]
    [InlineData("tomo", "blocks/stairs", 0, "playingGuitar"), InlineData("tomo", "blocks/stairs", 30, "writing")]
    [InlineData("tomo", "furniture/bed", 35), InlineData("tomo", "furniture/table", 20, "writing")]
    public void Who_sits_stays_there_in_the_same_pose(string id, string prop, float turn = 0, string pose = "onChair") => Run(() =>
    {
        var seat = AddProp("pro/" + prop, at: new(2, 0, 1));
        var figure = AddActor(id);
        figure.Transform.Euler = new(0, turn, 0);
        Play(pose, actors: figure);
        AlignWith(seat, figure);
        // The pose is reached once from itself and once from lying down. The first play may still
        // shift the figure; the position is taken after it, and only the second play must leave it
        // unchanged.
        foreach (var before in new[] { pose, "sleeping" })
        {
            Play(before, actors: figure);
            Play(pose, actors: figure);
            var place = figure.Transform.Position;
            Play(pose, actors: figure);
            Near(place, figure.Transform.Position);
        }
    });

    [Theory]
    [InlineData("furniture/chair", 0), InlineData("furniture/stool", 35), InlineData("furniture/sofa", 35), InlineData("furniture/bed", 90)]
    [InlineData("outdoors/bench", 200), InlineData("blocks/stairs", 0), InlineData("blocks/stairs", 35, "piko")]
    public void Playing_a_pose_again_moves_nobody_on_a_seat(string prop, float turn, string id = "mira") => Run(() =>
    {
        var seat = AddProp("pro/" + prop, at: new(2, 0, 1));
        var figure = AddActor(id);
        foreach (var pose in new[] { "onChair", "kneesHugged", "crossLegged", "leaningBack", "kneeling" })
        {
            Play("relaxed", actors: figure);
            // The figure is reused for five poses, so it is put back in the same spot 4 m away
            // each time. Otherwise a pose would start from the seat found for the one before.
            figure.Transform.Position = new(2.3f, 0, -3);
            figure.Transform.Euler = new(0, turn, 0);
            ReportEdit();
            Play(pose, actors: figure);
            AlignWith(seat, figure);
            // The hips are compared rather than the figure's position, because a pose can move the
            // body while the figure itself stays in place.
            var hips = Bone(figure, BonePath.Hips).Position;
            Play(pose, actors: figure);
            Near(hips, Bone(figure, BonePath.Hips).Position, 0.003f);
        }
    });

    [Theory, InlineData("mira"), InlineData("tomo"), InlineData("piko")]
    public void Who_leans_back_on_a_turned_chair_leans_on_the_seat_and_not_on_the_backrest(string id) => Run(() =>
    {
        var chair = AddProp("pro/furniture/chair", at: new(2, 0, 1));
        var figure = AddActor(id);
        figure.Transform.Euler = new(0, 35, 0);
        Play("leaningBack", actors: figure);
        AlignWith(chair, figure);
        // A hand held up by the backrest would be higher than the hips, so both hands must be
        // below them.
        foreach (var hand in new[] { BonePath.LeftHand, BonePath.RightHand })
            Assert.True(Bone(figure, hand).Position.Y < Bone(figure, BonePath.Hips).Position.Y, $"{hand}");
    });

    [Theory, InlineData("tabletop/bottle"), InlineData("outdoors/crate"), InlineData("handheld/guitar")]
    public void Nobody_stands_on_what_a_hand_holds(string path) => Run(() =>
    {
        ArchiveActor[] figures = [AddActor("tomo"), AddActor("mira")];
        figures[1].Transform.Position = new(0.4f, 0, 0);
        var prop = AddProp("pro/" + path);
        // Ties the prop to the left hand of the first figure. The second one stands only 0.4 m
        // away, so the held prop must not lift the neighbour either.
        Send(Method.SetAdsorbNode, new SetAdsorbNode
        {
            PropIndex = prop.index,
            Info = new() { ActorIndex = figures[0].index, Path = "LeftHand", Name = "LeftHand" },
        });
        Frames(3);
        foreach (var pose in new[] { "relaxed", "onChair", "waving" })
        {
            Play(pose, actors: figures);
            Assert.All(figures, figure => Near(0, figure.Transform.Position.Y, 0.01f));
        }
    });

    [Theory, InlineData("mira"), InlineData("tomo"), InlineData("piko")]
    public void Who_gets_up_from_a_table_stays_at_the_chair(string id) => Run(() =>
    {
        var chair = AddProp("pro/furniture/chair", at: new(2, 0, 1));
        var figure = AddActor(id);
        Play("onChair", actors: figure);
        AlignWith(chair, figure);
        // The table comes only after the figure is seated, and leaves little room in front of the
        // chair for getting up.
        AddProp("pro/furniture/table", at: new(2, 0, 1.8f));
        foreach (var pose in new[] { "relaxed", "writing", "drinking", "onChair" })
        {
            Play(pose, actors: figure);
            // Poses that rest on something must keep the figure close to the chair, while upright
            // ones may take it up to 0.8 m away to find room.
            Near(chair.Transform.Position, figure.Transform.Position, seated.Contains(pose) ? 0.2f : 0.8f);
        }
    });

    [Theory, InlineData(0, 0.7f, 0), InlineData(0, 0.7f, 180), InlineData(0.8f, 0, 0), InlineData(0, -0.7f, 180)]
    public void Only_who_stands_in_front_of_a_free_chair_sits_down_on_it(float x, float z, float turn) => Run(() =>
    {
        var chair = AddProp("pro/furniture/chair", at: new(2, 0, 1));
        ArchiveActor[] figures = [AddActor("mira"), AddActor("tomo")];
        Play("onChair", actors: figures[0]);
        AlignWith(chair, figures[0]);
        var place = new Vector3(2 + x, 0, 1 + z);
        figures[1].Transform.Position = place;
        figures[1].Transform.Euler = new(0, turn, 0);
        ReportEdit();
        // The first figure still occupies the chair, so the second must keep its place in all four
        // cases, even in front of the seat.
        Play("onChair", actors: figures[1]);
        Near(place, figures[1].Transform.Position);
        Select(figures[0]);
        Send(Method.DelObject);
        Frames(3);
        // Standing up first makes the next pose a new attempt to sit down, now that the chair is
        // free.
        Play("relaxed", actors: figures[1]);
        Play("onChair", actors: figures[1]);
        // Only the case with x and turn both 0 stands in front of the chair and faces the right
        // way. The others face the opposite way or stand beside it and must stay where they are.
        Near(x == 0 && turn == 0 ? chair.Transform.Position : place, figures[1].Transform.Position, 0.1f);
    });

    [Theory, InlineData("relaxed"), InlineData("crossLegged")]
    public void People_share_a_sofa_while_there_is_room(string pose) => Run(() =>
    {
        var sofa = AddProp("pro/furniture/sofa", at: new(2, 0, 1));
        ArchiveActor[] figures = [AddActor("mira"), AddActor("tomo"), AddActor("piko"), AddActor("mira")];
        foreach (var figure in figures)
        {
            Play(pose, actors: figure);
            // Each figure starts from the same spot in front of the sofa, so the places taken by
            // those before it are what drives them apart.
            figure.Transform.Position = new(2, 0, 2);
            ReportEdit();
            Play("onChair", actors: figure);
            // Standing figures are aligned by command. Those who were cross-legged get no such
            // help, so playing the pose has to find the seat.
            if (pose == "relaxed") AlignWith(sofa, figure);
        }
        var seats = figures.Select(static figure => figure.Transform.Position).ToArray();
        Assert.All(seats, seat => Near(0, seat.Y, 0.01f));
        // The sofa has to hold the first three. The fourth is only required to be at floor height
        // and apart from the others.
        Assert.All(figures.Take(3), figure => Assert.InRange(Fit(figure, sofa).Gap, 0, GiveMetres));
        // Compares each seat with those before it, so a pair is checked once: index 2 against 0
        // and 1. The first has nobody to compare with.
        foreach (var (i, seat) in seats.Index())
            Assert.All(seats.Take(i), other => Assert.True(Vector3.Distance(seat, other) > 0.45f, $"{seat} and {other}"));
        Play("sleeping", actors: figures[0]);   // between the others
        Near(0, figures[0].Transform.Position.Y, 0.01f);
        Undo();
        Near(seats[0], figures[0].Transform.Position);
    });

    [Fact]
    public void Who_sits_down_beside_somebody_does_not_look_for_the_armrest() => Run(() =>
    {
        var sofa = AddProp("pro/furniture/sofa", at: new(0, 0, -1.5f));
        sofa.Transform.Euler = new(0, 25, 0);
        var surfaces = sofa.Object.AllBelow<MeshCollider>().ToList<Collider>();
        // Neither figure is aligned with the sofa or faces exactly as it does, so the seat must be
        // found from a nearby place by the pose alone.
        foreach (var (id, place, turn) in new[] { ("mira", new Vector3(0.3f, 0, -0.4f), 40f), ("tomo", new(-0.6f, 0, -0.6f), 25) })
        {
            var figure = AddActor(id, place);
            figure.Transform.Euler = new(0, turn, 0);
            ReportEdit();
            Play("onChair", actors: figure);
            Assert.True(Physics.Ray(new(Bone(figure, BonePath.Hips).Position, -Vector3.UnitY), surfaces, out var seat), id);
            // The hips must have the sofa at most 0.2 m beneath them. Sitting in front of it makes
            // the ray miss, and the check above fails.
            Assert.InRange(seat.Distance, 0, 0.2f);
        }
    });

    [Theory, InlineData("throwing"), InlineData("kicking"), InlineData("pointing")]
    public void Nobody_gets_up_through_a_table(string pose) => Run(() =>
    {
        var chair = AddProp("pro/furniture/chair", at: new(2, 0, 1));
        var figure = AddActor("mira");
        Play("onChair", actors: figure);
        AlignWith(chair, figure);
        var table = AddProp("pro/furniture/table", at: new(2, 0, 1.7f));
        Play(pose, actors: figure);
        // The chair stands at 1 and the table at 1.7, so a figure beyond the middle of the table
        // has passed through it.
        Assert.InRange(figure.Transform.Position.Z, 0, table.Transform.Position.Z);
    });

    [Fact]
    public void Two_who_sit_on_a_sofa_get_up_to_shake_hands() => Run(() =>
    {
        var sofa = AddProp("pro/furniture/sofa", at: new(2, 0, 1));
        ArchiveActor[] figures = [AddActor("mira"), AddActor("tomo")];
        foreach (var figure in figures)
        {
            Play("onChair", actors: figure);
            AlignWith(sofa, figure);
            // Moves the two apart by 0.8 m in all, since both were aligned with the same sofa.
            figure.Transform.Position += new Vector3(figure == figures[0] ? -0.4f : 0.4f, 0, 0);
            ReportEdit();
        }
        // No actors are named here, yet both figures must take part in the pose.
        Play("handshake", PlayPose.Types.PoseType.AllMultiActor, "pair");
        Assert.All(figures, figure =>
        {
            Near(0, figure.Transform.Position.Y, 0.01f);
            // Stricter than for a seated figure: who stands has no cushion to sink into, so only 1
            // cm is allowed.
            Assert.InRange(Fit(figure, sofa).Depth, 0, 0.01f);
        });
        Near(Bone(figures[0], BonePath.RightHand).Position, Bone(figures[1], BonePath.RightHand).Position, 0.2f);
    });

    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Folded_clothes_touch_the_ground_on_which_their_wearer_sits(string id) => Run(() =>
    {
        var figure = AddActor(id);
        Play("kneesHugged", actors: figure);
        // The clothes go on moving after the pose is set, and measuring their lowest point earlier
        // would catch them on the way.
        Stage.StepUntil(static () => !FoldingClothes.IsAnySettling);
        var clothes = figure.Object.AllBelow<FoldingClothes>().Single().Clothes;
        Near(0, clothes.Min(static piece => piece.Posed!.Positions.Min(static p => p.Y)), 0.01f);
    });

    /// <summary>Whether a piece of furniture carries people in a pose. Who lies does not fit on a chair.</summary>
    static bool RestsOn(string prop, string pose) => seated.Contains(pose) && !(prop.EndsWith("chair") && lying.Contains(pose));

    /// <summary>How deep the body is in the furniture, and the distance between them if it is not.</summary>
    static (float Depth, float Gap) Fit(ArchiveActor figure, ArchiveProp furniture)
    {
        // Only every seventh vertex of a skin is tested, so a small part of the body between two
        // of them can be missed.
        const int EveryNth = 7;
        Vector3[] directions = [Vector3.UnitY, -Vector3.UnitY, Vector3.UnitX, -Vector3.UnitX, Vector3.UnitZ, -Vector3.UnitZ];
        var surfaces = furniture.Object.AllBelow<MeshCollider>();
        // These starting values are also the results if nothing is found: a depth of 0 if no point
        // is inside, and an infinite gap if no point has the furniture beneath it, which fails a
        // check for resting.
        var deepest = 0f;
        var gap = float.PositiveInfinity;
        foreach (var skin in figure.Object.AllBelow<SkinnedRenderer>())
            foreach (var vertex in skin.Bake().Positions.Where(static (_, i) => i % EveryNth == 0))
            {
                var point = Vector3.Transform(vertex, skin.Transform.LocalToWorld);
                // A one-sided ray meets only surfaces that face it. From inside a cushion it
                // passes through the underside, which a two-sided ray would hit.
                var toFront = Distance(-Vector3.UnitY, twoSided: false);
                // A ray may slip between two triangles, but whatever is inside also has a surface above it.
                var isBelowSomething = float.IsFinite(Distance(Vector3.UnitY, twoSided: true));
                // A point is outside if nothing is above it or if both downward rays agree. Under
                // a table top both find nothing, and infinity equals infinity, so it is outside. A
                // point 0.03 m below the top of a cushion has a surface above and hits the
                // underside only two-sided, so it is inside; the shortest of the six ways out
                // gives a depth of 0.03 m.
                if (!isBelowSomething || Distance(-Vector3.UnitY, twoSided: true) == toFront) gap = Math.Min(gap, toFront);
                else deepest = Math.Max(deepest, directions.Min(direction => Distance(direction, twoSided: true)));

                float Distance(Vector3 direction, bool twoSided)
                {
                    foreach (var surface in surfaces) surface.TwoSided = twoSided;
                    var distance = Physics.Ray(new(point, direction), [.. surfaces], out var hit) ? hit.Distance : float.PositiveInfinity;
                    // The flag belongs to the colliders themselves, so it is set back before other
                    // rays are sent at the same furniture.
                    foreach (var surface in surfaces) surface.TwoSided = false;
                    return distance;
                }
            }
        return (deepest, gap);
    }

    static void AddPlatform(float width)
    {
        var platform = AddProp("pro/blocks/cube");
        // The division works per axis: a cube of 0.5 m with a width of 5 gets the scale (10, 0.8,
        // 10). It relies on the prop still having a scale of one, because the bounds are measured
        // as it stands.
        platform.Transform.LocalScale = new Vector3(width, PlatformMetres, width) / TovixUtils.CalculateBounds(platform.Transform).Size;
    }

    static void AlignWith(ArchiveProp furniture, ArchiveActor figure)
    {
        // The edit commands act on the current selection, so the figure must be selected before
        // the furniture is bound as the target.
        Select(figure);
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = Edits.BindAlign, OptValue = furniture.index });
        Align(SendByPerson);
    }

    static void Near(float expected, float actual, float tolerance) => Assert.InRange(actual, expected - tolerance, expected + tolerance);

    static void Align(Action<Method, EditCurSelectNodes> send)
    {
        // These messages carry no target of their own, so BindAlign has to be sent before them.
        // The frames afterwards let the figure settle before it is measured.
        foreach (var operation in new[] { Edits.AlignX, Edits.AlignZ }) send(Method.EditCurSelectNodes, new() { OperType = operation });
        Frames(3);
    }
}
