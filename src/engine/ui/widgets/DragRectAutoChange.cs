/*
 * Fits a node to its parent on turning on and at each CHANGE_ORIENTATION event, listening only
 * while on. Fit ignores the event's argument and compares the window's height with its width; a
 * square window counts as landscape.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Stretches its node over the parent, leaving room for the menu bars in either window orientation.</summary>
public sealed class DragRectAutoChange : Component
{
    const float Side = 13.6f;
    const float PortraitBarsHeight = 198.08f;
    const float LandscapeBarsHeight = 102.64f;

    [Template] public Vector2 minOffset { get; set; }
    [Template] public Vector2 maxOffset { get; set; }

    protected override void TurnedOn()
    {
        EventManager.AddEventListener(MODEL_EVENT.CHANGE_ORIENTATION, OnOrientationChange);
        Fit();
    }

    protected override void TurnedOff() => EventManager.RemoveEventListener(MODEL_EVENT.CHANGE_ORIENTATION, OnOrientationChange);

    void OnOrientationChange(bool _) => Fit();

    void Fit()
    {
        var isPortrait = Window.SizePx.Y > Window.SizePx.X;
        var free = new Vector2(Side, isPortrait ? PortraitBarsHeight : LandscapeBarsHeight);
        var rect = (RectNode)Transform;
        rect.AnchorMin = Vector2.Zero;
        rect.AnchorMax = Vector2.One;
        // The low inset grows and the high one shrinks, so both edges move inwards. With zero
        // offsets in portrait they are (13.6, 198.08) and (-13.6, -198.08).
        rect.InsetLow = minOffset + free;
        rect.InsetHigh = maxOffset - free;
    }
}
