/*
 * Passes one setting or question on to a whole group of sliders, through the inherited Each or a
 * plain loop. Each level narrows T: cap lookups need line sliders, and the sealed classes reach
 * what only their own kind of slider offers.
 */
namespace Zarn;

public abstract class GizmoSliderCollection<T> : GizmoPartCollection<T> where T : GizmoSlider
{
    /// <summary>
    /// The value travels as an argument because a static lambda can't capture it, which also spares
    /// a closure on each call.
    /// </summary>
    public void SetSnapEnabled(bool isEnabled) => Each(isEnabled, static (slider, isEnabled) => slider.SetSnapEnabled(isEnabled));
    public void SetDragChannel(GizmoDragChannel channel) => Each(channel, static (slider, channel) => slider.SetDragChannel(channel));

    /// <summary>A new list, farthest first.</summary>
    public List<T> GetRenderSortedSliders(Camera camera) => GetRenderSorted(camera);
}

public abstract class GizmoLineSliderCollection<T> : GizmoSliderCollection<T> where T : GizmoLineSlider
{
    /// <summary>
    /// Compares cap handles only, not a slider's own HandleId. An empty collection gives false.
    /// </summary>
    public bool ContainsCapId(int capHandleId)
    {
        foreach (var slider in this)
            if (slider.Cap.HandleId == capHandleId) return true;
        return false;
    }
}

public sealed class GizmoLineSlider2DCollection : GizmoLineSliderCollection<GizmoLineSlider2D>
{
    public void Set2DCapsVisible(bool isVisible) => Each(isVisible, static (slider, isVisible) => slider.Set2DCapVisible(isVisible));
    public void SetOffsetDragOrigin(Vector3 origin) => Each(origin, static (slider, origin) => slider.OffsetDragOrigin = origin);
}

public sealed class GizmoLineSlider3DCollection : GizmoLineSliderCollection<GizmoLineSlider3D>
{
    public void Set3DCapsVisible(bool isVisible) => Each(isVisible, static (slider, isVisible) => slider.Set3DCapVisible(isVisible));

    /// <summary>
    /// Every slider gets the same sequence object, so pass one that can be enumerated repeatedly,
    /// such as an array.
    /// </summary>
    public void RegisterScalerHandle(int handleId, IEnumerable<int> scaleDragAxisIndices)
    {
        foreach (var slider in this) slider.RegisterScalerHandle(handleId, scaleDragAxisIndices);
    }
}

public sealed class GizmoPlaneSlider3DCollection : GizmoSliderCollection<GizmoPlaneSlider3D>
{
    public void SetBorderVisible(bool isVisible) => Each(isVisible, static (slider, isVisible) => slider.SetBorderVisible(isVisible));
    public void SetBorderHoverable(bool isHoverable) => Each(isHoverable, static (slider, value) => slider.SetBorderHoverable(value));
}
