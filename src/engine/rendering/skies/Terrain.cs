using System.Numerics;
using System.Runtime.CompilerServices;
using static Tovix3.Skies.Speed;

namespace Tovix3.Skies;

/// <summary>The shape of the land, trees included, for any place around the stage.</summary>
sealed class Terrain(LandDesign land)
{
    readonly Vector3 offset = new Vector3(31.7f, 0, 17.9f) * land.Seed;

    /// <summary>Broad and faint near the stage: the picture stands still when the camera walks.</summary>
    [MethodImpl(Hot)]
    public float Patch(Vector3 place, float distance) =>
        0.5f + 0.5f * Noise.Octaves(place with { Y = 0 } / 14 + offset, 3) * Blend.Smooth(3, 16, distance);

    [MethodImpl(Hot)]
    public float Height(Vector3 place)
    {
        if (land.Height <= 0 || place.LengthSquared() < land.Clear * land.Clear * 0.6f) return 0;
        var rise = Rise(place);
        if (rise <= 0) return 0;
        var height = land.Height * rise * MathF.Max(0, 0.75f + 0.5f * Noise.Octaves(place / land.Scale + offset, 4));
        if (land.Terrace > 0) height = Terraced(height);
        var wood = Wood(place, rise);
        return wood > 0 ? height + land.Trees * MathF.Sqrt(wood) * (0.8f + 0.45f * Noise.Octaves(place / (land.Trees * 0.9f), 2)) : height;
    }

    [MethodImpl(Hot)]
    public float Wood(Vector3 place) => Wood(place, Rise(place));

    /// <summary>0 on the stage, 1 where the land has its full height; the border wanders.</summary>
    [MethodImpl(Hot)]
    float Rise(Vector3 place)
    {
        var border = 1 + 0.22f * Noise.At(place / (land.Clear * 1.6f) + offset);
        return Blend.Smooth(land.Clear, land.Clear + land.Rise, place.Length() * border);
    }

    /// <summary>How thick the trees stand, 0 to 1.</summary>
    [MethodImpl(Hot)]
    float Wood(Vector3 place, float rise)
    {
        if (land.Trees <= 0 || rise < 0.02f) return 0;
        var noise = Noise.Octaves(place with { Y = 40 } / (land.Scale * 0.45f) + offset, 2);
        return Math.Clamp(noise * 2.2f + 0.25f, 0, 1) * Blend.Smooth(0.02f, 0.2f, rise);
    }

    /// <summary>Steep steps with nearly flat ground between them.</summary>
    float Terraced(float height)
    {
        var step = height / land.Terrace;
        var whole = MathF.Floor(step);
        return land.Terrace * (whole + 0.9f * Blend.Smooth(0.55f, 0.85f, step - whole) + 0.1f * (step - whole));
    }
}
