using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Spins its object about the local Z axis. Package models can include it.</summary>
public sealed class Fan : Component, IUpdate
{
    /// <summary>Degrees per second.</summary>
    [Template] public float _speed { get; set; } = 10;

    void IUpdate.Update(in Tick frame) => Transform.LocalRotation *= Maths.AngleAxis(_speed * frame.Seconds, Vector3.UnitZ);
}
