using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

/// <summary>The translation, rotation and scale of an object relative to its parent.</summary>
readonly record struct Placement(Vector3 Position, Quaternion Rotation, Vector3 Scale)
{
    public static Placement Of(Transform transform) => new(transform.LocalPosition, transform.LocalRotation, transform.LocalScale);

    public void ApplyTo(Transform transform)
    {
        transform.LocalPosition = Position;
        transform.LocalRotation = Rotation;
        transform.LocalScale = Scale;
    }

    /// <summary>The placement that relates to <paramref name="to"/> as this one relates to <paramref name="from"/>.</summary>
    public Placement Rebase(Placement from, Placement to)
    {
        var toFromSpace = Quaternion.Inverse(from.Rotation);
        var ratio = to.Scale / from.Scale;
        if (!Maths.IsFinite(ratio)) ratio = Vector3.One;
        var offset = Vector3.Transform(Position - from.Position, toFromSpace) * ratio;
        return new(to.Position + Vector3.Transform(offset, to.Rotation), to.Rotation * toFromSpace * Rotation, Scale * ratio);
    }

    public NodeTransform ToRecord() => new()
    {
        Position = ProtocalTools.Vector3ToStruct(Position),
        Rotation = new() { X = Rotation.X, Y = Rotation.Y, Z = Rotation.Z, W = Rotation.W },
        Scale = ProtocalTools.Vector3ToStruct(Scale),
    };
}
