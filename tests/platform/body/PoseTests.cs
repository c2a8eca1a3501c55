/*
 * Checks that a pose read from one figure can be written back to it, passed through a figure of
 * other proportions, or mirrored, and that single muscles drive the expected joints. Typically a
 * Person is built, its bones are turned at random or one muscle is set, Humanoid.Read takes the
 * pose, Humanoid.Write applies it, and world rotations or positions are compared. Rotations to
 * compare with are captured before the pose is disturbed and are looked up by the numeric value of
 * HumanBone. Random seeds are constant, so a failing round can be repeated.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class PoseTests
{
    /// <summary>
    /// Rotations fills its array in this order while AssertSame indexes it with (int)bone, so the
    /// two agree only as long as the HumanBone values run from 0 without gaps.
    /// </summary>
    static readonly HumanBone[] AllBones = Enum.GetValues<HumanBone>();

    /// <summary>
    /// Turns each existing bone from where it is now, by at most 2.8 radians (about 160 degrees),
    /// and shifts the hips by up to 0.3 per axis. Normalizing keeps rounding errors from building
    /// up when the same figure is randomized repeatedly.
    /// </summary>
    static void RandomizePose(Person person, Random random)
    {
        foreach (var bone in AllBones)
            if (person.Humanoid.Bone(bone) is { } t) t.LocalRotation = Quaternion.Normalize(t.LocalRotation * random.Rotation(2.8f));
        person["Hips"].LocalPosition += random.Vector(0.3f);
    }

    /// <summary>
    /// Compares world rotations, so an error in one bone also shows in the bones below it. Bones
    /// the figure lacks are skipped, which is why their entries in expected don't matter.
    /// </summary>
    static void AssertSame(Quaternion[] expected, Person person, string context)
    {
        foreach (var bone in AllBones)
        {
            if (person.Humanoid.Bone(bone) is not { } t) continue;
            var error = Maths.Angle(expected[(int)bone], t.Rotation);
            Assert.True(error < 0.01f, $"{context}: {bone} is off by {error} degrees");
        }
    }

    /// <summary>
    /// A missing bone yields Identity instead of being left out; otherwise the entries after it
    /// would move to the wrong index.
    /// </summary>
    static Quaternion[] Rotations(Person person) => [.. AllBones.Select(b => person.Humanoid.Bone(b)?.Rotation ?? Quaternion.Identity)];

    [Fact]
    public void Poses_survive_round_trips_retargeting_and_double_mirroring() => Stage.Run(() =>
    {
        var random = new Random(1);
        for (var i = 0; i < 40; i++)
        {
            var person = new Person(axes: i).At(random.Vector(4), random.Rotation(3), 0.5f + (float)random.NextDouble());
            var child = new Person(legs: 0.8f, size: 0.6f, axes: i + 1000).At(random.Vector(4), random.Rotation(3));
            // Even rounds read and write without a root, odd ones relative to an object at a
            // random place. A pose read with a root has to be written with the same root to land
            // where it was.
            var root = i % 2 == 0
                ? null
                : new SceneObject("root") { Transform = { Position = random.Vector(2), Rotation = random.Rotation(3) } }.Transform;
            RandomizePose(person, random);
            var before = Rotations(person);
            var position = person["Hips"].Position;
            var pose = person.Humanoid.Read(root);

            person.Humanoid.Write(pose, root);
            AssertSame(before, person, "written as read");
            // The figure is disturbed before each further write, so the comparison can't pass
            // merely because the old pose is still there.
            RandomizePose(person, random);
            child.Humanoid.Write(pose);
            // The child receives and returns the pose without a root, so only its proportions and
            // bone axes come between the two. The hips position must survive as well, although the
            // child is smaller and has shorter legs.
            person.Humanoid.Write(child.Humanoid.Read(), root);
            AssertSame(before, person, "retargeted through a child figure");
            Assert.True((person["Hips"].Position - position).Length() < 1e-4f);
            RandomizePose(person, random);
            person.Humanoid.Write(pose.Mirrored().Mirrored(), root);
            AssertSame(before, person, "mirrored twice");
        }
    });

    /// <summary>
    /// At width 0 the squeezed transform has no inverse along x, so a world position can't be
    /// turned back into a local one there. The hips must still have their x when the old scale
    /// returns.
    /// </summary>
    [Theory, InlineData(0.001f, false), InlineData(0, false), InlineData(0, true)]
    public void A_figure_that_is_posed_while_it_is_squeezed_is_in_its_place_when_it_is_wide_again(float width, bool byGroup) =>
        Stage.Run(() =>
    {
        var person = new Person();
        var model = new Person();
        model["Hips"].LocalPosition += new Vector3(0.2f, -0.1f, 0.1f);
        var squeezed = person.Humanoid.Transform;
        // Here a parent is squeezed instead of the figure, whose own scale stays as it was.
        if (byGroup)
        {
            squeezed.SetParent(new SceneObject("group").Transform);
            squeezed = squeezed.Parent!;
        }
        var scale = squeezed.LocalScale;
        squeezed.LocalScale = scale * new Vector3(width, 1, 1);
        person.Humanoid.Write(model.Humanoid.Read());
        // Reading and writing while still squeezed must not lose the hips' place either.
        person.Humanoid.Write(person.Humanoid.Read());
        squeezed.LocalScale = scale;
        var hips = person["Hips"].Position;
        Assert.True(Vector3.Distance(model["Hips"].Position, hips) < 1e-3f, $"the hips are at {hips}");
    });

    [Fact]
    public void A_mirrored_pose_is_the_mirror_image() => Stage.Run(() =>
    {
        var random = new Random(2);
        var person = new Person();
        var image = new Person(axes: 7);
        RandomizePose(person, random);
        image.Humanoid.Write(person.Humanoid.Read().Mirrored());
        foreach (var bone in AllBones)
            if (person.Humanoid.Bone(bone) is { } t)
            {
                // The counterpart bone is looked up, then x is negated: a joint at (-0.3, 1, 0.2)
                // needs its counterpart at (0.3, 1, 0.2). The image has other bone axes, so copied
                // local rotations would not pass.
                var mirrored = image.Humanoid.Bone(bone.Mirrored())!.Position;
                Assert.True((t.Position with { X = -t.Position.X } - mirrored).Length() < 1e-4f, $"{bone} {t.Position} {mirrored}");
            }
    });

    // Each case gives the direction in which a descendant joint moves on the left side. On the right, x is negated.
    [Theory]
    [InlineData("Spine Front-Back", -1, "Neck", 0, 0, 1)]
    [InlineData("Spine Left-Right", 1, "Neck", 1, 0, 0)]
    [InlineData("Head Nod Down-Up", 1, "HeadTop", 0, 0, -1)]
    [InlineData("* Upper Leg Front-Back", -0.4, "*Leg", 0, 0, 1)]
    [InlineData("* Upper Leg In-Out", 1, "*Leg", -1, 0, 0)]
    [InlineData("* Lower Leg Stretch", -0.3, "*Foot", 0, 0, -1)]
    [InlineData("* Toes Up-Down", -1, "*FootIndex4", 0, 1, 0)]
    [InlineData("* Arm Down-Up", 1, "*ForeArm", 0, 1, 0)]
    [InlineData("* Arm Front-Back", -0.3, "*ForeArm", 0, 0, 1)]
    [InlineData("* Forearm Stretch", -0.6, "*Hand", 0, 0, 1)]
    [InlineData("* Shoulder Down-Up", 1, "*Arm", 0, 1, 0)]
    [InlineData("* Hand Down-Up", 1, "*HandMiddle1", 0, 1, 0)]
    [InlineData("* Index 1 Stretched", 1, "*HandIndex2", 0, -1, 0)]
    [InlineData("* Little 2 Stretched", 0.9, "*HandPincky3", 0, -1, 0)]
    [InlineData("* Index Spread", 1, "*HandIndex4", 0, 0, 1)]
    [InlineData("* Little Spread", 1, "*HandPincky4", 0, 0, -1)]
    [InlineData("* Thumb 2 Stretched", 1, "*HandThumb4", 0, 0, -1)]
    public void Muscles_move_their_joints_in_the_expected_direction(string muscle, float value, string joint, float x, float y, float z) =>
        Stage.Run(() =>
    {
        // A name without a star is tested once, as "Left", so its x is taken as given.
        foreach (var side in muscle.Contains('*') ? new[] { "Left", "Right" } : ["Left"])
        {
            var person = new Person(axes: 3);
            var tip = person[joint.Replace("*", side)];
            var before = tip.Position;
            var pose = person.Humanoid.Read();
            var number = Muscle.Number(muscle.Replace("*", side));
            pose[number] = value;
            person.Humanoid.Write(pose);
            var direction = Maths.Normal(tip.Position - before);
            // Both vectors have length 1, so 0.6 admits deviations of up to about 53 degrees.
            // Joints move on arcs, and only the main direction counts.
            Assert.True(Vector3.Dot(direction, new(side == "Left" ? x : -x, y, z)) > 0.6f, $"{side}: {direction}");
            Assert.Equal(value, person.Humanoid.Read()[number], 0.001f);
        }
    });

    [Fact]
    public void Hidden_angles_are_copied_with_their_bone_and_can_be_dropped() => Stage.Run(() =>
    {
        var elbow = Muscle.Number("Left Forearm Stretch");
        var from = new HumanPose();
        var to = new HumanPose();
        from[HumanBone.LeftLowerArm] = new(10, 20, 30);
        // Taking the elbow muscle from (10, 20, 30) brings Y and Z but not X. DropHidden then
        // clears the 30 in Z, while the 20 in Y stays because a muscle stands for it.
        to.Take(elbow, from);
        Assert.Equal(new Vector3(0, 20, 30), to[HumanBone.LeftLowerArm]);   // X belongs to another muscle
        to.DropHidden();
        Assert.Equal(new Vector3(0, 20, 0), to[HumanBone.LeftLowerArm]);
    });

    [Theory, InlineData(false), InlineData(true)]
    public void Copies_and_packages_of_a_posed_figure_keep_the_rest_pose(bool packed) => Stage.Run(() =>
    {
        var person = new Person(axes: 4);
        RandomizePose(person, new Random(3));
        var before = Rotations(person);
        // The figure is copied or packed while posed. If the copy took its present rotations for
        // the rest pose, the pose written below would come out wrong.
        var template = packed
            ? Package.Open(new PackageWriter("ch/person").AddTemplate("person", person.Model).ToBytes())!.Load<SceneObject>("person")!
            : person.Model;
        var copy = template.Copy();
        var humanoid = copy.Get<Humanoid>()!;
        // The copy must refer to its own bones; otherwise the final comparison would look at the
        // person it was made from.
        Assert.NotSame(person["Head"], humanoid.Bone(HumanBone.Head));
        humanoid.Write(new());   // first leave the pose it was copied in
        humanoid.Write(person.Humanoid.Read());
        foreach (var bone in AllBones)
            if (humanoid.Bone(bone) is { } t) Assert.True(Maths.Angle(before[(int)bone], t.Rotation) < 0.01f, $"{bone}");
    });
}
