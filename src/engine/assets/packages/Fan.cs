using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Turns its object about the object's own Z axis. Models of packages may bear it.</summary>
public sealed class Fan : Component, IUpdate
{
    /// <summary>Degrees a second.</summary>
    [Template] public float _speed { get; set; } = 10;

    void IUpdate.Update(in Tick frame) => Transform.LocalRotation *= Maths.AngleAxis(_speed * frame.Seconds, Vector3.UnitZ);
}

/// <summary>Turns its object about the world's upright axis. Models of packages may bear it.</summary>
public sealed class RotateSeeker : Component, IUpdate
{
    /// <summary>Degrees a second.</summary>
    [Template] public float Speed { get; set; } = 20;

    void IUpdate.Update(in Tick frame) => Transform.Rotation = Maths.AngleAxis(Speed * frame.Seconds, Vector3.UnitY) * Transform.Rotation;
}
