/*
 * Of captures a transform's local position, rotation and scale as plain values, which ApplyTo
 * writes to a transform and ToRecord turns into a NodeTransform.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

/// <summary>The translation, rotation and scale of an object relative to its parent.</summary>
readonly record struct Placement(Vector3 Position, Quaternion Rotation, Vector3 Scale)
{
    /// <summary>The place of the parent itself.</summary>
    public static readonly Placement Identity = new(Vector3.Zero, Quaternion.Identity, Vector3.One);

    public static Placement Of(Transform transform) => new(transform.LocalPosition, transform.LocalRotation, transform.LocalScale);

    /// <summary>
    /// Writes local values only, so the same placement under a different parent gives a different
    /// place in the world.
    /// </summary>
    public void ApplyTo(Transform transform)
    {
        transform.LocalPosition = Position;
        transform.LocalRotation = Rotation;
        transform.LocalScale = Scale;
    }

    public NodeTransform ToRecord() => new()
    {
        Position = ProtocalTools.Vector3ToStruct(Position),
        Rotation = new() { X = Rotation.X, Y = Rotation.Y, Z = Rotation.Z, W = Rotation.W },
        Scale = ProtocalTools.Vector3ToStruct(Scale),
    };
}
