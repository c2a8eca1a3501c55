/*
 * Loads another scene and checks, frame by frame, that the window is not drawn while the layers
 * are gone.
 */
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class SceneChangeTests : ViewTest
{
    [Fact]
    public void The_window_is_not_redrawn_until_the_new_scene_has_loaded() => Run(() =>
    {
        Frames(60);
        Send(Method.LoadTovixScene, new LoadTovixScene { ArchiveUUID = "next" });
        var framesWithoutLayers = 0;
        for (var i = 0; i < 20; i++)
        {
            var drawn = Stages.Runs("window");
            Frames(1);
            if (LayerCom.Get.layers.Alive()) continue;
            framesWithoutLayers++;
            Assert.Equal(drawn, Stages.Runs("window"));
        }
        // At least one such frame must have been seen, or the comparison in the loop never ran.
        Assert.InRange(framesWithoutLayers, 1, 5);
        Assert.True(LayerCom.Get.layers.Alive());
    });
}
