using System.Numerics;

namespace Tovix.Content;

/// <summary>A facial blend shape: an offset for every body vertex, and for every vertex of each piece of the teeth.</summary>
sealed record FaceShape(string Name, Vector3[] Offsets, Vector3[][] TeethOffsets);
