using Tovix.Platform;

namespace Tovix3;

/// <summary>The orientation cube in the corner of the mini view. It is not interactive.</summary>
public sealed class MiniAxisCube : AxisCube
{
    protected override Camera TrackedCamera => LayerCom.Get.cameraMini;
}
