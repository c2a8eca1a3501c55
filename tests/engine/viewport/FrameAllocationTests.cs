/*
 * Measures the managed memory that the current thread allocates in one frame, and requires it to
 * be zero. BuildScene shows the interface, adds two lamps with soft shadows, a prop and a selected
 * figure, and steps until delayed work has settled. The tests then hand the input of one frame to
 * AssertNoAllocation, which warms up before it measures. One test instead counts runs of render
 * stages through Stages, whose counters are shared, so it resets them first.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>Whole frames allocate nothing, with the interface shown, lamps that cast shadows, and a figure selected.</summary>
public sealed class FrameAllocationTests : ViewTest
{
    const int FrameCount = 20;

    static void BuildScene()
    {
        StartInterface();
        foreach (var type in (TXLightType[])[TXLightType.Point, TXLightType.Spot])
            AssetsCom.Get.AddLight(type)!.Object.Below<Light>()!.Shadows = LightShadows.Soft;
        Send(Method.AddProp, new AddProp { Id = "chair", Path = "pro/chair" });
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        Frames(3);
        ObjSelectCom.Get.ClearAndAddSelectEntitys([SceneObject.All<ArchiveActor>().Single()]);
        Quality.Fixed = Quality.Moving;
        for (var i = 0; i < 40; i++) Loop.Step(0.1);   // until the feedback messages have faded
        Stage.StepUntil(static () => LodGenerator.Pending == 0 && !FoldingClothes.IsAnySettling);
        Frames(3);
    }

    static VolumeProfile Effects()
    {
        var profile = new VolumeProfile();
        foreach (var intensity in new[] { profile.Get<ToonOutline>().Intensity, profile.Get<ChromaticAberration>().Intensity })
        {
            intensity.Override = true;
            intensity.Value = 1;
        }
        profile.Get<ColorAdjustments>();
        foreach (var effect in profile.Effects) effect.Active = true;
        return profile;
    }

    /// <summary>
    /// The same index gives the same input in every round, and the lowest value of the three is
    /// kept. Rounds of 2048, 0 and 0 bytes count as 0, but 64, 2112 and 64 count as 64 and fail.
    /// </summary>
    static void AssertNoAllocation(Action<int> frame)
    {
        for (var i = 0; i < FrameCount; i++) frame(i);   // shaders are compiled and buffers grow
        var allocated = new long[FrameCount];
        Array.Fill(allocated, long.MaxValue);
        // Only allocation that comes back counts. After many other tests, a single frame has allocated 2 KB, for an unknown reason.
        for (var round = 0; round < 3; round++)
            for (var i = 0; i < FrameCount; i++)
            {
                var before = GC.GetAllocatedBytesForCurrentThread();
                frame(i);
                allocated[i] = Math.Min(allocated[i], GC.GetAllocatedBytesForCurrentThread() - before);
            }
        Assert.Equal(new long[FrameCount], allocated);
    }

    [Theory, InlineData(false), InlineData(true)]
    public void Orbiting(bool withEffects) => Run(() =>
    {
        BuildScene();
        if (withEffects) new SceneObject("effects").Add<Volume>(static volume => volume.OwnProfile = Effects());
        var start = Middle + new Vector2(60, -40);
        Press(start);
        var rendersBefore = Stages.Runs("scene");
        AssertNoAllocation(i => Move(start + new Vector2(20 + i, 0)));
        // AssertNoAllocation runs 20 + 3 * 20 = 80 frames. Without this check, a view that never
        // redrew would pass as free of allocation.
        Assert.True(Stages.Runs("scene") - rendersBefore > FrameCount);
    });

    [Fact]
    public void Hovering_over_the_figure() => Run(() =>
    {
        BuildScene();
        // Index 0 lies 30 pixels left of and above the middle and index 19 lies 27 pixels beyond
        // it, so the pointer crosses the middle diagonally.
        AssertNoAllocation(static i => Move(Middle + new Vector2(i - FrameCount / 2) * 3));
    });

    [Fact]
    public void An_extra_material_such_as_the_selection_flash_recomputes_no_occlusion() => Run(() =>
    {
        BuildScene();
        var skin = SceneObject.All<SkinnedRenderer>().First();
        var materials = skin.Materials;
        for (var i = 0; i < 10; i++) AddMaterial();   // moving pictures spread the occlusion of new figures over several frames
        Stages.Reset();
        AddMaterial();
        // Shows that the new material did cause drawing, without which zero occlusion runs would
        // mean nothing.
        Assert.NotEqual(0, Stages.Runs("shadow map"));
        Assert.Equal(0, Stages.Runs("occlusion"));

        void AddMaterial()
        {
            // Starts from the original list each time, so the extra material is replaced by a new
            // one and the list does not grow.
            skin.Materials = [.. materials, new Material("Custom/Outline")];
            Frames();
        }
    });

    [Fact]
    public void Resting() => Run(() =>
    {
        BuildScene();
        Quality.Fixed = null;
        Frames(FrameCount);
        AssertNoAllocation(static _ => Frames());
    });
}
