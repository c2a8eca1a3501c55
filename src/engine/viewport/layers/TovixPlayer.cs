using Tovix.Platform;

namespace Tovix3;

/// <summary>Marks an animated figure. Its IK solver is disabled when the animation starts.</summary>
public sealed class TovixPlayer : Component;
