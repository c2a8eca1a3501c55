using Tovix.Platform;

namespace Tovix3;

/// <summary>A node whose pivot the gizmo can move without moving its contents.</summary>
interface IPivot
{
    IEnumerable<Transform> Contents { get; }
}
