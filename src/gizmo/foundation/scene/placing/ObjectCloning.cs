/*
 * Copies hierarchies and places each copy by the chosen parts of its source's world transform.
 * CloneHierarchy does the work for one root, and CloneHierarchies runs it for a sequence.
 */
using System.Diagnostics.CodeAnalysis;

namespace Zarn;

public static class ObjectCloning
{
    /// <summary>The parts of the source's world transform that a clone takes over.</summary>
    [Flags]
    public enum TransformFlags { None = 0, Position = 1, Rotation = 2, Scale = 4, All = Position | Rotation | Scale }

    /// <param name="Layer">The layer of the clone's root; its children keep theirs.</param>
    public record struct Config(Transform? Parent, TransformFlags TransformFlags, int Layer);

    public static Config DefaultConfig => new(null, TransformFlags.All, 0);

    [return: NotNullIfNotNull(nameof(root))]
    public static SceneObject? CloneHierarchy(SceneObject? root, Config config)
    {
        if (root == null) return null;
        var source = root.Transform;
        var clone = root.Copy();
        clone.Name = root.Name;
        clone.Layer = config.Layer;
        // A part that is not taken over is reset: position to the origin, rotation to identity,
        // scale to one.
        clone.Transform.Position = config.TransformFlags.HasFlag(TransformFlags.Position) ? source.Position : Vector3.Zero;
        clone.Transform.Rotation = config.TransformFlags.HasFlag(TransformFlags.Rotation) ? source.Rotation : Quaternion.Identity;
        clone.Transform.LocalScale = config.TransformFlags.HasFlag(TransformFlags.Scale) ? source.WorldScale : Vector3.One;
        // The parent comes last because LocalScale is relative to it: a scale of 2 set under a
        // parent scaled by 3 would become 6 in the world.
        if (config.Parent != null) clone.Transform.SetParent(config.Parent);
        return clone;
    }

    /// <summary>
    /// Null entries are dropped, so the result can be shorter than the input; a null sequence gives
    /// an empty list.
    /// </summary>
    public static List<SceneObject> CloneHierarchies(IEnumerable<SceneObject?>? roots, Config config) =>
        [.. (roots ?? []).OfType<SceneObject>().Select(root => CloneHierarchy(root, config))];
}
