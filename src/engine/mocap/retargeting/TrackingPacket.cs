using System.Numerics;

namespace RuruzAdi;

/// <summary>One output of the detector. It owns its array and never changes, so it can be passed between threads.</summary>
public sealed class TrackingPacket(MyLandmark[] landmarks)
{
    public IReadOnlyList<MyLandmark> landmark => landmarks;

    public Vector3 this[BodyPoint point] => landmarks[(int)point].Position;
    public Vector3 this[FacePoint point] => landmarks[(int)point].Position;
    public Vector3 this[HandPoint point] => landmarks[(int)point].Position;

    public float Visibility(BodyPoint point) => landmarks[(int)point].visibility;

    /// <param name="mirrorIndex">Gives each point its counterpart on the other side.</param>
    public TrackingPacket Mirrored(Func<int, int> mirrorIndex)
    {
        var mirrored = new MyLandmark[landmarks.Length];
        for (var i = 0; i < mirrored.Length; i++)
        {
            var source = landmarks[mirrorIndex(i)];
            mirrored[i] = new(source.Position * new Vector3(-1, 1, 1), source.visibility);
        }
        return new(mirrored);
    }
}
