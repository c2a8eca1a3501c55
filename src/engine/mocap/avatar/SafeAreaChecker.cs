/*
 * Re-anchors a UI rectangle whenever an update finds the screen's safe area different from the
 * last one.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Keeps its UI rectangle fitted to the screen's safe area.</summary>
public sealed class SafeAreaChecker : Component, IUpdate
{
    Rect safeArea;

    void IUpdate.Update(in Tick frame)
    {
        if (Screen.SafeArea == safeArea) return;
        safeArea = Screen.SafeArea;
        var rect = (RectNode)Transform;
        // With no offset or extra size, the anchors alone set the edges.
        rect.Anchored = Vector2.Zero;
        rect.SizeDelta = Vector2.Zero;
        rect.AnchorMin = safeArea.Min / Screen.Size;
        rect.AnchorMax = safeArea.Max / Screen.Size;
    }
}
