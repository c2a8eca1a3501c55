/*
 * Posts the events of the older panels to a bound RenderManager and reads the result back from the
 * scene's volume components. BindEvent must run before the first post.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class RenderManagerTests : EngineTest
{
    [Fact]
    public void Legacy_panel_events_update_the_scene_volume() => Run(() =>
    {
        new SceneObject("client").Add<RenderManager>().BindEvent();
        EventManager.Post(RENDER_EVENT.SWITCH_VOLUME, RENDER_TYPE.BLOOM, true);
        EventManager.Post(RENDER_EVENT.SWITCH_VOLUME, RENDER_TYPE.HALO, true);
        // Parameter 0 sets the intensity to 3. The later post with parameter 3 must leave
        // intensity, threshold and scatter as they are.
        EventManager.Post(VOLUME_EVENT.SET_BLOOM, 3f, 0);
        EventManager.Post(VOLUME_EVENT.SET_BLOOM, 9f, 3);
        EventManager.Post(VOLUME_EVENT.SET_VIG, 0.6f, 1);
        var bloom = RenderModel.GetVolumeComponet<Bloom>();
        Assert.Equal((true, 3f, 0.9f, 0.7f, 0.6f), (bloom.Active, bloom.Intensity.Value, bloom.Threshold.Value, bloom.Scatter.Value,
            RenderModel.GetVolumeComponet<Vignette>().Smoothness.Value));
        Assert.Null(Resources.Load<VolumeProfile>("DefaultVolumeProfile")!.Find<Bloom>());   // the shared profile is unchanged

        var cameraPosition = LayerCom.Get.mainCamera.Transform.Position;
        // The offset (3, 0, 4) has length 5, which the focus distance must reach within 30 frames.
        EventManager.Post(VOLUME_EVENT.SET_DOF_POINT, cameraPosition + new Vector3(3, 0, 4));
        Frames(30);
        Assert.Equal(5, RenderModel.GetVolumeComponet<DepthOfField>().FocusDistance.Value, 0.01f);
    });
}
