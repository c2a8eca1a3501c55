using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>One message over everything, in the upper part of the window.</summary>
public sealed class TipsView : BaseView
{
    const double HoldSeconds = 3, FadeSeconds = 4;
    const int Cells = 9;

    static TipsView() => Templates.Add("ui/tipsview/tipsview", static root =>
    {
        root.Size = new(Grid.Wide(Cells), Grid.Cell);
        root.AnchorMin = root.AnchorMax = new(0.5f, 0.75f);
        root.Add<Image>(static i => (i.Color, i.Corner) = (Look.Plate, Look.Corner));
        root.New("text").Fill(Grid.Gap).Add<Label>(static l => l.BestFit = ((int)Look.SmallestSize, (int)Look.TextSize));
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
        Fade(0);
        if (isToon) tween = Tween.Run(this, FadeSeconds, Fade, HoldSeconds, OnHide);
    }

    void Fade(float t)
    {
        message.Color = Vector4.One with { W = 1 - t };
        plate.Color = Look.Plate with { W = Look.Plate.W * (1 - t) };
    }
}
