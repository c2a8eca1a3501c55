using System.Numerics;

namespace Tovix.Platform;

/// <summary>A point of a surface, with its normal.</summary>
readonly record struct ContactPoint(Vector3 Position, Vector3 Normal)
{
    /// <summary>Whether no cloth lies on it, as on a hand, which presses a shirt against a hip.</summary>
    public bool OnlyPresses { get; init; }

    /// <summary>How far it belongs to an arm: up to 1 on the right one and down to -1 on the left one.</summary>
    public float Arm { get; init; }

    public ContactPoint Moved(in Matrix4x4 motion) => this with
    {
        Position = Vector3.Transform(Position, motion),
        Normal = Maths.Normal(Vector3.TransformNormal(Normal, motion)),
    };
}
