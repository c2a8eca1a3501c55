using System.Numerics;

namespace Tovix.Platform;

/// <summary>How the vertices of a mesh hang on bones: four of them a vertex, weights adding up to 1, and the bones' places at rest, inverted.</summary>
public sealed record Skin(ushort[] Bones, float[] Weights, Matrix4x4[] BindPoses);
