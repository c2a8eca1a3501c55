using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A button of the control panel. A click posts its key with its picked state and its object's name.</summary>
abstract class ControlPanelBaseButton : Control, IPointerClick
{
    const int CaptionSize = 22;   // Leaves a margin beside four characters.

    protected static readonly Vector4 unSelectedColor = new Vector4(216, 216, 216, 76) / 255;
    protected static readonly Vector4 selectedColorGreen = new Vector4(186, 255, 46, 255) / 255;
    protected static readonly Vector4 selectedColorPink = new Vector4(255, 73, 99, 255) / 255;

    public ClickKey<string>? eventKey { get; set; }

    public bool isSelected
    {
        get;
        set
        {
            field = value;
            ShowState();
        }
    }

    public override void DropListeners() => eventKey = null;

    void IPointerClick.PointerClick(PointerEvent e)
    {
        if (Interactable) OnPointerClick();
    }

    protected abstract void OnPointerClick();
    protected abstract void ShowState();

    protected static Label AddCaption(RectNode node, string caption) => node.New("text").Fill(2).Add<Label>(label =>
    {
        label.Text = caption;
        label.BestFit = (ButtonDefines.fontSize18, CaptionSize);
    });
}
