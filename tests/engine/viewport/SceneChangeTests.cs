using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class SceneChangeTests : ViewTest
{
    [Fact]
    public void The_window_keeps_its_picture_until_the_new_scene_stands() => Run(() =>
    {
        Frames(60);
        Send(Method.LoadTovixScene, new LoadTovixScene { ArchiveUUID = "next" });
        var without = 0;
        for (var i = 0; i < 20; i++)
        {
            var drawn = Stages.Runs("window");
            Frames(1);
            if (LayerCom.Get.layers.Alive()) continue;
            without++;
            Assert.Equal(drawn, Stages.Runs("window"));
        }
        Assert.InRange(without, 1, 5);
        Assert.True(LayerCom.Get.layers.Alive());
    });
}
