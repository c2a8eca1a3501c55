using System.Numerics;

namespace Tovix.Platform;

/// <summary>A point of a surface, with its normal.</summary>
readonly record struct ContactPoint(Vector3 Position, Vector3 Normal);
