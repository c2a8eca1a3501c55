using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace ColorUiTools;

/// <summary>The shared colour dialog. It reports colours to whoever opened it last.</summary>
public sealed class TovixColorPickerView : BaseView
{
    static TovixColorPickerView? view;

    static TovixColorPickerView() => Templates.Add("ui/tovixcolorpickerview/tovixcolorpickerview", static root =>
    {
        root.AsPlate().Get<Image>()!.Color = Look.Black;   // Opaque, because it covers other text.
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

    /// <summary>Sets the colour, which also invokes the callback while the dialog is open.</summary>
    public void SetColor(Vector4 color) => colorPicker.Color = color;

    protected override void BindEvent()
    {
        colorPicker.onPicker += color =>
        {
            if (isShowing) action?.Invoke(color);
        };
        colorPicker.closeBtn.Clicked += OnHide;
    }
}
