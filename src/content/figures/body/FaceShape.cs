using System.Numerics;

namespace Tovix.Content;

/// <summary>A facial blend shape: an offset for every vertex of the body, of the brows and of each piece of the teeth.</summary>
sealed record FaceShape(string Name, Vector3[] Offsets, Vector3[][] PieceOffsets);
