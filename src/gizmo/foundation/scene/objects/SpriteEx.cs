/*
 * Lifts a sprite's flat outline to 3D points at Z = 0, and from there to world space.
 */
namespace Zarn;

public static class SpriteEx
{
    public static List<Vector3> GetModelVerts(this Sprite sprite) => [.. sprite.Vertices.Select(vertex => new Vector3(vertex, 0))];

    public static List<Vector3> GetWorldVerts(this Sprite sprite, Transform transform) =>
        sprite.GetModelVerts().ConvertAll(transform.ToWorld);
}
