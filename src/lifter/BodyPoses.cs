using System.Numerics;
using static RuruzAdi.Vision.LinkModel;
using static Tovix.Lifter.Sample;

namespace Tovix.Lifter;

/// <summary>
/// Random bodies within human joint ranges; all angles are in degrees. At rest the person faces the camera, so +x is their left.
/// One picture cannot tell towards from away. If the lifter guesses wrong for a kind of pose, make that kind more frequent here.
/// </summary>
static class BodyPoses
{
    // Detectors place the points of a head more exactly than joints under clothes.
    const float HeadNoise = 0.35f;

    static readonly Vector3 Down = Vector3.UnitY;

    enum Stance { Standing, Moving, Seated }

    public static Sample Next(Random random)
    {
        var pose = Pose(random);
        var yaw = random.Chance(0.6f) ? random.Normal(0, 35) : random.Uniform(-180, 180);
        pose = Array.ConvertAll(pose, joint => Vector3.Transform(joint, AboutY(yaw)));
        var tilt = AboutZ(random.Normal(0, 3)) * AboutX(random.Normal(0, 9));
        var fromHipsToCamera = new Vector3(0, random.Uniform(-0.6f, 0), 0);
        var fromCamera = Array.ConvertAll(pose, joint => joint - fromHipsToCamera);
        // The depths are those for a level camera. Otherwise a person in front of a tilted one would seem to lean.
        var sample = Project(fromCamera, tilt, distance: random.Uniform(1.3f, 6)) with { Truth = pose };
        var noise = random.Uniform(0, 0.035f);
        sample.AddNoise(..Shoulder, noise * HeadNoise, random);
        sample.AddNoise(Shoulder.., noise, random);
        HideSome(sample, random);
        return sample;
    }

    static void HideSome(Sample sample, Random random)
    {
        var (truth, seen) = sample;
        for (var i = 0; i < BodyKeyPoints; i++)
            if (random.Chance(0.02f)) seen[i] = default;
        var facesAway = truth[Nose].Z > (truth[Ear].Z + truth[Ear + 1].Z) / 2;
        if (facesAway && random.Chance(0.7f)) seen.AsSpan(..Ear).Clear();
        var isHeadHidden = random.Chance(0.1f);
        if (isHeadHidden) seen.AsSpan(..Shoulder).Clear();
        // A webcam often cuts the person off above the hips, the knees or the ankles.
        var isCutOff = random.Chance(0.3f);
        if (isCutOff) seen.AsSpan(Hip + 2 * random.Next(3)).Clear();
    }

    static Vector3[] Pose(Random random)
    {
        var stance = random.Next(10) switch { < 4 => Stance.Standing, < 7 => Stance.Moving, _ => Stance.Seated };
        var sway = stance == Stance.Standing ? 1 : 1.8f;
        var lean = random.Chance(0.7f) ? random.Uniform(-50, 80) : random.Normal(0, 4 * sway);
        var root = random.Chance(0.04f) ? Lying(random) : AboutZ(random.Normal(0, 4 * sway));
        var pelvis = root * AboutX(lean);
        var spine = AboutX(random.Normal(0, 6 * sway)) * AboutZ(random.Normal(0, 7 * sway)) * AboutY(random.Normal(0, 11 * sway));
        var neck = Vector3.Transform(-Down * Length(random, 0.5f), pelvis * Quaternion.Slerp(Quaternion.Identity, spine, 0.6f));

        var joints = new Vector3[BodyKeyPoints];
        PlaceHead(joints, neck, pelvis * spine, lean, random);
        PlaceArms(joints, neck, pelvis * spine, random);
        PlaceLegs(joints, root, pelvis, stance, random);
        return joints;
    }

    static Quaternion Lying(Random random) => random.Chance(0.5f) ? AboutX(random.Uniform(-95, 95)) : AboutZ(random.Uniform(-95, 95));

    /// <summary>People who lean keep their heads more or less level.</summary>
    static void PlaceHead(Vector3[] joints, Vector3 neck, Quaternion chest, float lean, Random random)
    {
        var nod = Math.Clamp(random.Normal(-lean * random.Uniform(0, 0.8f), 10), -60, 50);
        var turn = AboutZ(random.Normal(0, 7)) * AboutY(random.Normal(0, 20)) * AboutX(nod);
        var neckToSkull = new Vector3(0, -0.18f * random.Normal(1, 0.1f), -0.02f);
        var skull = neck + Vector3.Transform(neckToSkull, chest * Quaternion.Slerp(Quaternion.Identity, turn, 0.4f));
        var size = random.Normal(1, 0.05f);
        var head = chest * turn;
        joints[Nose] = skull + Vector3.Transform(new Vector3(0, 0, -0.13f) * size, head);
        for (var side = 0; side < 2; side++)
        {
            joints[Eye + side] = skull + OnSide(new Vector3(0.032f, -0.035f, -0.1f) * size, side, head);
            joints[Ear + side] = skull + OnSide(new Vector3(0.072f, -0.025f, -0.01f) * size, side, head);
        }
    }

    static void PlaceArms(Vector3[] joints, Vector3 neck, Quaternion chest, Random random)
    {
        var halfWidth = random.Uniform(0.15f, 0.2f);
        var upperArm = Length(random, 0.28f);
        var forearm = Length(random, 0.25f);
        var angles = RandomArm(random);
        for (var side = 0; side < 2; side++)
        {
            if (side == 1 && random.Chance(0.7f)) angles = RandomArm(random);
            var (raise, forward, twist, bend) = Jitter(angles, random);
            var shoulder = AboutY(forward) * AboutZ(-raise) * AboutY(twist - forward);
            var shrug = 0.05f * raise / 180;
            joints[Shoulder + side] = neck + OnSide(new(halfWidth, -shrug, 0), side, chest);
            joints[Elbow + side] = joints[Shoulder + side] + OnSide(Bone(shoulder, upperArm), side, chest);
            joints[Wrist + side] = joints[Elbow + side] + OnSide(Bone(shoulder * AboutX(-bend), forearm), side, chest);
        }
    }

    // The legs follow the root rather than the pelvis: someone who bows keeps their feet under the body.
    static void PlaceLegs(Vector3[] joints, Quaternion root, Quaternion pelvis, Stance stance, Random random)
    {
        var halfWidth = random.Uniform(0.08f, 0.125f);
        var thigh = Length(random, 0.42f);
        var shin = Length(random, 0.41f);
        var angles = RandomLeg(stance, random);
        for (var side = 0; side < 2; side++)
        {
            if (side == 1 && (stance != Stance.Seated || random.Chance(0.3f))) angles = RandomLeg(stance, random);
            var (lift, spread, twist, bend) = Jitter(angles, random);
            var hip = AboutX(-lift) * AboutZ(-spread) * AboutY(-twist);
            joints[Hip + side] = OnSide(new(halfWidth, 0, 0), side, pelvis);
            joints[Knee + side] = joints[Hip + side] + OnSide(Bone(hip, thigh), side, root);
            joints[Ankle + side] = joints[Knee + side] + OnSide(Bone(hip * AboutX(bend), shin), side, root);
        }
    }

    /// <summary>Raised from hanging, swung from sideways to the front, twisted inwards, bent at the elbow.</summary>
    static Limb RandomArm(Random random)
    {
        var isRelaxed = random.Chance(0.25f);
        if (isRelaxed) return new(random.Uniform(5, 30), random.Uniform(-60, 80), random.Normal(20, 25), random.Uniform(5, 45));
        var raise = random.Chance(0.55f) ? random.Uniform(10, 70) : random.Uniform(60, 170);
        var forward = raise < 70 ? random.Uniform(-70, 115) : random.Uniform(-15, 110);
        var usualTwist = 35 - 0.65f * raise * MathF.Cos(float.DegreesToRadians(forward));
        return new(raise, forward, random.Normal(usualTwist, 35), random.Uniform(0, 140));
    }

    /// <summary>Lifted to the front, spread, twisted outwards, bent at the knee.</summary>
    static Limb RandomLeg(Stance stance, Random random)
    {
        if (stance == Stance.Standing) return new(random.Normal(3, 8), random.Normal(4, 6), random.Normal(8, 12), random.Uniform(0, 20));
        if (stance == Stance.Moving)
        {
            var bend = random.Uniform(0, 110) * random.Uniform(0.3f, 1);
            return new(random.Uniform(-35, 85), random.Normal(8, 14), random.Normal(8, 18), bend);
        }
        var spread = random.Uniform(-10, 50);
        return new(random.Uniform(55, 140), spread, random.Uniform(-10, 15) + spread * random.Uniform(0, 1.6f), random.Uniform(15, 150));
    }

    /// <summary>Keeps two limbs with the same angles from being exact mirror images.</summary>
    static Limb Jitter(Limb limb, Random random) => new(
        random.Normal(limb.Raise, 4), random.Normal(limb.Swing, 4), random.Normal(limb.Twist, 4), MathF.Abs(random.Normal(limb.Bend, 4)));

    static float Length(Random random, float meters) => meters * random.Normal(1, 0.05f);

    static Vector3 Bone(Quaternion rotation, float length) => Vector3.Transform(Down * length, rotation);

    /// <summary>Mirrors a vector of the left side for side 1, and rotates it with its parent.</summary>
    static Vector3 OnSide(Vector3 left, int side, Quaternion parent) =>
        Vector3.Transform(side == 0 ? left : left with { X = -left.X }, parent);

    readonly record struct Limb(float Raise, float Swing, float Twist, float Bend);
}
