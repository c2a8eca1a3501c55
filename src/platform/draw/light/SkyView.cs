namespace Tovix.Platform;

/// <summary>The lighting derived from an environment image: diffuse irradiance and reflections.</summary>
sealed record SkyView(SkyLight Light, BlurredSky Reflections)
{
    public static SkyView Of(Pixels picture) => new(SkyLight.From(picture), new(picture));

    public static SkyView Of(Texture picture) => (picture as CubeMap)?.View ?? Of(picture.Read());
}
