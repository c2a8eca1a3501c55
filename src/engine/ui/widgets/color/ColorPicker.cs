using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Picks a colour from the picture of its object's <see cref="Image"/>.</summary>
public sealed class ColorPicker : Component, IPointerEnter, IPointerExit, IPointerDown, IDrag
{
    const float ByteMax = 255;

    /// <summary>The picture with one pixel for each canvas unit.</summary>
    Pixels pixels = null!;
    bool isDraggable;

    public Vector4 pickedColor { get; set; } = Vector4.One;
    /// <summary>The marker of the picked point.</summary>
    [Template] public RectNode pickerObj { get; set; } = null!;
    /// <summary>How transparent a pixel may be and still be picked, from 0 (not at all) to 255.</summary>
    [Template] public int alphaTolerancy { get; set; }

    /// <summary>Raised when the user has picked a colour.</summary>
    public event Action<Vector4>? Picked;

    RectNode Node => (RectNode)Transform;

    protected override void Created()
    {
        var image = Get<Image>()!;
        var copy = new Texture(image.Texture!.Read());   // Others may show the same texture.
        TextureTools.Bilinear(copy, (int)Node.Size.X, (int)Node.Size.Y);
        image.Texture = copy;
        pixels = copy.Read();
        TryPick(pickerObj.Position);
    }

    void IPointerEnter.PointerEnter(PointerEvent e) => isDraggable = true;
    void IPointerExit.PointerExit(PointerEvent e) => isDraggable = false;
    void IDrag.Drag(PointerEvent e) => OnClick(e.Position);

    void IPointerDown.PointerDown(PointerEvent e)
    {
        isDraggable = true;   // A finger does not enter first.
        e.DragAtOnce();
        OnClick(e.Position);
    }

    void OnClick(Vector2 pixel)
    {
        if (!isDraggable || !TryPick(new(pixel, 0))) return;
        pickerObj.Position = new(pixel, 0);
        Picked?.Invoke(pickedColor);
    }

    bool TryPick(Vector3 world)
    {
        var point = Vector2.Round(Node.ToLocal(world).AsVector2() - Node.Box.Min);
        var color = pixels[Math.Clamp((int)point.X, 0, pixels.Width - 1), Math.Clamp((int)point.Y, 0, pixels.Height - 1)];
        if (MathF.Round(color.W * ByteMax) < ByteMax - alphaTolerancy) return false;
        pickedColor = color;
        return true;
    }
}
