using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>One message over everything, below the top bar: people look at what stands in the middle.</summary>
public sealed class TipsView : BaseView
{
    const double HoldSeconds = 3, FadeSeconds = 4;
    const float TopRows = 3 * Grid.Step;   // more are seldom open
    static readonly Vector2 largest = new(Grid.Wide(9), Grid.Cell);

    static TipsView() => Templates.Add("ui/tipsview/tipsview", static root =>
    {
        root.AnchorMin = root.AnchorMax = root.Pivot = new(0.5f, 1);
        root.Anchored = new(0, -TopRows - Grid.Gap);
        root.Add<Image>(static i => (i.Color, i.Corner) = (Look.Plate, Look.Corner));
        var text = root.New("text").Fill();
        (text.InsetLow, text.InsetHigh) = (new(StatusText.Inset, 0), new(-StatusText.Inset, 0));
        text.Add<Label>(static l => l.BestFit = ((int)Look.SmallestSize, (int)Look.TextSize));
        root.Add<TipsView>();
    });

    Label message = null!;
    Image plate = null!;
    Tween? tween;

    protected override void Init() => (message, plate) = (FindChild<Label>("text"), Get<Image>()!);

    /// <summary>Without <paramref name="isToon"/> it stays until the next message. An empty one takes the last away.</summary>
    public void OnShowMessage(string text, bool isToon)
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
        rect.Size = width <= largest.X ? new(width, StatusText.Height) : largest;
        Fade(0);
        if (isToon) tween = Tween.Run(this, FadeSeconds, Fade, HoldSeconds, OnHide);
    }

    void Fade(float t)
    {
        message.Color = Vector4.One with { W = 1 - t };
        plate.Color = Look.Plate with { W = Look.Plate.W * (1 - t) };
    }
}
