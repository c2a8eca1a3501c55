/*
 * Starts each pose from one whole body, then may replace its arms or legs with those of further
 * bodies drawn the same way. At even odds, a body is either built from random joints, passed
 * through landmarks and a skeleton, or taken from the known poses, perhaps mirrored, with noise
 * added. There must be at least one known pose, because an index into them is drawn.
 */
using System.Numerics;
using RuruzAdi;
using RuruzAdi.Vision;
using Tovix.Lifter;
using Tovix.Platform;
using static Tovix.Lifter.Sample;
using static Tovix.Platform.HumanBone;

namespace Tovix.Benchmarks;

/// <summary>Random poses for a figure: made-up bodies, variations of known poses, and the limbs of some on the trunks of others.</summary>
sealed class RandomPeople(HumanPose[] known)
{
    static readonly HumanBone[] LeftArm = [LeftShoulder, LeftUpperArm, LeftLowerArm, LeftHand];
    static readonly HumanBone[] RightArm = [RightShoulder, RightUpperArm, RightLowerArm, RightHand];

    static readonly (float Chance, HumanBone[] Bones)[] Limbs =
    [
        (0.3f, [.. LeftArm, .. RightArm]),
        (0.15f, LeftArm),
        (0.15f, RightArm),
        (0.3f, [LeftUpperLeg, LeftLowerLeg, LeftFoot, RightUpperLeg, RightLowerLeg, RightFoot]),
    ];

    public HumanPose Next(Random random)
    {
        var pose = OnePerson(random);
        // An entry that comes up draws a new body, and later entries overwrite earlier ones. The
        // left arm is thus replaced with a chance of 1 - 0.7 × 0.85 = 0.405.
        foreach (var (chance, bones) in Limbs)
        {
            if (!random.Chance(chance)) continue;
            var other = OnePerson(random);
            foreach (var bone in bones) pose[bone] = other[bone];
        }
        return pose;
    }

    HumanPose OnePerson(Random random)
    {
        if (random.Chance(0.5f)) return MadeUp(random);
        var pose = new HumanPose();
        pose.CopyFrom(known[random.Next(known.Length)]);
        if (random.Chance(0.5f)) pose = pose.Mirrored();
        var degrees = random.Uniform(0, 10);
        // Relies on the order of the enum: bones outside this range get no noise.
        for (var bone = LeftUpperLeg; bone <= RightHand; bone++)
            pose[bone] += new Vector3(random.Normal(0, degrees), random.Normal(0, degrees), random.Normal(0, degrees));
        return pose;
    }

    static HumanPose MadeUp(Random random)
    {
        using var skeleton = new CaptureSkeleton(new());
        var view = new BodyPoseView(skeleton);
        var landmarks = new Landmark[Detection.BodyPoints];
        foreach (var (landmark, joint) in LandmarkLifter.BodyLandmarks.Zip(BodyPoses.Pose(random))) landmarks[landmark] = new(joint);
        var holder = new GraphDataHolder();
        holder.AcceptWorldPose(landmarks);
        view.UpdatePosePointPositions(holder.worldPosePacket!);
        while (view.Update()) { }
        // Has to follow the updates, because the head is turned relative to where the chest ends
        // up.
        TurnHead(skeleton, random);
        var pose = new HumanPose();
        skeleton.Read(pose);
        return pose;
    }

    /// <summary>People who lean keep their heads more or less level.</summary>
    static void TurnHead(CaptureSkeleton skeleton, Random random)
    {
        var chest = skeleton[UpperChest].FromRest;
        var toUpright = Maths.FromTo(Vector3.Transform(Vector3.UnitY, chest), Vector3.UnitY);
        var turn = AboutY(random.Normal(0, 20)) * AboutX(random.Normal(0, 12)) * AboutZ(random.Normal(0, 7));
        // The rightmost rotation acts first: the random turn, then the chest's, then part of the
        // way back to upright. At 0.5, a chest that leans 30° gives a head that leans 15°, apart
        // from the turn.
        var head = Quaternion.Slerp(Quaternion.Identity, toUpright, random.Uniform(0, 0.8f)) * chest * turn;
        skeleton[Neck].FromRest = Quaternion.Slerp(chest, head, 0.4f);
        skeleton[Head].FromRest = head;
    }
}
