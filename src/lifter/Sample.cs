using System.Numerics;
using RuruzAdi.Vision;

namespace Tovix.Lifter;

/// <summary>A pose and what a detector would report of it, in metres: x to the right, y down, z away from the camera.</summary>
readonly record struct Sample(Vector3[] Truth, KeyPoint[] Seen)
{
    /// <summary>Rotates the pose and projects it through a pinhole at that distance from the origin.</summary>
    public static Sample Project(Vector3[] pose, Quaternion view, float distance)
    {
        var truth = Array.ConvertAll(pose, point => Vector3.Transform(point, view));
        var seen = Array.ConvertAll(truth, point => new KeyPoint(new Vector2(point.X, point.Y) * distance / (distance + point.Z), 1));
        return new(truth, seen);
    }

    public void AddNoise(Range points, float deviation, Random random)
    {
        foreach (ref var point in Seen.AsSpan(points))
            point = point with { Position = point.Position + new Vector2(random.Normal(0, deviation), random.Normal(0, deviation)) };
    }

    public static Quaternion AboutX(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitX, float.DegreesToRadians(degrees));
    public static Quaternion AboutY(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(degrees));
    public static Quaternion AboutZ(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitZ, float.DegreesToRadians(degrees));
}
