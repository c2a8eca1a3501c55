/*
 * Checks the life of scene objects and components: the order of calls, destruction, routines,
 * tweens, lookups and owned parts. CallRecorder notes its calls in a static list shared by its
 * instances, and Expect compares the list and empties it, so that each check covers only what came
 * since the last. The tests go through the local Run, which clears that list, makes a new root and
 * remembers how many errors were logged before.
 */
using Xunit;

namespace Tovix.Platform.Tests;

/// <summary>Records every lifecycle call it receives.</summary>
public class CallRecorder : Component, IUpdate
{
    public static readonly List<string> Calls = [];
    public string Name = "a";
    /// <summary>
    /// Lets a test act from inside a call, for instance to destroy the object or to throw.
    /// </summary>
    public Action<string>? Act;

    protected override void Created() => Note("created");
    protected override void Started() => Note("started");
    protected override void TurnedOn() => Note("on");
    protected override void TurnedOff() => Note("off");
    protected override void Destroyed() => Note("destroyed");
    void IUpdate.Update(in Frame frame) => Note("update");

    void Note(string call)
    {
        // Noted before Act runs, so a call that throws is still in the list.
        Calls.Add($"{Name} {call}");
        Act?.Invoke(call);
    }
}

public sealed class LifeTests
{
    sealed class Resource(Action dispose) : IDisposable
    {
        public void Dispose() => dispose();
    }

    SceneObject root = null!;
    int errorsBefore;

    static int Errors => Log.Recent.Count(l => l.Kind == LogKind.Error);

    void Run(Action test) => Stage.Run(() =>
    {
        // Flushed before counting, so that errors of earlier tests are not taken for those of this
        // one.
        Log.Flush();
        errorsBefore = Errors;
        CallRecorder.Calls.Clear();
        root = new("root");
        test();
    });

    static void Expect(string calls)
    {
        Assert.Equal(calls, string.Join(", ", CallRecorder.Calls));
        CallRecorder.Calls.Clear();
    }

    static CallRecorder Add(SceneObject to, string name, Action<string>? act = null) =>
        to.Add<CallRecorder>(recorder =>
        {
            // Set in the initializer, which runs before Created, so even the first calls have the
            // right name.
            recorder.Name = name;
            recorder.Act = act;
        });

    [Fact]
    public void Calls_come_in_order_and_only_while_the_object_is_active() => Run(() =>
    {
        var item = new SceneObject("item", root.Transform) { Active = false };
        var a = Add(item, "a");
        // An inactive object gets no call at all, not even Created.
        Stage.Frames();
        Expect("");
        item.Active = true;
        // Both calls come inside the setter; Started waits for the next frame, just before the
        // first update.
        Expect("a created, a on");
        Stage.Frames();
        Expect("a started, a update");
        a.Enabled = false;
        Stage.Frames();
        a.Enabled = true;
        Expect("a off, a on");
        root.Active = false;
        root.Active = true;
        Stage.Frames();
        // Switching the parent reaches the child, but Started is not called a second time.
        Expect("a off, a on, a update");
        item.Destroy();
        // Destroy turns the component off and ends Alive at once; Destroyed follows in the next
        // frame.
        Expect("a off");
        Assert.False(a.Alive());
        Stage.Frames();
        Expect("a destroyed");
        // Destroying again, in either way, must do nothing.
        item.Destroy();
        item.DestroyNow();
        Stage.Frames();
        Expect("");
    });

    [Fact]
    public void Destroyed_runs_on_the_parent_first_while_its_children_exist() => Run(() =>
    {
        var child = new SceneObject("child", root.Transform);
        var b = Add(child, "b");
        var seen = "";
        // Looks at the child from inside the parent's Destroyed. "child 1" shows that it is still
        // there and still attached.
        Add(root, "a", call => { if (call == "destroyed") seen = $"{b.Object.Name} {root.Transform.Children.Count}"; });
        root.DestroyNow();
        Expect("b created, b on, a created, a on, a off, b off, a destroyed, b destroyed");
        Assert.Equal("child 1", seen);
        Assert.Null(SceneObject.Find("child"));
        Assert.False(child.Transform.SetParent(null));
    });

    [Theory]
    [InlineData("created")]
    [InlineData("on")]
    [InlineData("started")]
    [InlineData("update")]
    public void An_object_may_destroy_itself_in_any_call(string at) => Run(() =>
    {
        var item = new SceneObject("item", root.Transform);
        Add(item, "a", call => { if (call == at) item.Destroy(); });
        Stage.Frames(2);
        var last = CallRecorder.Calls.IndexOf($"a {at}");
        // After the call in which the object destroys itself, no further update may come; for
        // "update" this means there is only one.
        Assert.DoesNotContain("a update", CallRecorder.Calls.Skip(last + 1));
        Assert.Equal("a destroyed", CallRecorder.Calls[^1]);
        Assert.Empty(root.Transform.Children);
        Assert.Equal(errorsBefore, Errors);
    });

    [Fact]
    public void A_component_that_throws_does_not_stop_the_next() => Run(() =>
    {
        LoggedErrors.Expect("InvalidOperationException");
        // Throws in every call of "a", and the update of "b" must come all the same.
        Add(root, "a", _ => throw new InvalidOperationException());
        Add(root, "b");
        Stage.Frames();
        Assert.Contains("b update", CallRecorder.Calls);
        root.DestroyNow();   // otherwise it would keep throwing in the next test
    });

    [Fact]
    public void Updates_run_in_creation_order_regardless_of_enabling_order() => Run(() =>
    {
        var a = Add(root, "a");
        Add(root, "b");
        a.Enabled = false;
        Stage.Frames();
        // Turned on after "b" has already run. If the order followed enabling, "a" would now come
        // last.
        a.Enabled = true;
        Stage.Frames();
        CallRecorder.Calls.Clear();
        Stage.Frames();
        Expect("a update, b update");
    });

    [Fact]
    public void No_component_updates_before_it_has_started() => Run(() =>
    {
        CallRecorder b = null!;
        // "a" turns "b" off before its turn to start, and "c" turns it on again in the same round.
        // "b" is then on but not started, and must not update in that state.
        Add(root, "a", call => { if (call == "started") b.Enabled = false; });
        b = Add(root, "b");
        Add(root, "c", call => { if (call == "started") b.Enabled = true; });
        Stage.Frames(2);
        // The lower bound matters: without it a missing start, with index -1, would pass as
        // earlier.
        Assert.True(CallRecorder.Calls.IndexOf("b started") is >= 0 and var start && start < CallRecorder.Calls.IndexOf("b update"));
    });

    [Fact]
    public void A_routine_that_destroys_its_object_is_not_resumed_and_cleans_up() => Run(() =>
    {
        var cleaned = false;
        var log = new List<string>();
        IEnumerator<Wait> Steps()
        {
            try
            {
                yield return Wait.Frame;
                // The routine runs on to its next yield, so "destroyed" is still logged, and only
                // the step after that is dropped. Disposing the iterator then runs the finally
                // block.
                root.Destroy();
                log.Add("destroyed");
                yield return Wait.Frame;
                log.Add("resumed");
            }
            finally { cleaned = true; }
        }
        var routine = Add(root, "a").Start(Steps());
        Stage.Frames(4);
        Assert.Equal(["destroyed"], log);
        Assert.True(routine.Ended && cleaned);
        Assert.Equal(errorsBefore, Errors);
    });

    [Fact]
    public void A_routine_ends_when_its_object_is_deactivated_but_not_when_its_component_is_disabled() => Run(() =>
    {
        var count = 0;
        IEnumerator<Wait> Steps() { while (true) { count++; yield return Wait.Frame; } }
        var a = Add(root, "a");
        a.Start(Steps());
        Stage.Frames(2);
        a.Enabled = false;
        Stage.Frames();
        // One step inside Start, two in the first frames and one while the component is disabled.
        Assert.Equal(4, count);
        root.Active = false;
        root.Active = true;
        Stage.Frames(2);
        // Activating again does not revive the routine, so the count stays 4.
        Assert.Equal(4, count);
    });

    [Fact]
    public void Routines_wait_for_frames_time_conditions_and_each_other() => Run(() =>
    {
        LoggedErrors.Expect("FormatException");
        var log = new List<string>();
        IEnumerator<Wait> Inner()
        {
            log.Add("first");   // runs inside Start
            yield return Wait.FrameEnd;
            log.Add("end");
            yield return Wait.Seconds(0.04);
            log.Add("seconds");
        }
        IEnumerator<Wait> Outer(Routine inner)
        {
            yield return Wait.For(inner);
            log.Add("after");
            // An exception in the condition is logged and ends the routine, so "never" is not
            // reached.
            yield return Wait.Until(() => throw new FormatException());
            log.Add("never");
        }
        var a = Add(root, "a");
        var inner = a.Start(Inner());
        var outer = a.Start(Outer(inner));
        Assert.Equal(["first"], log);
        Stage.Frames();
        Assert.Equal(["first", "end"], log);
        Stage.Frames(2);
        // 0.04 seconds are more than two frames of about 1/60 second, so Inner is still waiting.
        Assert.Equal(2, log.Count);
        Stage.Frames(4);
        Assert.Equal(["first", "end", "seconds", "after"], log);
        Assert.True(outer.Ended);
    });

    [Fact]
    public void Tweens_reach_exactly_one_then_report_and_stop_with_their_target() => Run(() =>
    {
        var item = new SceneObject("item", root.Transform);
        var values = new List<float>();
        var done = 0;
        Tween.Run(item, 0.05, values.Add, done: () => done++);
        Stage.Frames(10);
        Assert.Equal(1, values[^1]);
        Assert.Equal(1, done);
        // Equal to its own sorted list without duplicates, so the values rise with each step and 1
        // is reported once.
        Assert.Equal(values.Order().Distinct(), values);

        Tween.Run(item, 0, values.Add, done: () => done++);
        // With no duration the tween finishes inside Run, so no frame is needed.
        Assert.Equal(2, done);

        // This tween and the next are ended from inside their own step, by destroying or stopping
        // the target. Neither may report, so done stays 2 even after 90 frames, longer than both
        // would last.
        Tween.Run(item, 1, _ => item.Destroy(), done: () => done++);
        Tween.Run(root, 0.01, _ => Tween.Stop(root), done: () => done++);
        Stage.Frames(90);
        Assert.Equal(2, done);
        Assert.Equal(errorsBefore, Errors);
    });

    [Fact]
    public void A_stall_does_not_use_up_the_time_of_a_tween() => Run(() =>
    {
        var values = new List<float>();
        Tween.Run(root, 1, values.Add, delay: 1);
        // A single step of 20 seconds would cover delay and tween together if it counted in full.
        Loop.Step(20);
        Assert.Empty(values);
        // About one second, which brings the tween to the end of its delay or near it.
        Stage.Frames(60);
        Loop.Step(20);
        // The second stall must move it only a little. Reading the last value also fails if the
        // tween has not begun.
        Assert.InRange(values[^1], 0.01f, 0.5f);
    });

    [Fact]
    public void Lookups_skip_destroyed_and_inactive_objects() => Run(() =>
    {
        var a = new SceneObject("a", root.Transform);
        var b = new SceneObject("b", a.Transform) { Active = false };
        var hidden = Add(b, "hidden");
        Assert.Null(root.Below<CallRecorder>());
        Assert.Same(hidden, root.Below<CallRecorder>(hidden: true));
        // A path finds inactive objects without being asked to.
        Assert.Same(b.Transform, root.Transform.Child("a/b"));
        // The search upwards starts at the object itself and also takes an interface.
        Assert.Same(hidden, b.Above<IUpdate>());
        // The lookups below must miss "a" and everything under it at once, with no frame in
        // between.
        a.Destroy();
        Assert.Null(root.Below<CallRecorder>(hidden: true));
        Assert.Null(root.Transform.Child("a/b"));
        Assert.DoesNotContain(hidden, SceneObject.All<CallRecorder>(hidden: true));
        Assert.False(hidden.Alive());
    });

    [Fact]
    public void Owned_parts_are_disposed_in_reverse_order_even_if_one_throws() => Run(() =>
    {
        LoggedErrors.Expect("on purpose");
        var disposed = new List<string>();
        // The object is never active, and its parts must be disposed all the same.
        var owner = new SceneObject { Active = false }.Add<SceneTests.Waiter>();
        owner.Own(new Resource(() => disposed.Add("first")));
        owner.Own(new Resource(static () => throw new InvalidOperationException("on purpose")));
        owner.Own(new Resource(() => disposed.Add("last")));
        owner.Object.DestroyNow();
        // The owner is already gone, so the part is disposed immediately, which puts it last in
        // the list.
        owner.Own(new Resource(() => disposed.Add("too late")));
        Assert.Equal(["last", "first", "too late"], disposed);
    });

    [Fact]
    public void What_an_initializer_adds_to_its_object_comes_alive_afterwards() => Run(() =>
    {
        CallRecorder? sibling = null;
        CallRecorder? child = null;
        root.Add<CallRecorder>(_ =>
        {
            // Both are added while the outer Add is still running its initializer. They must be on
            // by the time it returns.
            sibling = root.Add<CallRecorder>();
            child = new SceneObject("child", root.Transform).Add<CallRecorder>();
        });
        Assert.True(sibling!.IsOn);
        Assert.True(child!.IsOn);
    });
}
