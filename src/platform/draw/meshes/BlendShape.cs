using System.Numerics;

namespace Tovix.Platform;

/// <summary>The offsets that a blend shape adds to the listed vertices at weight 100. Normal offsets are optional.</summary>
/// <param name="Lines">What it adds to the lines that outlines draw into the skin; see <see cref="FoldLines.Find"/>.</param>
public sealed record BlendShape(string Name, int[] Vertices, Vector3[] Positions, Vector3[]? Normals = null, Vector2[]? Lines = null);
