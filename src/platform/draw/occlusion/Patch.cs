using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>A small, nearly flat piece of a surface that blocks ambient light.</summary>
/// <param name="Area">The outward normal times the area.</param>
readonly record struct Patch(Vector3 Position, Vector3 Area)
{
    /// <summary>
    /// The share of the ambient light that the patch takes from several points at once: the form factor of a disc, faded to zero at the
    /// distance <paramref name="reach"/>. Only its front counts, so a closed body is counted once and a convex one does not shade itself.
    /// </summary>
    /// <param name="x">With <paramref name="y"/> and <paramref name="z"/>, the offsets from the points to the patch.</param>
    /// <param name="height">The offsets' components along the points' normals.</param>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public Vector<float> Occlusion(Vector<float> x, Vector<float> y, Vector<float> z, Vector<float> height, float reach)
    {
        var distanceSquared = x * x + y * y + z * z;
        var facing = Vector.MaxNative(x * -Area.X - y * Area.Y - z * Area.Z, Vector<float>.Zero);
        var fade = Vector.MaxNative(new Vector<float>(1 / MathF.PI) - distanceSquared * (1 / (MathF.PI * reach * reach)), default);
        var softened = distanceSquared + new Vector<float>(Softening);
        return facing * Vector.MaxNative(height, Vector<float>.Zero) * fade / (softened * softened);
    }

    // In square metres. With less, single patches show as dark spots on what touches them; with more, narrow gaps stay light.
    float Softening { get; } = 0.11f * Area.Length() + 1e-4f;
}
