using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A line on a plate that is as wide as its text; without text there is none.</summary>
public sealed class StatusText : Component
{
    internal const float Inset = 15, Height = Grid.Cell / 2;

    [Template] Label label = null!;

    internal static StatusText AddTo(RectNode strip, string name, Vector4? color = null)
    {
        var plate = strip.New(name);
        plate.Add<Image>(static i => (i.Color, i.Corner) = (Look.Plate, Look.Corner));
        var text = plate.New("text").Fill().Add<Label>(l => (l.Size, l.Color) = (Look.TextSize, color ?? Look.White));
        plate.Object.Active = false;
        return plate.Add<StatusText>(s => s.label = text);
    }

    public string Text
    {
        get => label.Text;
        set
        {
            label.Text = value;
            ((RectNode)Transform).Size = new(MathF.Ceiling(TextPainter.Width(value, label.Size)) + 2 * Inset, Height);
            Object.Active = value != "";
        }
    }
}
