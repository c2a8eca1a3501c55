using System.Numerics;

namespace Tovix.Platform;

/// <summary>The lighting derived from an environment image: diffuse irradiance, and a downsampled copy for reflections.</summary>
sealed record SkyView(SkyLight Light, Vector3[] Cells)
{
    public static SkyView Of(Pixels picture) => new(SkyLight.From(picture), ReflectionCube.DownsampleImage(picture));

    public static SkyView Of(Texture picture) => (picture as CubeMap)?.View ?? Of(picture.Read());
}
