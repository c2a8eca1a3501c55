/*
 * Shows a text on a plate that is resized with every assignment. AddTo builds the plate and its
 * label, and the Text setter measures the new text, fits the plate to it and switches the object
 * on or off.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>One line of text on a background that fits it. Hidden while the text is empty.</summary>
public sealed class StatusText : Component
{
    internal const float Inset = 15;
    internal const float Height = Grid.Cell / 2;

    [Template] Label label = null!;

    internal static StatusText AddTo(RectNode strip, string name, Vector4? color = null)
    {
        var plate = strip.New(name);
        AddBackground(plate);
        var text = plate.New("text").Fill().Add<Label>();
        text.Size = Look.TextSize;
        text.Color = color ?? Look.White;
        // Matches the state for an empty text; the first non-empty one switches the plate on.
        plate.Object.Active = false;
        return plate.Add<StatusText>(s => s.label = text);
    }

    internal static void AddBackground(RectNode node) => node.Add<Image>(static image =>
    {
        image.Color = Look.Plate;
        image.Corner = Look.Corner;
    });

    public string Text
    {
        get => label.Text;
        // The measured width is rounded up before both insets are added: 80.3 becomes 81 + 30 =
        // 111.
        set
        {
            label.Text = value;
            ((RectNode)Transform).Size = new(MathF.Ceiling(TextPainter.Width(value, label.Size)) + 2 * Inset, Height);
            Object.Active = value != "";
        }
    }
}
