using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>A button on a diagram. A tap picks or unpicks it. A drag picks it, too, and then moves what is picked.</summary>
sealed class ControlPanelDragButton : ControlPanelBaseButton, IPointerDown, IPointerUp, IDrag
{
    // Far below the usual drag threshold: a fine adjustment of a few pixels must not end as a click that unpicks the button.
    const float TapTolerancePx = 2;
    const float DragThresholdPx = 6;   // for a button that is not picked yet
    const float JointSize = 35;

    static readonly Vector2 PadSize = new(84, 44);

    SpotMarker marker = null!;
    Vector4 selectedColor;
    bool isDragging;
    bool hasMoved;

    /// <summary>Posted when a drag may begin. Without it the button cannot be dragged.</summary>
    public EventKey? dragBeginEvent { get; set; }

    /// <summary>Posted with each movement of a drag, in pixels.</summary>
    public EventKey<Vector2>? dragEventKey { get; set; }

    /// <summary>Posted when a drag ends.</summary>
    public EventKey? dragEndEvent { get; set; }

    /// <summary>Raised when a tap has picked the button.</summary>
    public event Action? Tapped;

    /// <param name="isSwitch">Makes it square and green, for a button that stands for a setting and not for a selection.</param>
    public static ControlPanelDragButton Create(RectNode parent, Spot spot, bool isSwitch)
    {
        var size = spot.Caption == null ? new(JointSize) : PadSize;
        var isRound = spot.Caption == null && !isSwitch;
        var node = parent.New(spot.Name).Fix(size.X, size.Y);
        node.AddImage(Vector4.Zero, isRound ? JointSize / 2 : Look.Corner, hitTarget: true);
        var button = node.Add<ControlPanelDragButton>();
        button.marker = SpotMarker.AddTo(node, spot.Side.Accent(), isRound, inset: spot.Caption == null ? 5 : 1);
        if (spot.Caption != null) AddCaption(node, spot.Caption);
        button.selectedColor = isSwitch ? selectedColorGreen : selectedColorPink;
        button.isSelected = false;
        return button;
    }

    /// <param name="angle">Degrees counterclockwise from straight up.</param>
    public void UpdateArrow(bool isShow, float angle) => marker.ArrowDegrees = isShow ? angle : null;

    void IPointerDown.PointerDown(PointerEvent e)
    {
        hasMoved = false;
        if (dragBeginEvent == null) return;
        e.DragAtOnce();
        if (isSelected) BeginDrag();
    }

    void BeginDrag()
    {
        isDragging = true;
        EventManager.Post(dragBeginEvent!);
    }

    void IDrag.Drag(PointerEvent e)
    {
        if (dragBeginEvent == null || e.Moved == Vector2.Zero) return;
        hasMoved |= Vector2.Distance(e.Position, e.PressPosition) > (isDragging ? TapTolerancePx : DragThresholdPx);
        if (!isDragging)
        {
            if (!hasMoved) return;
            TogglePick();
            BeginDrag();
        }
        // Not -X, whose negative zero would make straight down -180 degrees.
        EventManager.Post(UIEvent.CONTROL_PANEL_UPDATE_BUTTON, true, float.RadiansToDegrees(MathF.Atan2(0 - e.Moved.X, e.Moved.Y)));
        if (dragEventKey != null) EventManager.Post(dragEventKey, e.Moved);
    }

    void IPointerUp.PointerUp(PointerEvent e)
    {
        if (!isDragging) return;
        isDragging = false;
        EventManager.Post(UIEvent.CONTROL_PANEL_UPDATE_BUTTON, false, 0f);
        if (dragEndEvent != null) EventManager.Post(dragEndEvent);
    }

    // A button that is hidden during a drag gets no release.
    protected override void TurnedOff()
    {
        isDragging = false;
        UpdateArrow(false, 0);
    }

    protected override void OnPointerClick()
    {
        if (hasMoved) return;
        TogglePick();
        if (isSelected) Tapped?.Invoke();
    }

    void TogglePick()
    {
        isSelected = !isSelected;
        eventKey?.Post(isSelected, Object.Name);
    }

    protected override void ShowState() => marker.Color = isSelected ? selectedColor : unSelectedColor;
}
