using System.Numerics;

namespace Tovix3.Skies;

/// <summary>One element of a painted sky. Layers are composited back to front: each receives the colour of those behind it.</summary>
interface ISkyLayer
{
    Vector3 Composite(Vector3 behind, in ViewRay ray);

    /// <summary>The highest elevation, in degrees, at which the layer is visible.</summary>
    float Top => 90;
}
