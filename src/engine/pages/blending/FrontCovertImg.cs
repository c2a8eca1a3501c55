using Tovix.Platform;

namespace Tovix3.Painting;

/// <summary>Switches the pass that takes the cameras' images into the page.</summary>
public sealed class FrontCovertImg : VolumeEffect
{
    public Param<bool> hasFrontCovert = new(true);
}
