/*
 * Finds out what a scene object is from its components, and collects, filters or changes the
 * objects of a hierarchy. GetWorldObjectType tests the components in a fixed order. The hierarchy
 * queries build on Collect, which fills a list with the object and its active descendants, and
 * then filter that list. RootOf climbs the other way, to the topmost ancestor.
 */
namespace Zarn;

/// <summary>Classifies scene objects and walks their hierarchies. All walks are depth first and leave out inactive objects.</summary>
public static class WorldObjectEx
{
    /// <summary>For a skinned object this is the mesh in its bind pose.</summary>
    public static Mesh? GetMesh(this SceneObject item) => item.Get<MeshRenderer>()?.Mesh ?? item.Get<SkinnedRenderer>()?.Mesh;

    public static Sprite? GetSprite(this SceneObject item) => item.Get<SpriteRenderer>()?.Sprite;
    public static Renderer? GetMeshRenderer(this SceneObject item) => item.Get<MeshRenderer>() ?? (Renderer?)item.Get<SkinnedRenderer>();

    /// <summary>
    /// The order of the tests decides for objects with several components: one with a mesh and a
    /// light is a Mesh. Renderers count only if they hold a mesh or sprite, so a SpriteRenderer
    /// without a sprite falls through to the later tests, while a Terrain counts even without data.
    /// </summary>
    public static WorldObjectType GetWorldObjectType(this SceneObject item)
    {
        if (item.GetMesh() != null) return WorldObjectType.Mesh;
        if (item.Get<Terrain>() != null) return WorldObjectType.Terrain;
        if (item.GetSprite() != null) return WorldObjectType.Sprite;
        if (item.Get<Camera>() != null) return WorldObjectType.Camera;
        if (item.Get<Light>() != null) return WorldObjectType.Light;
        return item.Get<ParticleSystem>() != null ? WorldObjectType.ParticleSystem : WorldObjectType.Empty;
    }

    /// <summary>
    /// Only the topmost ancestor is asked for the component, not the objects in between.
    /// </summary>
    public static bool IsZarnAppObject(this SceneObject item) => RootOf(item).Get<IZarnApplication>() != null;

    public static List<SceneObject> GetAllChildrenAndSelf(this SceneObject item)
    {
        var found = new List<SceneObject>();
        Collect(item, found);
        return found;
    }

    /// <summary>Replaces the contents of the list.</summary>
    public static void GetAllChildrenAndSelf(this SceneObject item, List<SceneObject> childrenAndSelf)
    {
        childrenAndSelf.Clear();
        Collect(item, childrenAndSelf);
    }

    public static List<SceneObject> GetAllChildren(this SceneObject item) => item.GetAllChildrenAndSelf().FindAll(other => other != item);

    public static bool HierarchyHasMesh(this SceneObject root) => root.GetMeshObjectsInHierarchy().Count > 0;
    public static bool HierarchyHasSprite(this SceneObject root) => root.GetSpriteObjectsInHierarchy().Count > 0;

    /// <summary>
    /// True if at least one active object's kind is in the mask. An object has a single bit, so
    /// Mesh | Light (17) accepts a light (16).
    /// </summary>
    public static bool HierarchyHasObjectsOfType(this SceneObject root, WorldObjectType typeFlags) =>
        root.GetAllChildrenAndSelf().Exists(item => typeFlags.HasFlag(item.GetWorldObjectType()));

    public static List<SceneObject> GetMeshObjectsInHierarchy(this SceneObject root) =>
        root.GetAllChildrenAndSelf().FindAll(item => item.GetMesh() != null);

    public static List<SceneObject> GetSpriteObjectsInHierarchy(this SceneObject root) =>
        root.GetAllChildrenAndSelf().FindAll(item => item.GetSprite() != null);

    public static void SetStatic(this SceneObject item, bool isStatic, bool affectChildren)
    {
        // With children, inactive objects stay as they are; without, the item is set whatever its
        // state.
        foreach (var affected in affectChildren ? item.GetAllChildrenAndSelf() : [item]) affected.Static = isStatic;
    }

    /// <summary>A zero in <paramref name="worldScale"/> becomes 1e-4, so that the object can be scaled up again.</summary>
    public static void SetHierarchyWorldScaleByPivot(this SceneObject root, Vector3 worldScale, Vector3 pivot)
    {
        var transform = root.Transform;
        worldScale = Vector3.ConditionalSelect(Vector3.Equals(worldScale, Vector3.Zero), new(1e-4f), worldScale);
        // This must precede the new scale, because it divides by the old one. With the pivot at 0,
        // a position of 2 and a scale going from 1 to 3, the new position is 0 + 2 * 3 / 1 = 6.
        transform.Position = pivot + (transform.Position - pivot) * worldScale / transform.WorldScale;
        transform.WorldScale = worldScale;
    }

    /// <summary>The distinct hierarchy roots, in order of first appearance.</summary>
    public static List<SceneObject> GetRoots(IEnumerable<SceneObject>? objects) => [.. (objects ?? []).Select(RootOf).Distinct()];

    /// <summary>The objects that have no ancestor among the others.</summary>
    public static List<SceneObject> FilterParentsOnly(IEnumerable<SceneObject>? objects) =>
        TransformEx.FilterParentsOnly((objects ?? []).Select(item => item.Transform)).ConvertAll(transform => transform.Object);

    static SceneObject RootOf(SceneObject item) => item.Transform.Parent is { } parent ? RootOf(parent.Object) : item;

    /// <summary>
    /// Adds a parent before its children. An inactive object ends the walk for its whole branch, so
    /// starting at one finds nothing, not even the object itself.
    /// </summary>
    static void Collect(SceneObject item, List<SceneObject> found)
    {
        if (!item.ActiveInScene) return;
        found.Add(item);
        var children = item.Transform.Children;
        for (var i = 0; i < children.Count; i++) Collect(children[i].Object, found);
    }
}
