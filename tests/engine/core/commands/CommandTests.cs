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
    static NativeBridgeCom Bridge => NativeBridgeCom.Get;

    [Fact]
    public void Services_stand_in_their_order() => Run(() =>
    {
        var services = World.Get.Object.Components.Select(c => c.GetType().Name).Where(n => n.EndsWith("Com"));
        Assert.Equal("""
            NativeBridgeCom InputCom SceneCom LayerCom PaintingCom AssetsCom ArchiveCom CameraCom ModelSublineCom OptModelIkCom
            OperStackCom ObjSelectCom GlobalTimeCom LightCom ConstraintCom AdsorbCom ResCom LocatorCom PathCom Note3DCom BoundBoxCom
            RelationCom GroupCom ChannelBoxCom DisplayLayerCom ModelRangeSublineCom IKFKControlCom PreferenceSettingCom MaterialCom
            AICom PropCom TimeLineCom
            """.ReplaceLineEndings(" ").Split(' '), services);
        Assert.Null(World.Get.AddSingleton<SceneCom>());
    });

    [Fact]
    public void Empty_asset_list_is_answered_as_loaded() => Run(() =>
    {
        Send(Method.LoadAsset, new LoadAsset());
        Assert.Equal(0, WaitFor<LoadAssetFinished>(Method.LoadAssetFinished).ErrCode);
    });

    [Fact]
    public void Handlers_run_in_their_order_and_one_that_fails_hinders_nobody() => Run(() =>
    {
        LoggedErrors.Expect("on purpose");
        var calls = new List<string>();
        Action<KeyFrame> first = k => calls.Add($"first {k.Index}");
        Action<KeyFrame> failing = _ => throw new InvalidOperationException("on purpose");
        Action<KeyFrame> last = k => calls.Add($"last {k.Index}");
        foreach (var handler in new[] { first, failing, last, last }) Bridge.On(Method.KeyFrame, handler);

        Send(Method.KeyFrame, new KeyFrame { Index = 1 });
        Send(Method.KeyFrame, new KeyFrame { Index = 2 });
        Frames();
        Assert.Equal(["first 1", "last 1", "last 1", "first 2", "last 2", "last 2"], calls);

        calls.Clear();
        foreach (var handler in new[] { failing, last }) Bridge.RemoveCmdEventListener(Method.KeyFrame, handler);
        Send(Method.KeyFrame, new KeyFrame { Index = 3 });
        Frames();
        Assert.Equal(["first 3"], calls);
        Bridge.RemoveCmdEventListener(Method.KeyFrame, first);
    });

    [Fact]
    public void What_a_handler_changes_acts_at_the_right_moment() => Run(() =>
    {
        var calls = new List<string>();
        Action late = () => calls.Add("late"), gone = () => calls.Add("gone"), changing = null!;
        changing = () =>
        {
            calls.Add("changing");
            if (calls.Count > 1) return;
            Bridge.On(Method.RemoveGroup, late);                      // from the next command on
            Bridge.RemoveCmdEventListener(Method.RemoveGroup, gone);  // at once
            Send(Method.RemoveGroup);                                 // in the next frame
        };
        Bridge.On(Method.RemoveGroup, changing);
        Bridge.On(Method.RemoveGroup, gone);
        Send(Method.RemoveGroup);
        Frames();
        Assert.Equal(["changing"], calls);
        Frames();
        Assert.Equal(["changing", "changing", "late"], calls);
        foreach (var handler in new[] { late, changing }) Bridge.RemoveCmdEventListener(Method.RemoveGroup, handler);
    });

    sealed class Listener : Component
    {
        public int Calls;

        protected override void Created()
        {
            var step = 1;   // a captured local: the handler is then not a method of the component
            Bridge.On(Method.RemoveGroup, () => Calls += step, owner: this);
        }
    }

    [Fact]
    public void Handlers_of_a_component_go_with_it() => Run(() =>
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
    public void Commands_without_their_record_are_ignored() => Run(() =>
    {
        LoggedErrors.Expect("without its KeyFrame", "in place of KeyFrame");
        var calls = 0;
        Action<KeyFrame> handler = _ => calls++;
        Bridge.On(Method.KeyFrame, handler);
        Send(Method.KeyFrame);
        Send(Method.KeyFrame, new LoadAsset());
        Send(Method.KeyFrame, new KeyFrame());
        Frames();
        Assert.Equal(1, calls);
        Bridge.RemoveCmdEventListener(Method.KeyFrame, handler);
    });

    [Fact]
    public void Nothing_is_made_or_saved_before_any_scene_stands() => Run(static () => Assert.Equal((0, 1), (NodesBeforeAnyScene, SaveBeforeAnyScene)));

    [Fact]
    public void Bytes_that_are_no_command_are_refused() => Run(() =>
    {
        Assert.Throws<InvalidProtocolBufferException>(() => NativeBridge.RecvProtocal([0xFF, 0xFF, 0x01]));
        Frames();
        Send(Method.LoadAsset, new LoadAsset());
        WaitFor(Method.LoadAssetFinished);
    });

    [Fact]
    public void A_flood_of_unknown_commands_passes_and_its_memory_returns() => Run(() =>
    {
        var bytes = new Command { Main = (Method)86 }.ToByteArray();
        var before = GC.GetTotalMemory(true);
        for (var i = 0; i < 100_000; i++) NativeBridge.RecvProtocal(bytes);
        Frames();
        Log.Flush();
        Assert.InRange(GC.GetTotalMemory(true) - before, long.MinValue, 2_000_000);
    });
}
