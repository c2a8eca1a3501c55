/*
 * Answers ray and box queries in two steps: the sphere tree finds the leaves that may be touched,
 * then each object's box, mesh, terrain or sprite is tested. Every registered object has one leaf,
 * and registering and unregistering keep the tree, the leaves and the skins in step. Movement is
 * not noticed here: ZarnScene reports it through OnObjectTransformChanged, and until then queries
 * use the old sphere. Each of these changes also marks the focus camera's object visibility as
 * dirty.
 */
namespace Zarn;

/// <summary>A sphere tree over scene objects. Objects that become inactive stay in it, and queries skip them.</summary>
public sealed class SceneTree
{
    /// <summary>
    /// Shared by the spheres and the box tests, so that both steps measure an object by the same
    /// rules.
    /// </summary>
    static readonly ObjectBounds.QueryConfig BoundsConfig = new(WorldObjectTypeHelper.AllCombined, NoVolumeSize: new(1e-4f));

    readonly SphereTree<SceneObject> tree = new();
    readonly Dictionary<SceneObject, SphereTreeNode<SceneObject>> leaves = [];
    /// <summary>
    /// The buffers are reused between queries to save allocations, so two queries must not run on
    /// the same tree at once.
    /// </summary>
    readonly List<SphereTreeNodeRayHit<SceneObject>> nodeHitBuffer = [];
    readonly HashSet<SceneObject> candidates = [];
    readonly List<SphereTreeNode<SceneObject>> nodeBuffer = [];

    // A pose can carry a skin out of its sphere, which is that of the bind pose. So exact picks try every skin.
    readonly HashSet<SceneObject> skins = [];

    internal SphereTreeNode<SceneObject> Root => tree.Root;

    public bool IsObjectRegistered(SceneObject item) => leaves.ContainsKey(item);

    /// <summary>UI elements and the toolkit's own objects are never registered.</summary>
    public bool CanRegisterObject(SceneObject? item) =>
        item.Alive() && item.Transform is not RectNode && !IsObjectRegistered(item) && !item.IsZarnAppObject();

    /// <summary>
    /// Returns false for an object that is already registered and does not refit it; a moved object
    /// needs OnObjectTransformChanged.
    /// </summary>
    public bool RegisterObject(SceneObject item)
    {
        if (!CanRegisterObject(item)) return false;
        leaves[item] = tree.AddNode(item, SphereAround(item));
        if (item.GetMeshRenderer() is SkinnedRenderer) skins.Add(item);
        InvalidateVisibleObjects();
        return true;
    }

    public bool UnregisterObject(SceneObject item)
    {
        // Unknown objects are ignored, so callers can pass a whole hierarchy, as ZarnScene does,
        // without checking each member.
        if (!leaves.Remove(item, out var leaf)) return false;
        tree.RemoveNode(leaf);
        skins.Remove(item);
        InvalidateVisibleObjects();
        return true;
    }

    /// <summary>
    /// Needed after a turn or a change of scale too, since the sphere is made from the
    /// world-aligned box, which changes with them.
    /// </summary>
    public void OnObjectTransformChanged(Transform transform)
    {
        if (!leaves.TryGetValue(transform.Object, out var leaf)) return;
        // The leaf must hold its new sphere before the tree is told about the update.
        leaf.Sphere = SphereAround(transform.Object);
        tree.OnNodeSphereUpdated(leaf);
        InvalidateVisibleObjects();
    }

    /// <summary>Unregisters all destroyed objects.</summary>
    public void RemoveNodesWithNullObjects()
    {
        // Copied to a list first, because UnregisterObject removes entries from the dictionary
        // that the query reads.
        foreach (var item in leaves.Keys.Where(static item => !item.Alive()).ToList()) UnregisterObject(item);
    }

    /// <summary>Replaces the list's contents with the objects whose oriented box touches the given one.</summary>
    public bool OverlapBox(OBB box, List<SceneObject> objects)
    {
        objects.Clear();
        tree.OverlapBox(box, nodeBuffer);
        foreach (var node in nodeBuffer)
        {
            if (node.Data is not { ActiveInScene: true } item) continue;
            // The tree only compared spheres with the box, and a sphere can reach beyond its
            // object, so the oriented boxes decide. Objects without valid bounds are left out.
            if (ObjectBounds.CalcWorldOBB(item, BoundsConfig) is { IsValid: true } bounds && bounds.IntersectsOBB(box)) objects.Add(item);
        }
        return objects.Count > 0;
    }

    /// <summary>Replaces the list's contents with one hit for each object, unsorted. Renderers that no camera sees are skipped.</summary>
    public bool RaycastAll(Ray ray, SceneRaycastPrecision precision, List<WorldObjectRayHit> hits)
    {
        hits.Clear();
        tree.RaycastAll(ray, nodeHitBuffer);
        // A set, because a skin can come both from the tree and from the list of skins but must
        // give only one hit.
        candidates.Clear();
        foreach (var nodeHit in nodeHitBuffer) candidates.Add(nodeHit.HitNode.Data!);
        if (precision == SceneRaycastPrecision.BestFit)
            foreach (var skin in skins) candidates.Add(skin);

        // Helps RaycastBox to choose a face. Without a focus camera the ray's own direction stands
        // in.
        var look = ZarnFocusCamera.Get?.Look ?? ray.Direction;
        foreach (var item in candidates)
        {
            // An object without a renderer passes this test, as only a renderer that reports
            // itself unseen is skipped.
            if (!item.ActiveInScene || item.Get<Renderer>() is { Seen: false }) continue;
            // Box precision sends every type to RaycastBox. BestFit does so only for types other
            // than mesh, terrain and sprite.
            var hit = (precision, item.GetWorldObjectType()) switch
            {
                (SceneRaycastPrecision.BestFit, WorldObjectType.Mesh) => RaycastMeshObject(ray, item),
                (SceneRaycastPrecision.BestFit, WorldObjectType.Terrain) => ColliderQueries.RaycastTerrain(ray, item.Get<MeshCollider>()),
                (SceneRaycastPrecision.BestFit, WorldObjectType.Sprite) => RaycastSpriteObject(ray, item),
                (SceneRaycastPrecision.BestFit or SceneRaycastPrecision.Box, _) => RaycastBox(ray, item, look),
                _ => null,
            };
            if (hit != null) hits.Add(hit);
        }
        return hits.Count > 0;
    }

    /// <summary>A skin is hit as it is posed, and an object without a mesh of its own through its mesh collider.</summary>
    public WorldObjectRayHit? RaycastMeshObject(Ray ray, SceneObject item)
    {
        if (item.GetMeshRenderer() is SkinnedRenderer { Mesh: not null } skin) return RaycastSkin(ray, skin);
        // The collider is tried only if there is no triangle tree. A ray that misses an existing
        // tree gives null without asking the collider.
        if (ZarnMeshDb.Get.GetRTMesh(item.GetMesh()) is not { } mesh) return ColliderQueries.Raycast(ray, item.Get<MeshCollider>());
        return mesh.Raycast(ray, item.Transform.LocalToWorld) is { } hit ? new(item, hit) : null;
    }

    public WorldObjectRayHit? RaycastSpriteObject(Ray ray, SceneObject item)
    {
        var box = ObjectBounds.CalcSpriteWorldOBB(item);
        // The normal is that of the box face at the hit point, not the direction back along the
        // ray.
        return Raycast(ray, box) is { } distance ? new(ray, item, box.GetPointFaceNormal(ray.At(distance)), distance) : null;
    }

    public void DebugDraw() => tree.DebugDraw();

    /// <summary>
    /// The infinite range sets no limit on distance. The pattern matches only a result that is not
    /// null, so a miss falls through to null.
    /// </summary>
    static WorldObjectRayHit? RaycastSkin(Ray ray, SkinnedRenderer skin) =>
        SkinCollider.Raycast(skin, ray, float.PositiveInfinity) is var (distance, triangle, normal)
            ? new(skin.Object, new MeshRayHit(ray, triangle, distance, normal))
            : null;

    static WorldObjectRayHit? RaycastBox(Ray ray, SceneObject item, Vector3 look)
    {
        var box = ObjectBounds.CalcWorldOBB(item, BoundsConfig);
        if (Raycast(ray, box) is not { } distance) return null;
        var face = BoxMath.GetFaceClosestToPoint(ray.At(distance), box.Center, box.Size, box.Rotation, look);
        return new(ray, item, face.Plane.Normal, distance);
    }

    /// <summary>
    /// Turns a miss or an invalid box into null, so that callers need no separate flag and a
    /// distance of 0 still counts as a hit.
    /// </summary>
    static float? Raycast(Ray ray, OBB box) =>
        box.IsValid && BoxMath.Raycast(ray, out var distance, box.Center, box.Size, box.Rotation) ? distance : null;

    static Sphere SphereAround(SceneObject item) => new(ObjectBounds.CalcWorldAABB(item, BoundsConfig));
    static void InvalidateVisibleObjects() => ZarnFocusCamera.Get?.SetObjectVisibilityDirty();
}
