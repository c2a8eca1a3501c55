using System.Numerics;
using System.Runtime.CompilerServices;
using static Tovix3.Skies.Speed;

namespace Tovix3.Skies;

/// <summary>A row of houses along the horizon: flat shapes, mist at the foot, some windows lit.</summary>
sealed class TownLayer(TownDesign town) : ISkyLayer
{
    const float Foot = -1.2f;
    const int WindowsPerHouse = 5;
    const float DegreesPerStorey = 0.7f;

    public float Top => town.High + 1;

    [MethodImpl(Hot)]
    public Vector3 Over(Vector3 behind, in Sight sight)
    {
        var elevation = sight.Elevation;
        if (elevation < Foot || elevation > Top) return behind;
        var (house, along) = HouseAt(sight.Azimuth);
        var top = Roof(house, along);
        var cover = Blend.Smooth(top + 0.2f, top - 0.2f, elevation);
        if (cover <= 0) return behind;
        var color = Vector3.Lerp(town.Foot.Light, town.Color.Light, Blend.Smooth(-1, top * 0.8f + 0.5f, elevation));
        if (elevation > 0.4f && elevation < top - 0.5f) color += Window(house, along * WindowsPerHouse, elevation / DegreesPerStorey);
        return Vector3.Lerp(behind, color, cover * Blend.Smooth(Foot, -0.3f, elevation));
    }

    /// <summary>Its number, and the place along its front; the gaps are not even.</summary>
    [MethodImpl(Hot)]
    (int House, float Along) HouseAt(float azimuth)
    {
        var at = (azimuth / 360 + 0.5f) * town.Houses;
        int whole = (int)MathF.Floor(at), house = (whole + town.Houses) % town.Houses;
        var along = at - whole;
        return along < 0.25f * Noise.Random(house, town.Seed + 3) ? ((house + town.Houses - 1) % town.Houses, along + 1) : (house, along);
    }

    [MethodImpl(Hot)]
    float Roof(int house, float along)
    {
        var (sin, cos) = MathF.SinCos(house * 2 * MathF.PI / town.Houses);
        var quarter = 0.5f + 0.8f * Noise.At(new Vector3(sin, cos, town.Seed) * 3);   // high and low houses stand in groups
        var top = town.Low + (town.High - town.Low) * Math.Clamp(0.6f * quarter + 0.5f * Noise.Random(house, town.Seed), 0, 1);
        var upperStorey = along is > 0.35f and < 0.75f && Noise.Random(house, town.Seed + 1) < 0.3f;
        return upperStorey ? top + 0.6f : top;
    }

    [MethodImpl(Hot)]
    Vector3 Window(int house, float across, float up)
    {
        int column = (int)MathF.Floor(across), row = (int)MathF.Floor(up);
        if (Noise.Random(house * 7 + column, row + town.Seed) >= town.Lit) return default;
        float x = MathF.Abs(across - column - 0.5f), y = MathF.Abs(up - row - 0.5f);
        var brightness = 0.3f + Noise.Random(column + house, row);
        return town.Window.Light * (brightness * Blend.Smooth(0.42f, 0.25f, x) * Blend.Smooth(0.42f, 0.2f, y));
    }
}
