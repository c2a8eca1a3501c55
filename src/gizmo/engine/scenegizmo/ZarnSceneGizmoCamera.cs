/*
 * Keeps a camera of its own at a fixed distance from the origin, looking at it, with the scene
 * camera's rotation and projection. Created makes that camera and has to run before SceneCamera is
 * set. Update_SystemCall then copies the state, does nothing once the scene camera is gone, and
 * ends with the viewport updater.
 */
namespace Zarn;

/// <summary>Draws a scene gizmo, and nothing else, on a transparent background. It always has the rotation of one scene camera.</summary>
public sealed class ZarnSceneGizmoCamera : Component
{
    const float OffsetFromFocusPoint = 5;

    public Camera Camera { get; private set; } = null!;
    /// <summary>Null is ignored.</summary>
    public ISceneGizmoCamViewportUpdater? ViewportUpdater { get; set => field = value ?? field; }

    /// <summary>Null is ignored.</summary>
    public Camera? SceneCamera
    {
        get;
        set
        {
            // A camera set before Created is dropped too, as there is no Camera yet to take the
            // order.
            if (value == null || Camera == null) return;
            field = value;
            Camera.Order = value.Order + 1;
        }
    }

    public Vector3 LookAtPoint => Vector3.Zero;
    public Vector3 WorldPosition { get => Transform.Position; set => Transform.Position = value; }
    public Quaternion WorldRotation { get => Transform.Rotation; set => Transform.Rotation = value; }
    public Vector3 Right => Transform.Right;
    public Vector3 Up => Transform.Up;
    public Vector3 Look => Transform.Forward;

    protected override void Created() => Camera = Add<Camera>(static camera =>
    {
        camera.Mask = 0;
        camera.Hooks = false;
        camera.Background = Vector4.Zero;
    });

    public void Update_SystemCall()
    {
        if (!SceneCamera.Alive()) return;
        WorldRotation = SceneCamera.Transform.Rotation;
        // Look follows from the rotation, so that is written first. A Look of (0, 0, 1) gives (0,
        // 0, -5).
        WorldPosition = LookAtPoint - Look * OffsetFromFocusPoint;
        Camera.Orthographic = SceneCamera.Orthographic;
        Camera.FieldOfView = SceneCamera.FieldOfView;
        ViewportUpdater?.Update(this);
    }
}
