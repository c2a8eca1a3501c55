using System.Numerics;
using Tovix.Platform;
using static Tovix.Platform.HumanBone;

namespace RuruzAdi;

/// <summary>
/// Puts hands on the head when the performer's are on theirs. The directions of the arms alone leave them beside it, as no two people have
/// the same proportions.
/// </summary>
sealed class HeadTouch
{
    // How far a hand that touches the performer's head is from its middle, in metres. Depth is a guess, and often too near.
    static readonly Vector3 Touching = new(0.19f, 0.26f, 0.36f);
    // What is added to that for a head of twice the usual size. The hand itself does not grow.
    static readonly Vector3 Growth = new(0.25f, 0.13f, 0.1f);
    const float UsualEarDistance = 0.14f;
    const float Apart = 1.2f;   // times as far
    const float WristToPalm = 0.08f;

    // In distances from the middle of the figure's head to its surface. An arm that is still on its way moves by itself.
    const float Near = 3.5f;
    const float Far = 5;

    static readonly HumanBone[] HandJoints = [LeftHand, LeftMiddleProximal, LeftMiddleIntermediate, LeftMiddleDistal, LeftThumbDistal];

    readonly Humanoid figure;
    readonly Bounds head;
    float left;
    float right;

    public HeadTouch(Humanoid figure)
    {
        this.figure = figure;
        head = HeadBounds(figure);
    }

    public void Track(TrackingPacket body)
    {
        Track(body, BodyPoint.LeftLowerArm, ref left);
        Track(body, BodyPoint.RightLowerArm, ref right);
    }

    /// <summary>Moves the arms of the figure after it has been posed.</summary>
    public void Apply()
    {
        if (head.Size == Vector3.Zero) return;
        Apply(LeftUpperArm, left);
        Apply(RightUpperArm, right);
    }

    static void Track(TrackingPacket body, BodyPoint elbow, ref float touch)
    {
        var wrist = elbow + 2;
        var head = (body[BodyPoint.LeftEar] + body[BodyPoint.RightEar]) / 2;
        var size = Vector3.Distance(body[BodyPoint.LeftEar], body[BodyPoint.RightEar]) / UsualEarDistance;
        var touching = Touching + Growth * Math.Max(0, size - 1);
        var palm = body[wrist] + Maths.Normal(body[wrist] - body[elbow]) * WristToPalm;
        var distance = Math.Min(((body[wrist] - head) / touching).Length(), ((palm - head) / touching).Length());
        touch = 1 - Maths.SmoothStep(1, Apart, distance);
    }

    void Apply(HumanBone upperArm, float touch)
    {
        if (touch == 0 || figure.Bone(upperArm) is not { } upper || figure.Bone(upperArm + 2) is not { } lower
            || figure.Bone(upperArm + 4) is not { } wrist) return;
        var skull = figure.Bone(Head)!;
        var nearest = float.PositiveInfinity;
        var gap = Vector3.Zero;
        foreach (var joint in HandJoints)
        {
            if (figure.Bone(upperArm == LeftUpperArm ? joint : joint.Mirrored()) is not { } bone) continue;
            var fromMiddle = skull.ToLocal(bone.Position) - head.Center;
            var distance = (fromMiddle / head.Extents).Length();
            if (distance >= nearest) continue;
            nearest = distance;
            gap = skull.ToWorld(head.Center + fromMiddle / distance) - bone.Position;
        }
        var share = touch * (1 - Maths.SmoothStep(Near, Far, nearest));
        if (share == 0) return;
        var rotation = wrist.Rotation;
        var elbow = lower.Position - (upper.Position + wrist.Position) / 2;
        ArmReach.Solve(figure, upperArm, wrist.Position + gap * share, elbow);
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
