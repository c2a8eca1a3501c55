using Tovix.Platform;

namespace Tovix3;

/// <summary>What makes an object a node of the scene: each has exactly one, of the class for its kind.</summary>
public abstract class ArchiveBase : Component
{
    public NodeType nodeType { get; protected init; }
    public TranInfo tranInfo { get; set; } = new();
}
