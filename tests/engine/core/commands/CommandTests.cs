/*
 * Sends commands into the running engine and checks which handlers run, in what order, and what is
 * answered. A command enters through Send or NativeBridge.RecvProtocal, its handlers run while
 * Frames advances the engine, and WaitFor picks up a reply. Handlers are registered on the
 * NativeBridgeCom singleton, so a test that adds some takes them off again, by hand or by
 * destroying the component that owns them.
 */
using Google.Protobuf;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

/// <summary>Uses KeyFrame and RemoveGroup, which no service handles.</summary>
public sealed class CommandTests : EngineTest
{
    [Fact]
    public void Services_are_created_in_a_fixed_order() => Run(() =>
    {
        var services = World.Get.Object.Components.Select(c => c.GetType().Name).Where(n => n.EndsWith("Com"));
        // The line breaks become spaces before the split, so the names form one sequence and a
        // service that is moved, added or dropped fails the test.
        Assert.Equal("""
            NativeBridgeCom InputCom SceneCom LayerCom PaintingCom AssetsCom ArchiveCom CameraCom ModelSublineCom OptModelIkCom
            OperStackCom ObjSelectCom GlobalTimeCom LightCom ConstraintCom AdsorbCom ResCom LocatorCom PathCom Note3DCom BoundBoxCom
            RelationCom GroupCom ChannelBoxCom DisplayLayerCom ModelRangeSublineCom IKFKControlCom PreferenceSettingCom MaterialCom
            AICom PropCom TimeLineCom EngineChangeCom
            """.ReplaceLineEndings(" ").Split(' '), services);
        // A second service of a type that exists already is refused with null.
        Assert.Null(World.Get.AddSingleton<SceneCom>());
    });

    [Fact]
    public void Empty_asset_list_is_answered_as_loaded() => Run(() =>
    {
        Send(Method.LoadAsset, new LoadAsset());
        Assert.Equal(0, WaitFor<LoadAssetFinished>(Method.LoadAssetFinished).ErrCode);
    });

    [Fact]
    public void Handlers_run_in_order_and_one_that_throws_does_not_stop_the_rest() => Run(() =>
    {
        LoggedErrors.Expect("on purpose");
        var calls = new List<string>();
        Action<KeyFrame> first = k => calls.Add($"first {k.Index}");
        Action<KeyFrame> failing = _ => throw new InvalidOperationException("on purpose");
        Action<KeyFrame> last = k => calls.Add($"last {k.Index}");
        // `last` is registered twice on purpose: it then runs twice for each command.
        foreach (var handler in new[] { first, failing, last, last }) NativeBridgeCom.Get.On(Method.KeyFrame, handler);

        Send(Method.KeyFrame, new KeyFrame { Index = 1 });
        Send(Method.KeyFrame, new KeyFrame { Index = 2 });
        Frames();
        Assert.Equal(["first 1", "last 1", "last 1", "first 2", "last 2", "last 2"], calls);

        calls.Clear();
        // One removal takes out both registrations of `last`, so only "first 3" is heard below.
        // EventManager.RemoveEventListener differs: it takes out one registration at a time.
        foreach (var handler in new[] { failing, last }) NativeBridgeCom.Get.RemoveCmdEventListener(Method.KeyFrame, handler);
        Send(Method.KeyFrame, new KeyFrame { Index = 3 });
        Frames();
        Assert.Equal(["first 3"], calls);
        NativeBridgeCom.Get.RemoveCmdEventListener(Method.KeyFrame, first);
    });

    [Fact]
    public void Changes_made_during_dispatch_take_effect_at_the_right_time() => Run(() =>
    {
        var calls = new List<string>();
        Action late = () => calls.Add("late"), removed = () => calls.Add("removed"), changing = null!;
        changing = () =>
        {
            calls.Add("changing");
            // On the second run calls already holds two entries. Without this return each run
            // would send another command and register `late` again.
            if (calls.Count > 1) return;
            NativeBridgeCom.Get.On(Method.RemoveGroup, late);                      // from the next command on
            NativeBridgeCom.Get.RemoveCmdEventListener(Method.RemoveGroup, removed);  // at once
            Send(Method.RemoveGroup);                                 // in the next frame
        };
        NativeBridgeCom.Get.On(Method.RemoveGroup, changing);
        NativeBridgeCom.Get.On(Method.RemoveGroup, removed);
        Send(Method.RemoveGroup);
        Frames();
        // `removed` was taken off before its turn came, and `late` and the nested command both
        // wait.
        Assert.Equal(["changing"], calls);
        Frames();
        Assert.Equal(["changing", "changing", "late"], calls);
        foreach (var handler in new[] { late, changing }) NativeBridgeCom.Get.RemoveCmdEventListener(Method.RemoveGroup, handler);
    });

    sealed class Listener : Component
    {
        public int Calls;

        protected override void Created()
        {
            var step = 1;   // a captured local: the handler is then not a method of the component
            // The delegate's target is the closure, not this component, so the owner has to be
            // passed for Destroy to find the handler.
            NativeBridgeCom.Get.On(Method.RemoveGroup, () => Calls += step, owner: this);
        }
    }

    [Fact]
    public void Handlers_are_removed_with_their_component() => Run(() =>
    {
        var listener = new SceneObject("listener").Add<Listener>();
        Send(Method.RemoveGroup);
        Frames();
        listener.Object.Destroy();
        Send(Method.RemoveGroup);
        Frames();
        Assert.Equal(1, listener.Calls);
    });

    [Fact]
    public void A_missing_payload_is_empty_and_one_of_another_type_is_ignored() => Run(() =>
    {
        LoggedErrors.Expect("in place of KeyFrame");
        var calls = 0;
        Action<KeyFrame> handler = _ => calls++;
        NativeBridgeCom.Get.On(Method.KeyFrame, handler);
        // Of the three commands, the first reaches the handler with an empty KeyFrame, the second
        // is logged and dropped, and the third arrives normally: 2 calls.
        Send(Method.KeyFrame);
        Send(Method.KeyFrame, new LoadAsset());
        Send(Method.KeyFrame, new KeyFrame());
        Frames();
        Assert.Equal(2, calls);
        NativeBridgeCom.Get.RemoveCmdEventListener(Method.KeyFrame, handler);
    });

    [Fact]
    public void Nothing_is_created_or_saved_before_the_first_scene() =>
        Run(static () => Assert.Equal((0, 1), (NodesBeforeAnyScene, SaveBeforeAnyScene)));

    [Fact]
    public void A_load_that_would_lose_work_is_refused_with_its_own_reason() => Run(static () =>
    {
        var mayDiscard = ArchiveCom.Get.MayDiscard;
        // The callback can only answer yes or no. The reason travels through the log: the text of
        // the warning comes back as Error in the reply.
        ArchiveCom.Get.MayDiscard = static () =>
        {
            Log.Warn("The disk is full");
            return false;
        };
        Send(Method.LoadTovixScene);
        Assert.Equal("The disk is full", WaitFor<LoadTovixScene>(Method.LoadTovixSceneFinished).Error);
        // ArchiveCom is shared, so the previous callback is put back.
        ArchiveCom.Get.MayDiscard = mayDiscard;
    });

    [Fact]
    public void Malformed_command_bytes_are_refused() => Run(() =>
    {
        // The exception reaches the caller of RecvProtocal itself. The valid command that follows
        // shows that the bridge still answers.
        Assert.Throws<InvalidProtocolBufferException>(() => NativeBridge.RecvProtocal([0xFF, 0xFF, 0x01]));
        Frames();
        Send(Method.LoadAsset, new LoadAsset());
        WaitFor(Method.LoadAssetFinished);
    });

    [Fact]
    public void A_burst_of_unknown_commands_leaks_no_memory() => Run(() =>
    {
        var bytes = new Command { Main = (Method)86 }.ToByteArray();
        var before = GC.GetTotalMemory(true);
        for (var i = 0; i < 100_000; i++) NativeBridge.RecvProtocal(bytes);
        Frames();
        Log.Flush();
        // Only growth is limited, to 20 bytes for each of the 100,000 commands; a heap that shrank
        // passes too.
        Assert.InRange(GC.GetTotalMemory(true) - before, long.MinValue, 2_000_000);
    });
}
