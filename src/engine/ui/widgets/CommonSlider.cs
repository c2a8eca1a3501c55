using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Posts 0 to 100 while its knob is dragged, or put somewhere by a tap.</summary>
public sealed class CommonSlider : Component, IPointerDown, IDrag
{
    EventKey<float, object>? dragEvent;
    object? eventParms;

    /// <summary>Off: pointers leave it alone.</summary>
    [Template] public bool dragable { get; set; } = true;
    /// <summary>The knob, placed by code too.</summary>
    [Template] public RectNode circle { get; set; } = null!;
    /// <summary>The knob's way, in units from the slider's own position.</summary>
    [Template] public float minPosX { get; set; } = -192.94f;
    [Template] public float maxPosX { get; set; } = 192.94f;

    float Way => maxPosX - minPosX;

    public void SetEvent(EventKey<float, object> e, object parms) => (dragEvent, eventParms) = (e, parms);

    /// <summary>Posts nothing.</summary>
    public void SetValue(float precent) => Place((precent - 50) / 100 * Way);

    void IPointerDown.PointerDown(PointerEvent e)
    {
        e.DragAtOnce();
        e.KeepDrag();
        Follow(e);
    }

    void IDrag.Drag(PointerEvent e) => Follow(e);

    void Follow(PointerEvent e)
    {
        if (!dragable) return;
        var x = Math.Clamp(Transform.ToLocal(new(e.Position, 0)).X, minPosX, maxPosX);
        Place(x);
        if (dragEvent != null) EventManager.Post(dragEvent, x / Way * 100 + 50, eventParms!);
    }

    void Place(float x) => circle.LocalPosition = new(x, circle.LocalPosition.Y, 0);
}
