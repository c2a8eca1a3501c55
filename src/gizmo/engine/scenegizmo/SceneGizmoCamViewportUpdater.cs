namespace Zarn;

/// <summary>Decides, once per frame, which part of the window a scene gizmo's camera covers.</summary>
public interface ISceneGizmoCamViewportUpdater
{
    void Update(ZarnSceneGizmoCamera sceneGizmoCamera);
}

/// <summary>The default: it leaves the viewport alone, so that the camera fills whatever target its owner gives it.</summary>
public sealed class SceneGizmoCamViewportUpdater : ISceneGizmoCamViewportUpdater
{
    public void Update(ZarnSceneGizmoCamera sceneGizmoCamera) { }
}
