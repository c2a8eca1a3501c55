using System.Numerics;
using ColorUiTools;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A colour wheel with buttons to confirm and to cancel. It is hidden until it is opened.</summary>
sealed class ColorWindow
{
    const int WheelCells = 3;
    const int WheelPixels = 256;
    const float MarkerSize = 20;

    readonly RectNode root;

    public ColorWindow(RectNode parent)
    {
        root = parent.Row();
        picker = AddWheel(root);
        var buttons = root.Row(column: true);
        buttons.Button("确认", cells: 3).Clicked += () => Close(isConfirmed: true);
        buttons.Button("取消", cells: 3).Clicked += () => Close(isConfirmed: false);
        root.Object.Active = false;
    }

    public ColorPicker picker { get; }
    public bool IsOpen => root.Object.Active;

    /// <summary>Tells whether the colour was confirmed.</summary>
    public event Action<bool>? Closed;

    static Texture Wheel => field ??= PaintWheel();

    public void Open(Vector4 color)
    {
        root.Object.Active = true;
        picker.pickedColor = color;
    }

    /// <summary>Does nothing if the window is not open.</summary>
    public void Close(bool isConfirmed)
    {
        if (!IsOpen) return;
        root.Object.Active = false;
        Closed?.Invoke(isConfirmed);
    }

    public static ColorPicker AddWheel(RectNode parent)
    {
        var node = parent.New("wheel").Fix(Grid.Wide(WheelCells), Grid.Wide(WheelCells));
        node.AddImage(Vector4.One, hitTarget: true).Texture = Wheel;
        var (marker, _) = ColorField.Ring(node, MarkerSize);
        return node.Add<ColorPicker>(added => added.pickerObj = marker);
    }

    /// <summary>White in the middle, the pure hues half way out, and black at the rim.</summary>
    static Texture PaintWheel()
    {
        const float Radius = WheelPixels / 2f;
        var pixels = new Pixels(WheelPixels, WheelPixels);
        for (var y = 0; y < WheelPixels; y++)
            for (var x = 0; x < WheelPixels; x++)
            {
                var point = new Vector2(x + 0.5f, y + 0.5f) / Radius - Vector2.One;
                var distance = point.Length();
                var hue = ColoredTape.Blend(ColoredTape.Hues, 0.5f + MathF.Atan2(point.Y, point.X) / MathF.Tau);
                var color = ColoredTape.Blend([Vector4.One, hue, Vector4.UnitW], distance);
                pixels[x, y] = color with { W = (1 - distance) * Radius };
            }
        return new(pixels, name: "colour wheel");
    }
}
