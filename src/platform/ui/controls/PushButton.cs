/*
 * Raises Clicked for a pointer click, but only while the control is interactable.
 */
namespace Tovix.Platform;

public sealed class PushButton : Control, IPointerDown, IPointerClick
{
    public event Action? Clicked;

    public override void DropListeners() => Clicked = null;

    /// <summary>
    /// Empty, yet implementing it makes this object receive the press instead of an ancestor.
    /// </summary>
    void IPointerDown.PointerDown(PointerEvent e) { }

    void IPointerClick.PointerClick(PointerEvent e)
    {
        if (Interactable) Guard.Raise(Clicked);
    }
}
