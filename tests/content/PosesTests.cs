/*
 * Poses the figures as the poses file says and measures the distances between the points of their
 * skin. Most tests get these points from Scenes, which yields one array for each figure, or for
 * each cast of a pair, and then pick body parts by name. SkinContact turns two sets of points into
 * a gap or a depth, and heights are compared with the ground at Y = 0. Tests that need bones, hair
 * or rest positions make a PosedActor themselves and match its points to the model by index.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Tovix.Content.Tests;

/// <summary>Measures the built-in poses on the skin of every figure. Lengths are in metres.</summary>
public sealed class PosesTests
{
    const float MaxGap = 0.007f;   // Measured between vertices, which are up to 1.5 cm apart.
    const float MaxDepth = 0.011f;   // Flesh gives way by about this much, with the cloth over it.

    static readonly PosesFile file = PosesFile.Read();
    /// <summary>
    /// Scenes combines these with each other for a pair, the same figure twice included, so three
    /// figures give nine casts.
    /// </summary>
    static readonly string[] figures = ["tomo", "mira", "piko"];

    /// <summary>
    /// A pose added to the file is measured without a change here. Names have to differ between
    /// single poses and pairs, because Scenes looks among the pairs first and would pass over a
    /// single pose of the same name.
    /// </summary>
    public static TheoryData<string> Poses => [.. file.Poses.Select(p => p.Name), .. file.Pairs.Select(p => p.Name)];

    [Theory, MemberData(nameof(Poses))]
    public void Figures_stand_on_the_ground_and_no_part_sinks_into_another(string pose)
    {
        foreach (var scene in Scenes(pose))
        {
            // A figure may sink in by 5 mm or float by 3 mm. In the air only the upper limit
            // moves, to 1 m, so that a jumper still can't go through the ground.
            foreach (var figure in scene.GroupBy(p => p.Figure))
                Assert.InRange(SkinContact.Clearance(figure), -0.005f, IsInTheAir(pose, figure.Key) ? 1 : 0.003f);
            // The key includes the figure, which keeps the left arms of a pair apart. A group has
            // at least one point, so its first can stand for the figure and the part below.
            var parts = scene.GroupBy(p => (p.Figure, p.Part), (_, points) => points.ToArray()).ToArray();
            // Only the first part has to be an extremity, so a hand in a trunk is measured from
            // the hand alone, but two hands from both sides. Joined parts are left out.
            var faults =
                from part in parts
                from other in parts
                where SkinSpots.Extremities.Contains(part[0].Part) && !SkinContact.AreJoined(part[0], other[0])
                let depth = SkinContact.Depth(part, other)
                where depth > MaxDepth
                select $"{part[0].Figure}'s {part[0].Part} is {depth * 100:0.0} cm inside {other[0].Figure}'s {other[0].Part}";
            // Joins the faults, so that a failure reports the whole scene and not only its first
            // fault.
            Assert.Equal("", string.Join("; ", faults));
        }
    }

    static bool IsInTheAir(string pose, string figure) => pose == "jumping" || (pose, figure) == ("piggyback", "mira");

    /// <summary>In a pair, the target belongs to the other figure. Both figures touch each other, unless one of them is named.</summary>
    [Theory]
    [InlineData("armsCrossed", "RightHand", "LeftArm")]
    [InlineData("armsCrossed", "LeftHand", "Trunk")]
    [InlineData("handsOnHips", "LeftHand", "Trunk")]
    [InlineData("handsOnHips", "RightHand", "Trunk")]
    [InlineData("thinking", "RightHand", "Head")]
    [InlineData("thinking", "LeftHand", "RightForeArm")]
    [InlineData("onChair", "LeftHand", "LeftUpLeg")]
    [InlineData("onChair", "RightHand", "RightUpLeg")]
    [InlineData("kneesHugged", "LeftHand", "RightForeArm")]
    [InlineData("kneesHugged", "RightHand", "LeftLeg")]
    [InlineData("crossLegged", "LeftHand", "LeftUpLeg")]
    [InlineData("crossLegged", "RightHand", "RightUpLeg")]
    [InlineData("crying", "LeftHand", "Head")]
    [InlineData("crying", "RightHand", "Head")]
    [InlineData("bowing", "LeftHand", "LeftUpLeg")]
    [InlineData("bowing", "RightHand", "RightUpLeg")]
    [InlineData("handshake", "RightHand", "RightHand")]
    [InlineData("embrace", "LeftHand", "Trunk")]
    [InlineData("embrace", "RightHand", "Trunk")]
    [InlineData("drinking", "LeftHand", "Trunk")]
    [InlineData("kneeling", "LeftHand", "LeftUpLeg")]
    [InlineData("lyingSide", "LeftHand", "Head")]
    [InlineData("piggyback", "LeftHand", "LeftUpLeg", "tomo")]
    [InlineData("piggyback", "RightHand", "RightUpLeg", "tomo")]
    [InlineData("piggyback", "Trunk", "Trunk")]
    [InlineData("sleeping", "Head", "LeftArm")]
    [InlineData("fight", "RightFoot", "Head", "mira")]
    [InlineData("waltz", "RightHand", "LeftHand", "mira")]
    [InlineData("waltz", "LeftHand", "Trunk", "mira")]
    [InlineData("waltz", "RightHand", "Trunk", "tomo")]
    [InlineData("comforting", "RightHand", "Trunk", "tomo")]
    public void What_touches_rests_on_the_surface(string pose, string part, string target, string? toucher = null)
    {
        // Decides below whether the target is looked for on the same figure or on the other one.
        var isPair = file.Pairs.Any(p => p.Name == pose);
        // Without a named toucher the figure is compared with itself, which lets both figures of a
        // pair through. Each is then measured on its own, so one good contact can't hide a bad
        // one.
        foreach (var scene in Scenes(pose))
            foreach (var points in scene.Where(p => p.Part == part && (toucher ?? p.Figure) == p.Figure).GroupBy(p => p.Figure))
            {
                // In a single pose this keeps the figure's own points, in a pair those of the
                // other. For the left hand of mira in the waltz, the surface is the trunk of her
                // partner.
                var surface = scene.Where(p => p.Part == target && (p.Figure != points.Key) == isPair).ToArray();
                var gap = SkinContact.Gap([.. points], surface);
                Assert.True(gap < MaxGap, $"{points.Key}'s {part} is {gap * 100:0.0} cm away");
            }
    }

    [Theory]
    [InlineData("kneeling", "Left"), InlineData("onChair", "Left"), InlineData("onChair", "Right")]
    [InlineData("crossLegged", "Left"), InlineData("crossLegged", "Right")]
    public void A_hand_on_a_leg_lies_flat(string pose, string side)
    {
        foreach (var id in figures)
        {
            var actor = new PosedActor(id, file.Poses.Single(p => p.Name == pose).Make(id));
            // The surface is the thigh and the lower leg of the hand's own side, for example
            // LeftUpLeg and LeftLeg, so a hand near the knee is measured against both.
            var rest = new HandRest(actor, side, [.. actor.Skin().Where(p => p.Part == side + "UpLeg" || p.Part == side + "Leg")]);
            // The cost is a square, so its root is compared: a cost of 400 is just accepted as 20
            // mm.
            Assert.InRange(MathF.Sqrt(rest.PalmCost()), 0, 20);   // millimetres; a palm is hollow
        }
    }

    [Theory]
    [InlineData("crossLegged", "LeftUpLeg", "RightUpLeg")]
    [InlineData("kneesHugged", "LeftUpLeg", "RightUpLeg")]
    [InlineData("leaningBack", "LeftUpLeg", "RightUpLeg")]
    [InlineData("lyingSide", "LeftUpLeg", "Trunk")]
    [InlineData("sleeping", "LeftUpLeg", "Trunk")]
    public void Who_sits_or_lies_presses_soft_parts_into_the_ground(string pose, params string[] parts)
    {
        // The whole range lies below the ground. The lowest point has to be 5 to 30 mm deep, so a
        // part that merely touches at 0 fails, as it would look weightless.
        foreach (var skin in Scenes(pose))
            foreach (var part in parts)
                Assert.InRange(skin.Where(p => p.Part == part).Min(static p => p.Position.Y), -0.03f, -0.005f);
    }

    [Theory, InlineData("RightHand"), InlineData("LeftForeArm"), InlineData("RightFoot")]
    public void A_sleeper_rests_on_the_ground(string part)
    {
        // Uses the tolerances for contact between parts: 11 mm into the ground or 7 mm above it.
        foreach (var skin in Scenes("sleeping"))
            Assert.InRange(skin.Where(p => p.Part == part).Min(static p => p.Position.Y), -MaxDepth, MaxGap);
    }

    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void A_sleeper_lays_the_skull_on_the_arm_and_not_only_the_jaw(string id)
    {
        const float Hair = 0.015f;   // It lies between the two.
        var model = PosedFigure.Get(id).Model;
        // Heights come from the model at rest, where the head is upright. In the sleeping pose, Y
        // no longer tells the skull from the jaw.
        var neck = model.Rig.Bones[model.Rig["Head"]].At.Y;
        // Halfway between the head bone and the top of the body: with the bone at 1.40 m and the
        // top at 1.64 m, the skull begins at 1.52 m.
        var ears = (neck + model.Body.Positions.Max(static p => p.Y)) / 2;
        var skin = new PosedActor(id, file.Poses.Single(static p => p.Name == "sleeping").Make(id)).Skin();
        // The index ties a posed point to its vertex at rest, so Skin has to keep the order of the
        // model's positions.
        var skull = skin.Where((p, i) => p.Part == "Head" && model.Body.Positions[i].Y > ears).ToArray();
        Assert.InRange(SkinContact.Gap(skull, [.. skin.Where(static p => p.Part is "LeftArm" or "LeftForeArm")]), 0, Hair);
    }

    [Fact]
    public void A_kneeler_has_the_knee_and_the_toes_of_the_rear_foot_on_the_ground()
    {
        foreach (var skin in Scenes("kneeling"))
            foreach (var part in new[] { "RightLeg", "RightFoot" })
                Assert.InRange(skin.Where(p => p.Part == part).Min(static p => p.Position.Y), -0.005f, 0.008f);
    }

    [Theory, InlineData("onChair"), InlineData("writing"), InlineData("playingGuitar")]
    public void Who_sits_on_a_chair_has_flat_feet(string pose)
    {
        // Grouping by part separates the left foot from the right. It would merge the feet of two
        // figures, so this test suits only single poses.
        foreach (var foot in Scenes(pose).SelectMany(static skin => skin.Where(p => p.Part.EndsWith("Foot")).GroupBy(p => p.Part)))
        {
            // The rearmost 4 cm count as the heel: with the last point at Z = 0.30, those below
            // 0.34. At least that last point is in the strip, so the minimum below has a value.
            var heel = foot.Min(static p => p.Position.Z) + 0.04f;
            // The heel is measured alone, because a foot on tiptoe would pass if its lowest point
            // were taken.
            Assert.InRange(foot.Where(p => p.Position.Z < heel).Min(static p => p.Position.Y), -0.005f, 0.01f);
        }
    }

    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void No_lock_of_hair_sinks_into_a_shoulder(string id)
    {
        // In centimetres, as is the depth stored with the hair, which is negative outside the
        // skin. Only hair more than 1 cm away from it is tested.
        const float LooseCm = 1;   // What lies closer to the skin moves with it.
        // Fetched once for all designs, and Hair takes no pose. It can follow a design only
        // through the actor made for it, so the skin has to be computed before the hair is read.
        var figure = PosedFigure.Get(id);
        // A sleeper's head presses the hair against the arm below it.
        var faults =
            from design in file.Poses
            let shoulders = design.Name == "sleeping" ? new[] { "Trunk", "RightArm" } : ["Trunk", "LeftArm", "RightArm"]
            let skin = new PosedActor(id, design.Make(id)).Skin().Where(p => shoulders.Contains(p.Part)).ToArray()
            let depth = SkinContact.Depth([.. figure.Hair().Where((_, i) => figure.Model.Hair.Depth[i] < -LooseCm)], skin)
            where depth > MaxDepth
            select $"{design.Name}: {depth * 100:0.0} cm";
        Assert.Equal("", string.Join("; ", faults));
    }

    /// <param name="low">One corner of the part of the prop that the fingertip has to reach, in the prop's space.</param>
    [Theory]
    [InlineData("writing", "RightHandThumb3", new[] { -0.05f, -0.001f, -0.007f }, new[] { 0, 0.013f, 0.007f })]
    [InlineData("writing", "RightHandIndex3", new[] { -0.05f, -0.001f, -0.007f }, new[] { 0, 0.013f, 0.007f })]
    [InlineData("writing", "RightHandMiddle3", new[] { -0.05f, -0.001f, -0.007f }, new[] { 0, 0.013f, 0.007f })]
    [InlineData("playingGuitar", "LeftHandIndex3", new[] { -0.025f, 0.744f, 0.054f }, new[] { 0.025f, 0.78f, 0.062f })]
    [InlineData("playingGuitar", "LeftHandMiddle3", new[] { -0.025f, 0.709f, 0.054f }, new[] { 0.025f, 0.744f, 0.062f })]
    [InlineData("playingGuitar", "LeftHandRing3", new[] { -0.025f, 0.677f, 0.054f }, new[] { 0.025f, 0.709f, 0.062f })]
    [InlineData("playingGuitar", "LeftHandThumb3", new[] { -0.025f, 0.66f, 0.02f }, new[] { 0.025f, 0.78f, 0.028f })]
    public void Fingertips_touch_the_pen_and_the_neck_of_the_guitar(string pose, string finger, float[] low, float[] high)
    {
        var design = file.Poses.Single(p => p.Name == pose);
        foreach (var id in figures)
        {
            var skin = new PosedActor(id, design.Make(id)).Skin();
            var figure = PosedFigure.Get(id);
            // The poses listed above have to hold a prop for each figure, or the test ends with an
            // exception here.
            var prop = design.PropOf(id)!;
            // An empty object on the bone that holds the prop stands in its place. With the
            // position and turn from the design, its local space is that of the prop, in which the
            // corners are given.
            var hold = new SceneObject("prop", figure.Bones[0].Object.Above<Humanoid>()!.Bone(Enum.Parse<HumanBone>(prop.Bone))).Transform;
            hold.LocalPosition = new(prop.At);
            hold.LocalEuler = new(prop.Turn);
            // An index into the bones of the rig, to be compared with those in the vertex weights.
            var bone = figure.Model.Rig[finger];
            // For the pen this box is 5 cm long and 1.4 cm wide and high.
            var box = Bounds.Empty.With(new Vector3(low)).With(new Vector3(high));
            // A vertex belongs to the fingertip if the first of its weights names that bone. One
            // such vertex in the box is enough.
            Assert.Contains(skin.Where((_, i) => figure.Model.Weights[i][0].Bone == bone), p => box.Contains(hold.ToLocal(p.Position)));
            // Takes the helper off the bone before the next figure is measured.
            hold.Object.DestroyNow();
        }
    }

    [Fact]
    public void Every_held_prop_is_in_the_library()
    {
        // The library is keyed by path but a pose names only the last part, as vase for
        // pro/tabletop/vase.
        var props = PropsFile.Read().Models.Keys.Select(Path.GetFileName);
        // Poses without a prop give null, which OfType drops.
        Assert.Empty(file.Poses.Select(static p => p.Prop?.Id).OfType<string>().Except(props));
    }

    [Fact]
    public void No_wrist_bends_further_than_a_real_one()
    {
        var designs = file.Poses.Concat(file.Pairs.SelectMany(p => p.Figures));
        // Makes each design once for every figure that has its own fit, and once with null,
        // without naming a figure. The mirrored pose brings the left wrist to the right side, so
        // one pair of ranges serves both hands.
        foreach (var pose in designs.SelectMany(design => design.Fits.Keys.Append(null).Select(design.Make)))
            foreach (var angles in new[] { pose[HumanBone.RightHand], pose.Mirrored()[HumanBone.RightHand] })
            {
                Assert.InRange(angles.Z, -60, 70);   // Towards the palm and towards the back of the hand.
                Assert.InRange(angles.Y, -18, 30);   // Towards the thumb and towards the little finger.
            }
    }

    /// <summary>The skin of each figure in turn, or of both figures of a pair together, for every combination of figures.</summary>
    static IEnumerable<SkinPoint[]> Scenes(string pose) =>
        file.Pairs.FirstOrDefault(p => p.Name == pose) is { } pair
            ? figures.SelectMany(_ => figures, (first, second) => pair.Cast(first, second))
                .Select(static actors => actors.SelectMany(static actor => actor.Skin()).ToArray())
            : figures.Select(id => new PosedActor(id, file.Poses.Single(p => p.Name == pose).Make(id)).Skin());
}
