using System.Numerics;

namespace Tovix.Platform;

/// <summary>The offsets that a blend shape adds to the listed vertices at weight 100. Normal offsets are optional.</summary>
public sealed record BlendShape(string Name, int[] Vertices, Vector3[] Positions, Vector3[]? Normals = null);
