using System.Numerics;
using Tovix.Platform;
using static Tovix.Platform.HumanBone;

namespace RuruzAdi;

/// <summary>
/// Keeps the hands as near to the head as the performer's are to theirs. The directions of the arms alone leave a hand that touches the
/// head beside it, as no two people have the same proportions.
/// </summary>
sealed class HeadTouch
{
    // How far the wrist or the palm of a hand that touches the performer's head is from its middle, in metres.
    static readonly Vector3 Touching = new(0.25f, 0.285f, 0.335f);
    // What is added to that for a head of twice the usual size. The hand itself does not grow.
    static readonly Vector3 Growth = new(0.05f, 0.035f, 0);
    const float UsualEarDistance = 0.14f;
    const float WristToPalm = 0.05f;

    // Beyond that, the gap grows faster than the distance: the wrist of a hand that is only raised may be little farther away.
    const float GapPerMeter = 3;
    const float MaxReach = 0.25f;   // An arm that is still on its way moves by itself.

    const float Arrived = 0.001f;

    static readonly HumanBone[] HandJoints = [LeftHand, LeftMiddleProximal, LeftMiddleIntermediate, LeftMiddleDistal, LeftThumbDistal];

    readonly Humanoid figure;
    readonly Bounds head;
    float leftGap = float.PositiveInfinity;
    float rightGap = float.PositiveInfinity;
    Vector3 leftShift;
    Vector3 rightShift;

    public HeadTouch(Humanoid figure)
    {
        this.figure = figure;
        head = HeadBounds(figure);
    }

    /// <summary>Whether a hand is still on its way to its place.</summary>
    public bool IsMoving { get; private set; }

    public void Track(TrackingPacket body)
    {
        Track(body, BodyPoint.LeftLowerArm, ref leftGap);
        Track(body, BodyPoint.RightLowerArm, ref rightGap);
    }

    /// <summary>Moves the arms of the figure after it has been posed, a little further in each frame.</summary>
    public void Apply()
    {
        IsMoving = false;
        if (head.Size == Vector3.Zero) return;
        Apply(LeftUpperArm, leftGap, ref leftShift);
        Apply(RightUpperArm, rightGap, ref rightShift);
    }

    /// <param name="gap">Between the hand and the head. It stays while the hand is hidden, like the arm.</param>
    static void Track(TrackingPacket body, BodyPoint elbow, ref float gap)
    {
        var wrist = elbow + 2;
        if (body.Visibility(wrist) <= 0) return;
        var (leftEar, rightEar) = (body[BodyPoint.LeftEar], body[BodyPoint.RightEar]);
        var size = Vector3.Distance(leftEar, rightEar) / UsualEarDistance;
        var touching = Touching + Growth * Math.Max(0, size - 1);
        var fromHead = body[wrist] - (leftEar + rightEar) / 2;
        var palm = fromHead + Maths.Normal(body[wrist] - body[elbow]) * WristToPalm;
        gap = Math.Min(Beyond(touching, fromHead), Beyond(touching, palm)) * GapPerMeter;
    }

    /// <summary>How far a point is outside an ellipsoid, towards its middle.</summary>
    static float Beyond(Vector3 extents, Vector3 fromMiddle) =>
        fromMiddle.Length() * Math.Max(0, 1 - 1 / (fromMiddle / extents).Length());

    void Apply(HumanBone upperArm, float gap, ref Vector3 shift)
    {
        if (figure.Bone(upperArm) is not { } upper || figure.Bone(upperArm + 2) is not { } lower
            || figure.Bone(upperArm + 4) is not { } wrist) return;
        var skull = figure.Bone(Head)!;
        var nearest = float.PositiveInfinity;
        var toHead = Vector3.Zero;
        foreach (var joint in HandJoints)
        {
            if (figure.Bone(upperArm == LeftUpperArm ? joint : joint.Mirrored()) is not { } bone) continue;
            var fromMiddle = skull.ToLocal(bone.Position) - head.Center;
            var distance = (fromMiddle / head.Extents).Length();
            if (distance >= nearest) continue;
            nearest = distance;
            toHead = skull.ToWorld(head.Center + fromMiddle / distance) - bone.Position;
        }
        // A hand within the head comes out of it.
        var reach = nearest < 1 ? toHead.Length() : Math.Clamp(toHead.Length() - gap, 0, MaxReach);
        var rest = Maths.Normal(toHead) * reach - shift;
        shift += rest * PoseView.EasePerFrame;
        IsMoving |= rest.Length() > Arrived;
        if (shift.Length() < Arrived) return;
        var rotation = wrist.Rotation;
        var elbow = lower.Position - (upper.Position + wrist.Position) / 2;
        ArmReach.Solve(figure, upperArm, wrist.Position + shift, elbow);
        wrist.Rotation = rotation;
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
}
