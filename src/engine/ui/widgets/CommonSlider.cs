using Tovix.Platform;
using Tovix3.Native;

namespace RuruzAdi;

/// <summary>A slider that posts a value from 0 to 100 when it is dragged or tapped.</summary>
public sealed class CommonSlider : Component, IPointerDown, IPointerUp, IDrag
{
    EventKey<float, object>? dragEvent;
    object? eventParms;
    bool isPressed;

    /// <summary>If false, the slider ignores the pointer.</summary>
    [Template] public bool dragable { get; set; } = true;
    /// <summary>The knob.</summary>
    [Template] public RectNode circle { get; set; } = null!;
    /// <summary>The left end of the knob's travel, in canvas units from the slider's position.</summary>
    [Template] public float minPosX { get; set; } = -192.94f;
    [Template] public float maxPosX { get; set; } = 192.94f;

    /// <summary>Raised when a press begins, before its first value is posted.</summary>
    public event Action? Pressed;

    float TravelLength => maxPosX - minPosX;

    public void SetEvent(EventKey<float, object> e, object parms)
    {
        dragEvent = e;
        eventParms = parms;
    }

    /// <summary>Moves the knob without posting an event, unless the user is holding it.</summary>
    public void SetValue(float precent)
    {
        if (!isPressed) Place((precent - 50) / 100 * TravelLength);
    }

    void IPointerDown.PointerDown(PointerEvent e)
    {
        e.DragAtOnce();
        e.KeepDrag();
        isPressed = dragable;
        Pressed?.Invoke();
        MoveToPointer(e);
    }

    void IPointerUp.PointerUp(PointerEvent e)
    {
        isPressed = false;
        EngineChangeCom.Get.Report();   // the knob returns if its value was refused
    }

    void IDrag.Drag(PointerEvent e) => MoveToPointer(e);

    protected override void TurnedOff() => isPressed = false;

    void MoveToPointer(PointerEvent e)
    {
        if (!dragable) return;
        var x = Math.Clamp(Transform.ToLocal(new(e.Position, 0)).X, minPosX, maxPosX);
        Place(x);
        if (dragEvent != null) EventManager.Post(dragEvent, x / TravelLength * 100 + 50, eventParms!);
    }

    void Place(float x) => circle.LocalPosition = new(x, circle.LocalPosition.Y, 0);
}
