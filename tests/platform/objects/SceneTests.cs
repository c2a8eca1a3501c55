/*
 * Runs scene loads inside Stage.Run, where coroutines advance as Stage.Frames steps the frames,
 * and checks which roots remain and how the returned waits end. A scene is first defined under a
 * name, by a plain action or by a coroutine that spreads its work over time, and then loaded by
 * that name. The tests cover a load overtaken by another one, and loads that fail.
 */
using Xunit;

namespace Tovix.Platform.Tests;

public sealed class SceneTests
{
    public sealed class Waiter : Component;

    [Fact]
    public void Two_overlapping_loads_leave_only_the_second_scene_and_persistent_objects() => Stage.Run(() =>
    {
        IEnumerator<Wait> Slowly()
        {
            new SceneObject("one");
            // This pause keeps "One" unfinished when "Two" is requested. If the overtaken
            // coroutine ran on, "one, later" would turn up among the roots.
            yield return Wait.Seconds(0.05);
            new SceneObject("one, later");
        }
        Scenes.Define("One", Slowly);
        Scenes.Define("Two", () => new SceneObject("two"));
        new SceneObject("old");
        // The waiter sits on this object, so its coroutines survive the load that clears "old".
        var kept = new SceneObject("kept") { Persistent = true };
        var order = new List<string>();
        IEnumerator<Wait> Ask(string name)
        {
            yield return Scenes.Load(name);
            order.Add($"{name}: {string.Join(", ", Scenes.Roots)}");
        }
        var waiter = kept.Add<Waiter>();
        waiter.Start(Ask("One"));
        waiter.Start(Ask("Two"));
        Stage.Frames(20);
        Assert.Equal("Two: kept, two", order[^1]);
        // Two entries mean that the overtaken load ends its wait too, instead of leaving its
        // coroutine hanging.
        Assert.Equal(2, order.Count);
        Assert.Equal(["kept", "two"], Scenes.Roots.Select(r => r.Name));
        Assert.Equal(("Two", false), (Scenes.Current, Scenes.Loading));
        kept.Destroy();
    });

    [Fact]
    public void An_unknown_or_broken_scene_ends_its_wait_as_failed() => Stage.Run(() =>
    {
        LoggedErrors.Expect("no such scene", "\"Broken\"");
        var item = new SceneObject("item");
        var unknown = Scenes.Load("no such scene");
        // An unknown name fails at once, before a frame has run, and the current objects stay.
        Assert.True(unknown is { Ended: true, Failed: true });
        Stage.Frames(3);
        Assert.True(item.Alive());

        Scenes.Define("Broken", () => throw new InvalidOperationException());
        Scenes.Define("Sound", () => { });
        var broken = Scenes.Load("Broken");
        var sound = Scenes.Load("Sound");
        Stage.Frames(6);
        Assert.True(broken is { Ended: true, Failed: true });
        Assert.True(sound is { Ended: true, Failed: false });
    });
}
