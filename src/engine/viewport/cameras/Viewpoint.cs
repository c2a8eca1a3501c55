using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Where a camera stands, and the point around which it orbits.</summary>
readonly record struct Viewpoint(Vector3 Position, Quaternion Rotation, Vector3 Target)
{
    /// <summary>A viewpoint with the orbit target in its middle, where a target camera needs it.</summary>
    public static Viewpoint Looking(Vector3 position, Quaternion rotation, float metres) =>
        new(position, rotation, position + Vector3.Transform(Vector3.UnitZ, rotation) * metres);

    /// <summary>The same view, with the orbit target in its middle.</summary>
    internal Viewpoint Centred => Looking(Position, Rotation, Vector3.Distance(Position, Target));

    /// <summary>Moves a camera or its picture here, instead of any other movement.</summary>
    public void Reach(Transform camera, float seconds, Action? done = null)
    {
        Tween.Stop(camera);
        var from = new Viewpoint(camera.Position, camera.Rotation, default);
        var to = this;
        Tween.Run(camera, seconds, t =>
        {
            camera.Position = Vector3.Lerp(from.Position, to.Position, t);
            camera.Rotation = Quaternion.Slerp(from.Rotation, to.Rotation, t);
            ModelSublineCom.Get.UpdatePivotPoint();   // the gizmo may be on the camera
        }, done: done);
    }

    // With a tolerance, because a tap orbits by zero degrees and leaves rounding errors.
    public bool IsNear(Viewpoint other) =>
        Vector3.Distance(Position, other.Position) < 0.001f && Maths.Angle(Rotation, other.Rotation) < 0.05f;
}
