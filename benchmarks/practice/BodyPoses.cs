using System.Numerics;
using Tovix.Lifter;
using static RuruzAdi.Vision.LinkModel;
using static Tovix.Lifter.Sample;

namespace Tovix.Benchmarks;

/// <summary>
/// Random bodies without heads, within human joint ranges; all angles are in degrees. At rest the person faces the camera, so +x is
/// their left.
/// </summary>
static class BodyPoses
{
    const float ArmMeters = 0.53f;

    static readonly Vector3 Down = Vector3.UnitY;

    // From the middle of the shoulders, in lengths of the arm.
    static readonly Vector3 HeadCenter = new(0, -0.42f, -0.05f);

    enum Stance { Standing, Moving, Seated }

    public static Vector3[] Pose(Random random)
    {
        var stance = random.Next(10) switch { < 4 => Stance.Standing, < 7 => Stance.Moving, _ => Stance.Seated };
        var sway = stance == Stance.Standing ? 1 : 1.8f;
        var lean = random.Chance(0.45f) ? random.Uniform(-50, 80) : random.Normal(0, 4 * sway);
        var root = random.Chance(0.1f) ? Lying(random) : AboutZ(random.Normal(0, 4 * sway));
        var pelvis = root * AboutX(lean);
        var spine = AboutX(random.Normal(0, 6 * sway)) * AboutZ(random.Normal(0, 7 * sway)) * AboutY(random.Normal(0, 11 * sway));
        var neck = Vector3.Transform(-Down * Length(random, 0.5f), pelvis * Quaternion.Slerp(Quaternion.Identity, spine, 0.6f));

        var joints = new Vector3[BodyKeyPoints];
        PlaceArms(joints, neck, pelvis * spine, random);
        PlaceLegs(joints, root, pelvis, stance, random);
        return joints;
    }

    /// <summary>On the back, the front or a side, or halfway down, with the head in any direction.</summary>
    static Quaternion Lying(Random random)
    {
        var heading = AboutY(random.Chance(0.5f) ? random.Normal(0, 20) : random.Uniform(-180, 180));
        return heading * (random.Chance(0.6f) ? AboutX(random.Uniform(-95, 95)) : AboutZ(random.Uniform(-95, 95)));
    }

    static void PlaceArms(Vector3[] joints, Vector3 neck, Quaternion chest, Random random)
    {
        var halfWidth = random.Uniform(0.15f, 0.2f);
        var upperArm = Length(random, 0.28f);
        var forearm = Length(random, 0.25f);
        var angles = RandomArm(random);
        var hand = RandomHand(random);
        var isHandPlaced = random.Chance(0.5f);
        for (var side = 0; side < 2; side++)
        {
            if (side == 1 && random.Chance(0.5f))
            {
                angles = RandomArm(random);
                hand = RandomHand(random);
                isHandPlaced = random.Chance(0.5f);
            }
            if (isHandPlaced)
            {
                var shoulderInChest = new Vector3(halfWidth, 0, 0);
                var (elbow, wrist) = Reach(hand * (upperArm + forearm), shoulderInChest, upperArm, forearm, random);
                joints[Shoulder + side] = neck + OnSide(shoulderInChest, side, chest);
                joints[Elbow + side] = neck + OnSide(elbow, side, chest);
                joints[Wrist + side] = neck + OnSide(wrist, side, chest);
                continue;
            }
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

    /// <summary>
    /// Where people hold their hands: outwards from the middle of the shoulders, down and away from the front, in lengths of the arm.
    /// </summary>
    static Vector3 RandomHand(Random random) => random.Next(20) switch
    {
        < 4 => random.Within(new(-0.1f, 0.35f, -0.9f), new(0.6f, 0.85f, -0.3f)),   // on a desk, a keyboard or the knees
        < 6 => random.Within(new(-0.45f, 0, -0.6f), new(0.3f, 0.7f, -0.2f)),   // before the chest
        < 8 => random.Within(new(-0.55f, 0.25f, -0.5f), new(-0.1f, 0.65f, -0.2f)),   // on the other arm
        < 11 => OnHead(random),
        < 13 => random.Within(new(-0.2f, -0.4f, -1.2f), new(0.7f, 0.6f, -0.7f)),   // pointing or reaching to the front
        < 14 => random.Within(new(-0.1f, 0.4f, 0.15f), new(0.4f, 0.8f, 0.4f)),   // on the back
        _ => RandomReach(random),
    };

    /// <summary>The wrist of a hand that touches the chin, an ear, the hair or the neck.</summary>
    static Vector3 OnHead(Random random)
    {
        var direction = Vector3.Normalize(new(random.Normal(0.5f, 0.7f), random.Normal(0, 0.7f), random.Normal(0, 1)));
        return HeadCenter + direction * random.Uniform(0.2f, 0.38f);
    }

    /// <summary>Anywhere within reach.</summary>
    static Vector3 RandomReach(Random random)
    {
        while (true)
        {
            var hand = random.Within(new(-0.6f, -1, -1), new(1.2f, 1, 0.5f));
            if (!IsInBody(hand * ArmMeters) && Vector3.Distance(hand, new(0.3f, 0, 0)) < 1) return hand;
        }
    }

    /// <summary>The elbow and the wrist of an arm that reaches for a point. All are relative to the middle of the shoulders.</summary>
    static (Vector3 Elbow, Vector3 Wrist) Reach(Vector3 point, Vector3 shoulder, float upperArm, float forearm, Random random)
    {
        const int Attempts = 10;
        var direction = Vector3.Normalize(point - shoulder);
        var distance = Math.Clamp(Vector3.Distance(point, shoulder), 0.35f * (upperArm + forearm), 0.99f * (upperArm + forearm));
        var along = (distance * distance + upperArm * upperArm - forearm * forearm) / (2 * distance);
        var aside = MathF.Sqrt(MathF.Max(0, upperArm * upperArm - along * along));
        var wrist = shoulder + direction * distance;
        var elbow = wrist;
        for (var attempt = 0; attempt < Attempts; attempt++)
        {
            // Down and to the back if the hand is low, outwards and to the front if it is high.
            var height = Math.Clamp(-point.Y / (upperArm + forearm) * 2, -0.2f, 1);
            var elbowSide = new Vector3(
                random.Normal(0.7f, 0.4f), random.Normal(0.5f - 0.5f * height, 0.6f), random.Normal(0.2f - 0.4f * height, 0.5f));
            elbow = shoulder + direction * along + aside * Vector3.Normalize(elbowSide - direction * Vector3.Dot(elbowSide, direction));
            if (!IsInBody(elbow) && !IsInBody((elbow + wrist) / 2) && !IsInBody((elbow + shoulder) / 2)) break;
        }
        return (elbow, wrist);
    }

    /// <summary>In metres.</summary>
    static bool IsInBody(Vector3 point) => point.Y > 0
        ? new Vector2(point.X / 0.17f, point.Z / 0.12f).Length() < 1
        : Vector3.Distance(point, HeadCenter * ArmMeters) < 0.11f;

    /// <summary>Lifted to the front, spread, twisted outwards, bent at the knee.</summary>
    static Limb RandomLeg(Stance stance, Random random)
    {
        if (stance == Stance.Standing) return new(random.Normal(3, 8), random.Normal(4, 6), random.Normal(8, 12), random.Uniform(0, 20));
        if (stance == Stance.Moving)
        {
            var isKick = random.Chance(0.25f);
            if (isKick) return new(random.Uniform(20, 130), random.Uniform(-10, 60), random.Normal(10, 20), random.Uniform(0, 50));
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
