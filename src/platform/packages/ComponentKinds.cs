/*
 * Maps class names to component types, so that a name read from a model resolves only to a type
 * entered here; the static constructor enters the built-in ones before the first Add or Find runs.
 */
namespace Tovix.Platform;

/// <summary>The component types that package templates may use, registered by class name.</summary>
public static class ComponentKinds
{
    static readonly Dictionary<string, Type> kinds = [];

    static ComponentKinds()
    {
        Add<MeshRenderer>();
        Add<SkinnedRenderer>();
        Add<LineRenderer>();
        Add<TextRenderer>();
        Add<BoxCollider>();
        Add<SphereCollider>();
        Add<MeshCollider>();
        Add<ClipPlayer>();
        Add<Animator>();
        Add<Humanoid>();
        Add<Twists>();
        Add<FoldingClothes>();
        Add<Camera>();
        Add<Light>();
    }

    /// <summary>
    /// The key lacks the namespace, so a second class of the same name replaces the first.
    /// </summary>
    public static void Add<T>() where T : Component, new() => kinds[typeof(T).Name] = typeof(T);

    internal static Type? Find(string name) => kinds.GetValueOrDefault(name);
}
