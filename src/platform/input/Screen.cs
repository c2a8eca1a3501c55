using System.Numerics;

namespace Tovix.Platform;

/// <summary>The drawing surface of the window, in pixels.</summary>
public static class Screen
{
    public static Vector2 Size => Window.SizePx;

    /// <summary>After every change of size, whoever made it, before the interface gets the frame's events.</summary>
    public static event Action? Changed;

    /// <summary>The window manager has the last word: look at <see cref="Size"/> afterwards.</summary>
    public static void Resize(int width, int height) => Window.Resize(width, height);

    internal static void RaiseChanged() => Changed?.Invoke();
}
