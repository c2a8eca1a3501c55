using System.Numerics;

namespace Tovix.Platform;

public enum TouchPhase { Began, Moved, Stationary, Ended, Cancelled }

/// <summary>A finger in this frame, real or made from the mouse. Pixels from the lower left; <c>Taps</c> counts quick presses at one place.</summary>
public readonly record struct Touch(int Id, TouchPhase Phase, Vector2 Position, Vector2 Delta, int Taps, double Time);
