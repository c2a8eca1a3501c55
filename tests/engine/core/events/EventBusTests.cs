using RuruzAdi;
using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class EventBusTests : EngineTest
{
    static int tests;
    readonly string Key = $"EventBusTests {Interlocked.Increment(ref tests)}";
    readonly List<string> calls = [];

    void Listen(Delegate handler) => EventManager.AddEventListener(Key, handler);

    void A() => calls.Add("A");
    void B() => calls.Add("B");

    [Fact]
    public void Listeners_run_in_their_order_and_the_latest_registration_goes_first()
    {
        EventManager.Post(Key);   // nobody listens: fine
        Listen(A);
        Listen(B);
        Listen(A);
        EventManager.Post(Key);
        Assert.Equal(["A", "B", "A"], calls);
        calls.Clear();
        EventManager.RemoveEventListener(Key, A);
        EventManager.Post(Key);
        Assert.Equal(["A", "B"], calls);
    }

    [Fact]
    public void Changes_during_a_post_act_from_the_next_one_on()
    {
        void First()
        {
            calls.Add("first");
            EventManager.RemoveEventListener(Key, First);
            EventManager.RemoveEventListener(Key, B);
            Listen(A);
        }
        Listen(First);
        Listen(B);
        EventManager.Post(Key);
        Assert.Equal(["first", "B"], calls);
        EventManager.Post(Key);
        Assert.Equal(["first", "B", "A"], calls);
    }

    [Fact]
    public void Types_have_to_match()
    {
        Listen((bool on, object text) => calls.Add($"{on} {text}"));
        EventManager.Post(Key, true, "text");
        Assert.Equal(["True text"], calls);
        Assert.Throws<EventException>(() => EventManager.Post(Key, 1, "text"));
        Assert.Throws<EventException>(() => EventManager.Post(Key));
        Assert.Throws<EventException>(() => EventManager.AddEventListener(Key, (int _) => { }));
        Assert.Throws<EventException>(() => EventManager.RemoveEventListener(Key, A));
        EventManager.Post(Key, false, "still there");
        Assert.Equal(2, calls.Count);
    }

    [Fact]
    public void One_that_fails_hinders_nobody()
    {
        LoggedErrors.Expect("on purpose");
        static void Fail() => throw new InvalidOperationException("on purpose");
        Listen(Fail);
        Listen(A);
        EventManager.Post(Key);
        Assert.Equal(["A"], calls);
    }

    sealed class View : Component
    {
        public int Heard;
        public void Hear() => Heard++;
    }

    [Fact]
    public void A_destroyed_view_hears_nothing_more() => Run(() =>
    {
        var view = new SceneObject().Add<View>();
        Listen(view.Hear);
        EventManager.Post(Key);
        view.Object.Destroy();
        EventManager.Post(Key);
        Assert.Equal(1, view.Heard);
        Listen((int _) => calls.Add("other types"));   // the key is free again
    });
}
