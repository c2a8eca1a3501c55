using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// Hands landmarks from the detector's thread to the frame loop. Unless <see cref="Flip"/> has been called, they are mirrored, so that the
/// figure moves like the performer's reflection. Each stream keeps only its latest packet, and is null before the first.
/// </summary>
public sealed class GraphDataHolder
{
    public volatile TrackingPacket? worldPosePacket;
    public volatile TrackingPacket? facePacket;
    public volatile FaceExpression? expression;
    public volatile TrackingPacket? leftHandPacket;
    public volatile TrackingPacket? rightHandPacket;

    /// <summary>The picture's height over its width. Face and hand points come as fractions of each, which would skew directions.</summary>
    public volatile float HeightOverWidth = 1;

    readonly Lock gate = new();
    bool _isMirrored = true;
    FaceExpression? lastSeenExpression;

    public bool HasPacket => (worldPosePacket ?? facePacket ?? leftHandPacket ?? rightHandPacket) != null;

    public void AcceptWorldPose(Landmark[]? list)
    {
        lock (gate) worldPosePacket = Convert(list, Detection.BodyPoints, BodyMirrorIndex, 1) ?? worldPosePacket;
    }

    public void AcceptFace(Landmark[]? list)
    {
        lock (gate) facePacket = Convert(list, Detection.FacePoints, FaceMirrorTable.Mirror, HeightOverWidth) ?? facePacket;
    }

    public void AcceptExpression(FaceExpression seen)
    {
        lock (gate)
        {
            if (seen == lastSeenExpression) return;   // A photograph repeats it.
            lastSeenExpression = seen;
            expression = _isMirrored ? seen.Mirrored() : seen;
        }
    }

    /// <param name="isLeft">Whether it is the performer's left hand, whose reflection is a right one.</param>
    public void AcceptHand(Landmark[]? list, bool isLeft)
    {
        lock (gate)
        {
            if (Convert(list, Detection.HandPoints, static i => i, HeightOverWidth) is not { } packet) return;
            if (isLeft == _isMirrored) rightHandPacket = packet;
            else leftHandPacket = packet;
        }
    }

    /// <summary>Changes between the performer's reflection and their own sides, also for what has been received already.</summary>
    public void Flip()
    {
        lock (gate)
        {
            _isMirrored = !_isMirrored;
            worldPosePacket = worldPosePacket?.Mirrored(BodyMirrorIndex);
            facePacket = facePacket?.Mirrored(FaceMirrorTable.Mirror);
            expression = expression?.Mirrored();
            (leftHandPacket, rightHandPacket) = (rightHandPacket?.Mirrored(static i => i), leftHandPacket?.Mirrored(static i => i));
        }
    }

    /// <summary>Swaps left and right. Point 0 is the nose, 1 to 6 are three points for each eye, and pairs follow.</summary>
    public static int BodyMirrorIndex(int index) => index switch
    {
        0 => 0,
        <= 3 => index + 3,
        <= 6 => index - 3,
        _ => index % 2 == 1 ? index + 1 : index - 1,
    };

    /// <summary>Surplus points are ignored. Missing and non-finite ones are invisible.</summary>
    TrackingPacket? Convert(Landmark[]? list, int count, Func<int, int> mirrorIndex, float scaleY)
    {
        if (list == null) return null;
        var points = new MyLandmark[count];
        for (var i = 0; i < Math.Min(count, list.Length); i++)
            if (Maths.IsFinite(list[i].Position)) points[i] = new(list[i].Position * new Vector3(1, -scaleY, 1), list[i].Visibility);
        var packet = new TrackingPacket(points);
        return _isMirrored ? packet.Mirrored(mirrorIndex) : packet;
    }
}
