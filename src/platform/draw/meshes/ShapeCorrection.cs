namespace Tovix.Platform;

/// <summary>
/// A blend shape that users cannot set: its weight is the product of those of two others, given by their indices. It mends what looks wrong
/// when both are on, such as the eyelids of a smile that closes its eyes.
/// </summary>
/// <param name="Peak">The weight of the second shape, up to 1, from which on the correction does not grow.</param>
/// <param name="Replaced">
/// A shape that is off as far as the correction is on, because both do the same: eyes that wailing closes must not close twice.
/// </param>
public sealed record ShapeCorrection(int First, int Second, BlendShape Shape, float Peak = 1, int? Replaced = null)
{
    /// <summary>The correction's weight, from 0 to 1.</summary>
    /// <param name="weights">Those of all shapes, from 0 to 100.</param>
    public float WeightAt(float[] weights) => weights[First] / 100 * MathF.Min(weights[Second] / 100 / Peak, 1);
}
