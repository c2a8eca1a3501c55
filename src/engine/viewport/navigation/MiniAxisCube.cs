using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>The cube in the corner of the mini view. It only shows.</summary>
public sealed class MiniAxisCube : AxisCube
{
    protected override Camera Followed => World.Com<LayerCom>().cameraMini;
}
