using System.Globalization;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A line with a caption, a slider and a number.</summary>
sealed class SliderRow
{
    public const int Cells = 6;

    readonly Label caption;
    readonly Label number;

    /// <param name="digits">The decimal places to which dragged values are rounded.</param>
    public SliderRow(RectNode parent, string caption, float max, int digits)
    {
        var row = parent.Row();
        Object = row.Object;
        this.caption = row.Line(caption, cells: 2);
        mainSlider = row.Slider(cells: 3).Slim();
        mainSlider.Max = max;
        number = row.Line("0", cells: 1, Align.Right);
        mainSlider.Changed += dragged =>
        {
            var value = MathF.Round(dragged, digits);
            ShowNumber(value);
            Changed?.Invoke(value);
        };
    }

    /// <summary>Raised for the user's changes, not for <see cref="Show"/>.</summary>
    public event Action<float>? Changed;

    public SceneObject Object { get; }
    public Slider mainSlider { get; }
    public string Caption { set => caption.Text = value; }

    public void Show(float value)
    {
        mainSlider.SetSilently(value);
        ShowNumber(value);
    }

    public void ShowNumber(float value) => number.Text = value.ToString("0.###", CultureInfo.InvariantCulture);
}
