using Tovix.Platform;

namespace Tovix3;

/// <summary>Marks a figure that moves by itself while the animation runs: its handles let go of it then.</summary>
public sealed class TovixPlayer : Component;
