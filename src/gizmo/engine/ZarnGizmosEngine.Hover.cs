namespace Zarn;

// Chooses among the handles under the pointer. A higher priority always wins; distance only breaks ties.
public sealed partial class ZarnGizmosEngine
{
    readonly List<GizmoHandleHoverData> handlesUnderPointer = [];

    // Kept here, because a closure would be allocated in every frame in which gizmos overlap under the pointer.
    (Vector3 Pointer, Vector3 RayOrigin) sortedFor;
    Comparison<GizmoHandleHoverData> GizmoOrder => field ??= (a, b) => CompareGizmos(a, b, sortedFor.Pointer, sortedFor.RayOrigin);

    /// <summary>The gizmo's best handle under the pointer, or null.</summary>
    public GizmoHandleHoverData? GetGizmoHandleHoverData(Gizmo gizmo)
    {
        var device = ZarnInputDevice.Get!.Device;
        handlesUnderPointer.Clear();
        gizmo.CollectHoverData(device.GetRay(gizmo.FocusCamera), handlesUnderPointer);
        GizmoHandleHoverData? best = null;
        foreach (var data in handlesUnderPointer)
            if (best == null || CompareHandles(data, best.Value, device.GetPositionYAxisUp()) < 0) best = data;
        return best;
    }

    /// <summary>Sorts the hovered handles of several gizmos, best first.</summary>
    public void SortHandleHoverDataCollection(List<GizmoHandleHoverData> hoverData, Vector3 inputDevicePos)
    {
        if (hoverData.Count < 2) return;
        sortedFor = (inputDevicePos, hoverData[0].HoverRay.Origin);
        hoverData.Sort(GizmoOrder);
    }

    static int CompareHandles(GizmoHandleHoverData a, GizmoHandleHoverData b, Vector3 pointer)
    {
        return a.HandleDimension == b.HandleDimension ? AmongPeers(a).CompareTo(AmongPeers(b)) : AmongAll(a).CompareTo(AmongAll(b));

        (int, float) AmongPeers(GizmoHandleHoverData data) => Rank(data, data.Handle.HoverPriority2D, data.Handle.HoverPriority3D, pointer);
        static (int, int) AmongAll(GizmoHandleHoverData data) => (data.Handle.GenericHoverPriority.Value, (int)data.HandleDimension);
    }

    static int CompareGizmos(GizmoHandleHoverData a, GizmoHandleHoverData b, Vector3 pointer, Vector3 rayOrigin)
    {
        return a.HandleDimension == b.HandleDimension ? AmongPeers(a).CompareTo(AmongPeers(b)) : AmongAll(a).CompareTo(AmongAll(b));

        (int, float) AmongPeers(GizmoHandleHoverData data) => Rank(data, data.Gizmo.HoverPriority2D, data.Gizmo.HoverPriority3D, pointer);

        (int, float) AmongAll(GizmoHandleHoverData data) =>
            (data.Gizmo.GenericHoverPriority.Value, Vector3.DistanceSquared(data.Gizmo.Transform.Position3D, rayOrigin));
    }

    static (int Priority, float Distance) Rank(GizmoHandleHoverData data, Priority priority2D, Priority priority3D, Vector3 pointer) =>
        data.HandleDimension == GizmoDimension.Dim2D
            ? (priority2D.Value, Vector3.DistanceSquared(data.HoverPoint, pointer))
            : (priority3D.Value, data.HoverEnter3D);
}
