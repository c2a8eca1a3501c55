using RuruzAdi;
using Tovix.Platform;
using Tovix3;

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
    bool sceneStands;

    /// <summary>The first scene and the interface stand: people and scripts may begin.</summary>
    public bool Ready { get; private set; }

    public void Receive(Command command) => heard.Enqueue(command);

    /// <summary>Between two frames.</summary>
    public void Go()
    {
        for (var left = heard.Count; left > 0; left--) Hear(heard.Dequeue());
        Ready |= sceneStands && GameModel.isGameReady;
        if (Ready || ++startFrames < LongestStartFrames) return;
        Log.Error("The first scene did not come; the program goes on without one");
        Ready = true;
    }

    void Hear(Command command)
    {
        if (command.Main == Command.Types.Method.InitComplete) Tovix3TestCom.Begin();
        Tovix3TestCom.Get?.Recv(command);
        sceneStands |= command.Main == Command.Types.Method.LoadTovixSceneFinished;
    }
}
