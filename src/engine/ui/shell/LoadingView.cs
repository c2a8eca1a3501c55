using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A progress bar with a message, for long operations.</summary>
public sealed class LoadingView : BaseView
{
    const int WidthInCells = 6;

    static LoadingView() => Templates.Add("ui/loadingview/loadingview", static root =>
    {
        root.Fill();
        var background = root.New("bg").Fill().Add<Image>(static i => i.Color = Look.Dark);
        var plate = root.Plate();
        var tip = plate.Text("", WidthInCells);
        var progress = plate.Progress(WidthInCells);
        root.Add<LoadingView>(view =>
        {
            view.bg = background;
            view.tip = tip;
            view.bar = progress;
        });
    });

    Image bg = null!;
    Label tip = null!;
    ProgressBar bar = null!;

    protected override void BindEvent() => this.Listen(UIEvent.SET_LOADING_TIPS, text => tip.Text = text);

    /// <param name="value">The progress, from 0 to 1.</param>
    /// <param name="isShowBG">Whether an opaque background hides the scene.</param>
    public void OnShow(float value, bool isShowBG)
    {
        OnShow();
        bar.Value = value;
        bg.Color = bg.Color with { W = isShowBG ? 1 : 0 };
    }
}
