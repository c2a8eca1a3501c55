namespace Zarn;

/// <summary>Carries a vertex of the target objects, the pivot, to the vertex or grid point that is nearest to the pointer.</summary>
public sealed class GizmoObjectVertexSnapDrag3D() : GizmoDragSession(GizmoDragChannel.Offset)
{
    // An object attracts the pivot only while the pointer is this close to its screen rectangle. Elsewhere the grid does.
    const float ReachPx = 25;

    readonly List<SceneObject> objectBuffer = [];
    readonly List<Vector3> candidates = [];
    IEnumerable<SceneObject> targetObjects = [];
    bool hasPivot;
    bool isActive;

    public override bool IsActive => isActive;
    public GizmoObjectVertexSnapSettings Settings { get; set; } = new();
    public Vector3 SnapPivot { get; private set; }

    static Vector2 Pointer => Device.GetPositionYAxisUp().AsVector2();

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
        objectBuffer.Clear();
        objectBuffer.AddRange(targetObjects);
        var pivot = NearestVertex(objectBuffer, gizmo.FocusCamera);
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
        ZarnFocusCamera.Get!.GetVisibleObjects(objectBuffer);
        return NearestVertex(objectBuffer.FindAll(IsDestination), TargetCamera);
    }

    // The targets' children move with them, so the pivot would chase them for ever.
    bool IsDestination(SceneObject item) => item.Alive() && Settings.IsLayerSnapDestination(item.Layer)
        && !targetObjects.Any(target => target.Alive() && item.Transform.IsWithin(target.Transform))
        && ObjectBounds.CalcScreenRect(item, TargetCamera, ObjectBounds.DefaultQConfig).Inflate(2 * ReachPx).ContainsPoint(Pointer);

    Vector3? DestinationOnGrid()
    {
        if (!Settings.CanSnapToGrid || ZarnScene.Get?.RaycastSceneGridIfVisible(Device.GetRay(TargetCamera)) is not { } hit) return null;
        return Nearest(hit.HitCell.GetCenterAndCorners(), TargetCamera);
    }

    Vector3? NearestVertex(List<SceneObject> objects, Camera camera)
    {
        candidates.Clear();
        foreach (var item in objects)
            if (item.Alive()) AddCandidates(item, camera);
        return Nearest(candidates, camera);
    }

    void AddCandidates(SceneObject item, Camera camera)
    {
        if (MeshVertexChunkCollectionDb.Get[item.GetMesh()] is not { } chunks)
        {
            if (item.GetSprite() != null) candidates.AddRange(ObjectBounds.CalcSpriteWorldOBB(item).GetCenterAndCornerPoints());
            return;
        }
        var toWorld = item.Transform.LocalToWorld;
        // The nearest chunk counts too: a chunk that is a single corner has no area to hover.
        var nearest = chunks.GetWorldVertChunkClosestToScreenPt(Pointer, toWorld, camera);
        for (var i = 0; i < chunks.Count; i++)
            if (chunks[i] == nearest || chunks[i].IsHovered(Pointer, toWorld, camera))
                candidates.Add(chunks[i].GetWorldVertClosestToScreenPt(Pointer, toWorld, camera));
    }

    static Vector3? Nearest(List<Vector3> points, Camera camera)
    {
        var index = MathEx.IndexOfLowest(points, camera, static (point, camera) =>
            camera.IsPointInFrontNearPlane(point) ? camera.PixelDistance(point, Pointer) : null);
        return index < 0 ? null : points[index];
    }
}
