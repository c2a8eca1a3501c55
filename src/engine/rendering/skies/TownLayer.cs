/*
 * Blends a ring of houses over the background, deriving each house from its index and the seed
 * instead of stored geometry. Composite finds the house at the ray's azimuth with HouseAt, gets
 * its outline from Roof and adds the light of Window to the wall colour.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>A row of house silhouettes along the horizon, with mist at their base and some lit windows.</summary>
sealed class TownLayer(TownDesign town) : ISkyLayer
{
    const float Foot = -1.2f;
    const int WindowsPerHouse = 11;
    const float DegreesPerStorey = 0.55f;

    /// <summary>
    /// Roof can exceed High by 0.6 for an upper storey, and the soft edge adds 0.02. SkyPainter
    /// takes no samples above this, so a lower value could cut roofs off.
    /// </summary>
    public float Top => town.High + 1;

    [MethodImpl(Hot)]
    public Vector3 Composite(Vector3 behind, in ViewRay ray)
    {
        var elevation = ray.Elevation;
        if (elevation < Foot || elevation > Top) return behind;
        var (house, along) = HouseAt(ray.Azimuth);
        var top = Roof(house, along);
        // The edges are reversed, so coverage falls from 1 to 0 across the roof line.
        var coverage = Maths.SmoothStep(top + 0.02f, top - 0.02f, elevation);
        if (coverage <= 0) return behind;
        var color = Vector3.Lerp(town.Foot.Linear, town.Color.Linear, Maths.SmoothStep(-1, top * 0.8f + 0.5f, elevation));
        if (elevation > 0.4f && elevation < top - 0.5f) color += Window(house, along * WindowsPerHouse, elevation / DegreesPerStorey);
        return Vector3.Lerp(behind, color, coverage * Maths.SmoothStep(Foot, -0.3f, elevation));
    }

    /// <summary>Returns the house's index and the position along its facade. Houses vary in width.</summary>
    [MethodImpl(Hot)]
    (int House, float Along) HouseAt(float azimuth)
    {
        var position = (azimuth / 360 + 0.5f) * town.Houses;
        int slot = (int)MathF.Floor(position), house = (slot + town.Houses) % town.Houses;
        var along = position - slot;
        // A house may start up to a quarter slot late, and the gap goes to its left neighbour:
        // with 40 houses, azimuth 0.9 is position 20.1, so a border at 0.2 gives house 19, along
        // 1.1.
        return along < 0.25f * Noise.Random(house, town.Seed + 3) ? ((house + town.Houses - 1) % town.Houses, along + 1) : (house, along);
    }

    [MethodImpl(Hot)]
    float Roof(int house, float along)
    {
        // Sampling the noise on a circle lets the districts join where the last house meets the
        // first.
        var (sin, cos) = MathF.SinCos(house * 2 * MathF.PI / town.Houses);
        var district = 0.5f + 0.8f * Noise.At(new Vector3(sin, cos, town.Seed) * 3);   // tall and low houses form clusters
        var top = town.Low + (town.High - town.Low) * Math.Clamp(0.6f * district + 0.5f * Noise.Random(house, town.Seed), 0, 1);
        var upperStorey = along is > 0.35f and < 0.75f && Noise.Random(house, town.Seed + 1) < 0.3f;
        return upperStorey ? top + 0.6f : top;
    }

    [MethodImpl(Hot)]
    Vector3 Window(int house, float across, float up)
    {
        int column = (int)MathF.Floor(across), row = (int)MathF.Floor(up);
        if (Noise.Random(house * 7 + column, row + town.Seed) >= town.Lit) return default;
        // Distances from the cell's centre: elevation 1.375 is 2.5 storeys up, so row 2 and y 0,
        // the middle of a window.
        float x = MathF.Abs(across - column - 0.5f), y = MathF.Abs(up - row - 0.5f);
        var brightness = 0.3f + Noise.Random(column + house, row);
        return town.Window.Linear * (brightness * Maths.SmoothStep(0.26f, 0.22f, x) * Maths.SmoothStep(0.3f, 0.24f, y));
    }
}
