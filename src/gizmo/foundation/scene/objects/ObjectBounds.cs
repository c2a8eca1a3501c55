/*
 * Calculates boxes for single objects, hierarchies and collections, in model, world or screen
 * space. A box starts in model space in CalcModelAABB, which picks the source of the geometry by
 * the object's type; ToWorldAABB and ToWorldOBB then carry it into world space. Hierarchies first
 * merge their members' boxes in the root's space through IncludeChildren, and only the merged box
 * goes to world space. Union does the merging and passes over invalid boxes, so an object that the
 * QueryConfig leaves out adds nothing. No state is kept between calls.
 */
namespace Zarn;

/// <summary>Boxes around objects, hierarchies and collections. Where nothing takes part, the box is invalid.</summary>
public static class ObjectBounds
{
    /// <param name="ObjectTypes">The kinds of object that take part.</param>
    /// <param name="NoVolumeSize">The size of objects without geometry, around their pivot.</param>
    public record struct QueryConfig(WorldObjectType ObjectTypes, Vector3 NoVolumeSize = default);

    /// <summary>
    /// Cameras, lights, particle systems and empties take part too, with a size of zero at their
    /// pivot.
    /// </summary>
    public static QueryConfig DefaultQConfig => new(WorldObjectTypeHelper.AllCombined);
    internal static QueryConfig MeshesAndSprites => new(WorldObjectType.Mesh | WorldObjectType.Sprite);

    /// <summary>
    /// The caller supplies the type, which ModelAABB reads from the object itself. A type outside
    /// the mask gives the invalid default box, and so does a terrain without data.
    /// </summary>
    public static AABB CalcModelAABB(SceneObject item, QueryConfig config, WorldObjectType type)
    {
        if ((config.ObjectTypes & type) == 0) return default;
        return type switch
        {
            WorldObjectType.Mesh => CalcMeshModelAABB(item),
            WorldObjectType.Sprite => CalcSpriteModelAABB(item),
            WorldObjectType.Terrain => item.Get<Terrain>()?.Data is { } data ? new(data.Bounds) : default,
            _ => new(Vector3.Zero, config.NoVolumeSize),
        };
    }

    public static AABB CalcWorldAABB(SceneObject item, QueryConfig config) => ToWorldAABB(ModelAABB(item, config), item);
    public static OBB CalcWorldOBB(SceneObject item, QueryConfig config) => ToWorldOBB(ModelAABB(item, config), item);

    public static AABB CalcMeshModelAABB(SceneObject item) => item.GetMesh() is { } mesh ? new(mesh.Bounds) : default;
    public static AABB CalcMeshWorldAABB(SceneObject item) => ToWorldAABB(CalcMeshModelAABB(item), item);
    public static AABB GetMeshWorldAABB(SceneObject item) => CalcMeshWorldAABB(item);
    public static OBB GetMeshWorldOBB(SceneObject item) => ToWorldOBB(CalcMeshModelAABB(item), item);

    public static AABB CalcSpriteModelAABB(SceneObject item) => item.Get<SpriteRenderer>()?.GetModelSpaceAABB() ?? default;
    public static AABB CalcSpriteWorldAABB(SceneObject item) => ToWorldAABB(CalcSpriteModelAABB(item), item);
    public static OBB CalcSpriteWorldOBB(SceneObject item) => ToWorldOBB(CalcSpriteModelAABB(item), item);

    /// <summary>The box around the root and its active descendants, in the root's model space.</summary>
    public static AABB CalcHierarchyModelAABB(SceneObject root, QueryConfig config)
    {
        // The root's own box is taken without a test for being active; only descendants are
        // tested.
        var box = ModelAABB(root, config);
        IncludeChildren(ref box, root.Transform, Matrix4x4.Identity, config);
        return box;
    }

    /// <summary>Encloses the hierarchy's model box, so it can be larger than the union of the members' world boxes.</summary>
    public static AABB CalcHierarchyWorldAABB(SceneObject root, QueryConfig config) =>
        ToWorldAABB(CalcHierarchyModelAABB(root, config), root);

    public static OBB CalcHierarchyWorldOBB(SceneObject root, QueryConfig config) => ToWorldOBB(CalcHierarchyModelAABB(root, config), root);

    /// <summary>
    /// An empty sequence leaves the invalid default box that the merge starts from.
    /// </summary>
    public static AABB CalcObjectCollectionWorldAABB(IEnumerable<SceneObject> objects, QueryConfig config) =>
        objects.Aggregate(default(AABB), (box, item) => Union(box, CalcWorldAABB(item, config)));

    public static AABB CalcHierarchyCollectionWorldAABB(IEnumerable<SceneObject> roots, QueryConfig config) =>
        roots.Aggregate(default(AABB), (box, root) => Union(box, CalcHierarchyWorldAABB(root, config)));

    public static Rect CalcScreenRect(SceneObject item, Camera camera, QueryConfig config) =>
        CalcWorldAABB(item, config) is { IsValid: true } box ? box.GetScreenRectangle(camera) : default;

    static AABB ModelAABB(SceneObject item, QueryConfig config) => CalcModelAABB(item, config, item.GetWorldObjectType());
    static AABB ToWorldAABB(AABB modelBox, SceneObject item) => modelBox.Transformed(item.Transform.LocalToWorld);
    static OBB ToWorldOBB(AABB modelBox, SceneObject item) => modelBox.IsValid ? new(modelBox, item.Transform) : default;

    // Goes through the local matrices: the root's world matrix has no inverse if the root is flattened to zero height.
    static void IncludeChildren(ref AABB box, Transform parent, in Matrix4x4 parentToRoot, QueryConfig config)
    {
        for (var i = 0; i < parent.Children.Count; i++)
        {
            var child = parent.Children[i];
            // This skips the child's whole branch, because the recursion below is not reached.
            if (!child.Object.ActiveInScene) continue;
            // The child's matrix comes first, since vectors are multiplied from the left. Without
            // rotation or scale, a point at (1, 0, 0) in a child that sits at (0, 2, 0) lands at
            // (1, 2, 0) in the root.
            var childToRoot = child.LocalToParent * parentToRoot;
            box = Union(box, ModelAABB(child.Object, config).Transformed(childToRoot));
            IncludeChildren(ref box, child, childToRoot, config);
        }
    }

    static AABB Union(AABB a, AABB b)
    {
        // An invalid first box is replaced rather than extended, so the default box can seed a
        // merge without taking part in it.
        if (!a.IsValid) return b;
        if (b.IsValid) a.Encapsulate(b);
        return a;
    }
}
