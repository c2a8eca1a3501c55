using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix3.Skies;

/// <summary>The layers of a sky, back to front. The soft ones (air, sun, clouds) need few samples; the crisp ones have edges.</summary>
sealed record SkyLayers(ISkyLayer[] Soft, ISkyLayer[] Crisp)
{
    const float MaxBrightness = 16;

    /// <param name="columns">The number of directions in which the land's heights are sampled.</param>
    public static SkyLayers Of(SkyDesign sky, int columns)
    {
        if (sky.Room != null) return new([], [new RoomLayer(sky.Room)]);
        var air = new AirLayer(sky);
        List<ISkyLayer> soft = [air];
        List<ISkyLayer> crisp = [];
        if (sky.Disc != null) (sky.Disc.Moon ? crisp : soft).Add(new DiscLayer(sky.Disc, sky));
        foreach (var cloud in sky.Clouds ?? []) soft.Add(new CloudLayer(cloud, sky));
        if (sky.Land != null) crisp.Add(new LandLayer(sky.Land, sky, air, columns));
        foreach (var town in sky.Town ?? []) crisp.Add(new TownLayer(town));
        return new([.. soft], [.. crisp]);
    }

    /// <summary>Returns the linear colour of the layers over a background.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static Vector3 Composite(ISkyLayer[] layers, Vector3 behind, in ViewRay ray)
    {
        foreach (var layer in layers) behind = layer.Composite(behind, ray);
        return Vector3.Min(behind, new(MaxBrightness));
    }
}
