using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>While the view moves, it is drawn into the window instead of its texture.</summary>
public sealed class ViewInWindowTests : ViewTest
{
    [Fact]
    public void A_turning_view_looks_the_same_in_the_window_and_in_its_texture() => Run(() =>
    {
        StartInterface();
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        Frames(3);
        Quality.Fixed = Quality.Moving;
        Press(Middle + new Vector2(60, -40));
        for (var i = 1; i < 10; i++) Move(Middle + new Vector2(60 + 4 * i, -40));
        Assert.True(LayerCom.Get.cameraDeputy.Target!.IsInWindow);

        var inWindow = WindowPixels.Read();
        var copied = Drawing.ReadWindow();
        Assert.False(LayerCom.Get.cameraDeputy.Target.IsInWindow);
        var different = inWindow.Bytes.Zip(copied.Bytes).Count(static values => Math.Abs(values.First - values.Second) > 3);
        Assert.InRange(different, 0, 24);   // the window is drawn top down, so a few pixels on edges belong to the other side
    });
}
