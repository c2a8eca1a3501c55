using System.Numerics;

namespace Tovix.Platform;

/// <summary>A raycast result. <see cref="Triangle"/> is an index across all parts of a mesh, or -1 for boxes and spheres.</summary>
public readonly record struct Hit(Collider Collider, Vector3 Point, Vector3 Normal, float Distance, int Triangle)
{
    public SceneObject Object => Collider.Object;
}
