using RuruzAdi;
using Tovix.Platform;
using Tovix3;

namespace Tovix.App;

/// <summary>
/// The built-in host, used when no other program controls the engine. Messages from the engine are queued and handled between
/// frames, so the engine is never re-entered.
/// </summary>
sealed class LocalHost
{
    const int MaxStartupFrames = 600;

    readonly Queue<Command> received = new();
    int startFrames;
    bool sceneLoaded;

    /// <summary>The first scene and the UI are loaded, so input and scripts can be processed.</summary>
    public bool Ready { get; private set; }

    public void Receive(Command command) => received.Enqueue(command);

    /// <summary>Handles the queued messages. Call between frames.</summary>
    public void Update()
    {
        for (var left = received.Count; left > 0; left--) Handle(received.Dequeue());
        Ready |= sceneLoaded && GameModel.isGameReady;
        if (Ready || ++startFrames < MaxStartupFrames) return;
        Log.Error("The first scene did not load; continuing without one");
        Ready = true;
    }

    void Handle(Command command)
    {
        if (command.Main == Command.Types.Method.InitComplete) Tovix3TestCom.Begin();
        Tovix3TestCom.Get?.Recv(command);
        sceneLoaded |= command.Main == Command.Types.Method.LoadTovixSceneFinished;
    }
}
