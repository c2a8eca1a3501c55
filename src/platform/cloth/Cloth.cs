using System.Numerics;

namespace Tovix.Platform;

/// <summary>What lets a piece of clothing fold. Each list has an entry for each vertex of its mesh.</summary>
/// <param name="Under">The skin below the cloth, in the rest pose.</param>
/// <param name="Pattern">The shape in which nothing pulls at the cloth. Only the distances between neighbours count.</param>
/// <param name="Slack">
/// How far the cloth may leave the place where the bones put it, in metres. It is 0 at collars and waistbands, and for the insides of hems,
/// which follow the cloth over them, and grows with the distance from there.
/// </param>
/// <param name="Stiffness">How much it resists bends, relative to thin cotton. Stiffer cloth has wider folds.</param>
public sealed record Cloth(Vector3[] Under, Vector3[] Pattern, float[] Slack, float Stiffness = 1)
{
    /// <summary>Whether a triangle is the inside of a hem, or closes one.</summary>
    public bool IsInside(ReadOnlySpan<int> corners) => Slack[corners[0]] == 0 && Slack[corners[1]] == 0 && Slack[corners[2]] == 0;
}
