namespace Zarn;

/// <summary>Holds things other than scene objects that can lie under the pointer, such as gizmos.</summary>
public interface IHoverableSceneEntityContainer
{
    bool HasHoveredSceneEntity { get; }
}
