using System.Numerics;

namespace Tovix.Platform;

/// <summary>The drawing surface of the window, in pixels.</summary>
public static class Screen
{
    public static Vector2 Size => Window.SizePx;

    /// <summary>Raised after any resize, before the UI receives the frame's events.</summary>
    public static event Action? Changed;

    /// <summary>Requests a size. The window manager may override it, so read <see cref="Size"/> afterwards.</summary>
    public static void Resize(int width, int height) => Window.Resize(width, height);

    internal static void RaiseChanged() => Changed?.Invoke();
}
