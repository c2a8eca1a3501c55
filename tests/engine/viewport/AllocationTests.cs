/*
 * Measures managed allocations of the overlay drawing, the gizmo's hover updates and the
 * orientation cube. AllocatedBy wraps one action and returns the bytes it allocated on the current
 * thread. SelectNodesWithOverlays first prepares a scene in which these parts have something to
 * do, since code that returns early would pass without proving anything.
 */
using SkiaSharp;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>The viewport's per-frame code allocates nothing. Each part is measured alone, without the renderer around it.</summary>
public sealed class AllocationTests : ViewTest
{
    const int Repetitions = 10;

    /// <summary>
    /// The delegate is created by the caller before the first reading, so its own cost is not
    /// counted. Work on other threads is not seen.
    /// </summary>
    static long AllocatedBy(Action action)
    {
        var before = GC.GetAllocatedBytesForCurrentThread();
        action();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    }

    /// <summary>Selects the shot camera, a light of each type, and a locator in the middle of the view, which gets the gizmo.</summary>
    static void SelectNodesWithOverlays()
    {
        List<ArchiveBase> nodes = [SceneObject.All<ArchiveCamera>().Single(static camera => camera.cameraIndex == 1)];
        foreach (var type in (TXLightType[])[TXLightType.Point, TXLightType.Spot, TXLightType.Directional])
        {
            var light = AssetsCom.Get.AddLight(type)!.Get<ArchiveLight>()!;
            light.isShowRangeSubline = true;
            nodes.Add(light);
        }
        var locator = AssetsCom.Get.AddLocator()!.Get<ArchiveBase>()!;
        locator.Transform.Position = OrbitTarget;
        // The locator comes last in the selection and lies at the orbit target, so its gizmo
        // appears where the hover test points.
        ObjSelectCom.Get.ClearAndAddSelectEntitys([.. nodes, locator]);
        Frames();
    }

    [Theory]
    [InlineData(GLRenderLayer.MODEL_SUBLINE), InlineData(GLRenderLayer.Range)]
    public void Drawing_an_overlay_allocates_nothing(GLRenderLayer layer) => Run(() => RestoringCallbacks(CameraCom.Get.glRenderDir, () =>
    {
        SelectNodesWithOverlays();
        // The drawing callback is fetched before its entry is replaced. Looked up inside the
        // wrapper, it would find the wrapper itself and recurse.
        var draw = CameraCom.Get.glRenderDir[layer];
        var allocated = new List<long>();
        CameraCom.Get.RegistGLRenderLayer(layer, camera => allocated.Add(AllocatedBy(() => draw(camera))));
        for (var i = 0; i < Repetitions; i++)
        {
            LayerCom.Get.mainCamera.Redraw();
            Frames();
        }
        // Expects ten zeros, so the callback must also have run exactly once per redraw.
        Assert.Equal(new long[Repetitions], allocated);
    }));

    [Fact]
    public void Hovering_over_the_gizmo_allocates_nothing() => Run(() =>
    {
        SelectNodesWithOverlays();
        Move(Middle);
        // Makes sure the pointer really is on the gizmo, or the updates would have nothing to do.
        Assert.Equal(Axis.Any, ModelSublineCom.Get.nearAxis);
        Assert.Equal(0, AllocatedBy(static () =>
        {
            ((IUpdate)ModelSublineCom.Get).Update(default);
            ((ILateUpdate)ObjSelectCom.Get).LateUpdate(default);
        }));
    });

    [Fact]
    public void Repainting_the_orientation_cube_allocates_nothing() => Run(() =>
    {
        using var surface = SKSurface.Create(new SKImageInfo(100, 100));
        var canvas = surface.Canvas;
        void Paint() => LayerCom.Get.layers!.axisCube.Paint(canvas, new(0, 0, 100, 100));
        // The first call may create things that are kept for later, so only the second one is
        // measured.
        Paint();
        Assert.Equal(0, AllocatedBy(Paint));
    });
}
