using Tovix.Platform;

namespace Tovix3;

/// <summary>Controls whether cameras draw the scene's background and grid.</summary>
public sealed class SkyPainting : VolumeEffect
{
    public Param<bool> isOpen = new(false);
}
