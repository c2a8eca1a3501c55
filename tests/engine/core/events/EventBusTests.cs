/*
 * Checks the event bus, where an EventKey stands for an event and EventManager keeps the listeners
 * of each key. Post calls them directly, in order of registration, so results can be checked right
 * after it without running frames. The manager is shared by the tests, while the key and the list
 * of calls are created anew for each of them. Tests that involve components or the engine's own
 * keys go through Run.
 */
using RuruzAdi;
using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class EventBusTests : EngineTest
{
    sealed class View : Component
    {
        public int Calls;
        public void Count() => Calls++;
    }

    readonly EventKey key = new();
    readonly List<string> calls = [];

    void A() => calls.Add("A");
    void B() => calls.Add("B");

    [Fact]
    public void Listeners_run_in_registration_order_and_the_latest_registration_is_removed_first()
    {
        // A post to a key without listeners does nothing.
        EventManager.Post(key);
        EventManager.AddEventListener(key, A);
        EventManager.AddEventListener(key, B);
        EventManager.AddEventListener(key, A);
        EventManager.Post(key);
        Assert.Equal(["A", "B", "A"], calls);
        calls.Clear();
        // Each use of `A` makes a new delegate, so a listener is matched by target and method and
        // not by reference. With A, B, A registered, the last A goes; removing the first would
        // leave B, A.
        EventManager.RemoveEventListener(key, A);
        EventManager.Post(key);
        Assert.Equal(["A", "B"], calls);
    }

    [Fact]
    public void Changes_during_a_post_take_effect_from_the_next_post()
    {
        void First()
        {
            calls.Add("first");
            EventManager.RemoveEventListener(key, First);
            // B still runs in this post, because a post works with the listeners it started with.
            // The command bridge differs: there a removal counts at once.
            EventManager.RemoveEventListener(key, B);
            EventManager.AddEventListener(key, A);
        }
        EventManager.AddEventListener(key, First);
        EventManager.AddEventListener(key, B);
        EventManager.Post(key);
        Assert.Equal(["first", "B"], calls);
        EventManager.Post(key);
        Assert.Equal(["first", "B", "A"], calls);
    }

    [Fact]
    public void A_widget_post_is_checked_against_the_types_of_the_key()
    {
        var click = new EventKey<bool, string>("CLICK");
        EventManager.AddEventListener(click, (isOn, label) => calls.Add($"{isOn} {label}"));
        IWidgetKey withParameter = click;
        // This key has one type only, so its second argument has to be null; any other value is
        // refused.
        IWidgetKey withoutParameter = new EventKey<bool>();
        withParameter.Post(true, "text");
        var failure = Assert.Throws<EventException>(() => withParameter.Post(1, "text"));
        Assert.Contains("CLICK", failure.Message);
        Assert.Throws<EventException>(() => withParameter.Post(true, 1));
        // A key with two types needs both values: null is refused even though string is a
        // reference type.
        Assert.Throws<EventException>(() => withParameter.Post(true, null));
        Assert.Throws<EventException>(() => withoutParameter.Post(true, "text"));
        Assert.Throws<EventException>(() => withoutParameter.Post(1, null));
        // None of the refused posts got as far as the listener.
        Assert.Equal(["True text"], calls);
    }

    [Fact]
    public void A_listener_that_throws_does_not_stop_the_next()
    {
        LoggedErrors.Expect("on purpose");
        EventManager.AddEventListener(key, static () => throw new InvalidOperationException("on purpose"));
        EventManager.AddEventListener(key, A);
        EventManager.Post(key);
        Assert.Equal(["A"], calls);
    }

    [Fact]
    public void The_listeners_of_a_destroyed_component_stop_at_once() => Run(() =>
    {
        var view = new SceneObject().Add<View>();
        var captured = 0;
        EventManager.AddEventListener(key, view.Count);
        // The delegate view.Count has the component as its target, which ties it to its owner.
        // This lambda captures a local, so Listen has to make that tie.
        view.Listen(key, () => captured++);
        EventManager.Post(key);
        view.Object.Destroy();
        EventManager.Post(key);
        Assert.Equal((1, 1), (view.Calls, captured));
        // Destroying the component also takes its listeners off the key; they are not merely
        // skipped.
        Assert.False(key.HasListeners);
    });

    [Fact]
    public void A_post_does_not_allocate()
    {
        var moved = new EventKey<float, int>();
        var sum = 0f;
        EventManager.AddEventListener(moved, (value, factor) => sum += value * factor);
        // The first post takes the one-time costs, such as compiling the code, out of the
        // measurement.
        EventManager.Post(moved, 1, 1);
        var before = GC.GetAllocatedBytesForCurrentThread();
        EventManager.Post(moved, 2, 3);
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
        // 1 * 1 + 2 * 3, so both posts were heard.
        Assert.Equal(7, sum);
    }

    [Fact]
    public void Cleanup_keeps_only_permanent_keys_and_a_key_leaves_with_its_last_listener() => Run(() =>
    {
        // Cleanup drops the keys that are not permanent. Without this step it would take away the
        // listeners the engine itself relies on.
        foreach (var key in EventManager.TheRouter) EventManager.MarkAsPermanent(key);   // the engine's own
        var kept = new EventKey("kept");
        var dropped = new EventKey("dropped");
        var heard = new List<string>();
        var subscription = EventManager.AddEventListener(kept, () => heard.Add("kept"));
        EventManager.AddEventListener(dropped, () => heard.Add("dropped"));
        EventManager.MarkAsPermanent(kept);
        EventManager.Cleanup();
        EventManager.Post(kept);
        EventManager.Post(dropped);
        Assert.Equal(["kept"], heard);
        Assert.True(EventManager.getInstance().ContainsEvent(kept));
        Assert.False(EventManager.getInstance().ContainsEvent(dropped));
        // Being permanent protects a key from Cleanup only. It still leaves when its last listener
        // does.
        subscription.Dispose();
        Assert.False(EventManager.getInstance().ContainsEvent(kept));
    });
}
