using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Fills the parent but for the menu bars, whichever way the window stands.</summary>
public sealed class DragRectAutoChange : Component
{
    const float Side = 13.6f, BarsUpright = 198.08f, BarsLying = 102.64f;

    [Template] public Vector2 minOffset { get; set; }
    [Template] public Vector2 maxOffset { get; set; }

    protected override void TurnedOn()
    {
        EventManager.AddEventListener(MODEL_EVENT.CHANGE_ORIENTATION, Fit);
        Fit(Window.SizePx.Y > Window.SizePx.X);
    }

    protected override void TurnedOff() => EventManager.RemoveEventListener(MODEL_EVENT.CHANGE_ORIENTATION, Fit);

    void Fit(bool isPortrait)
    {
        var free = new Vector2(Side, isPortrait ? BarsUpright : BarsLying);
        var rect = (RectNode)Transform;
        (rect.AnchorMin, rect.AnchorMax) = (Vector2.Zero, Vector2.One);
        (rect.InsetLow, rect.InsetHigh) = (minOffset + free, maxOffset - free);
    }
}
