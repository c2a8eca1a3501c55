namespace Zarn;

/// <summary>
/// The toolkit's view of the scene: it keeps all active objects in a <see cref="SceneTree"/> and answers ray and box queries. Queries
/// replace the contents of the list they are given, and return whether they found anything.
/// </summary>
public sealed class ZarnScene : ToolkitSingleton<ZarnScene>
{
    readonly List<IHoverableSceneEntityContainer> hoverableContainers = [];
    readonly HashSet<SceneObject> ignoredRoots = [];
    readonly List<SceneObject> hierarchyBuffer = [];
    readonly List<WorldObjectRayHit> hitBuffer = [];

    /// <summary>The transform version to which each object's sphere was last fitted.</summary>
    readonly Dictionary<SceneObject, long> fittedVersions = [];
    long walkedVersion;
    long destructionsSeen;

    /// <summary>Can only be set before the component runs, as in <c>Add&lt;ZarnScene&gt;(scene => scene.Settings = …)</c>.</summary>
    [Template] public SceneSettings Settings { get; set => field = IsOn ? field : value; } = new();

    internal SceneTree Tree { get; } = new();

    bool UsesColliders => Settings.PhysicsMode == ScenePhysicsMode.StageColliders;

    /// <summary>Registers new objects, refits those that have moved and forgets destroyed ones.</summary>
    public void Update_SystemCall()
    {
        if (UsesColliders) return;
        if (destructionsSeen != SceneObject.Destructions) ForgetDestroyedObjects();
        if (walkedVersion == Changes.Latest) return;
        walkedVersion = Changes.Latest;
        foreach (var root in Scenes.Roots)
        {
            if (ignoredRoots.Contains(root)) continue;
            root.GetAllChildrenAndSelf(hierarchyBuffer);
            foreach (var item in hierarchyBuffer) Track(item);
        }
        hierarchyBuffer.Clear();
    }

    /// <summary>Objects below an ignored root that are already registered stay so, but are no longer refitted.</summary>
    public void SetRootObjectIgnored(SceneObject root, bool ignored)
    {
        if (UsesColliders) return;
        if (ignored) ignoredRoots.Add(root);
        else ignoredRoots.Remove(root);
        walkedVersion = 0;
    }

    public void OnWorldObjectWillBeDestroyed(SceneObject item)
    {
        if (ignoredRoots.Contains(item)) return;
        foreach (var member in item.GetAllChildrenAndSelf()) Tree.UnregisterObject(member);
        walkedVersion = 0;   // the caller may still keep them
    }

    public void RegisterHoverableSceneEntityContainer(IHoverableSceneEntityContainer container)
    {
        if (!hoverableContainers.Contains(container)) hoverableContainers.Add(container);
    }

    public bool IsAnySceneEntityHovered() =>
        hoverableContainers.Exists(static container => container.HasHoveredSceneEntity) || IsAnyUIElementHovered();

    /// <summary>Always false: the toolkit does not yield to the UI. See <see cref="GetHoveredUIElements"/>.</summary>
    public bool IsAnyUIElementHovered() => false;

    public List<RectNode> GetHoveredUIElements()
    {
        var hovered = new List<RectNode>();
        if (ZarnInputDevice.Get?.Device is { } device && device.HasPointer())
            UiEvents.HitAll(device.GetPositionYAxisUp().AsVector2(), hovered);
        return hovered;
    }

    public SceneObject[] GetSceneObjects() => [.. Scenes.Roots.SelectMany(root => root.GetAllChildrenAndSelf())];

    /// <summary>The box around all active meshes and sprites.</summary>
    public AABB CalculateBounds() => ObjectBounds.CalcObjectCollectionWorldAABB(GetSceneObjects(), ObjectBounds.MeshesAndSprites);

    public bool OverlapBox(OBB box, List<SceneObject> objects) =>
        UsesColliders ? ColliderQueries.OverlapBox(box, objects) : Tree.OverlapBox(box, objects);

    public bool OverlapBox(OBB box, SceneOverlapFilter? filter, List<SceneObject> objects)
    {
        OverlapBox(box, objects);
        filter?.FilterOverlaps(objects);
        return objects.Count > 0;
    }

    public SceneRaycastHit Raycast(Ray ray, SceneRaycastPrecision precision, SceneRaycastFilter? filter = null) =>
        new(RaycastAllObjectsSorted(ray, precision, filter, hitBuffer) ? hitBuffer[0] : null, RaycastSceneGridIfVisible(ray));

    public bool RaycastAllObjects(Ray ray, SceneRaycastPrecision precision, List<WorldObjectRayHit> hits)
    {
        if (!UsesColliders) return Tree.RaycastAll(ray, precision, hits);
        WorldObjectRayHit.Store(Physics.RayAll(ray), hits);
        return hits.Count > 0;
    }

    public bool RaycastAllObjectsSorted(Ray ray, SceneRaycastPrecision precision, List<WorldObjectRayHit> hits) =>
        RaycastAllObjectsSorted(ray, precision, null, hits);

    public bool RaycastAllObjectsSorted(Ray ray, SceneRaycastPrecision precision, SceneRaycastFilter? filter, List<WorldObjectRayHit> hits)
    {
        hits.Clear();
        if (filter is { AllowedObjectTypes.Count: 0 }) return false;
        RaycastAllObjects(ray, precision, hits);
        filter?.FilterHits(hits);
        WorldObjectRayHit.SortByHitDistance(hits);
        return hits.Count > 0;
    }

    public WorldObjectRayHit? RaycastMeshObject(Ray ray, SceneObject item) =>
        UsesColliders ? ColliderQueries.Raycast(ray, item.Get<MeshCollider>() ?? item.Get<Collider>()) : Tree.RaycastMeshObject(ray, item);

    public WorldObjectRayHit? RaycastMeshObjectReverseIfFail(Ray ray, SceneObject item) =>
        RaycastMeshObject(ray, item) ?? RaycastMeshObject(Reversed(ray), item);

    public WorldObjectRayHit? RaycastSpriteObject(Ray ray, SceneObject item) => Tree.RaycastSpriteObject(ray, item);

    /// <summary>Uses the object's own mesh collider unless another is given.</summary>
    public WorldObjectRayHit? RaycastTerrainObject(Ray ray, SceneObject item, MeshCollider? terrainCollider = null) =>
        ColliderQueries.RaycastTerrain(ray, terrainCollider ?? item.Get<MeshCollider>());

    public WorldObjectRayHit? RaycastTerrainObjectReverseIfFail(Ray ray, SceneObject item) =>
        RaycastTerrainObject(ray, item) ?? RaycastTerrainObject(Reversed(ray), item);

    public XZGridRayHit? RaycastSceneGridIfVisible(Ray ray) =>
        ZarnSceneGrid.Get is { Settings.IsVisible: true } grid && grid.Raycast(ray, out var distance)
            ? new(ray, grid.CellFromWorldPoint(ray.At(distance)), distance)
            : null;

    static Ray Reversed(Ray ray) => ray with { Direction = -ray.Direction };

    void Track(SceneObject item)
    {
        if (Tree.IsObjectRegistered(item))
        {
            if (fittedVersions[item] == item.Transform.Version) return;
            Tree.OnObjectTransformChanged(item.Transform);
        }
        else if (!Tree.RegisterObject(item)) return;
        fittedVersions[item] = item.Transform.Version;
    }

    void ForgetDestroyedObjects()
    {
        destructionsSeen = SceneObject.Destructions;
        Tree.RemoveNodesWithNullObjects();
        ignoredRoots.RemoveWhere(static root => !root.Alive());
        foreach (var item in fittedVersions.Keys)
            if (!item.Alive()) fittedVersions.Remove(item);
    }
}
