using System.Numerics;

namespace Tovix.Content;

/// <summary>A facial blend shape: an offset for every vertex of the body, of the brows and of each piece of the teeth.</summary>
/// <param name="FoldNormals">By how much its folds turn the normals. Empty without any.</param>
/// <param name="Lines">See <see cref="FineLine"/>. Empty without any.</param>
sealed record FaceShape(string Name, Vector3[] Offsets, Vector3[] FoldNormals, Vector3[][] PieceOffsets, Vector2[] Lines);
