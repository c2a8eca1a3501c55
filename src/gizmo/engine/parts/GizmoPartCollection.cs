/*
 * Holds parts in the order they were added and passes settings and draw calls on to them through
 * Each. A setting reaches the parts present at the time of the call; one added later keeps its
 * own. RenderSorted and GetRenderSorted share one sort, which is done afresh on each call because
 * the camera and the parts move.
 */
namespace Zarn;

/// <summary>Parts of one kind that a gizmo switches and draws together.</summary>
public abstract class GizmoPartCollection<T> where T : GizmoPart
{
    readonly List<T> parts = [];

    public int Count => parts.Count;
    public T this[int index] => parts[index];

    /// <summary>
    /// Returns the list's own struct enumerator, so that a foreach over the collection allocates
    /// nothing.
    /// </summary>
    public List<T>.Enumerator GetEnumerator() => parts.GetEnumerator();
    public bool Contains(T part) => parts.Contains(part);
    public void Remove(T part) => parts.Remove(part);

    public void Add(T part)
    {
        // A part held twice would be drawn twice and get each setting twice.
        if (!Contains(part)) parts.Add(part);
    }

    public bool Contains(int handleId)
    {
        foreach (var part in parts)
            if (part.HandleId == handleId) return true;
        return false;
    }

    public void SetVisible(bool isVisible) => Each(isVisible, static (part, isVisible) => part.SetVisible(isVisible));
    public void SetHoverable(bool isHoverable) => Each(isHoverable, static (part, isHoverable) => part.SetHoverable(isHoverable));
    public void Make2DHoverPriorityLowerThan(Priority other) => Each(other, static (part, p) => part.HoverPriority2D.MakeLowerThan(p));
    public void Make2DHoverPriorityHigherThan(Priority other) => Each(other, static (part, p) => part.HoverPriority2D.MakeHigherThan(p));
    public void Make3DHoverPriorityLowerThan(Priority other) => Each(other, static (part, p) => part.HoverPriority3D.MakeLowerThan(p));
    public void Make3DHoverPriorityHigherThan(Priority other) => Each(other, static (part, p) => part.HoverPriority3D.MakeHigherThan(p));
    public void ApplyZoomFactor(Camera camera) => Each(camera, static (part, camera) => part.ApplyZoomFactor(camera));
    public void SetZoomFactorTransform(GizmoTransform? transform) => Each(transform, static (part, t) => part.SetZoomFactorTransform(t));
    /// <summary>
    /// Draws in the order of adding, so where parts overlap on the screen, the one added later
    /// covers the earlier.
    /// </summary>
    public void Render(Camera camera) => Each(camera, static (part, camera) => part.Render(camera));

    /// <summary>Draws the parts from the farthest to the nearest, without allocating.</summary>
    public void RenderSorted(Camera camera)
    {
        // The indices lie on the stack, which is why SortFarToNear fills a buffer from its caller
        // instead of creating one.
        foreach (var index in SortFarToNear(camera, stackalloc int[Count])) parts[index].Render(camera);
    }

    /// <summary>
    /// The array copy is needed because a span can't go through LINQ. The list keeps the order as
    /// of this call and doesn't follow later camera moves.
    /// </summary>
    protected List<T> GetRenderSorted(Camera camera) => [.. SortFarToNear(camera, new int[Count]).ToArray().Select(index => parts[index])];

    // The argument is passed along so that calls made in every frame need no closure.
    protected void Each<TArgument>(TArgument argument, Action<T, TArgument> action)
    {
        foreach (var part in parts) action(part, argument);
    }

    Span<int> SortFarToNear(Camera camera, Span<int> order)
    {
        Span<Vector3> points = stackalloc Vector3[Count];
        // Point i belongs to parts[i], so the sorted numbers are indices into parts. Parts at
        // distances 2, 9 and 5 give the order 1, 2, 0.
        for (var i = 0; i < Count; i++) points[i] = parts[i].GetSortPoint(camera);
        GizmoPaint.SortFarToNear(points, camera, order);
        return order;
    }
}
