namespace Zarn;

// Scene gizmos and their cameras. They are never removed: a scene camera stays claimed even after its gizmo was unregistered.
partial class ZarnGizmosEngine
{
    readonly List<ISceneGizmo> sceneGizmos = [];
    readonly List<ZarnSceneGizmoCamera> sceneGizmoCameras = [];

    /// <summary>Shared by all scene gizmos.</summary>
    public SceneGizmoLookAndFeel SceneGizmoLookAndFeel { get; } = new() { IsExpanded = false };

    /// <summary>Returns null if the camera already has a scene gizmo.</summary>
    public SceneGizmo? CreateSceneGizmo(Camera sceneCamera)
    {
        if (GetSceneGizmoByCamera(sceneCamera) != null) return null;
        var sceneGizmo = CreateGizmo().AddBehaviour<SceneGizmo>();
        sceneGizmo.SceneGizmoCamera.SceneCamera = sceneCamera;
        sceneGizmo.SharedLookAndFeel = SceneGizmoLookAndFeel;
        sceneGizmos.Add(sceneGizmo);
        return sceneGizmo;
    }

    public ZarnSceneGizmoCamera CreateSceneGizmoCamera(Camera sceneCamera, ISceneGizmoCamViewportUpdater viewportUpdater)
    {
        var gizmoCamera = new SceneObject(typeof(ZarnSceneGizmoCamera).FullName!, Transform).Add<ZarnSceneGizmoCamera>();
        gizmoCamera.ViewportUpdater = viewportUpdater;
        gizmoCamera.SceneCamera = sceneCamera;
        gizmoCamera.Camera.Guides += DrawGuides;
        sceneGizmoCameras.Add(gizmoCamera);
        return gizmoCamera;
    }

    public ISceneGizmo? GetSceneGizmoByCamera(Camera sceneCamera) => sceneGizmos.Find(gizmo => gizmo.SceneCamera == sceneCamera);

    public bool IsSceneGizmoCamera(Camera camera)
    {
        foreach (var gizmoCamera in sceneGizmoCameras)
            if (gizmoCamera.Camera == camera) return true;
        return false;
    }
}
