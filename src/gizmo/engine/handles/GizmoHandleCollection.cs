/*
 * Stores a gizmo's handles so that they can be found by id and walked by position. Hover queries
 * ask the handles in that order and gather all hits, without choosing between them.
 */
namespace Zarn;

/// <summary>The handles of one gizmo, in the order they were added.</summary>
public sealed class GizmoHandleCollection(Gizmo gizmo)
{
    readonly OrderedDictionary<int, IGizmoHandle> handles = [];

    public Gizmo Gizmo => gizmo;
    public int Count => handles.Count;
    /// <summary>
    /// Takes a position from 0 to Count - 1, not a handle id; GetHandleById takes the id.
    /// </summary>
    public IGizmoHandle this[int index] => handles.GetAt(index).Value;

    /// <summary>Ignores a handle of another gizmo, and one whose id is taken.</summary>
    public void Add(IGizmoHandle handle)
    {
        if (handle.Gizmo == gizmo) handles.TryAdd(handle.Id, handle);
    }

    public void Remove(IGizmoHandle handle)
    {
        // Another handle with the same id is left in place.
        if (handles.GetValueOrDefault(handle.Id) == handle) handles.Remove(handle.Id);
    }

    public void Clear() => handles.Clear();
    public bool Contains(int handleId) => handles.ContainsKey(handleId);
    public bool Contains(IGizmoHandle handle) => Contains(handle.Id);
    /// <summary>
    /// Throws if the id is absent, so check Contains first when unsure.
    /// </summary>
    public IGizmoHandle GetHandleById(int handleId) => handles[handleId];
    /// <summary>
    /// A new list, so callers may add or remove handles while walking it.
    /// </summary>
    public List<IGizmoHandle> GetAll() => [.. handles.Values];

    public List<GizmoHandleHoverData> GetAllHandlesHoverData(Ray ray)
    {
        var found = new List<GizmoHandleHoverData>();
        CollectHoverData(ray, found);
        return found;
    }

    /// <summary>
    /// Appends without clearing, so one list can gather the hits of several calls.
    /// </summary>
    internal void CollectHoverData(Ray ray, List<GizmoHandleHoverData> found)
    {
        for (var i = 0; i < Count; i++)
            if (this[i].GetHoverData(ray) is { } data) found.Add(data);
    }
}
