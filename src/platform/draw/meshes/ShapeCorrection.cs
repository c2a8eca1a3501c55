namespace Tovix.Platform;

/// <summary>
/// A blend shape that users cannot set: its weight is the product of those of two others, given by their indices. It mends what looks wrong
/// when both are on, such as the eyelids of a smile that closes its eyes.
/// </summary>
public sealed record ShapeCorrection(int First, int Second, BlendShape Shape);
