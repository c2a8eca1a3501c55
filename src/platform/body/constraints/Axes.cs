namespace Tovix.Platform;

/// <summary>The axes that a constraint drives. Scene files store the numbers.</summary>
[Flags]
public enum Axes { None = 0, X = 1, Y = 2, Z = 4, All = 7 }
