using Tovix.Platform;

namespace RuruzAdi;

/// <summary>How far something has come that takes a while.</summary>
public sealed class LoadingView : BaseView
{
    const int Cells = 6;

    static LoadingView() => Templates.Add("ui/loadingview/loadingview", static root =>
    {
        root.Fill();
        var background = root.New("bg").Fill().Add<Image>(static i => i.Color = Look.Dark);
        var plate = root.Plate();
        var tip = plate.Text("", Cells);
        var progress = plate.Progress(Cells);
        root.Add<LoadingView>(v => (v.bg, v.tip, v.bar) = (background, tip, progress));
    });

    Image bg = null!;
    Label tip = null!;
    ProgressBar bar = null!;

    protected override void BindEvent() => this.Listen(UIEvent.SET_LOADING_TIPS, (string text) => { tip.Text = text; });

    /// <param name="value">0 to 1.</param>
    /// <param name="isShowBG">Covers the scene.</param>
    public void OnShow(float value, bool isShowBG)
    {
        OnShow();
        bar.Value = value;
        bg.Color = bg.Color with { W = isShowBG ? 1 : 0 };
    }
}
