using Tovix.Platform;

namespace Tovix3;

/// <summary>Marks a figure that a host animates. The clips are not played, but the IK solver must not work against the host.</summary>
public sealed class TovixPlayer : Component
{
    public Clip[] clips { get; set; } = [];

    public void Play() => Object.Below<BodySolver>(hidden: true)?.Enabled = false;
    public void Pause() { }
    public void Stop() { }
}
