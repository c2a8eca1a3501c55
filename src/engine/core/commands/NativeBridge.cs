using Google.Protobuf;
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3.Native;

/// <summary>The queue of incoming commands, and the only channel for outgoing ones.</summary>
public static class NativeBridge
{
    static readonly Lock gate = new();
    static readonly Queue<Request> cmdList = new();

    /// <summary>The receiver of outgoing commands. Without one they are dropped.</summary>
    public static IHost? Host { get; set; }

    /// <summary>Whether commands wait to be dispatched.</summary>
    public static bool HasCommands
    {
        get { lock (gate) return cmdList.Count > 0; }
    }

    /// <summary>Queues a serialized Command from any thread. Throws <see cref="InvalidProtocolBufferException"/> on bad bytes.</summary>
    /// <param name="fail">Receives the reason, on the frame thread, if the command fails without an answer.</param>
    public static void RecvProtocal(byte[] bytes, Action<string>? fail = null) => Queue(Command.Parser.ParseFrom(bytes), Sender.Host, fail);

    /// <summary>Queues a command for whoever acts at the moment. It runs in the next dispatch pass.</summary>
    public static void Send(Method method, IMessage? record = null) => Queue(ProtocalTools.ToCommand(method, record), Request.Sender);

    static void Queue(Command command, Sender sender, Action<string>? fail = null)
    {
        Log.Info("Recv Cmd Method:  " + ProtocalTools.NameOf(command.Main));
        lock (gate) cmdList.Enqueue(new(command, sender, fail));
        Loop.Wake?.Invoke();
    }

    /// <summary>Takes the queued commands in arrival order, up to one after which the others have to wait for the next frame.</summary>
    internal static List<Request> GetCmdList()
    {
        var taken = new List<Request>();
        lock (gate)
        {
            Request? next;
            while (cmdList.TryPeek(out next) && (taken.Count == 0 || !EndsFrame(taken[^1], next))) taken.Add(cmdList.Dequeue());
            if (next is { IsFromHost: false }) Input.Delay();   // or the next click would act before it
            cmdList.TrimExcess();   // frees the memory of a large burst
        }
        if (HasCommands) Loop.Wake?.Invoke();
        return taken;
    }

    // All edits of a frame are one undo step, which is complete at its end. Whatever changes until then with an undo is an effect of that.
    // Pictures are taken at the end of the frame, too, but must not show what the next commands change.
    static bool EndsFrame(Request last, Request next) => last.Method == Method.OperHistory || next.Method == Method.OperHistory
        || last.IsFromHost != next.IsFromHost
        || TakesPicture(last.Method) && !TakesPicture(next.Method);

    static bool TakesPicture(Method method) => method is Method.CapturePainting or Method.CreateAipic;

    public static void SendProtocal(byte[] command)
    {
        try { Host?.Receive(command); }
        catch (Exception e) { Log.Error("The host failed to receive a command", e); }
    }
}
