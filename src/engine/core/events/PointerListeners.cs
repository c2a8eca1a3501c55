using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A callback for a pointer event. The data is null for selection, which can happen without a pointer.</summary>
public delegate void EventDelegate(PointerEvent? data);

/// <summary>The kinds of pointer events. Those without a listener below are ignored.</summary>
public enum TriggerKind { PointerEnter, PointerExit, PointerDown, PointerUp, PointerClick, Drag, Select = 9, BeginDrag = 13, EndDrag }

/// <summary>Older names of some kinds. The one for drags means their start.</summary>
public static class TriggerEvent
{
    public const TriggerKind Handler_PointerClick = TriggerKind.PointerClick;
    public const TriggerKind Handler_Drag = TriggerKind.BeginDrag;
    public const TriggerKind Handler_EndDrag = TriggerKind.EndDrag;
    public const TriggerKind Handler_OnSelect = TriggerKind.Select;
    public const TriggerKind Handler_PointerExit = TriggerKind.PointerExit;
}

/// <summary>Forwards one kind of pointer event to one callback. Use it through <see cref="EventManager.AddTrigger"/>.</summary>
public abstract class PointerListener<T> : Component where T : PointerListener<T>, new()
{
    /// <summary>Returns the object's listener, adding one if it has none.</summary>
    public static T Get(SceneObject item) => item.Get<T>() ?? item.Add<T>();
}

public sealed class CustomPointerListener : PointerListener<CustomPointerListener>, IPointerClick
{
    public EventDelegate? onClick;
    void IPointerClick.PointerClick(PointerEvent e) => onClick?.Invoke(e);
}

public sealed class CustomDragListener : PointerListener<CustomDragListener>, IDrag
{
    public EventDelegate? onDrag;
    void IDrag.Drag(PointerEvent e) => onDrag?.Invoke(e);
}

public sealed class CustomBeginDragListener : PointerListener<CustomBeginDragListener>, IDragBegin
{
    public EventDelegate? onBeginDrag;
    void IDragBegin.DragBegin(PointerEvent e) => onBeginDrag?.Invoke(e);
}

public sealed class CustomEndDragListener : PointerListener<CustomEndDragListener>, IDragEnd
{
    public EventDelegate? onEndDrag;
    void IDragEnd.DragEnd(PointerEvent e) => onEndDrag?.Invoke(e);
}

public sealed class CustomSelectListener : PointerListener<CustomSelectListener>, ISelect
{
    public EventDelegate? onSelect;
    void ISelect.Selected(bool selected) { if (selected) onSelect?.Invoke(null); }
}

public sealed class CustomPointerExitListener : PointerListener<CustomPointerExitListener>, IPointerExit
{
    public EventDelegate? onExit;
    void IPointerExit.PointerExit(PointerEvent e) => onExit?.Invoke(e);
}
