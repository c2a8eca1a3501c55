/*
 * Draws a path by tapping into the view: a tap counts only between the start of adding points and
 * AddFinish, and only where it meets the ground.
 */
using System.Numerics;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

public sealed class PathTapTests : ViewTest
{
    [Fact]
    public void Taps_on_the_ground_add_points_and_taps_on_the_sky_do_not() => Run(() =>
    {
        Send(Method.OperPath, new OperPath());
        Frames();
        var path = Ring.Get.GetGoEntityCom<ArchivePath>()!;
        Send(Method.OperPath, new OperPath { OperType = OperPath.Types.OperType.AddPoint, Index = path.index });
        Frames();
        // This tap points above the ground, so there is no place for a point.
        Tap(Middle with { Y = 195 });
        Assert.Empty(path.Points);
        Tap(Middle);
        Frames(30);
        Tap(Middle - new Vector2(40, 20));
        Frames(30);
        // The first tap adds one node. The second adds a node and the two handles of the curve
        // between them, so 1 + 3 = 4.
        Assert.Equal(4, path.Points.Count);
        Assert.All(path.Points, static p => Assert.Equal(0, p.Position.Y, 3));
        Send(Method.OperPath, new OperPath { OperType = OperPath.Types.OperType.AddFinish, Index = path.index });
        Frames();
        Tap(Middle);
        Frames(30);
        Assert.Equal(4, path.Points.Count);
    });
}
