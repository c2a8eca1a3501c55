namespace Tovix.Platform;

/// <summary>
/// A blend shape that users cannot set: its weight is the product of those of two others, given by their indices. It mends what looks wrong
/// when both are on, such as the eyelids of a smile that closes its eyes.
/// </summary>
/// <param name="Peak">The weight of the second shape, up to 1, from which on the correction does not grow.</param>
public sealed record ShapeCorrection(int First, int Second, BlendShape Shape, float Peak = 1)
{
    /// <summary>The correction's weight. All weights are from 0 to 1.</summary>
    public float WeightAt(float first, float second) => first * MathF.Min(second / Peak, 1);
}
