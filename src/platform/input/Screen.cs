using System.Numerics;

namespace Tovix.Platform;

/// <summary>The drawing surface of the window, in pixels.</summary>
public static class Screen
{
    public static Vector2 Size => Window.SizePx;

    /// <summary>The part that no notch or rounded corner covers. In a desktop window that is all of it.</summary>
    public static Rect SafeArea => new(Vector2.Zero, Size);

    /// <summary>Raised after any resize, before the UI receives the frame's events.</summary>
    public static event Action? Changed;

    /// <summary>Requests a size. The window manager may override it, so read <see cref="Size"/> afterwards.</summary>
    public static void Resize(int width, int height) => Window.Resize(width, height);

    /// <summary>Swaps the window's sides if it has the other orientation.</summary>
    public static void Turn(bool isPortrait)
    {
        if (Size.X != Size.Y && isPortrait != Size.Y > Size.X) Resize((int)Size.Y, (int)Size.X);
    }

    internal static void RaiseChanged() => Changed?.Invoke();
}
