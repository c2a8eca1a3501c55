using Tovix.Platform;

namespace Tovix3;

/// <summary>The cube in the corner of the mini view. It only shows.</summary>
public sealed class MiniAxisCube : AxisCube
{
    protected override Camera Followed => LayerCom.Get.cameraMini;
}
