using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// Hands landmarks from the detector's thread to the frame loop, mirrored so that the figure moves like the performer's reflection.
/// Each stream keeps only its latest packet, and is null before the first.
/// </summary>
public sealed class GraphDataHolder
{
    public volatile TrackingPacket? worldPosePacket;
    public volatile TrackingPacket? facePacket;
    public volatile TrackingPacket? leftHandPacket;
    public volatile TrackingPacket? rightHandPacket;

    /// <summary>The picture's height over its width. Face and hand points come as fractions of each, which would skew directions.</summary>
    public volatile float HeightOverWidth = 1;

    public bool HasPacket => (worldPosePacket ?? facePacket ?? leftHandPacket ?? rightHandPacket) != null;

    public void AcceptWorldPose(Landmark[] list) => worldPosePacket = Convert(list, Detection.BodyPoints, BodyMirrorIndex, 1);

    public void AcceptFace(Landmark[] list) => facePacket = Convert(list, Detection.FacePoints, FaceMirrorTable.Mirror, HeightOverWidth);

    /// <param name="isLeft">Whether it is the performer's left hand, which becomes the figure's right one.</param>
    public void AcceptHand(Landmark[] list, bool isLeft)
    {
        var packet = Convert(list, Detection.HandPoints, static i => i, HeightOverWidth);
        if (isLeft) rightHandPacket = packet;
        else leftHandPacket = packet;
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
    static TrackingPacket Convert(Landmark[] list, int count, Func<int, int> sourceOf, float scaleY)
    {
        var points = new MyLandmark[count];
        for (var i = 0; i < count; i++)
            if (sourceOf(i) is var source && source < list.Length && Maths.IsFinite(list[source].Position))
                points[i] = new(list[source].Position * new Vector3(-1, -scaleY, 1), list[source].Visibility);
        return new(points);
    }
}
