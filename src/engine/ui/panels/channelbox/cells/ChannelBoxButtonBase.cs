using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A cell of a channel box row. It only reports clicks; the area decides whether that selects it.</summary>
public abstract class ChannelBoxButtonBase : Control, IPointerClick, IKeyDown
{
    const float TextInset = 3;

    protected Label text = null!;

    public event Action? Clicked;
    public event Action? DeletePressed;

    public bool isMultiSelect { get; set; }

    public bool isSelected
    {
        get;
        set
        {
            field = value;
            Face!.Color = Background;
        }
    }

    public string Caption { set => text.Text = value; }

    protected virtual Vector4 Background => isSelected ? ButtonDefines.selectAColor : ButtonDefines.unSelectAColor;

    protected override void Created()
    {
        Node.AddImage(Background, Look.Corner, hitTarget: true);
        text = Node.New("text").Fill(TextInset).AddLabel();
    }

    public override void DropListeners()
    {
        Clicked = null;
        DeletePressed = null;
    }

    protected virtual void OnClick() => Clicked?.Invoke();

    // The key belongs to the highlighted number, and must not delete the object.
    bool IKeyDown.KeyDown(Key key)
    {
        if (key != Key.Delete || !isSelected) return false;
        DeletePressed?.Invoke();
        return true;
    }

    void IPointerClick.PointerClick(PointerEvent e)
    {
        if (Interactable) OnClick();
    }
}
