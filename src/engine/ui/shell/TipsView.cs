using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Shows one message at a time, away from the middle of the scene: at the upper right, or below the bar in portrait.</summary>
public sealed class TipsView : BaseView
{
    const double HoldSeconds = 3;
    const double FadeSeconds = 4;
    const float TopBarHeight = 3 * Grid.Step;   // More than three rows are seldom open.
    const float LandscapeY = NewRuruzAdiView.LandscapeRowY + Grid.Step;   // Below the host's buttons.
    const float RightMargin = 124.35f;   // Aligned with the end of the status bar.
    static readonly Vector2 maxSize = new(Grid.Wide(9), Grid.Cell);

    static TipsView() => Templates.Add("ui/tipsview/tipsview", static root =>
    {
        StatusText.AddBackground(root);
        var text = root.New("text").Fill();
        text.InsetLow = new(StatusText.Inset, 0);
        text.InsetHigh = new(-StatusText.Inset, 0);
        text.Add<Label>(static l => l.BestFit = ((int)Look.SmallestSize, (int)Look.TextSize));
        root.Add<TipsView>();
    });

    Label message = null!;
    Image plate = null!;
    Tween? tween;

    protected override void Init()
    {
        message = FindChild<Label>("text");
        plate = Get<Image>()!;
    }

    /// <summary>Shows a message even if another program is the host, and the rest of the interface does not exist.</summary>
    public static void Show(string text, bool isToon = true) =>
        (SceneObject.All<TipsView>(hidden: true).FirstOrDefault() ?? CreateView<TipsView>(TXUILayer.TIPS))?.OnShowMessage(text, isToon);

    /// <summary>The message fades out if <paramref name="isToon"/> is set, and stays otherwise. An empty text hides it.</summary>
    void OnShowMessage(string text, bool isToon)
    {
        tween?.Stop();
        if (text == "")
        {
            OnHide();
            return;
        }
        OnShow();
        message.Text = text;
        var width = MathF.Ceiling(TextPainter.Width(text, Look.TextSize)) + 2 * StatusText.Inset;
        rect.Size = width <= maxSize.X ? new(width, StatusText.Height) : maxSize;
        var isPortrait = Window.SizePx.Y > Window.SizePx.X;
        rect.AnchorMin = rect.AnchorMax = rect.Pivot = new(isPortrait ? 0.5f : 1, 1);
        rect.Anchored = isPortrait ? new(0, -TopBarHeight - Grid.Gap) : new(-RightMargin, rect.Size.Y / 2 - LandscapeY);
        Fade(0);
        if (isToon) tween = Tween.Run(this, FadeSeconds, Fade, HoldSeconds, OnHide);
    }

    void Fade(float progress)
    {
        message.Color = Vector4.One with { W = 1 - progress };
        plate.Color = Look.Plate with { W = Look.Plate.W * (1 - progress) };
    }
}
