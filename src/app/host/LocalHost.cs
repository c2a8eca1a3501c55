using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Tovix3.Tools;

namespace Tovix.App;

/// <summary>
/// The program used by itself: this side owns the projects. What the engine says is heard one frame later,
/// never inside its own call.
/// </summary>
sealed class LocalHost
{
    const int LongestStartFrames = 600;

    readonly Queue<Command> heard = new();
    int startFrames;

    /// <summary>The first scene stands: people and scripts may begin.</summary>
    public bool Ready { get; private set; }

    public void Receive(Command command) => heard.Enqueue(command);

    /// <summary>Between two frames.</summary>
    public void Go()
    {
        for (var left = heard.Count; left > 0; left--) Hear(heard.Dequeue());
        if (Ready || ++startFrames < LongestStartFrames) return;
        Log.Error("The first scene did not come; the program goes on without one");
        Ready = true;
    }

    void Hear(Command command)
    {
        switch (command.Main)
        {
            // The view stack comes with the first scene.
            case Command.Types.Method.InitComplete:
                NativeBridge.RecvProtocal(ProtocalTools.PackCmd(Command.Types.Method.LoadTovixScene, new LoadTovixScene()));
                break;
            case Command.Types.Method.LoadTovixSceneFinished:
                Ready = true;
                break;
        }
    }
}
