using Xunit;

namespace Tovix.Platform.Tests;

/// <summary>Writes down every call it gets.</summary>
public class Witness : Component, IUpdate
{
    public static readonly List<string> Calls = [];
    public string Name = "a";
    public Action<string>? Act;

    protected override void Created() => Note("created");
    protected override void Started() => Note("started");
    protected override void TurnedOn() => Note("on");
    protected override void TurnedOff() => Note("off");
    protected override void Destroyed() => Note("destroyed");
    void IUpdate.Update(in Frame frame) => Note("update");

    void Note(string call)
    {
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
        Log.Flush();
        errorsBefore = Errors;
        Witness.Calls.Clear();
        root = new("root");
        test();
    });

    static void Expect(string calls)
    {
        Assert.Equal(calls, string.Join(", ", Witness.Calls));
        Witness.Calls.Clear();
    }

    Witness Add(SceneObject to, string name, Action<string>? act = null) =>
        to.Add<Witness>(w => (w.Name, w.Act) = (name, act));

    [Fact]
    public void Calls_come_in_order_and_only_while_the_object_is_active() => Run(() =>
    {
        var item = new SceneObject("item", root.Transform) { Active = false };
        var a = Add(item, "a");
        Stage.Frames();
        Expect("");
        item.Active = true;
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
        Expect("a off, a on, a update");
        item.Destroy();
        Expect("a off");
        Assert.False(a.Alive());
        Stage.Frames();
        Expect("a destroyed");
        item.Destroy();
        item.DestroyNow();
        Stage.Frames();
        Expect("");
    });

    [Fact]
    public void Destroyed_runs_parent_first_with_the_children_still_whole() => Run(() =>
    {
        var child = new SceneObject("child", root.Transform);
        var b = Add(child, "b");
        var seen = "";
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
        var last = Witness.Calls.IndexOf($"a {at}");
        Assert.DoesNotContain("a update", Witness.Calls.Skip(last + 1));
        Assert.Equal("a destroyed", Witness.Calls[^1]);
        Assert.Empty(root.Transform.Children);
        Assert.Equal(errorsBefore, Errors);
    });

    [Fact]
    public void A_failing_component_does_not_keep_the_next_from_its_turn() => Run(() =>
    {
        LoggedErrors.Expect("InvalidOperationException");
        Add(root, "a", _ => throw new InvalidOperationException());
        Add(root, "b");
        Stage.Frames();
        Assert.Contains("b update", Witness.Calls);
        root.DestroyNow();   // or it would go on throwing in the next test
    });

    [Fact]
    public void Updates_run_in_the_order_of_creation_whoever_was_switched_on_last() => Run(() =>
    {
        var a = Add(root, "a");
        Add(root, "b");
        a.Enabled = false;
        Stage.Frames();
        a.Enabled = true;
        Stage.Frames();
        Witness.Calls.Clear();
        Stage.Frames();
        Expect("a update, b update");
    });

    [Fact]
    public void Nobody_updates_before_its_start() => Run(() =>
    {
        Witness b = null!;
        Add(root, "a", call => { if (call == "started") b.Enabled = false; });
        b = Add(root, "b");
        Add(root, "c", call => { if (call == "started") b.Enabled = true; });
        Stage.Frames(2);
        Assert.True(Witness.Calls.IndexOf("b started") is >= 0 and var start && start < Witness.Calls.IndexOf("b update"));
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
    public void A_routine_ends_with_its_objects_activity_but_not_with_its_components_switch() => Run(() =>
    {
        var count = 0;
        IEnumerator<Wait> Steps() { while (true) { count++; yield return Wait.Frame; } }
        var a = Add(root, "a");
        a.Start(Steps());
        Stage.Frames(2);
        a.Enabled = false;
        Stage.Frames();
        Assert.Equal(4, count);
        root.Active = false;
        root.Active = true;
        Stage.Frames(2);
        Assert.Equal(4, count);
    });

    [Fact]
    public void Routines_wait_for_frames_time_tests_and_each_other() => Run(() =>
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
        Assert.Equal(values.Order().Distinct(), values);

        Tween.Run(item, 0, values.Add, done: () => done++);
        Assert.Equal(2, done);

        Tween.Run(item, 1, _ => item.Destroy(), done: () => done++);
        Tween.Run(root, 0.01, _ => Tween.Stop(root), done: () => done++);
        Stage.Frames(90);
        Assert.Equal(2, done);
        Assert.Equal(errorsBefore, Errors);
    });

    [Fact]
    public void Lookups_pass_over_what_is_destroyed_or_hidden() => Run(() =>
    {
        var a = new SceneObject("a", root.Transform);
        var b = new SceneObject("b", a.Transform) { Active = false };
        var hidden = Add(b, "hidden");
        Assert.Null(root.Below<Witness>());
        Assert.Same(hidden, root.Below<Witness>(hidden: true));
        Assert.Same(b.Transform, root.Transform.Child("a/b"));
        Assert.Same(hidden, b.Above<IUpdate>());
        a.Destroy();
        Assert.Null(root.Below<Witness>(hidden: true));
        Assert.Null(root.Transform.Child("a/b"));
        Assert.DoesNotContain(hidden, SceneObject.All<Witness>(hidden: true));
        Assert.False(hidden.Alive());
    });

    [Fact]
    public void Owned_parts_are_disposed_in_reverse_order_even_if_one_throws() => Run(() =>
    {
        LoggedErrors.Expect("on purpose");
        var disposed = new List<string>();
        var owner = new SceneObject { Active = false }.Add<SceneTests.Waiter>();
        owner.Own(new Resource(() => disposed.Add("first")));
        owner.Own(new Resource(static () => throw new InvalidOperationException("on purpose")));
        owner.Own(new Resource(() => disposed.Add("last")));
        owner.Object.DestroyNow();
        owner.Own(new Resource(() => disposed.Add("too late")));
        Assert.Equal(["last", "first", "too late"], disposed);
    });
}
