using System.Numerics;
using RuruzAdi.Vision;

namespace Tovix.Lifter;

/// <summary>A pose and what a detector would report of it, in metres: x to the right, y down, z away from the camera.</summary>
readonly record struct Sample(Vector3[] Truth, KeyPoint[] Seen)
{
    /// <summary>Rotates the pose, projects it through a pinhole at that distance from the origin, and adds noise.</summary>
    public static Sample Project(Vector3[] pose, Quaternion view, float distance, float noise, Random random)
    {
        var truth = Array.ConvertAll(pose, point => Vector3.Transform(point, view));
        return new(truth, Array.ConvertAll(truth, point =>
        {
            var projected = new Vector2(point.X, point.Y) * distance / (distance + point.Z);
            return new KeyPoint(projected + new Vector2(random.Normal(0, noise), random.Normal(0, noise)), 1);
        }));
    }

    public static Quaternion AboutX(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitX, float.DegreesToRadians(degrees));
    public static Quaternion AboutY(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(degrees));
    public static Quaternion AboutZ(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitZ, float.DegreesToRadians(degrees));
}
