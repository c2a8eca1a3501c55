using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

public sealed class SceneLoadTests : EngineTest
{
    [Fact]
    public void A_loaded_scene_has_a_new_ring_and_nothing_of_the_old_one() => Run(() =>
    {
        // Covers replacing the running scene: a normal load, two loads requested back to back, and
        // a load whose scene definition throws. Loads are requested by message or directly through
        // SceneCom, and then need frames to finish. The tests look at what survives, at the order
        // of the before and after events, and at whether the caller is told.
        var old = Ring.Get;
        var left = Ring.Get.AddGoEntity(new SceneObject("left over"), 77)!;
        Send(Method.LoadTovixScene, new LoadTovixScene());
        WaitFor(Method.LoadTovixSceneFinished);
        Assert.False(left.Alive());
        Assert.NotSame(old, Ring.Get);
        Assert.Null(Ring.Get.GetGoEntity(77));
        Assert.Contains(Ring.Get.GetGoEntities(), e => e.Object.Name == "Global Volume");
        Assert.True(SceneCom.Get.Alive());
    });

    [Fact]
    public void Loads_that_overlap_follow_one_another() => Run(() =>
    {
        // Both handlers write to one list, so interleaved loads would show up as two "before"
        // entries in a row.
        var told = new List<string>();
        Action<string> before = _ => told.Add("before"), after = _ => told.Add("after");
        var scenes = SceneCom.Get;
        scenes.preLoadScene += before;
        scenes.finLoadScene += after;
        Send(Method.LoadTovixScene, new LoadTovixScene());
        Send(Method.LoadTovixScene, new LoadTovixScene());
        for (var i = 0; i < 20; i++) Frames();
        // Detached from the captured instance that they were added to.
        scenes.preLoadScene -= before;
        scenes.finLoadScene -= after;
        Assert.Equal(["before", "after", "before", "after"], told);
        Assert.Equal(2, Received.Count(c => c.Main == Method.LoadTovixSceneFinished));
        // A second "Global Volume" would mean that the first load's scene was not cleared away.
        Assert.Single(SceneObject.All<GoEntity>(), e => e.Object.Name == "Global Volume");
    });

    [Fact]
    public void A_failed_load_still_leaves_a_view_and_calls_back() => Run(() =>
    {
        LoggedErrors.Expect("on purpose");
        Scenes.Define("broken", static () => { throw new InvalidOperationException("on purpose"); });
        var done = false;
        // The callback has to run even though building the scene throws, or the caller would wait
        // forever.
        SceneCom.Get.LoadSceneSync("broken", () => done = true);
        Frames(5);
        Assert.True(done);
        Assert.True(LayerCom.Get.layers.Alive());
    });
}
