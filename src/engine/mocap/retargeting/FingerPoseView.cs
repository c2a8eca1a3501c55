using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Poses one hand and its fingers from hand landmarks. Until the first packet it only relaxes stretched fingers.</summary>
sealed class FingerPoseView(CaptureSkeleton skeleton, bool isLeft)
{
    const int FingerBones = 15;
    const float EasePerFrame = 0.75f;
    const float StretchedDegrees = 1;

    /// <summary>
    /// The fingers of a hand that does nothing: the muscles of each finger from the thumb on, in the order of
    /// <see cref="Muscle.All"/>.
    /// </summary>
    static readonly float[] Relaxed =
    [
        0.15f, -0.4f, 0.15f, 0.2f,
        0.13f, -0.2f, 0.18f, 0.11f,
        0.2f, 0, 0.24f, 0.15f,
        0.26f, -0.35f, 0.28f, 0.18f,
        0.3f, -0.45f, 0.3f, 0.19f,
    ];

    readonly HumanBone forearm = isLeft ? HumanBone.LeftLowerArm : HumanBone.RightLowerArm;
    readonly HumanBone hand = isLeft ? HumanBone.LeftHand : HumanBone.RightHand;
    readonly HumanBone firstFinger = isLeft ? HumanBone.LeftThumbProximal : HumanBone.RightThumbProximal;

    // The hand is kept relative to the forearm and the fingers relative to the hand, so that a lost hand keeps its shape.
    readonly TrackedRotation wrist = new(EasePerFrame);
    readonly TrackedRotation[] fingers = [.. Enumerable.Range(0, FingerBones).Select(static _ => new TrackedRotation(EasePerFrame))];

    /// <summary>The landmark at the base of a finger bone of either hand, or the wrist for any other bone.</summary>
    public static HandPoint HumanBoneToHandPoint(HumanBone bone)
    {
        if (!bone.IsFinger()) return HandPoint.Wrist;
        var (finger, joint) = Math.DivRem((bone - HumanBone.LeftThumbProximal) % FingerBones, 3);
        return HandPoint.Thumb0 + 4 * finger + joint;
    }

    /// <summary>Curls the fingers a little unless the hand has been seen or the user has posed them.</summary>
    /// <param name="start">The pose of the skeleton when the capture began.</param>
    public void Relax(HumanPose start)
    {
        if (fingers[0].IsSet) return;
        for (var i = 0; i < FingerBones; i++)
            if (start[firstFinger + i].Length() > StretchedDegrees) return;
        var now = new HumanPose();
        skeleton.Read(now);
        var relaxed = new HumanPose();
        relaxed.CopyFrom(now);
        var firstMuscle = Array.FindIndex(Muscle.All, muscle => muscle.Bone == firstFinger);
        for (var i = 0; i < Relaxed.Length; i++) relaxed[firstMuscle + i] = Relaxed[i];
        skeleton.Write(relaxed);
        var goals = new Quaternion[FingerBones];
        for (var i = 0; i < FingerBones; i++) goals[i] = Relative(firstFinger + i, hand);
        skeleton.Write(now);
        for (var i = 0; i < FingerBones; i++) fingers[i].Track(goals[i], Relative(firstFinger + i, hand));
    }

    public void UpdateHandPointPositions(TrackingPacket points)
    {
        var handRotation = PoseViewHelper.RotateVectors(
            skeleton.RestDirection(hand, OnThisSide(HumanBone.LeftIndexProximal)),
            skeleton.RestDirection(hand, OnThisSide(HumanBone.LeftLittleProximal)),
            points[HandPoint.IndexFinger0] - points[HandPoint.Wrist],
            points[HandPoint.Pinky0] - points[HandPoint.Wrist]);
        wrist.Track(Quaternion.Conjugate(skeleton[forearm].FromRest) * handRotation, Relative(hand, forearm));
        var goal = handRotation;
        for (var i = 0; i < FingerBones; i++)
        {
            var bone = firstFinger + i;
            var rest = i % 3 == 2 ? skeleton.RestDirection(bone - 1, bone) : skeleton.RestDirection(bone, bone + 1);
            var point = HumanBoneToHandPoint(bone);
            // Each bone swings on from its parent. From the hand, a fingertip in a fist is half a turn away, which has no axis.
            var parent = i % 3 == 0 ? handRotation : goal;
            goal = Maths.FromTo(Vector3.Transform(rest, parent), points[point + 1] - points[point]) * parent;
            fingers[i].Track(Quaternion.Conjugate(handRotation) * goal, Relative(bone, hand));
        }
    }

    /// <summary>Advances one frame. Returns whether anything has moved.</summary>
    public bool Update()
    {
        var moves = wrist.Ease();
        foreach (var finger in fingers) moves |= finger.Ease();
        if (!moves) return false;
        if (wrist.IsSet) skeleton[hand].FromRest = skeleton[forearm].FromRest * wrist.LastRotation;
        var handRotation = skeleton[hand].FromRest;
        for (var i = 0; i < FingerBones; i++) skeleton[firstFinger + i].FromRest = handRotation * fingers[i].LastRotation;
        return true;
    }

    HumanBone OnThisSide(HumanBone left) => isLeft ? left : left.Mirrored();

    Quaternion Relative(HumanBone bone, HumanBone to) => Quaternion.Conjugate(skeleton[to].FromRest) * skeleton[bone].FromRest;
}
