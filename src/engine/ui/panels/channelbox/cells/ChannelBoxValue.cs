using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The value of a channel. It can be dragged sideways or clicked to type, and both select its row.</summary>
public class ChannelBoxValue : ChannelBoxInput, IPointerDown, IPointerUp, IDrag
{
    /// <summary>The change of the value per pixel dragged.</summary>
    protected const float speed = 0.05f;

    // Kept apart from the shown value, which the engine may round or express by other angles.
    float draggedValue;
    float lastX;
    bool isScrollingHeld;

    bool IsEditable => !isMultiSelect && !isBanned;

    protected override void OnClick()
    {
        if (!IsEditable || !isSelected) base.OnClick();
        if (IsEditable) BeginEdit();
    }

    public virtual void Clear()
    {
        if (!isMultiSelect) BeginEdit("");
    }

    protected virtual void OnDrag(float pixels)
    {
        draggedValue = Clamp(draggedValue + pixels * speed);
        SetValue(MathF.Round(draggedValue, 2));
    }

    void IPointerDown.PointerDown(PointerEvent e)
    {
        draggedValue = curValue;
        lastX = e.Position.X;
        HoldScrolling(IsEditable);
    }

    void IPointerUp.PointerUp(PointerEvent e) => HoldScrolling(false);

    protected override void TurnedOff()
    {
        base.TurnedOff();
        HoldScrolling(false);
    }

    void HoldScrolling(bool isHeld)
    {
        if (isHeld != isScrollingHeld) EventManager.Post(UIEvent.CHANNEL_BOX_SCROLL_VIEW, !isHeld);
        isScrollingHeld = isHeld;
    }

    void IDrag.Drag(PointerEvent e)
    {
        if (IsEditable && e.Position.X != lastX)
        {
            if (!isSelected) base.OnClick();
            OnDrag(e.Position.X - lastX);
        }
        lastX = e.Position.X;
    }
}
