/*
 * Keeps a number between two limits and shows it by moving the anchors of a knob and a fill. A
 * press or drag is converted from pixels to a fraction of the track and then to a value, which
 * goes through the same Set as assignments from code. Set clamps, redraws and, unless silent,
 * raises Changed, so the visuals are already up to date when listeners run.
 */
using System.Numerics;

namespace Tovix.Platform;

public enum SliderDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom }

public sealed class Slider : Control, IPointerDown, IDrag
{
    float value;
    Vector2 grabOffset;   // From the knob's centre to the pointer, in pixels.

    public event Action<float>? Changed;

    [Template]
    public float Min
    {
        get;
        set
        {
            field = value;
            Set(this.value, true);
        }
    }

    [Template]
    public float Max
    {
        get;
        set
        {
            field = value;
            Set(this.value, true);
        }
    } = 1;

    [Template] public float Value { get => value; set => Set(value, notify: true); }

    [Template]
    public SliderDirection Direction
    {
        get;
        set
        {
            field = value;
            UpdateVisuals();
        }
    }

    /// <summary>The handle, centred on the current value.</summary>
    [Template]
    public RectNode? Knob
    {
        get;
        set
        {
            field = value;
            UpdateVisuals();
        }
    }

    /// <summary>The part of the track from the start to the current value.</summary>
    [Template]
    public RectNode? Fill
    {
        get;
        set
        {
            field = value;
            UpdateVisuals();
        }
    }

    public void SetSilently(float value) => Set(value, notify: false);

    public override void DropListeners() => Changed = null;

    void Set(float wanted, bool notify)
    {
        if (!float.IsFinite(wanted)) return;
        // The limits are sorted first because Math.Clamp throws if its minimum exceeds its
        // maximum, which can happen while Min and Max are set one after the other.
        wanted = Math.Clamp(wanted, Math.Min(Min, Max), Math.Max(Min, Max));
        // Also keeps Changed quiet while a drag continues beyond the end of the track.
        if (wanted == value) return;
        value = wanted;
        UpdateVisuals();
        if (notify) Guard.Raise(Changed, value);
    }

    bool IsVertical => Direction is SliderDirection.BottomToTop or SliderDirection.TopToBottom;
    bool IsReversed => Direction is SliderDirection.RightToLeft or SliderDirection.TopToBottom;

    void UpdateVisuals()
    {
        // Equal limits would divide by zero. With limits 10 and 20, a value of 15 gives 0.5.
        var part = Max == Min ? 0 : (value - Min) / (Max - Min);
        var at = IsReversed ? 1 - part : part;
        if (Knob.Alive())
        {
            Knob.AnchorMin = IsVertical ? new(0.5f, at) : new(at, 0.5f);
            Knob.AnchorMax = Knob.AnchorMin;
            Knob.Anchored = Vector2.Zero;
        }
        if (!Fill.Alive()) return;
        // A reversed fill grows from the far end: a part of 0.25 puts the knob at 0.75 and the
        // fill from 0.75 to 1.
        var (low, high) = IsReversed ? (at, 1f) : (0f, at);
        Fill.AnchorMin = IsVertical ? new(Fill.AnchorMin.X, low) : new(low, Fill.AnchorMin.Y);
        Fill.AnchorMax = IsVertical ? new(Fill.AnchorMax.X, high) : new(high, Fill.AnchorMax.Y);
    }

    void IPointerDown.PointerDown(PointerEvent e)
    {
        e.DragAtOnce();
        var onKnob = Knob.Alive() && Knob.ContainsPixel(e.Position);
        // Remembers where the knob was grabbed, so that it doesn't jump to the pointer. A press
        // beside it centres the knob on the pointer instead.
        grabOffset = onKnob ? e.Position - new Vector2(Knob!.Centre.X, Knob.Centre.Y) : Vector2.Zero;
        MoveToPointer(e);
    }

    void IDrag.Drag(PointerEvent e) => MoveToPointer(e);

    void MoveToPointer(PointerEvent e)
    {
        if (!Interactable) return;
        var track = (Knob?.Parent ?? Transform) as RectNode ?? Node;   // The knob's track may be shorter than the slider.
        var local = track.ToLocal(new(e.Position - grabOffset, 0));
        var box = track.Box;
        var length = IsVertical ? box.Size.Y : box.Size.X;
        if (length <= 0) return;
        var at = Math.Clamp((IsVertical ? local.Y - box.Min.Y : local.X - box.Min.X) / length, 0, 1);
        // On a track 200 long with limits 0 and 10, a pointer 50 from the low end gives 2.5, or
        // 7.5 if reversed.
        Value = Min + (IsReversed ? 1 - at : at) * (Max - Min);
    }
}
