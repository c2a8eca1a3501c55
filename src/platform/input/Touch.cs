using System.Numerics;

namespace Tovix.Platform;

public enum TouchPhase { Began, Moved, Stationary, Ended, Cancelled }

/// <summary>A real or mouse-emulated touch in this frame, in pixels from the lower left. <c>Taps</c> is 2 for a double tap.</summary>
public readonly record struct Touch(int Id, TouchPhase Phase, Vector2 Position, Vector2 Delta, int Taps, double Time, bool IsMouse);
