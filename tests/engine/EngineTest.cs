using System.Numerics;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Native;
using Xunit;

namespace Tovix.Tests;

/// <summary>
/// The base class for tests that send commands to the running engine. The engine starts once, offscreen, and every test gets an
/// empty scene. Pass the test body to <see cref="Run"/>, which executes it on the frame thread.
/// </summary>
public abstract class EngineTest
{
    const int TimeoutFrames = 600;

    sealed class Host : IHost
    {
        public readonly List<Command> Received = [];
        public void Receive(byte[] command) => Received.Add(Command.Parser.ParseFrom(command));
    }

    static EngineTest()
    {
        Stage.KeepsPersistent = true;
        Stage.Cleared += HideInterface;
        Stage.Cleared += static () => Tovix3TestCom.Get?.DestroyNow();
    }

    // A fixed low quality is fast and independent of timing. Tests that inspect pixels switch to Quality.Still.
    static readonly Quality coarse = Quality.Moving with { ShadowMap = 256, Scale = 0.25f };

    static readonly Host host = new();
    static bool started;

    /// <summary>Recorded once at startup, by sending commands before any scene is loaded.</summary>
    protected static int NodesBeforeAnyScene { get; private set; }
    protected static int SaveBeforeAnyScene { get; private set; }

    /// <summary>All commands that the engine has sent to the host since the test began.</summary>
    protected static List<Command> Received => host.Received;

    protected static void Run(Action test) => Stage.Run(() =>
    {
        if (!started)
        {
            started = true;
            Engine.Start(host);
            WaitFor(Method.InitComplete);
            Send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" });
            Frames();
            Send(Method.SaveTovixScene, new SaveTovixScene { Path = Path.Combine(Path.GetTempPath(), Path.GetRandomFileName()) });
            SaveBeforeAnyScene = WaitFor<SaveTovixSceneDone>(Method.SaveTovixSceneDone).ErrCode;
            NodesBeforeAnyScene = VuVOD.Ring.Get.GetGoEntities<ArchiveBase>().Count();
            // The UI is created for all tests, as in the real program. Creating it on demand would make tests depend on their order.
            new SceneObject("client") { Persistent = true }.Add<GameControl>();
            Frames(2);
            HideInterface();
        }
        Quality.Fixed = coarse;
        Received.Clear();
        Send(Method.LoadTovixScene, new LoadTovixScene { ArchiveUUID = "test" });
        WaitFor(Method.LoadTovixSceneFinished);
        LookThroughWorkingCamera();
        Frames(1);
        Received.Clear();
        test();
    });

    /// <summary>Shows the free view, or the picture of a shot camera.</summary>
    protected static void LookThrough(int camera)
    {
        var mode = camera == 0 ? SetViewMode.Types.ViewMode.Default : SetViewMode.Types.ViewMode.Camera;
        if (LayerCom.Get.curViewMode != mode)
            Send(Method.SetViewMode, new SetViewMode
            {
                Mode = mode,
                MixedStartPos = new(),
                MixedViewSize = new() { Width = Screen.Size.X, Height = Screen.Size.Y },
            });
        Send(Method.SetCamera, new SetCamera { Id = $"c_{camera}" });
        Frames();
    }

    // After a load no camera is active, and a new camera hides the sky behind a grey background.
    static void LookThroughWorkingCamera()
    {
        LookThrough(0);
        const EditCameraNode.Types.CameraType Current = EditCameraNode.Types.CameraType.CurUse;
        Send(Method.EditCameraNode, new EditCameraNode { CType = Current, OperType = EditCameraNode.Types.OperType.SetIsShowBg });
        Send(Method.EditCameraNode,
            new EditCameraNode { CType = Current, OperType = EditCameraNode.Types.OperType.SetIsShowGrid, OptBool = true });
    }

    protected static void Frames(int count = 1) => Stage.Frames(count);

    protected static void Near(Vector3 expected, Vector3 actual, float tolerance = 1e-3f) =>
        Assert.True(Vector3.Distance(expected, actual) <= tolerance, $"expected {expected}, actual {actual}");

    /// <summary>Compares positions in pixels.</summary>
    protected static void Near(Vector2 expected, Vector2 actual, float tolerance = 0.5f) =>
        Assert.True(Vector2.Distance(expected, actual) <= tolerance, $"expected {expected}, actual {actual}");

    /// <summary>Adds the harness for this test. Unlike the program's host, the test's does not pass it the engine's commands.</summary>
    protected static Tovix3TestCom StartHarness() => VuVOD.World.Get.AddSingleton<Tovix3TestCom>()!;

    /// <summary>Shows all menus and panels. They run in every test, but are hidden unless the test calls this.</summary>
    protected static void StartInterface()
    {
        SceneObject.All<NewRuruzAdiView>(hidden: true).ForEach(static v => v.OnShow());
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, false);
        EventManager.Post(UIEvent.MAIN_UI_ON_SWITCH_CHANGE, true);
        EventManager.Post(UIEvent.MAIN_UI_ON_FLOAT_SWITCH_CHANGE, true);
        Frames(2);
        // Let the feedback messages queued by earlier tests expire; each is shown for three seconds.
        var reports = Assert.Single(SceneObject.All<CommandFeedBack>()).Object;
        for (var i = 0; i < TimeoutFrames && reports.Below<Label>() is { Text: not "" }; i++) Loop.Step(0.1);
    }

    // Otherwise a press in the viewport could hit a panel that an earlier test left open.
    static void HideInterface()
    {
        if (!started) return;
        EventManager.Tips("");
        foreach (var layer in LayerModel.Canvas.Transform.Children)
            foreach (var view in layer.Children) view.Object.Active = false;
    }

    /// <summary>Sends a command as a host would. It takes effect in the next frame.</summary>
    protected static void Send(Method method, IMessage? record = null)
    {
        var command = new Command { Main = method };
        if (record != null) command.Details = Any.Pack(record);
        NativeBridge.RecvProtocal(command.ToByteArray());
    }

    /// <summary>Sends a command as a click does. It takes effect in the next frame.</summary>
    protected static void SendByPerson(Method method, IMessage? record = null) => NativeBridge.Send(method, record);

    /// <summary>Moves only the pivot, as the gizmo does while 调整轴心 is on.</summary>
    protected static void DragPivot(Transform target, Vector3 delta)
    {
        var gizmo = ModelSublineCom.Get;
        gizmo.isChangeAxis = true;
        gizmo.onStartOpt!(target);
        target.Position += delta;
        gizmo.onInOpt!(target, delta);
        gizmo.isChangeAxis = false;
    }

    protected static void Undo() => StepHistory(OperHistory.Types.OperType.Last);
    protected static void Redo() => StepHistory(OperHistory.Types.OperType.Next);

    static void StepHistory(OperHistory.Types.OperType direction)
    {
        Send(Method.OperHistory, new OperHistory { OperType = direction });
        Frames(5);
    }

    /// <summary>Steps frames until the engine has sent that method. A reply received before the call counts too.</summary>
    protected static Command WaitFor(Method method)
    {
        for (var i = 0; i < TimeoutFrames; i++)
        {
            if (Received.Find(c => c.Main == method) is { } answer) return answer;
            Frames();
        }
        throw new Xunit.Sdk.XunitException($"No answer {method}. Received: {string.Join(", ", Received.Select(c => c.Main))}");
    }

    protected static T WaitFor<T>(Method method) where T : IMessage<T>, new() => WaitFor(method).Details.Unpack<T>();

    /// <summary>Sends a command and returns the next reply with the same method.</summary>
    protected static T Ask<T>(Method method, T record) where T : IMessage<T>, new()
    {
        Received.RemoveAll(c => c.Main == method);
        Send(method, record);
        return WaitFor<T>(method);
    }
}
