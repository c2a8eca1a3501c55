namespace Tovix.Content;

/// <summary>What is added where two blend shapes meet; see <see cref="Platform.ShapeCorrection"/>.</summary>
sealed record Correction(int First, int Second, float Peak, int? Replaced, FaceShape Shape);
