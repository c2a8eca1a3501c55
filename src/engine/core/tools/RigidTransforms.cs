/*
 * Turns a position and rotation into a matrix and back, leaving scale out.
 */
using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>An object's place in the world without its scale, as a matrix.</summary>
static class RigidTransforms
{
    public static Matrix4x4 RigidToWorld(this Transform item) => Rigid(item.Position, item.Rotation);

    public static Matrix4x4 Rigid(Vector3 position, Quaternion rotation) =>
        Matrix4x4.CreateFromQuaternion(rotation) with { Translation = position };

    /// <summary>
    /// A matrix that cannot be inverted gives identity, not an exception.
    /// </summary>
    public static Matrix4x4 Inverse(this Matrix4x4 rigid) => Matrix4x4.Invert(rigid, out var inverse) ? inverse : Matrix4x4.Identity;

    /// <summary>
    /// The matrix must be free of scale, or the quaternion comes out wrong.
    /// </summary>
    public static void SetRigidToWorld(this Transform item, Matrix4x4 toWorld)
    {
        item.Position = toWorld.Translation;
        item.Rotation = Quaternion.CreateFromRotationMatrix(toWorld);
    }
}
