/*
 * Ties one slider to the first shape of a control: onUpdateItem loads the weight from the view
 * model, and a move writes it back.
 */
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A captioned slider in the list of <see cref="FloatView"/>.</summary>
public sealed class FloatViewCellType2 : Component
{
    const float MaxWeight = 100;

    BS_CONFIG con = null!;

    Slider slider => Object.Below<Slider>(hidden: true)!;

    internal static RectNode Build(RectNode parent)
    {
        var row = parent.Row();
        row.Line("", cells: 2, Align.Middle);
        row.Slider(cells: 3).Slim().Max = MaxWeight;
        row.Add<FloatViewCellType2>();
        return row;
    }

    /// <summary>
    /// Reads con when the slider moves, so a reused row drives the control it shows now. The
    /// control needs at least one shape.
    /// </summary>
    protected override void Created() => slider.Changed += weight => FloatViewModel.Instance.SetBlendshape(con.control_bs[0], weight);

    public void onUpdateItem(int index)
    {
        con = FloatViewModel.Instance.show_configs[index];
        Object.Below<Label>()!.Text = con.control_name;
        // Silent, so that filling a row does not write the weight back to the meshes.
        slider.SetSilently(FloatViewModel.Instance.GetBlendShapeValue(con.control_bs[0]));
    }
}
