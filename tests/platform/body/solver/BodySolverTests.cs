/*
 * Exercises BodySolver, which bends a figure so that hands, feet, body and joints meet goals. Most
 * tests work through Poser, which sets up a figure and its solver: a handle is grabbed, held or
 * dragged, frames are run, and the handle is released. PoseSnapshot records the bones, and its
 * MaxDistance, MaxAngle and MaxStretch tell what has changed since, so it has to be taken before
 * the action it judges. Other tests set weights and goals on the solver's ends directly. Several
 * run with 0 and with 4 iterations, since the trunk follows a distant goal much farther with
 * iterations.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class BodySolverTests
{
    /// <summary>
    /// For what should not move at all, apart from rounding. Millimetre is for goals that the
    /// solver has to reach.
    /// </summary>
    const float Epsilon = 1e-5f;
    const float Millimetre = 1e-3f;
    static readonly string[] Feet = ["LeftFoot", "RightFoot"];
    static readonly Quaternion NoRotation = Quaternion.Identity;

    /// <summary>
    /// NaN is neither below nor above a limit, so it fails here as well as in AssertGreater.
    /// </summary>
    static void AssertLess(float value, float limit, string what) =>
        Assert.True(value < limit, $"{what}: {value:g4}, not below {limit:g4}");
    static void AssertGreater(float value, float limit, string what) =>
        Assert.True(value > limit, $"{what}: {value:g4}, not above {limit:g4}");
    /// <summary>
    /// The vector's direction is the axis and its length the angle in radians; these are not Euler
    /// angles. For example, (0, 0.4, 0) turns by about 23 degrees about y.
    /// </summary>
    static Quaternion RotationOf(float x, float y, float z) => Maths.FromRotationVector(new(x, y, z));

    [Fact]
    public void An_idle_solver_writes_nothing() => Stage.Run(() =>
    {
        var poser = Poser.Standing(4);
        // The solver has to work once and be let go before the idle phase, so leftovers of a hold
        // would show.
        poser.HoldBy("LeftHand", new(0, 0.2f, 0.1f));
        poser.Release("LeftHand");
        var before = new PoseSnapshot(poser.Person);
        var changes = Changes.Latest;
        // Calls the solver directly, without the frame loop. Afterwards the distance must be
        // exactly 0, and Changes.Latest must show that no change was registered.
        for (var i = 0; i < 600; i++) ((ISolve)poser.Solver).Solve(default);
        Assert.Equal(0, before.MaxDistance());
        Assert.Equal(changes, Changes.Latest);
    });

    [Fact]
    public void A_reachable_goal_is_met_by_the_arm_alone() => Stage.Run(() =>
    {
        var random = new Random(1);
        var poser = Poser.Standing();
        var shoulder = poser.Bone("LeftArm");
        var hand = poser.Bone("LeftHand");
        for (var i = 0; i < 300; i++)
        {
            var before = new PoseSnapshot(poser.Person);
            // The goal is 0.2 to 0.53 from the shoulder, just within the arm's length of 0.542.
            // The figure isn't reset between rounds, so each goal starts from the previous pose.
            var goal = shoulder.Position + Maths.Normal(random.Vector(1)) * (0.2f + 0.33f * (float)random.NextDouble());
            var rotation = random.Rotation(3);
            poser.Hold("LeftHand", goal, rotation, 3);
            AssertLess((hand.Position - goal).Length(), Millimetre, "hand to goal");
            AssertLess(Maths.Angle(hand.Rotation, rotation), 0.1f, "hand to goal, degrees");
            // Apart from the excepted shoulder, nothing may move, not even by rounding: a goal
            // within reach is no reason to involve the trunk.
            Assert.Equal(0, before.MaxDistance(except: ["LeftShoulder"]));
            var settled = new PoseSnapshot(poser.Person);
            poser.Release("LeftHand");
            poser.Frames(3);
            AssertLess(settled.MaxDistance(), Epsilon, "after release");
        }
    });

    [Fact]
    public void Out_of_reach_the_arm_is_straight_and_with_iterations_the_body_follows() => Stage.Run(() =>
    {
        var goal = new Vector3(-1.5f, 1.2f, 0.8f);
        var alone = Poser.Standing();
        var before = new PoseSnapshot(alone.Person);
        alone.Hold("LeftHand", goal);
        var shoulder = alone.Bone("LeftArm").Position;
        var arm = alone.Bone("LeftHand").Position - alone.Bone("LeftArm").Position;
        // This is the length of the straight arm. The angle check then makes sure that it points
        // at the goal it can't reach.
        Assert.Equal(0.542f, arm.Length(), 1e-4f);
        AssertLess(Maths.Angle(arm, goal - shoulder), 0.1f, "off the line to the goal");
        AssertLess((shoulder - before["LeftArm"]).Length(), 0.05f, "shoulder follows the trunk alone");

        // With four iterations the shoulder has to travel more than 0.1 towards the goal, against
        // less than 0.05 above, and the feet must still stay planted.
        var whole = Poser.Standing(4);
        whole.Hold("LeftHand", goal);
        AssertGreater((whole.Bone("LeftArm").Position - before["LeftArm"]).Length(), 0.1f, "shoulder follows");
        foreach (var foot in Feet) AssertLess((whole.Bone(foot).Position - before[foot]).Length(), Millimetre, foot);
    });

    [Fact]
    public void Lowering_the_body_bends_the_knees_forward() => Stage.Run(() =>
    {
        var poser = Poser.Standing();
        var before = new PoseSnapshot(poser.Person);
        poser.HoldBy("Body", new(0, -0.2f, 0));
        AssertLess(before.MaxDistance(within: Feet), Millimetre, "feet");
        AssertGreater(poser.Bone("LeftLeg").Position.Z, 0.2f, "left knee forward");
        AssertGreater(poser.Bone("RightLeg").Position.Z, 0.2f, "right knee forward");
        // The trunk is carried down without turning, so the angle must be exactly 0.
        Assert.Equal(0, before.MaxAngle("Spine"));   // the arms move with the body
        poser.Release("Body");
        // Returning the hips to their old place must restore the whole figure, knees included,
        // with nothing left over from the way down.
        poser.Drag("Body", before["Hips"]);
        AssertLess(before.MaxDistance(), Millimetre, "raised again");
    });

    [Fact]
    public void The_knees_of_planted_feet_follow_half_of_the_hips_turn() => Stage.Run(() =>
    {
        var poser = Poser.Standing();
        // Lowering the body bends the knees first. In a straight leg the knee lies on the line
        // from hip to foot and has no direction to measure.
        poser.HoldBy("Body", new(0, -0.2f, 0));
        poser.Release("Body");
        var before = KneeDegrees();
        poser.HoldBy("Body", default, RotationOf(0, 40 * Maths.Radians, 0));
        // The hips turn by 40 degrees over feet that stay, so the knees should turn by 20, with a
        // tolerance of 3.
        Assert.Equal(20, KneeDegrees() - before, 3f);

        float KneeDegrees()
        {
            var (hip, foot) = (poser.Bone("LeftUpLeg").Position, poser.Bone("LeftFoot").Position);
            // The knee's direction is taken from the middle between hip and foot. The angle is 0
            // when it points along +z and 45 degrees when x and z are equal and positive.
            var toKnee = poser.Bone("LeftLeg").Position - (hip + foot) / 2;
            return MathF.Atan2(toKnee.X, toKnee.Z) / Maths.Radians;
        }
    });

    [Fact]
    public void The_forearm_takes_half_of_the_hands_roll() => Stage.Run(() =>
    {
        var poser = Poser.Standing();
        var forearm = poser.Bone("LeftForeArm");
        var hand = poser.Bone("LeftHand");
        poser.Drag("LeftHand", new(-0.25f, 1.2f, 0.35f));
        var before = forearm.Rotation;
        // Turning about the line from elbow to wrist is pure roll: the hand stays in place, and of
        // its 50 degrees the forearm should show 25.
        var axis = Maths.Normal(hand.Position - forearm.Position);
        poser.HoldBy("LeftHand", default, Maths.AngleAxis(50, axis));
        Assert.Equal(25, Maths.Angle(before, forearm.Rotation), 1f);
    });

    [Fact]
    public void Grabbing_the_hand_after_an_elbow_or_bone_edit_causes_no_jump() => Stage.Run(() =>
    {
        var random = new Random(2);
        var poser = Poser.Standing();
        poser.Drag("LeftHand", new(-0.25f, 1.25f, 0.35f));
        var before = new PoseSnapshot(poser.Person);
        var elbow = poser.Bone("LeftForeArm").Position;
        // The elbow is moved while the hand is free, yet the hand has to stay where it is. The
        // next grab must then accept the new elbow and not pull it back.
        poser.Drag("LeftForeArm", elbow + new Vector3(-0.1f, 0.25f, 0));
        AssertLess(before.MaxDistance(within: ["LeftHand"]), Millimetre, "hand");
        AssertGreater((poser.Bone("LeftForeArm").Position - elbow).Length(), 0.05f, "elbow");
        NextTouch();

        for (var i = 0; i < 60; i++)
        {
            poser = Poser.Standing(i % 2 * 4);
            poser.Drag("LeftHand", new Vector3(-0.25f, 1.2f, 0.3f) + random.Vector(0.2f));
            // At weight 0 the solver leaves the bones alone, so the edits below survive the frame.
            // Full weight returns only after that frame.
            poser.Solver.Weight = 0;
            poser.Bone("LeftArm").LocalRotation = random.Rotation(2.5f);
            // Every third round also edits the forearm, alternately with no rotation at all and
            // with a random one of up to 1 radian.
            if (i % 3 == 0) poser.Bone("LeftForeArm").LocalRotation = i % 2 == 0 ? NoRotation : random.Rotation(1);
            poser.Frame();
            poser.Solver.Weight = 1;
            NextTouch();
        }

        void NextTouch()
        {
            var settled = new PoseSnapshot(poser.Person);
            // Grabbing without moving the handle asks for the pose that is already there, so at
            // most 1e-4 of movement is allowed.
            poser.Grab("LeftHand");
            poser.Frame();
            AssertLess(settled.MaxDistance(), 1e-4f, "jump");
        }
    });

    [Fact]
    public void The_pelvis_turns_between_a_still_chest_and_still_feet() => Stage.Run(() =>
    {
        var poser = Poser.Standing();
        // A slight lowering gives the legs some slack, so the feet can stay when the pelvis turns.
        poser.HoldBy("Body", new(0, -0.05f, 0));
        poser.Release("Body");
        var before = new PoseSnapshot(poser.Person);
        var hips = poser.Bone("Hips").Rotation;
        poser.HoldBy("Pelvis", default, RotationOf(0, 0.5f, 0) * RotationOf(0.2f, 0, 0));
        poser.Release("Pelvis");
        AssertLess(before.MaxDistance(within: ["Spine", .. Feet]), Millimetre, "chest and feet");
        // Half a radian about y combined with 0.2 about x gives a single turn of 2 * acos(cos 0.25
        // * cos 0.1), about 30.8 degrees.
        Assert.Equal(30.8f, Maths.Angle(hips, poser.Bone("Hips").Rotation), 0.2f);
        AssertLess(before.MaxStretch(), Epsilon, "bone stretch");
    });

    [Fact]
    public void Toes_grip_and_open_again() => Stage.Run(() =>
    {
        var poser = Poser.Standing();
        var before = new PoseSnapshot(poser.Person);
        var toes = new[] { "ExtraFinger", "Index", "Middle", "Ring", "Pincky" }.Select(t =>
            poser.Solver.AddChain(poser.Bone($"LeftFoot{t}1"))).ToArray();
        // The goals are offsets from these resting places, not from the current ones. A grip of 0
        // therefore asks for the starting pose.
        var tips = toes.Select(t => t.Bones[^1].Position).ToArray();
        var curl = 0f;
        // The grip closes, stays for three frames and opens again. Holding must not spoil the way
        // back, which is checked to within Epsilon.
        foreach (var grip in new[] { 0.2f, 0.6f, 1, 1, 1, 0.5f, 0 })
        {
            for (var i = 0; i < toes.Length; i++)
            {
                toes[i].RestoreFirst = true;
                toes[i].Weight = 1;
                toes[i].Goal = tips[i] + grip * new Vector3(0, -0.0424f, -0.02f);
            }
            poser.Frame();
            // The largest curl of all frames is kept, because by the end the foot is meant to be
            // flat again.
            curl = MathF.Max(curl, before.MaxAngle("LeftToeBase"));
        }
        AssertGreater(curl, 10, "degrees curled");
        AssertLess(before.MaxDistance(), Epsilon, "open again");
        Assert.Equal(4, toes[0].Bones.Count);
    });

    [Theory]
    [InlineData(true, true)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(false, false)]
    public void Heels_rise_and_come_back(bool tiptoe, bool straight) => Stage.Run(() =>
    {
        // Placed, turned and scaled away from the defaults, so a heel that worked only at the
        // origin or at scale 1 would fail.
        var person = new Person().At(new(2, 0.5f, 1), RotationOf(0, 1, 0), 1.3f);
        Poser.Relax(person);
        var poser = new Poser(person);
        if (!straight)
        {
            poser.HoldBy("Body", new(0, -0.15f, 0));
            poser.Release("Body");
            poser.HoldBy("RightFoot", new(0.15f, 0.05f, 0.2f), RotationOf(0, 0.5f, 0));
            poser.Release("RightFoot");
        }
        var leg = (tiptoe ? poser.Solver.RightTiptoe : poser.Solver.RightInstep)!;
        // Switches the leg control on for a single frame, as a brief touch would, and returns how
        // far the pose then is from the given snapshot.
        float SetHeel(float heel, PoseSnapshot from)
        {
            leg.Enabled = true;
            leg.Heel = heel;
            poser.Frame();
            leg.Enabled = false;
            return from.MaxDistance();
        }
        var before = new PoseSnapshot(person);
        // A heel of 0 is the resting value, so the first touch must not move anything.
        AssertLess(SetHeel(0, before), 1e-4f, "jump when touched");
        foreach (var heel in new[] { 1, -1, 0.6f })
        {
            AssertGreater(SetHeel(heel, before), 0.05f, $"heel {heel}");
            // The toes are checked only on tiptoe, and with the heel pressed down only when the
            // leg is bent.
            if (tiptoe && (heel > 0 || !straight))
                AssertLess((poser.Bone("RightToeBase").Position - before["RightToeBase"]).Length(), 0.002f, "toes stay");
            // Going back to 0 must give the pose from before the touch, after heel values of
            // either sign.
            AssertLess(SetHeel(0, before), Millimetre, "set back");
        }
        SetHeel(0.6f, before);
        poser.HoldBy("RightFoot", new(-0.1f, 0.1f, 0.1f));
        poser.Release("RightFoot");
        // The snapshot is an argument and thus taken before the heel is set. Setting the same 0.6
        // again after the foot has moved must not move the figure.
        AssertLess(SetHeel(0.6f, new PoseSnapshot(person)), 1e-4f, "jump after the foot was moved in between");
    });

    [Fact]
    public void An_elbow_turned_by_hand_does_not_spring_back() => Stage.Run(() =>
    {
        var poser = Poser.Standing();
        poser.Grab("LeftHand");
        poser.Grab("RightHand");
        poser["LeftHand"].Position = new(-0.3f, 1.3f, 0.35f);
        poser["RightHand"].Position = new(0.2f, 1.4f, 0.3f);
        poser.Frames(3);
        AssertLess((poser.Bone("LeftHand").Position - new Vector3(-0.3f, 1.3f, 0.35f)).Length(), Millimetre, "left hand");
        AssertLess((poser.Bone("RightHand").Position - new Vector3(0.2f, 1.4f, 0.3f)).Length(), Millimetre, "right hand");
        poser.Release("LeftHand");
        poser.Release("RightHand");
        // The solver is silenced for one frame while the elbow is turned by hand. Back at full
        // weight but with both hands released, it must leave the elbow there for ten frames,
        // exactly.
        poser.Solver.Weight = 0;
        poser.Bone("LeftForeArm").LocalRotation *= RotationOf(0, 0.4f, 0);
        poser.Frame();
        poser.Solver.Weight = 1;
        var before = new PoseSnapshot(poser.Person);
        poser.Frames(10);
        Assert.Equal(0, before.MaxDistance());
    });

    /// <summary>
    /// These are handle names for Poser. The handle "spine" is written in lower case, unlike the
    /// bone "Spine".
    /// </summary>
    static readonly string[] AllHandles = ["LeftHand", "RightHand", "Body", "spine", "RightFoot",
        "LeftFoot", "LeftForeArm", "RightForeArm", "RightLeg", "LeftShoulder", "Pelvis"];

    /// <summary>
    /// The body ignores the offset and is lowered by 0.3 instead. Pelvis, shoulder and body are
    /// also turned, while the other handles are only moved.
    /// </summary>
    static void Pull(Poser poser, string name, Vector3 offset) =>
        poser.HoldBy(name, name == "Body" ? new(0, -0.3f, 0) : offset,
            name is "Pelvis" or "LeftShoulder" or "Body" ? RotationOf(0.2f, 0.3f, 0.1f) : NoRotation);

    [Theory, InlineData(0), InlineData(4)]
    public void A_held_handle_does_not_drift_and_a_second_one_causes_no_jump(int iterations) => Stage.Run(() =>
    {
        foreach (var first in AllHandles)
        {
            var poser = Poser.Standing(iterations);
            Pull(poser, first, new(-0.3f, -0.2f, 0.4f));
            var pulled = new PoseSnapshot(poser.Person);
            // The goal stays the same for 200 frames, so even a tiny error that adds up from frame
            // to frame becomes visible.
            poser.Frames(200);
            AssertLess(pulled.MaxDistance(), Epsilon, $"{first} creeps");
            // Each ordered pair of different handles gets a fresh figure: 11 * 10 = 110 pairs for
            // each iteration count.
            foreach (var second in AllHandles.Where(h => h != first))
            {
                poser = Poser.Standing(iterations);
                // Most handles are pulled far away, so that the second grab meets a figure under
                // strain. The spine and pelvis get a small offset.
                Pull(poser, first, first is "spine" or "Pelvis" ? new(0.1f, 0, 0.15f) : new(-0.5f, -0.4f, 1));
                AssertNoJump("touched", () => poser.Grab(second));
                poser.HoldBy(second, new(0.05f, 0.03f, 0.05f));
                AssertNoJump("let go", () => poser.Release(second));
                AssertNoJump("over", () => poser.Release(first));

                // The snapshot is taken before the change, and two frames then give a jump time to
                // appear. The function uses the current poser, which the loop replaces for each
                // pair.
                void AssertNoJump(string when, Action change)
                {
                    var before = new PoseSnapshot(poser.Person);
                    change();
                    poser.Frames(2);
                    AssertLess(before.MaxDistance(), Millimetre, $"{first}, {second} {when}");
                }
            }
        }
    });

    [Fact]
    public void The_pose_does_not_depend_on_the_drag_path() => Stage.Run(() =>
    {
        var poser = Poser.Standing(4);
        var before = new PoseSnapshot(poser.Person);
        var start = poser["LeftHand"].Position;
        poser.Hold("LeftHand", new(-0.9f, 0.7f, 0.9f));
        // One frame each for the low goal and for the return. A solver that built on its previous
        // result would not be back at the start after so few frames.
        poser.Hold("LeftHand", new(-0.2f, 0.2f, 0.5f), frames: 1);
        poser.Hold("LeftHand", start, frames: 1);
        AssertLess(before.MaxDistance(), 1e-4f, "to the floor and back");
    });

    [Theory, InlineData(0), InlineData(4)]
    public void Ten_thousand_random_steps_break_nothing(int iterations) => Stage.Run(() =>
    {
        var random = new Random(3);
        var poser = Poser.Standing(iterations);
        var rest = new PoseSnapshot(poser.Person);
        var relaxed = poser.Person.Humanoid.Read();
        // The inner loop counts the steps, so the last gesture may run a little past ten thousand.
        for (var step = 0; step < 10_000;)
        {
            var name = Poser.Names[random.Next(Poser.Names.Length)];
            var handle = poser[name];
            var before = new PoseSnapshot(poser.Person);
            var position = handle.Position;
            var rotation = handle.Rotation;
            poser.Grab(name);
            for (var remaining = random.Next(2, 12); remaining > 0; remaining--, step++)
            {
                var onlyRotates = handle.Kind is Poser.Kind.Body or Poser.Kind.Pelvis or Poser.Kind.Shoulder;
                // Body, pelvis and shoulder handles get small turns only, at most 0.3 per
                // component. The others may turn almost half way round.
                handle.Rotation = onlyRotates ? Maths.FromRotationVector(random.Vector(0.3f)) : random.Rotation(3.1f);
                handle.Position = handle.Kind == Poser.Kind.Body
                    ? new(random.Within(0.2f), 0.7f + random.Within(0.25f), random.Within(0.2f))
                    : position + random.Vector(random.Next(8) == 0 ? 3 : 0.3f);
                // With the goal at the root of the limb there is no direction from root to goal.
                // Half of these goals lie exactly there and half within 1e-4 per axis, where the
                // direction exists but is barely defined.
                if (handle.Kind == Poser.Kind.End && random.Next(10) == 0)   // exactly at the shoulder or hip joint
                    handle.Position = handle.Bone.Parent!.Parent!.Position + random.Vector(random.Next(2) == 0 ? 0 : 1e-4f);
                poser.Frame();
            }
            // Checked after every gesture: a single NaN or a rotation that has lost its unit
            // length would spread to all later poses.
            Assert.All(poser.Person.Bones.Values,
                b => Assert.True(Maths.IsFinite(b.Position) && Math.Abs(b.LocalRotation.Length() - 1) < 1e-5f));
            if (random.Next(2) == 0)
            {
                // Half of the gestures put the handle back, and the pose must return with it,
                // however wild the moves in between were.
                handle.Position = position;
                handle.Rotation = rotation;
                poser.Frame();
                AssertLess(before.MaxDistance(), 2 * Millimetre, $"{name} back at the start");
                poser.Release(name);
                continue;
            }
            poser.Release(name);
            poser.Person.Humanoid.Write(relaxed);
            // Write has moved the bones without Poser. The handles have to be brought back to them
            // before the next grab, or it would start from an old place.
            poser.SyncHandles();
        }
        // Lengths are compared with the very first pose, so stretching that creeps in over all
        // steps is caught.
        AssertLess(rest.MaxStretch(), 1e-4f, "bone stretch");
    });

    [Theory, InlineData("LeftHand", 0.54f), InlineData("LeftFoot", 0.84f)]
    public void Elbows_and_knees_never_flip(string name, float length) => Stage.Run(() =>
    {
        var random = new Random(4);
        var poser = Poser.Standing();
        var start = poser.Person.Humanoid.Read();
        var root = poser.Bone(name == "LeftHand" ? "LeftArm" : "LeftUpLeg");
        var joint = poser.Bone(name == "LeftHand" ? "LeftForeArm" : "LeftLeg");
        // No real hand or foot reaches in this direction.
        var singularDirection = Vector3.Normalize(name == "LeftHand" ? new(0.5f, 0.2f, -0.84f) : new(0.1f, 0.8f, -0.6f));
        for (var i = 0; i < 100; i++)
        {
            poser.Person.Humanoid.Write(start);
            poser.SyncHandles();
            var axis = Maths.Look(random.Vector(1), Vector3.UnitY);
            // The goals circle the random axis at 0.2 to 1.5 radians from it, at 50 to 95 percent
            // of the limb's length. They are always reachable and never stretch the limb fully.
            var open = 0.2f + 1.3f * (float)random.NextDouble();
            var far = length * (0.5f + 0.45f * (float)random.NextDouble());
            poser.Grab(name);
            Vector3 lastGoal = default;
            Vector3 lastJoint = default;
            for (var step = 0; step <= 360; step++)
            {
                var (sin, cos) = MathF.SinCos(step * Maths.Radians);
                var direction = Vector3.Transform(new Vector3(cos * MathF.Sin(open), sin * MathF.Sin(open), MathF.Cos(open)), axis);
                var goal = poser[name].Position = root.Position + direction * far;
                poser.Frame();
                // In one step the joint may move at most six times as far as the goal; a flip
                // would be far more. Directions within 25 degrees of the singular one are left
                // out, and step 0 has no predecessor to compare with.
                if (step > 0 && Maths.Angle(direction, singularDirection) > 25)
                    AssertLess((joint.Position - lastJoint).Length() / (goal - lastGoal).Length(), 6, $"circle {i}, step {step}");
                lastGoal = goal;
                lastJoint = joint.Position;
            }
            poser.Release(name);
        }
    });

    [Fact]
    public void A_hand_or_foot_turned_all_the_way_round_leaves_the_joint_still_and_nothing_snaps() => Stage.Run(() =>
    {
        foreach (var (name, middle) in new[] { ("LeftHand", "LeftForeArm"), ("RightFoot", "RightLeg") })
            foreach (var axis in new[] { Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ, Vector3.Normalize(new(0.1f, -1, 0.05f)) })
            {
                var poser = Poser.Standing();
                poser.HoldBy(name, new(0, 0.1f, 0.15f));
                var position = poser[name].Position;
                var rotation = poser[name].Rotation;
                var joint = poser.Bone(middle).Position;
                var last = poser.Bone(middle).LocalRotation;
                // 720 steps of half a degree make one full turn. The end must follow it while its
                // position and the middle joint stay.
                for (var i = 0; i <= 720; i++)
                {
                    var wanted = Maths.AngleAxis(i / 2f, axis) * rotation;
                    poser[name].Position = position;
                    poser[name].Rotation = wanted;
                    poser.Frame();
                    AssertLess((poser.Bone(name).Position - position).Length(), 1e-4f, "end");
                    AssertLess((poser.Bone(middle).Position - joint).Length(), 1e-4f, "elbow or knee");
                    AssertLess(Maths.Angle(poser.Bone(name).Rotation, wanted), 0.1f, "end, degrees");
                    // Half a degree at the end may turn the forearm or lower leg by at most 2
                    // degrees. This catches a roll that switches from one way round to the other.
                    AssertLess(Maths.Angle(poser.Bone(middle).LocalRotation, last), 2, "forearm for half a degree");
                    last = poser.Bone(middle).LocalRotation;
                }
            }
    });

    [Fact]
    public void Invalid_goals_and_zero_scale_bones_keep_the_pose_finite() => Stage.Run(() =>
    {
        // Not-a-number, infinity, very large values, and the origin. The squares of 3e38 exceed
        // the range of a float, so computing a length from them would give infinity.
        Vector3[] positions = [new(float.NaN, 1, 1), new(float.PositiveInfinity, 0, 0), new(1e9f, -1e9f, 3),
            new(1e18f, 0, 0), new(3e38f, 3e38f, 0), default];
        foreach (var iterations in new[] { 0, 4 })
            foreach (var scale in new[] { 1, 0, 1e-4f })
            {
                var poser = Poser.Standing(iterations);
                // At scale 0 everything below this bone collapses into one point, and dividing by
                // its length or inverting its transform has no result.
                poser.Bone("LeftForeArm").LocalScale = poser.Bone("RightLeg").LocalScale = new(scale);
                poser.SyncHandles();
                foreach (var name in new[] { "LeftHand", "RightFoot", "spine", "RightForeArm" })
                {
                    poser.Grab(name);
                    foreach (var position in positions.Concat([poser.Bone("Hips").Position, poser.Bone("LeftArm").Position]))
                    {
                        poser[name].Position = position;
                        // A default quaternion has length 0 and is no rotation, so normalizing it
                        // would divide by zero. Only finite positions are demanded, not any
                        // particular pose.
                        poser[name].Rotation = default;
                        poser.Frame();
                        Assert.All(poser.Person.Bones,
                            b => Assert.True(Maths.IsFinite(b.Value.Position), $"{name} to {position}, scale {scale}: {b.Key}"));
                    }
                    poser.Release(name);
                }
            }
    });

    [Fact]
    public void Weights_blend_the_hand_from_its_place_to_the_goal() => Stage.Run(() =>
    {
        var goal = new Vector3(-0.3f, 1.3f, 0.35f);
        for (var i = 0; i <= 20; i++)
        {
            var poser = Poser.Standing();
            var start = poser.Bone("LeftHand").Position;
            // Only the position weight is set. At i = 5 it is 0.25, and the hand has to be a
            // quarter of the way along the straight line to the goal.
            poser.Solver[End.LeftHand].PositionWeight = i / 20f;
            poser.Solver[End.LeftHand].SetGoal(goal, NoRotation);
            poser.Frame();
            AssertLess((poser.Bone("LeftHand").Position - Vector3.Lerp(start, goal, i / 20f)).Length(), Millimetre, $"weight {i / 20f}");
        }
    });

    [Fact]
    public void The_result_is_independent_of_placement_scale_bone_axes_and_side() => Stage.Run(() =>
    {
        var random = new Random(5);
        for (var i = 0; i < 60; i++)
        {
            var iterations = i % 2 * 4;
            var goal = new Vector3(-0.3f + random.Within(0.5f), 1 + random.Within(0.8f), 0.4f + random.Within(0.4f));
            var rotation = random.Rotation(1);
            var plain = Poser.Standing(iterations);
            plain.Hold("LeftHand", goal, rotation * plain["LeftHand"].Rotation, 1);
            var pose = plain.Person.Humanoid.Read();

            // The other figure has different bone axes, a random place and a size from 0.3 to 2.3.
            // It is given the same task expressed in its own space.
            var other = new Person(axes: i);
            var size = 0.3f + 2 * (float)random.NextDouble();
            Poser.Relax(other);
            other.At(random.Vector(5), random.Rotation(2), size);
            var moved = new Poser(other, iterations);
            var model = other.Model.Transform;
            // Expresses the turn in world space: out of the model's rotation, turned, and back
            // into it.
            var worldRotation = model.Rotation * rotation * Quaternion.Inverse(model.Rotation);
            moved.Hold("LeftHand", model.ToWorld(goal), worldRotation * moved["LeftHand"].Rotation, 1);
            foreach (var (name, bone) in plain.Person.Bones)
                AssertLess((other.Model.Transform.ToLocal(other[name].Position) - bone.Position).Length(),
                    2 * Millimetre, $"{i}: {name} of a figure elsewhere");

            var mirror = Poser.Standing(iterations);
            // Mirroring x keeps the sense of turns about x and reverses those about y and z, hence
            // the signs in the quaternion.
            mirror.Hold("RightHand", goal with { X = -goal.X },
                new Quaternion(rotation.X, -rotation.Y, -rotation.Z, rotation.W) * mirror["RightHand"].Rotation, 1);
            foreach (var bone in Enum.GetValues<HumanBone>())
            {
                var mirrored = mirror.Person.Humanoid.Bone(bone.Mirrored())!.Position * new Vector3(-1, 1, 1);
                AssertLess((plain.Person.Humanoid.Bone(bone)!.Position - mirrored).Length(), 2 * Millimetre, $"{i}: {bone} in the mirror");
            }
        }
    });

    [Fact]
    public void Goals_are_met_with_other_proportions_and_non_uniform_scale() => Stage.Run(() =>
    {
        var random = new Random(6);
        float Between(float from, float to) => from + (to - from) * (float)random.NextDouble();
        for (var i = 0; i < 60; i++)
        {
            var person = new Person(Between(0.6f, 1.6f), Between(0.6f, 1.6f), Between(0.7f, 1.3f), Between(0.4f, 1.4f));
            Poser.Relax(person);
            // Rounds 2 and 3 of every four get uneven scale. As the iterations alternate every
            // round, both settings are tried with and without it.
            if (i % 4 > 1)
            {
                person["LeftArm"].LocalScale = new(1.3f, 0.8f, 0.9f);
                person["RightUpLeg"].LocalScale = new(1, 1.2f, 0.9f);
            }
            var poser = new Poser(person, i % 2 * 4);
            var shoulder = person["LeftArm"].Position;
            var foot = person["RightFoot"].Position;
            // At 70 percent of the hand's present distance, the goal stays within reach whatever
            // the arm's proportions.
            var goal = shoulder + Maths.Normal(random.Vector(1)) * (0.7f * (person["LeftHand"].Position - shoulder).Length());
            poser.Drag("LeftHand", goal);
            AssertLess((person["LeftHand"].Position - goal).Length(), Millimetre, $"{i}: hand");
            // Lowers the hips to 85 percent of their height. The legs must bend to keep the foot
            // in place, even with a scaled thigh.
            poser.Drag("Body", person["Hips"].Position * new Vector3(1, 0.85f, 1));
            AssertLess((person["RightFoot"].Position - foot).Length(), Millimetre, $"{i}: foot");
        }
    });

    /// <summary>Every frame, each goal is set a fifth of the way from the current pose to the captured one.</summary>
    [Fact]
    public void The_solver_converges_on_a_motion_captured_pose() => Stage.Run(() =>
    {
        // The order matters, as the index is cast to End. The bends follow in the order of the
        // ends from LeftHand on, so each elbow or knee meets its own limb.
        string[] ends = ["Hips", "LeftArm", "RightArm", "LeftUpLeg", "RightUpLeg", "LeftHand", "RightHand", "LeftFoot", "RightFoot"];
        string[] bends = ["LeftForeArm", "RightForeArm", "LeftLeg", "RightLeg"];
        var random = new Random(7);
        var sum = 0f;
        var count = 0;
        for (var i = 0; i < 40; i++)
        {
            var actor = new Person();
            var person = new Person();
            foreach (var bone in new[] { "Hips", "Spine", "Spine1", "Spine2" })
                actor[bone].LocalRotation = RotationOf(0.15f + random.Within(0.2f), random.Within(0.15f), random.Within(0.1f));
            // The sign mirrors the turns of arms and forearms, so both sides bend the same way
            // relative to the body.
            foreach (var (side, sign) in new[] { ("Left", 1), ("Right", -1) })
            {
                actor[side + "UpLeg"].LocalRotation = RotationOf(-0.5f + random.Within(0.5f), random.Within(0.2f), random.Within(0.2f));
                actor[side + "Leg"].LocalRotation = RotationOf(0.6f + random.Within(0.5f), 0, 0);
                actor[side + "Arm"].LocalRotation = RotationOf(random.Within(0.8f), random.Within(0.8f),
                    sign * (0.7f + random.Within(0.6f)));
                actor[side + "ForeArm"].LocalRotation = RotationOf(0, sign * (0.8f + random.Within(0.6f)), 0);
            }
            var solver = person.Model.Add<BodySolver>();
            var last = new PoseSnapshot(person);
            for (var frame = 0; frame < 120; frame++)
            {
                // Replaced before each solve, so after the loop it holds the pose before the last
                // one. The distance then measures the movement of the final frame alone.
                last = new PoseSnapshot(person);
                for (var k = 0; k < ends.Length; k++)
                {
                    // The hips pull with half weight and the other ends with full weight. Only the
                    // hands, indices 5 and 6, also have to match a rotation.
                    solver[(End)k].SetWeights(k == 0 ? 0.5f : 1, k is 5 or 6 ? 1 : 0);
                    solver[(End)k].SetGoal(Vector3.Lerp(person[ends[k]].Position, actor[ends[k]].Position, 0.2f), actor[ends[k]].Rotation);
                }
                for (var k = 0; k < 4; k++)
                {
                    solver[End.LeftHand + k].Limb.BendGoal = Vector3.Lerp(person[bends[k]].Position, actor[bends[k]].Position, 0.2f);
                    solver[End.LeftHand + k].Limb.KeepRotation = 0;
                }
                ((ISolve)solver).Solve(default);
            }
            AssertLess(last.MaxDistance(), 2 * Millimetre, $"{i}: still moving");
            foreach (var bone in ends.Concat(bends))
            {
                var error = (person[bone].Position - actor[bone].Position).Length();
                AssertLess(error, 0.08f, $"{i}: {bone}");
                sum += error;
                count++;
            }
        }
        // The mean runs over 40 poses with 13 joints each, 520 distances. A single joint may be
        // off by up to 0.08, but the average must stay below 0.005.
        AssertLess(sum / count, 0.005f, "on average");
    });

    [Fact]
    public void The_solver_runs_in_the_frame_loop_without_allocating() => Stage.Run(() =>
    {
        var poser = Poser.Standing(4);
        Stage.Frames(2);
        var hand = poser.Solver[End.LeftHand];
        hand.SetWeights(1, 1);
        hand.SetGoal(new(-0.3f, 0.3f, 0.5f), NoRotation);
        Stage.Frames();
        AssertLess((poser.Bone("LeftHand").Position - hand.Position).Length(), 0.1f, "hand near the floor");

        // A first hundred calls get one-time allocations out of the way, so the second hundred can
        // be required to allocate exactly nothing on this thread.
        for (var i = 0; i < 100; i++) Once(i);
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < 100; i++) Once(i);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);

        void Once(int i)
        {
            poser.Solver.Restore();
            // The goal rises by 0.001 per call, so the solver has a different task each time and
            // can't simply reuse its last result.
            hand.SetGoal(new(-0.3f, 0.3f + i * 0.001f, 0.5f), NoRotation);
            ((ISolve)poser.Solver).Solve(default);
        }
    });

    [Fact]
    public void Without_a_humanoid_it_stays_idle() => Stage.Run(() =>
    {
        // Announced before the component is added, because adding it is what logs the error.
        LoggedErrors.Expect("no Humanoid");
        var solver = new SceneObject("rock").Add<BodySolver>();
        Assert.Contains("no Humanoid", Log.Recent[^1].Text);
        solver[End.LeftHand].SetWeights(1, 1);
        solver[End.LeftHand].SetGoal(default, NoRotation);
        // Full weights and a goal are set although there is nothing to move. The frames must pass
        // without a failure in the latest log entry.
        Stage.Frames(2);
        Assert.DoesNotContain("failed", Log.Recent[^1].Text);
    });
}
