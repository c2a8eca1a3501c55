using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Spins its object about the world Y axis. Package models can include it.</summary>
public sealed class RotateSeeker : Component, IUpdate
{
    /// <summary>Degrees per second.</summary>
    [Template] public float Speed { get; set; } = 20;

    void IUpdate.Update(in Tick frame) => Transform.Rotation = Maths.AngleAxis(Speed * frame.Seconds, Vector3.UnitY) * Transform.Rotation;
}
