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
}
