using System.Numerics;

namespace Tovix.Platform;

/// <summary>Folds that fan out from a place at which some poses pull at the cloth, such as an armpit.</summary>
/// <param name="From">A vertex that is pulled away from <paramref name="To"/>.</param>
/// <param name="To">Another vertex.</param>
/// <param name="Slight">How far apart both are when folds begin to show, relative to the <see cref="Cloth.Pattern"/>.</param>
/// <param name="Full">The same for folds of their full height.</param>
/// <param name="Folds">
/// For each vertex, its place across the folds, of which one runs along each whole number, and their height there, from 0 to 1.
/// </param>
public sealed record Pull(int From, int To, float Slight, float Full, Vector2[] Folds);
