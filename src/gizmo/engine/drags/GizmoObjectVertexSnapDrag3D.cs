namespace Zarn;

/// <summary>Carries a vertex of the target objects, the pivot, to the vertex or grid point that is nearest to the pointer.</summary>
public sealed class GizmoObjectVertexSnapDrag3D() : GizmoDragSession(GizmoDragChannel.Offset)
{
    // An object attracts the pivot only while the pointer is this close to its screen rectangle. Elsewhere the grid does.
    const float ReachPx = 25;

    readonly List<SceneObject> destinations = [];
    IEnumerable<SceneObject> targetObjects = [];
    bool hasPivot;
    bool isActive;

    public override bool IsActive => isActive;
    public GizmoObjectVertexSnapSettings Settings { get; set; } = new();
    public Vector3 SnapPivot { get; private set; }

    static Vector2 Pointer => Device.GetPositionYAxisUp().ToVector2();

    /// <summary>Keeps the sequence itself, so later changes to it are seen.</summary>
    public void SetTargetObjects(IEnumerable<SceneObject>? objects)
    {
        if (IsActive) return;
        targetObjects = objects ?? [];
        hasPivot = false;
    }

    /// <summary>Takes the targets' vertex that is nearest to the pointer as the pivot. Returns false if there is none.</summary>
    public bool SelectSnapPivotPoint(Gizmo gizmo)
    {
        if (IsActive) return false;
        var pivot = NearestVertex(targetObjects.Where(item => item.Alive()), gizmo.FocusCamera);
        SnapPivot = pivot ?? SnapPivot;
        return hasPivot = pivot != null;
    }

    protected override bool DoBeginSession() => isActive = hasPivot;
    protected override bool DoUpdateSession() => Device.HasPointer();
    protected override void DoEndSession() => isActive = false;

    protected override void CalculateDragValues()
    {
        var destination = DestinationOnObjects() ?? DestinationOnGrid() ?? SnapPivot;
        MoveBy(destination - SnapPivot);
        SnapPivot = destination;
    }

    Vector3? DestinationOnObjects()
    {
        if (!Settings.CanSnapToObjectVerts) return null;
        ZarnFocusCamera.Get!.GetVisibleObjects(destinations);
        return NearestVertex(destinations.Where(IsDestination), TargetCamera);
    }

    // The targets' children move with them, so the pivot would chase them for ever.
    bool IsDestination(SceneObject item) => item.Alive() && Settings.IsLayerSnapDestination(item.Layer)
        && !targetObjects.Any(target => target.Alive() && item.Transform.IsWithin(target.Transform))
        && ObjectBounds.CalcScreenRect(item, TargetCamera, ObjectBounds.DefaultQConfig).Inflate(2 * ReachPx).ContainsPoint(Pointer);

    Vector3? DestinationOnGrid()
    {
        if (!Settings.CanSnapToGrid || ZarnSceneGrid.Get is not { Settings.IsVisible: true } grid) return null;
        var ray = Device.GetRay(TargetCamera);
        return grid.Raycast(ray, out var t) ? Nearest(grid.CellFromWorldPoint(ray.At(t)).GetCenterAndCorners(), TargetCamera) : null;
    }

    static Vector3? NearestVertex(IEnumerable<SceneObject> objects, Camera camera) =>
        Nearest(objects.SelectMany(item => Candidates(item, camera)), camera);

    static Vector3? Nearest(IEnumerable<Vector3> points, Camera camera) => points
        .Where(camera.IsPointInFrontNearPlane)
        .Cast<Vector3?>()
        .MinBy(point => Vector2.DistanceSquared(camera.ToPixel(point!.Value).ToVector2(), Pointer));

    static IEnumerable<Vector3> Candidates(SceneObject item, Camera camera)
    {
        if (MeshVertexChunkCollectionDb.Get[item.GetMesh()] is not { } chunks)
            return item.GetSprite() != null ? ObjectBounds.CalcSpriteWorldOBB(item).GetCenterAndCornerPoints() : [];
        var toWorld = item.Transform.LocalToWorld;
        // The nearest chunk counts too: a chunk that is a single corner has no area to hover.
        return chunks.GetWorldChunksHoveredByPoint(Pointer.ToVector3(), toWorld, camera)
            .Append(chunks.GetWorldVertChunkClosestToScreenPt(Pointer, toWorld, camera)!)
            .Select(chunk => chunk.GetWorldVertClosestToScreenPt(Pointer, toWorld, camera));
    }
}
