using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Finds the object under the pointer. Thin objects such as swords are also found from a few pixels away.</summary>
static class PointerPick
{
    /// <summary>The distance between two rays as a fraction of the picture's height: about a pixel.</summary>
    const float Step = 0.0012f;
    const int MouseSteps = 6;
    const int FingerSteps = 15;
    /// <summary>The width of a thin prop as a fraction of the picture's height.</summary>
    const float MaxWidth = 0.02f;

    /// <summary>
    /// Finds the nearest object at the pixel. A thin prop in front of it has precedence if it is within reach. In the margin around the
    /// picture there is nothing to find, because it shows nothing.
    /// </summary>
    public static bool Nearest(Camera camera, Vector2 pixel, bool isMouse, uint layers, out Hit hit)
    {
        hit = default;
        if (!camera.PixelRect.Contains(pixel)) return false;
        if (!Physics.Ray(camera.RayAt(pixel), out hit, layers: layers))
        {
            foreach (var offset in Around(camera, isMouse))
                if (Physics.Ray(camera.RayAt(pixel + offset), out hit, layers: layers)) return true;
            return false;
        }
        foreach (var offset in Around(camera, isMouse))
            if (Physics.Ray(camera.RayAt(pixel + offset), out var near, hit.Distance, layers & 1u << SceneLayers.Prop)
                && near.Object != hit.Object && IsThin(near.Collider, offset))
            {
                hit = near;
                break;
            }
        return true;

        bool IsThin(Collider collider, Vector2 offset) =>
            !Physics.Ray(camera.RayAt(pixel + offset + Vector2.Normalize(offset) * (MaxWidth * camera.SizePx.Y)), collider, out _);
    }

    /// <summary>The rays through the pixel and its surroundings, from the middle outwards.</summary>
    public static IEnumerable<Ray> RaysNear(Camera camera, Vector2 pixel, bool isMouse) => !camera.PixelRect.Contains(pixel) ? []
        : Around(camera, isMouse).Prepend(Vector2.Zero).Select(offset => camera.RayAt(pixel + offset));

    // Two crossed lines are enough, because whatever is long and thin crosses one of them.
    static IEnumerable<Vector2> Around(Camera camera, bool isMouse)
    {
        var stepPx = Step * camera.SizePx.Y;
        for (var i = 1; i <= (isMouse ? MouseSteps : FingerSteps); i++)
        {
            yield return new(i * stepPx, 0);
            yield return new(-i * stepPx, 0);
            yield return new(0, i * stepPx);
            yield return new(0, -i * stepPx);
        }
    }
}
