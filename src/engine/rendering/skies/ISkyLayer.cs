using System.Numerics;

namespace Tovix3.Skies;

/// <summary>One thing in the sky. Layers lie behind each other, and each is handed the light of those behind it.</summary>
interface ISkyLayer
{
    Vector3 Over(Vector3 behind, in Sight sight);

    /// <summary>The elevation above which it is nowhere seen.</summary>
    float Top => 90;
}
