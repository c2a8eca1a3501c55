using System.Numerics;
using RuruzAdi.Vision;

namespace Tovix.Lifter;

/// <summary>A pose and what a detector would report of it, in metres: x to the right, y down, z away from the camera.</summary>
/// <param name="Seen">Relative to the middle of the picture, in metres at the distance of the body.</param>
/// <param name="FocalLength">In the unit of the seen points; see <see cref="DepthLifter.Lift"/>.</param>
readonly record struct Sample(Vector3[] Truth, KeyPoint[] Seen, float FocalLength)
{
    public static Quaternion AboutX(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitX, float.DegreesToRadians(degrees));
    public static Quaternion AboutY(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(degrees));
    public static Quaternion AboutZ(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitZ, float.DegreesToRadians(degrees));
}
