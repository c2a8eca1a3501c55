using System.Numerics;

namespace Tovix.Platform;

public enum SliderDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom }

public sealed class Slider : Control, IPointerDown, IDrag
{
    float value;
    Vector2 grip;   // from the knob's middle to the pointer, in pixels

    public event Action<float>? Changed;

    [Template] public float Min { get; set { field = value; Set(this.value, true); } }
    [Template] public float Max { get; set { field = value; Set(this.value, true); } } = 1;
    [Template] public float Value { get => value; set => Set(value, notify: true); }
    [Template] public SliderDirection Direction { get; set { field = value; Show(); } }
    /// <summary>Its middle stands at the value.</summary>
    [Template] public RectNode? Knob { get; set { field = value; Show(); } }
    /// <summary>Covers the way from the start to the value.</summary>
    [Template] public RectNode? Fill { get; set { field = value; Show(); } }

    public void SetSilently(float value) => Set(value, notify: false);

    public override void DropListeners() => Changed = null;

    void Set(float wanted, bool notify)
    {
        if (!float.IsFinite(wanted)) return;
        wanted = Math.Clamp(wanted, Math.Min(Min, Max), Math.Max(Min, Max));
        if (wanted == value) return;
        value = wanted;
        Show();
        if (notify) Listeners.Call(Changed, value);
    }

    bool Upright => Direction is SliderDirection.BottomToTop or SliderDirection.TopToBottom;
    bool Backward => Direction is SliderDirection.RightToLeft or SliderDirection.TopToBottom;

    void Show()
    {
        var part = Max == Min ? 0 : (value - Min) / (Max - Min);
        var at = Backward ? 1 - part : part;
        if (Knob.Alive())
        {
            Knob.AnchorMin = Upright ? new(0.5f, at) : new(at, 0.5f);
            Knob.AnchorMax = Knob.AnchorMin;
            Knob.Anchored = Vector2.Zero;
        }
        if (!Fill.Alive()) return;
        var (low, high) = Backward ? (at, 1f) : (0f, at);
        Fill.AnchorMin = Upright ? new(Fill.AnchorMin.X, low) : new(low, Fill.AnchorMin.Y);
        Fill.AnchorMax = Upright ? new(Fill.AnchorMax.X, high) : new(high, Fill.AnchorMax.Y);
    }

    void IPointerDown.PointerDown(PointerEvent e)
    {
        e.DragAtOnce();
        var onKnob = Knob.Alive() && Knob.Holds(e.Position);
        grip = onKnob ? e.Position - new Vector2(Knob!.Centre.X, Knob.Centre.Y) : Vector2.Zero;
        Follow(e);
    }

    void IDrag.Drag(PointerEvent e) => Follow(e);

    void Follow(PointerEvent e)
    {
        if (!Interactable) return;
        var track = (Knob?.Parent ?? Transform) as RectNode ?? Node;   // the knob may run on a shorter track
        var local = track.ToLocal(new(e.Position - grip, 0));
        var box = track.Box;
        var length = Upright ? box.Size.Y : box.Size.X;
        if (length <= 0) return;
        var at = Math.Clamp((Upright ? local.Y - box.Min.Y : local.X - box.Min.X) / length, 0, 1);
        Value = Min + (Backward ? 1 - at : at) * (Max - Min);
    }
}
