using Tovix.Platform;

namespace Tovix3;

/// <summary>Marks the object that represents a handle on its bone.</summary>
public sealed class IKBinding : Component
{
    public IKCtrl ctrl { get; internal set; } = null!;
}
