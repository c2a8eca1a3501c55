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
/// Base of tests that talk to the running program. It is started once, offscreen; every test begins with an empty scene.
/// The test's body goes into <see cref="Run"/>, which brings it to the frame's thread.
/// </summary>
public abstract class EngineTest
{
    const int Patience = 600;   // frames until an answer counts as missing

    sealed class Host : IHost
    {
        public readonly List<Command> Heard = [];
        public void Receive(byte[] command) => Heard.Add(Command.Parser.ParseFrom(command));
    }

    static EngineTest()
    {
        Stage.KeepsPersistent = true;
        Stage.Cleared += HideInterface;
    }

    // Fixed, or time would decide. A test that looks at the picture asks for Still.
    static readonly Quality coarse = Quality.Moving with { ShadowMap = 256, Scale = 0.25f };

    static readonly Host host = new();
    static bool started;

    /// <summary>Of a host that does not wait until a scene stands.</summary>
    protected static int NodesBeforeAnyScene { get; private set; }
    protected static int SaveBeforeAnyScene { get; private set; }

    /// <summary>All that the program said since the test began.</summary>
    protected static List<Command> Heard => host.Heard;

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
            // For all tests, as in the program: otherwise their order would decide who hears their events and lies over their view.
            new SceneObject("client") { Persistent = true }.Add<GameControl>();
            Frames(2);
            HideInterface();
        }
        Quality.Fixed = coarse;
        Heard.Clear();
        Send(Method.LoadTovixScene, new LoadTovixScene { ArchiveUUID = "test" });
        WaitFor(Method.LoadTovixSceneFinished);
        LookThroughWorkingCamera();
        Frames(1);
        Heard.Clear();
        test();
    });

    // After a load nobody looks through any camera, and a new one hides the sky behind a grey background.
    static void LookThroughWorkingCamera()
    {
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Send(Method.EditCameraNode, new EditCameraNode { CType = EditCameraNode.Types.CameraType.CurUse, OperType = EditCameraNode.Types.OperType.SetIsShowBg });
        Send(Method.EditCameraNode, new EditCameraNode { CType = EditCameraNode.Types.CameraType.CurUse, OperType = EditCameraNode.Types.OperType.SetIsShowGrid, OptBool = true });
    }

    protected static void Frames(int count = 1) => Stage.Frames(count);

    /// <summary>The menus and panels work in all tests, but lie over the view only in those that ask for them. All are shown, whatever was switched off before.</summary>
    protected static void StartInterface()
    {
        SceneObject.All<NewRuruzAdiView>(hidden: true).ForEach(static v => v.OnShow());
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, false);
        EventManager.Post(UIEvent.MAIN_UI_ON_SWITCH_CHANGE, true);
        EventManager.Post(UIEvent.MAIN_UI_ON_FLOAT_SWITCH_CHANGE, true);
        Frames(2);
        // What earlier tests reported still waits for its turn, three seconds each.
        var reports = Assert.Single(SceneObject.All<CommandFeedBack>()).Object;
        for (var i = 0; i < Patience && reports.Below<Label>() is { Text: not "" }; i++) Loop.Step(0.1);
    }

    // A press on the view would otherwise meet what an earlier test had opened.
    static void HideInterface()
    {
        if (!started) return;
        EventManager.Tips("");
        foreach (var layer in LayerModel.Canvas.Transform.Children)
            foreach (var view in layer.Children) view.Object.Active = false;
    }

    /// <summary>As the host would: the command acts in the next frame.</summary>
    protected static void Send(Method method, IMessage? record = null)
    {
        var command = new Command { Main = method };
        if (record != null) command.Details = Any.Pack(record);
        NativeBridge.RecvProtocal(command.ToByteArray());
    }

    /// <summary>Goes on until the program has said that; what was heard before the call counts too.</summary>
    protected static Command WaitFor(Method method)
    {
        for (var i = 0; i < Patience; i++)
        {
            if (Heard.Find(c => c.Main == method) is { } answer) return answer;
            Frames();
        }
        throw new Xunit.Sdk.XunitException($"No answer {method}. Heard: {string.Join(", ", Heard.Select(c => c.Main))}");
    }

    protected static T WaitFor<T>(Method method) where T : IMessage<T>, new() => WaitFor(method).Details.Unpack<T>();

    /// <summary>Sends, goes one frame on, and gives back what was said under the same method.</summary>
    protected static T Ask<T>(Method method, T record) where T : IMessage<T>, new()
    {
        Heard.RemoveAll(c => c.Main == method);
        Send(method, record);
        return WaitFor<T>(method);
    }
}
