using System.Diagnostics;
using Google.Protobuf;
using Tovix.App;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;

namespace Tovix.Benchmarks;

/// <summary>Runs the engine with its interface, and steps its frames.</summary>
sealed class BenchHost : IHost
{
    const int TimeoutSeconds = 60;   // not frames, because these take almost no time while other threads work

    static readonly HashSet<Method> replies = [];
    static readonly Queue<Command> received = new();

    void IHost.Receive(byte[] command) => received.Enqueue(Command.Parser.ParseFrom(command));

    public static void Start()
    {
        Engine.Start(new BenchHost());
        WaitFor(Method.InitComplete);
        Tovix3TestCom.Begin();
        WaitFor(Method.LoadTovixSceneFinished);
    }

    public static void Frame()
    {
        Loop.Step(1 / 60.0);
        Gpu.Finish();
        while (received.TryDequeue(out var command))
        {
            replies.Add(command.Main);
            if (command.Main == Method.LoadTovixSceneFinished) SceneView.OnSceneReplaced(showsPages: false);
            Tovix3TestCom.Get?.Recv(command);
        }
    }

    /// <summary>Sends a command and runs the frame that handles it, or all frames until the reply.</summary>
    public static void Send(Method method, IMessage? details = null, Method? reply = null)
    {
        replies.Clear();
        NativeBridge.Send(method, details);
        Frame();
        if (reply != null) WaitFor(reply.Value);
    }

    public static void WaitFor(Method reply) => RunUntil(() => replies.Contains(reply), reply.ToString());

    public static void RunUntil(Func<bool> isDone, string awaited)
    {
        var start = Stopwatch.GetTimestamp();
        while (!isDone())
        {
            if (Stopwatch.GetElapsedTime(start).TotalSeconds > TimeoutSeconds)
                throw new TimeoutException($"waited {TimeoutSeconds} s for {awaited}");
            Frame();
        }
    }
}
