using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>One message over everything, where no face is hidden by it: beside the top bar, in upright windows below it.</summary>
public sealed class TipsView : BaseView
{
    const double HoldSeconds = 3, FadeSeconds = 4;
    const float TopRows = 3 * Grid.Step;   // more are seldom open
    const float FirstRow = 51.56f, RightEdge = 124.35f;   // level with the bar, and with the end of the line at the lower edge
    static readonly Vector2 largest = new(Grid.Wide(9), Grid.Cell);

    static TipsView() => Templates.Add("ui/tipsview/tipsview", static root =>
    {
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
        var isPortrait = Window.SizePx.Y > Window.SizePx.X;
        rect.AnchorMin = rect.AnchorMax = rect.Pivot = new(isPortrait ? 0.5f : 1, 1);
        rect.Anchored = isPortrait ? new(0, -TopRows - Grid.Gap) : new(-RightEdge, rect.Size.Y / 2 - FirstRow);
        Fade(0);
        if (isToon) tween = Tween.Run(this, FadeSeconds, Fade, HoldSeconds, OnHide);
    }

    void Fade(float t)
    {
        message.Color = Vector4.One with { W = 1 - t };
        plate.Color = Look.Plate with { W = Look.Plate.W * (1 - t) };
    }
}
