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
    static readonly Vector3 Touching = new(0.25f, 0.34f, 0.34f);
    // What is added to that for a head of twice the usual size. The hand itself does not grow.
    static readonly Vector3 Growth = new(0.09f, 0.22f, 0.04f);
    // What is added to the depth of one that the picture shows right before the head, where the depth of an arm is known worst.
    const float BeforeFace = 0.07f;
    const float UsualEarDistance = 0.14f;
    const float WristToPalm = 0.05f;

    static readonly Vector3 ToEars = new(0, -0.24f, -0.1f);   // from the middle of the head, relative to its extents

    // In the picture, relative to the ears. Beyond it, only the directions of the arm count.
    const float NearHead = 0.25f;
    const float FarFromHead = 0.45f;
    const float Inexact = 0.02f;   // Nobody sees a smaller difference.

    // A hand that touches the head beside the face, and rather at its side than before it, lies on the side of the head or in the hair.
    // There, the depth of a wrist is known too badly: the hand would often cover the face.
    const float HalfFace = 0.09f;
    const float AsidePerForwards = 0.6f;

    // Beyond that, the gap grows faster than the distance: the wrist of a hand that is only raised may be little farther away.
    const float GapPerMeter = 4;
    const float MaxDetour = 1.5f;   // of a hand that keeps its place in the picture, relative to the shortest way
    const float Flesh = 0.025f;   // around the joints of a hand
    const float MaxReach = 0.25f;   // An arm that is still on its way moves by itself.

    // A hand that the picture shows before the belly or the hips nearly always touches them, though it seems to be before them. In lengths
    // of the trunk from the hips up, and in metres from its middle, aside and towards the camera.
    const float HighestRest = 0.4f;
    const float NoRest = 0.55f;
    const float LowestRest = -0.15f;
    const float HalfTrunk = 0.2f;
    const float BesideTrunk = 0.25f;
    const float BeforeTrunk = 0.25f;
    const float FarBeforeTrunk = 0.38f;
    const float Step = 0.01f;
    // An arm that is hardly bent swings.
    const float SwingDegrees = 36;
    const float RestDegrees = 50;

    const int ElbowPasses = 3;
    const float MiddleOfUpperArm = 0.6f;   // The part before it belongs to the shoulder.

    const float Arrived = 0.001f;
    const float BendPerFrame = 0.08f;   // Slower than the arm: a little way may turn a hand from one side of a thigh to the other.

    static readonly HumanBone[] HandJoints = [LeftHand, LeftMiddleProximal, LeftMiddleIntermediate, LeftMiddleDistal, LeftThumbDistal];

    readonly Humanoid figure;
    readonly Bounds head;
    readonly Vector3 ears;   // the point between them, in the space of the head's bone
    readonly Hand left = new(LeftUpperArm, BodyPoint.LeftLowerArm);
    readonly Hand right = new(RightUpperArm, BodyPoint.RightLowerArm);

    public HandContact(Humanoid figure)
    {
        this.figure = figure;
        head = HeadBounds(figure);
        if (figure.Bone(Head) is { } skull) ears = head.Center + Vector3.Transform(ToEars, figure.Rest(skull).Inverse()) * head.Extents;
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
        var fromHead = body[wrist] - (leftEar + rightEar) / 2;
        var forearm = Maths.Normal(body[wrist] - body[elbow]);
        var palm = fromHead + forearm * WristToPalm;
        hand.FromHead = fromHead * new Vector3(-1, 1, -1);   // The performer faces the camera, and the figure looks along +z.
        hand.Gap = Math.Min(Beyond(touching, fromHead), Beyond(touching, palm)) * GapPerMeter;
        hand.IsBesideFace = hand.Gap == 0
            && Math.Abs(hand.FromHead.X) > HalfFace + AsidePerForwards * Math.Max(0, hand.FromHead.Z);
        var bend = Maths.Angle(forearm, body[elbow] - body[elbow - 2]);
        hand.RestOnTrunk = RestOnTrunk(body, body[wrist]) * Maths.SmoothStep(SwingDegrees, RestDegrees, bend);
    }

    /// <summary>How sure it is that a hand rests on the lower half of the trunk, from 0 to 1.</summary>
    static float RestOnTrunk(TrackingPacket body, Vector3 wrist)
    {
        var hips = (body[BodyPoint.LeftUpperLeg] + body[BodyPoint.RightUpperLeg]) / 2;
        var trunk = (body[BodyPoint.LeftUpperArm] + body[BodyPoint.RightUpperArm]) / 2 - hips;
        var height = Vector2.Dot((wrist - hips).AsVector2(), trunk.AsVector2()) / Math.Max(trunk.AsVector2().LengthSquared(), 0.01f);
        var fromMiddle = wrist - hips - trunk * height;
        if (height < LowestRest || fromMiddle.Z > 0) return 0;
        return (1 - Maths.SmoothStep(HighestRest, NoRest, height))
            * (1 - Maths.SmoothStep(HalfTrunk, BesideTrunk, fromMiddle.AsVector2().Length()))
            * (1 - Maths.SmoothStep(BeforeTrunk, FarBeforeTrunk, -fromMiddle.Z));
    }

    /// <summary>How far a point is outside an ellipsoid that is deeper in its middle, towards that.</summary>
    static float Beyond(Vector3 extents, Vector3 fromMiddle)
    {
        extents.Z += BeforeFace * Math.Max(0, 1 - (fromMiddle / extents).AsVector2().Length());
        return fromMiddle.Length() * Math.Max(0, 1 - 1 / (fromMiddle / extents).Length());
    }

    void Apply(Hand hand)
    {
        var upperArm = hand.UpperArm;
        if (figure.Bone(upperArm) is not { } upper || figure.Bone(upperArm + 2) is not { } lower
            || figure.Bone(upperArm + 4) is not { } wrist) return;
        var way = WayToPlaceInPicture(hand, wrist.Position);
        way += WayToHead(hand, way);
        var rest = BodySurface.IsNear(figure, head, wrist.Position + way) ? 0 : hand.RestOnTrunk;
        if (rest > 0) way += WayToTrunk(wrist.Position + way) * rest;
        way += BodySurface.WayOut(figure, head, wrist.Position + way);
        var remaining = way - hand.Shift;
        hand.Shift += remaining * PoseView.EasePerFrame;
        IsMoving |= remaining.Length() > Arrived;
        if (hand.Shift.Length() > Arrived)
        {
            var rotation = wrist.Rotation;
            Reach(upperArm, wrist.Position + hand.Shift);
            wrist.Rotation = rotation;
        }
        var straight = wrist.Rotation;
        BodySurface.Flatten(figure, hand.IsLeft, figure.Transform.Forward, rest);
        BodySurface.Lay(figure, head, hand.IsLeft);
        hand.Bend.Track(Quaternion.Conjugate(straight) * wrist.Rotation, Quaternion.Identity);
        IsMoving |= hand.Bend.Ease();
        wrist.Rotation = Quaternion.Normalize(straight * hand.Bend.LastRotation);
    }

    /// <summary>The elbow gives way if the upper arm would pass through the trunk or the ground.</summary>
    void Reach(HumanBone upperArm, Vector3 target)
    {
        var (upper, lower, wrist) = (figure.Bone(upperArm)!, figure.Bone(upperArm + 2)!, figure.Bone(upperArm + 4)!);
        var elbow = lower.Position - (upper.Position + wrist.Position) / 2;
        ArmReach.Solve(figure, upperArm, target, elbow);
        for (var pass = 0; pass < ElbowPasses; pass++)
        {
            var wayOut = BodySurface.WayOut(figure, head, Vector3.Lerp(upper.Position, lower.Position, MiddleOfUpperArm));
            if (wayOut == default) wayOut = BodySurface.WayOut(figure, head, lower.Position);
            if (wayOut == default) return;
            elbow = lower.Position + wayOut * 2 - (upper.Position + wrist.Position) / 2;
            ArmReach.Solve(figure, upperArm, target, elbow);
        }
    }

    /// <summary>From the front, a hand near the head is seen where the picture shows it.</summary>
    Vector3 WayToPlaceInPicture(Hand hand, Vector3 wrist)
    {
        var toFigure = Quaternion.Conjugate(figure.Transform.Rotation);
        var way = hand.FromHead - Vector3.Transform(wrist - figure.Bone(Head)!.ToWorld(ears), toFigure);
        way.Z = hand.IsBesideFace ? way.Z - hand.FromHead.Z : 0;
        var share = 1 - Maths.SmoothStep(NearHead, FarFromHead, hand.FromHead.AsVector2().Length());
        share *= Math.Max(0, 1 - Inexact / way.Length());
        return Vector3.Transform(way, figure.Transform.Rotation) * share;
    }

    /// <summary>Along the line of sight, so that the hand keeps its place in the picture.</summary>
    Vector3 WayToTrunk(Vector3 wrist)
    {
        var backwards = -figure.Transform.Forward;
        for (var distance = 0f; distance < FarBeforeTrunk; distance += Step)
            if (BodySurface.WayOut(figure, head, wrist + backwards * distance) != default) return backwards * distance;
        return default;
    }

    /// <param name="before">How far the hand moves before.</param>
    Vector3 WayToHead(Hand hand, Vector3 before)
    {
        var smallestGap = float.PositiveInfinity;
        var toHead = Vector3.Zero;
        foreach (var joint in HandJoints)
        {
            if (figure.Bone(hand.IsLeft ? joint : joint.Mirrored()) is not { } bone) continue;
            var (distance, way) = WayToHead(bone.Position + before, alongView: !hand.IsBesideFace);
            // The joint that is deepest within the head, or else the first one that would touch it.
            var gap = distance < 1 ? distance - 1 : way.Length();
            if (gap >= smallestGap) continue;
            smallestGap = gap;
            toHead = way;
            // Fingers beside the face will be laid on the head.
            if (hand.IsBesideFace && distance < 1) return joint == LeftHand ? way : default;
        }
        // A hand within the head comes out of it.
        var reach = smallestGap < 0 ? toHead.Length() : Math.Clamp(toHead.Length() - hand.Gap - Flesh, 0, MaxReach);
        return Maths.Normal(toHead) * reach;
    }

    /// <summary>The way of a point to the surface of the head, and its distance from the middle relative to that of the surface.</summary>
    /// <param name="alongView">Whether a point before or behind the head keeps its place in the picture.</param>
    (float Distance, Vector3 Way) WayToHead(Vector3 point, bool alongView)
    {
        var skull = figure.Bone(Head)!;
        var forward = figure.Transform.Forward;
        var fromMiddle = (skull.ToLocal(point) - head.Center) / head.Extents;
        var distance = fromMiddle.Length();
        // The line of sight passes through a unit sphere.
        var sight = (skull.ToLocal(point + forward) - head.Center) / head.Extents - fromMiddle;
        var toMiddle = -Vector3.Dot(fromMiddle, sight) / sight.LengthSquared();
        var halfChord = MathF.Sqrt(toMiddle * toMiddle - (distance * distance - 1) / sight.LengthSquared());
        var ahead = forward * (toMiddle + (toMiddle > halfChord / 2 ? -halfChord : halfChord));
        var shortest = skull.ToWorld(head.Center + fromMiddle / distance * head.Extents) - point;
        // At the outline of the head, its surface is far away along the line of sight.
        return (distance, alongView && halfChord > 0 && ahead.Length() < MaxDetour * shortest.Length() ? ahead : shortest);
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

        /// <summary>From between the performer's ears to the wrist, in the axes of the figure. Far away before it is seen.</summary>
        public Vector3 FromHead { get; set; } = -Vector3.UnitY;

        public bool IsBesideFace { get; set; }

        public float RestOnTrunk { get; set; }

        /// <summary>How far it has been moved from where the directions of the arm put it.</summary>
        public Vector3 Shift { get; set; }

        /// <summary>How it is bent at the wrist to lie on a surface.</summary>
        public TrackedRotation Bend { get; } = new(BendPerFrame);
    }
}
