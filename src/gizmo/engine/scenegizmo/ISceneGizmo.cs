namespace Zarn;

public interface ISceneGizmo
{
    Gizmo OwnerGizmo { get; }
    /// <summary>The camera whose rotation the gizmo shows.</summary>
    Camera? SceneCamera { get; }
}
