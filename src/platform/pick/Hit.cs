using System.Numerics;

namespace Tovix.Platform;

/// <summary>Where a ray met a collider. <see cref="Triangle"/> counts through all parts of a mesh; -1 on boxes and spheres.</summary>
public readonly record struct Hit(Collider Collider, Vector3 Point, Vector3 Normal, float Distance, int Triangle)
{
    public SceneObject Object => Collider.Object;
}
