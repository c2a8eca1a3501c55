/*
 * Carries a gizmo through hover, press, drag and release, and tells listeners and enabled
 * behaviours about each step. UpdateHandleHoverInfo_SystemCall sets the hovered handle, Press
 * picks it and may start its drag session, Move copies the session's progress into the drag info,
 * and Release ends the session. Hover updates are ignored during a drag, so the hovered handle
 * stays put. Listeners run in the middle of these steps and may disable the gizmo, which itself
 * calls Release and clears the hover, so the order of state changes and events matters.
 */
namespace Zarn;

// Hovering, picking and dragging. The events pass the gizmo and the handle id.
public sealed partial class Gizmo
{
    public const int InputDeviceDragButtonIndex = 0;

    GizmoDragInfo dragInfo = new();
    /// <summary>
    /// Set only after the session's Begin has succeeded, and cleared by Release. While it is null,
    /// Move and Release do nothing.
    /// </summary>
    IGizmoDragSession? activeDragSession;

    /// <summary>The enter events are raised again in every frame of a hover.</summary>
    public event Action<Gizmo, int>? PreHoverEnter, PostHoverEnter;
    public event Action<Gizmo, int>? PreHoverExit, PostHoverExit;
    public event Action<Gizmo, int>? PreHandlePicked, PostHandlePicked;
    public event Action<Gizmo, int>? PreDragBeginAttempt, PostDragBeginAttempt;
    public event Action<Gizmo, int>? PreDragBegin, PostDragBegin;
    public event Action<Gizmo, int>? PreDragUpdate, PostDragUpdate;
    public event Action<Gizmo, int>? PreDragEnd, PostDragEnd;

    /// <summary>Receives the direction of each step of an offset drag, and returns the direction to report instead.</summary>
    public event Func<Gizmo, Vector3, int, Vector3>? OffsetDragAxisModify;

    public GizmoHoverInfo HoverInfo { get; private set; }
    public bool IsHovered => HoverInfo.IsHovered;
    public int HoverHandleId => HoverInfo.HandleId;
    public GizmoDimension HoverHandleDimension => HoverInfo.HandleDimension;
    public Vector3 HoverPoint => HoverInfo.HoverPoint;

    public GizmoDragInfo DragInfo => dragInfo;
    public bool IsDragged => dragInfo.IsDragged;
    public GizmoDragChannel ActiveDragChannel => dragInfo.DragChannel;
    public int DragHandleId => dragInfo.HandleId;
    public Vector3 DragBeginPoint => dragInfo.DragBeginPoint;
    public GizmoDimension DragHandleDimension => dragInfo.HandleDimension;
    public Vector3 TotalDragOffset => dragInfo.TotalOffset;
    public Quaternion TotalDragRotation => dragInfo.TotalRotation;
    public Vector3 TotalDragScale => dragInfo.TotalScale;
    public Vector3 RelativeDragOffset => dragInfo.RelativeOffset;
    public Quaternion RelativeDragRotation => dragInfo.RelativeRotation;
    public Vector3 RelativeDragScale => dragInfo.RelativeScale;

    public void UpdateHandleHoverInfo_SystemCall(GizmoHoverInfo info)
    {
        if (!IsEnabled || IsDragged) return;
        var previous = HoverInfo;
        // A hover without a handle id is stored as no hover at all.
        HoverInfo = info is { IsHovered: true, HandleId: not GizmoHandleId.None } ? info : default;
        // When the pointer goes from handle 3 to handle 5, HoverInfo already names 5 while the
        // exit events for 3 are raised; the enter events for 5 follow.
        if (previous.HandleId != HoverHandleId)
        {
            Drawing.InvalidateOverlays();
            if (previous.IsHovered) Tell(PreHoverExit, static (b, id) => b.OnGizmoHoverExit(id), PostHoverExit, previous.HandleId);
        }
        // Tested after the exit events, since one of their listeners may have disabled the gizmo
        // and so cleared the hover.
        if (IsHovered) Tell(PreHoverEnter, static (b, id) => b.OnGizmoHoverEnter(id), PostHoverEnter, HoverHandleId);
    }

    /// <summary>Empty on purpose: the pointer belongs to the viewport. A scene that wants drags calls the handlers below itself.</summary>
    public void HandleInputDeviceEvents_SystemCall() { }

    /// <summary>Picks the hovered handle, and starts its drag if it has one.</summary>
    internal void Press()
    {
        // A second press during a drag is ignored; otherwise it could replace the active session
        // without ending it.
        if (!IsHovered || IsDragged) return;
        Tell(PreHandlePicked, static (b, id) => b.OnGizmoHandlePicked(id), PostHandlePicked, HoverHandleId);
        // A listener may have disabled the gizmo, which ends the hover.
        if (IsHovered && handles.GetHandleById(HoverHandleId).DragSession is { } session) TryBeginDrag(session, HoverHandleId);
    }

    internal void Move()
    {
        // If the session's Update returns false, the drag info stays as it is and no event is
        // raised.
        if (activeDragSession is not { } session || !session.Update()) return;
        dragInfo.TotalOffset = session.TotalDragOffset;
        dragInfo.TotalRotation = session.TotalDragRotation;
        dragInfo.TotalScale = session.TotalDragScale;
        dragInfo.RelativeOffset = session.RelativeDragOffset;
        dragInfo.RelativeRotation = session.RelativeDragRotation;
        dragInfo.RelativeScale = session.RelativeDragScale;
        if (TotalDragOffset != Vector3.Zero && OffsetDragAxisModify != null)
        {
            var step = session.RelativeDragOffset;
            // Only the direction comes from the listener; the step keeps its length. If the first
            // step is (3, 0, 0) and the listener returns (0, 2, 0), the relative offset becomes
            // (0, 3, 0), and the next line turns the total from (3, 0, 0) into (0, 3, 0). With
            // several listeners, each gets the same direction and the last one's result is used.
            dragInfo.RelativeOffset = OffsetDragAxisModify(this, step.Normalized(), DragHandleId).Normalized() * step.Length();
            dragInfo.TotalOffset += RelativeDragOffset - step;
        }
        Tell(PreDragUpdate, static (b, id) => b.OnGizmoDragUpdate(id), PostDragUpdate, DragHandleId);
    }

    internal void Release()
    {
        if (activeDragSession is not { } session) return;
        // Cleared before anything else runs, so that a listener that disables the gizmo, and
        // thereby calls Release again, does not end the session twice.
        activeDragSession = null;
        session.End();
        dragInfo.IsDragged = false;
        // Kept in a local because the reset below comes before the last event, which still needs
        // the id.
        var handleId = DragHandleId;
        // Behaviours and PreDragEnd listeners can still read the drag's totals, though IsDragged
        // is already false. PostDragEnd is left out here because it is raised after the reset.
        Tell(PreDragEnd, static (b, id) => b.OnGizmoDragEnd(id), null, handleId);
        dragInfo.Reset();
        Drawing.InvalidateOverlays();
        PostDragEnd?.Invoke(this, handleId);
    }

    void TryBeginDrag(IGizmoDragSession session, int handleId)
    {
        // One refusal from an enabled behaviour is enough. It stops the drag before any attempt
        // event is raised, and the behaviours after it are not asked.
        if (behaviours.Any(behaviour => behaviour.IsEnabled && !behaviour.OnGizmoCanBeginDrag(handleId))) return;
        Tell(PreDragBeginAttempt, static (b, id) => b.OnGizmoAttemptHandleDragBegin(id), PostDragBeginAttempt, handleId);
        // The session can still decline, so attempt events may occur without a drag beginning.
        if (!session.Begin()) return;
        activeDragSession = session;
        // Filled before the begin events, so that their listeners see the drag as active. The
        // start point and dimension come from the current hover.
        dragInfo = new()
        {
            IsDragged = true,
            DragChannel = session.DragChannel,
            HandleDimension = HoverHandleDimension,
            HandleId = handleId,
            DragBeginPoint = HoverPoint,
        };
        Tell(PreDragBegin, static (b, id) => b.OnGizmoDragBegin(id), PostDragBegin, handleId);
    }
}
