using System.Numerics;

namespace Tovix.Platform;

/// <summary>What a shape adds at weight 100, for the vertices that it moves. Normals may be left out.</summary>
public sealed record BlendShape(string Name, int[] Vertices, Vector3[] Positions, Vector3[]? Normals = null);
