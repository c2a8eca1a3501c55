using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Where a camera stands, and the point around which it orbits.</summary>
readonly record struct Viewpoint(ArchiveCamera Camera, Vector3 Position, Quaternion Rotation, Vector3 Target)
{
    public static Viewpoint Of(ArchiveCamera camera) =>
        new(camera, camera.ViewTransform.Position, camera.ViewTransform.Rotation, camera.tPos);

    /// <summary>The same view, with the orbit target in its middle, where a target camera needs it.</summary>
    public Viewpoint Centred =>
        this with { Target = Position + Vector3.Transform(Vector3.UnitZ, Rotation) * Vector3.Distance(Position, Target) };

    // With a tolerance, because a tap orbits by zero degrees and leaves rounding errors.
    public bool IsNear(Viewpoint other) =>
        Vector3.Distance(Position, other.Position) < 0.001f && Maths.Angle(Rotation, other.Rotation) < 0.05f;

    /// <summary>Moves the camera. The view stays until it is told to follow.</summary>
    public void Place()
    {
        if (!Camera.Alive()) return;
        Camera.ViewTransform.Position = Position;
        Camera.ViewTransform.Rotation = Rotation;
        Camera.SetOrbitTarget(Target);
        Camera.MarkAsViewed();
    }

    /// <summary>Moves the camera for as long as the changes last.</summary>
    public void Place(TemporaryChanges changes) => changes.Set(Of(Camera), this, static viewpoint => viewpoint.Place());

    /// <summary>Moves the camera at once, together with the view if that looks through it.</summary>
    public void Show()
    {
        Place();
        if (Camera.IsCurrent) Camera.ReturnView();
    }
}
