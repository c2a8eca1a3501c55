using Tovix.Platform;

namespace Tovix3;

/// <summary>What a camera of the scene does in every frame.</summary>
public sealed class VirtualCamera : Component;
