using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace ColorUiTools;

/// <summary>The colour dialog. There is one; whoever opens it next gets its colours.</summary>
public sealed class TovixColorPickerView : BaseView
{
    static TovixColorPickerView? view;

    static TovixColorPickerView() => Templates.Add("ui/tovixcolorpickerview/tovixcolorpickerview", static root =>
    {
        root.AsPlate().Get<Image>()!.Color = Look.Black;   // it lies on other texts
        var picker = TovixColorPicker.Make(root);
        root.Add<TovixColorPickerView>(v => v.colorPicker = picker);
    });

    Action<Vector4>? action;

    public TovixColorPicker colorPicker { get; private set; } = null!;

    public static TovixColorPickerView SetShow(Action<Vector4> action)
    {
        if (!view.Alive()) view = CreateView<TovixColorPickerView>()!;
        view.OnShow();
        view.rect.ToLast();
        view.action = action;
        return view;
    }

    public void SetAction(Action<Vector4> action) => this.action = action;

    /// <summary>The one who opened the dialog hears of it too.</summary>
    public void SetColor(Vector4 color) => colorPicker.Color = color;

    protected override void BindEvent()
    {
        colorPicker.onPicker += color => action?.Invoke(color);
        colorPicker.closeBtn.Clicked += OnHide;
    }
}
