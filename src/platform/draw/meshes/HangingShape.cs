using System.Numerics;

namespace Tovix.Platform;

/// <summary>A blend shape that follows from how a bone is tilted, such as hair that falls to the side on which someone lies.</summary>
/// <param name="Bone">An index into the skin's bones. It must have no rotation in the rest pose.</param>
/// <param name="To">Where things fall in this shape, as a direction in the bone's space.</param>
public sealed record HangingShape(int Bone, Vector3 To, BlendShape Shape)
{
    /// <summary>
    /// How much further down this direction lies than at rest. Shapes to all sides and one upward thus add up to a circle around the place
    /// where something hangs.
    /// </summary>
    public float WeightAt(Quaternion boneToWorld)
    {
        var down = Vector3.Transform(-Vector3.UnitY, Quaternion.Inverse(boneToWorld));
        return MathF.Max(0, Vector3.Dot(down + Vector3.UnitY, To));
    }
}
