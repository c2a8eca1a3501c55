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
    static NativeBridgeCom Bridge => World.Com<NativeBridgeCom>();

    [Fact]
    public void ServicesStandInTheirOrder() => Run(() =>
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
    public void EmptyAssetListIsAnsweredAsLoaded() => Run(() =>
    {
        Send(Method.LoadAsset, new LoadAsset());
        Assert.Equal(0, WaitFor<LoadAssetFinished>(Method.LoadAssetFinished).ErrCode);
    });

    [Fact]
    public void HandlersRunInTheirOrderAndOneThatFailsHindersNobody() => Run(() =>
    {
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
    public void WhatAHandlerChangesActsAtTheRightMoment() => Run(() =>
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
        public void Hear() => Calls++;
        protected override void Created() => Bridge.On(Method.RemoveGroup, Hear);
    }

    [Fact]
    public void HandlersOfAComponentGoWithIt() => Run(() =>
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
    public void CommandsWithoutTheirRecordAreIgnored() => Run(() =>
    {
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
    public void NothingIsMadeOrSavedBeforeAnySceneStands() => Run(static () => Assert.Equal((0, 1), (NodesBeforeAnyScene, SaveBeforeAnyScene)));

    [Fact]
    public void BytesThatAreNoCommandAreRefused() => Run(() =>
    {
        Assert.Throws<InvalidProtocolBufferException>(() => NativeBridge.RecvProtocal([0xFF, 0xFF, 0x01]));
        Frames();
        Send(Method.LoadAsset, new LoadAsset());
        WaitFor(Method.LoadAssetFinished);
    });

    [Fact]
    public void AFloodOfUnknownCommandsPassesAndItsMemoryReturns() => Run(() =>
    {
        var bytes = new Command { Main = (Method)86 }.ToByteArray();
        var before = GC.GetTotalMemory(true);
        for (var i = 0; i < 100_000; i++) NativeBridge.RecvProtocal(bytes);
        Frames();
        Log.Flush();
        Assert.InRange(GC.GetTotalMemory(true) - before, long.MinValue, 2_000_000);
    });
}
