using System.Numerics;
using Tovix.Platform;
using static Tovix.Platform.HumanBone;

namespace RuruzAdi;

/// <summary>
/// Keeps the hands as near to the head as the performer's are to theirs, and lets them rest on the body and the ground. The directions of
/// the arms alone leave them beside what they touch, or within it, as no two people have the same proportions.
/// </summary>
sealed class HandContact
{
    // How far the wrist or the palm of a hand that touches the performer's head is from its middle, in metres.
    static readonly Vector3 Touching = new(0.25f, 0.29f, 0.34f);
    // What is added to that for a head of twice the usual size. The hand itself does not grow.
    static readonly Vector3 Growth = new(0.04f, 0.22f, 0.04f);
    const float UsualEarDistance = 0.14f;
    const float WristToPalm = 0.05f;

    // A hand that comes from the side and seems to be within the head, by this distance from its middle, is hidden by it: it lies behind
    // the head or in the hair. One before the face would be seen there.
    const float WithinHead = 0.16f;
    const float SidewaysPerForwards = 1.25f;   // One that supports the cheek is nearly as far forwards as sideways.
    const float WristToKnuckles = 0.09f;
    // Where its knuckles are then, relative to the head's extents: outwards from the neck, and forwards.
    static readonly Vector3 BehindHead = new(0.5f, 0, -0.95f);
    const float MaxHeightBehindHead = 0.6f;

    // Beyond that, the gap grows faster than the distance: the wrist of a hand that is only raised may be little farther away.
    const float GapPerMeter = 3.5f;
    const float MaxReach = 0.25f;   // An arm that is still on its way moves by itself.

    const float Arrived = 0.001f;
    const float BendPerFrame = 0.08f;   // Slower than the arm: a little way may turn a hand from one side of a thigh to the other.

    static readonly HumanBone[] HandJoints = [LeftHand, LeftMiddleProximal, LeftMiddleIntermediate, LeftMiddleDistal, LeftThumbDistal];

    readonly Humanoid figure;
    readonly Bounds head;
    readonly Hand left = new(LeftUpperArm, BodyPoint.LeftLowerArm);
    readonly Hand right = new(RightUpperArm, BodyPoint.RightLowerArm);

    public HandContact(Humanoid figure)
    {
        this.figure = figure;
        head = HeadBounds(figure);
    }

    /// <summary>Whether a hand is still on its way to its place.</summary>
    public bool IsMoving { get; private set; }

    public void Track(TrackingPacket body)
    {
        Track(body, left);
        Track(body, right);
    }

    /// <summary>
    /// Moves the arms of the figure after it has been posed, a little further in each frame. Those that have not left its own pose stay.
    /// </summary>
    public void Apply(bool hasMovedLeft, bool hasMovedRight)
    {
        IsMoving = false;
        if (head.Size == Vector3.Zero) return;
        if (hasMovedLeft) Apply(left);
        if (hasMovedRight) Apply(right);
    }

    /// <summary>A hidden hand stays where it was, like the arm.</summary>
    static void Track(TrackingPacket body, Hand hand)
    {
        var elbow = hand.Elbow;
        var wrist = elbow + 2;
        if (body.Visibility(wrist) <= 0) return;
        var (leftEar, rightEar) = (body[BodyPoint.LeftEar], body[BodyPoint.RightEar]);
        var size = Vector3.Distance(leftEar, rightEar) / UsualEarDistance;
        var touching = Touching + Growth * Math.Max(0, size - 1);
        var neck = (leftEar + rightEar - body[BodyPoint.LeftUpperArm] - body[BodyPoint.RightUpperArm]) / 2;
        var fromHead = body[wrist] - (leftEar + rightEar) / 2;
        var forearm = Maths.Normal(body[wrist] - body[elbow]);
        var palm = fromHead + forearm * WristToPalm;
        var side = Maths.Normal(leftEar - rightEar);
        var forwards = Maths.Normal(Vector3.Cross(neck, side));
        hand.IsBehindHead = (fromHead + forearm * WristToKnuckles).Length() < WithinHead
            && Math.Abs(Vector3.Dot(fromHead, side)) > Vector3.Dot(fromHead, forwards) * SidewaysPerForwards;
        hand.Gap = Math.Min(Beyond(touching, fromHead), Beyond(touching, palm)) * GapPerMeter;
    }

    /// <summary>How far a point is outside an ellipsoid, towards its middle.</summary>
    static float Beyond(Vector3 extents, Vector3 fromMiddle) =>
        fromMiddle.Length() * Math.Max(0, 1 - 1 / (fromMiddle / extents).Length());

    void Apply(Hand hand)
    {
        var upperArm = hand.UpperArm;
        if (figure.Bone(upperArm) is not { } upper || figure.Bone(upperArm + 2) is not { } lower
            || figure.Bone(upperArm + 4) is not { } wrist) return;
        var way = hand.IsBehindHead ? WayBehindHead(hand) : WayToHead(hand);
        way += BodySurface.WayOut(figure, wrist.Position + way);
        var rest = way - hand.Shift;
        hand.Shift += rest * PoseView.EasePerFrame;
        IsMoving |= rest.Length() > Arrived;
        if (hand.Shift.Length() > Arrived)
        {
            var rotation = wrist.Rotation;
            var elbow = lower.Position - (upper.Position + wrist.Position) / 2;
            ArmReach.Solve(figure, upperArm, wrist.Position + hand.Shift, elbow);
            wrist.Rotation = rotation;
        }
        var straight = wrist.Rotation;
        BodySurface.Lay(figure, hand.IsLeft);
        hand.Bend.Track(Quaternion.Conjugate(straight) * wrist.Rotation, Quaternion.Identity);
        IsMoving |= hand.Bend.Ease();
        wrist.Rotation = Quaternion.Normalize(straight * hand.Bend.LastRotation);
    }

    Vector3 WayToHead(Hand hand)
    {
        var skull = figure.Bone(Head)!;
        var nearest = float.PositiveInfinity;
        var toHead = Vector3.Zero;
        foreach (var joint in HandJoints)
        {
            if (figure.Bone(hand.IsLeft ? joint : joint.Mirrored()) is not { } bone) continue;
            var fromMiddle = skull.ToLocal(bone.Position) - head.Center;
            var distance = (fromMiddle / head.Extents).Length();
            if (distance >= nearest) continue;
            nearest = distance;
            toHead = skull.ToWorld(head.Center + fromMiddle / distance) - bone.Position;
        }
        // A hand within the head comes out of it.
        var reach = nearest < 1 ? toHead.Length() : Math.Clamp(toHead.Length() - hand.Gap, 0, MaxReach);
        return Maths.Normal(toHead) * reach;
    }

    /// <summary>The hand keeps its height.</summary>
    Vector3 WayBehindHead(Hand hand)
    {
        var skull = figure.Bone(Head)!;
        var knuckles = figure.Bone(hand.IsLeft ? LeftMiddleProximal : RightMiddleProximal) ?? figure.Bone(hand.UpperArm + 4)!;
        var toBone = figure.Rest(skull).Inverse();
        var up = Vector3.Transform(Vector3.UnitY, toBone);
        var height = Vector3.Dot((skull.ToLocal(knuckles.Position) - head.Center) / head.Extents, up);
        var behind = Vector3.Transform(BehindHead * new Vector3(hand.IsLeft ? -1 : 1, 1, 1), toBone);
        var place = Maths.Normal(behind + up * Math.Clamp(height, -MaxHeightBehindHead, MaxHeightBehindHead));
        return skull.ToWorld(head.Center + place * head.Extents) - knuckles.Position;
    }

    /// <summary>The bounds of what follows the head, in the space of its bone. The head is the ellipsoid within.</summary>
    static Bounds HeadBounds(Humanoid figure)
    {
        var bounds = Bounds.Empty;
        foreach (var renderer in figure.Object.AllBelow<SkinnedRenderer>())
        {
            var bone = Array.IndexOf(renderer.Bones, figure.Bone(Head));
            if (bone < 0 || renderer.Mesh is not { Skin: { } skin } mesh) continue;
            for (var i = 0; i < mesh.Positions.Length; i++)
                if (skin.Bones[i * 4] == bone) bounds = bounds.With(Vector3.Transform(mesh.Positions[i], skin.BindPoses[bone]));
        }
        return bounds;
    }

    sealed class Hand(HumanBone upperArm, BodyPoint elbow)
    {
        public HumanBone UpperArm => upperArm;
        public BodyPoint Elbow => elbow;
        public bool IsLeft => upperArm == LeftUpperArm;

        /// <summary>Between it and the head.</summary>
        public float Gap { get; set; } = float.PositiveInfinity;

        public bool IsBehindHead { get; set; }

        /// <summary>How far it has been moved from where the directions of the arm put it.</summary>
        public Vector3 Shift { get; set; }

        /// <summary>How it is bent at the wrist to lie on a surface.</summary>
        public TrackedRotation Bend { get; } = new(BendPerFrame);
    }
}
