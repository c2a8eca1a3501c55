using System.Numerics;
using Tovix.Platform;

namespace Tovix3.Skies;

/// <summary>Builds the stars of a sky as a mesh. Painted into its picture, each would be a blob several pixels wide.</summary>
static class Stars
{
    const int MaxCount = 5000;
    const float MinAlpha = 0.04f;

    static readonly Vector2[] corners = [new(-1, -1), new(-1, 1), new(1, 1), new(1, -1)];
    static readonly int[] quad = [0, 1, 2, 0, 2, 3];

    /// <summary>Returns a quad for each star. All its corners hold the star's direction, and the shader spreads them by their uv.</summary>
    public static Mesh Build(SkyDesign sky, StarDesign design)
    {
        var clouds = Array.ConvertAll(sky.Clouds ?? [], ISkyLayer (cloud) => new CloudLayer(cloud, sky));
        var stars = Enumerable.Range(0, (int)(design.Count * MaxCount))
            .Select(i => Star(i, sky, design, clouds)).Where(star => star.Color.W > MinAlpha).ToArray();
        return new("stars")
        {
            Positions = [.. stars.SelectMany(star => Enumerable.Repeat(star.Direction, 4))],
            Colors = [.. stars.SelectMany(star => Enumerable.Repeat(star.Color, 4))],
            Uv = [.. stars.SelectMany(_ => corners)],
            Parts = [new([.. stars.SelectMany((_, i) => quad.Select(corner => 4 * i + corner))])],
        };
    }

    static (Vector3 Direction, Vector4 Color) Star(int index, SkyDesign sky, StarDesign design, ISkyLayer[] clouds)
    {
        var ray = ViewRay.Toward(360 * Noise.Random(index, 0), MathF.Asin(Noise.Random(index, 1)) * Maths.Degrees);
        var brightness = design.Strength * (0.06f + MathF.Pow(Noise.Random(index, 2), 14));   // many faint stars, few bright ones
        brightness *= Maths.SmoothStep(design.Low, design.Low + 10, ray.Elevation);
        if (sky.Disc is { Moon: true } moon) brightness *= Maths.SmoothStep(2 * moon.Size, 25, ray.AngleTo(sky.SunDirection));
        var clearness = (SkyLayers.Composite(clouds, Vector3.One, ray) - SkyLayers.Composite(clouds, Vector3.Zero, ray)).Y;
        var color = Vector3.Lerp(new(0.8f, 0.88f, 1), new(1, 0.94f, 0.82f), Noise.Random(index, 3));
        return (ray.Direction, new(color, brightness * clearness * clearness * clearness));
    }
}
