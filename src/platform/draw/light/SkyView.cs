using System.Numerics;

namespace Tovix.Platform;

/// <summary>What a picture of the surroundings sends onto things: light from all sides, and coarse cells for mirrors.</summary>
sealed record SkyView(SkyLight Light, Vector3[] Cells)
{
    public static SkyView Of(Pixels picture) => new(SkyLight.From(picture), ReflectionCube.Shrink(picture));

    public static SkyView Of(Texture picture) => (picture as CubeMap)?.View ?? Of(picture.Read());
}
