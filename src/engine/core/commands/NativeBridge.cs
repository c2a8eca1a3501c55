using Google.Protobuf;
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3.Native;

/// <summary>The queue of commands for the engine, and the one way out to the host.</summary>
public static class NativeBridge
{
    static readonly Lock gate = new();
    static List<Command> cmdList = [];

    /// <summary>Who hears what the engine has to say. Without one it is lost.</summary>
    public static IHost? Host { get; set; }

    /// <summary>Takes one serialized Command from any thread; throws <see cref="InvalidProtocolBufferException"/> when it is none.</summary>
    public static void RecvProtocal(byte[] bytes)
    {
        var command = Command.Parser.ParseFrom(bytes);
        Log.Info("Recv Cmd Method:  " + ProtocalTools.NameOf(command.Main));
        lock (gate) cmdList.Add(command);
        Loop.Wake?.Invoke();
    }

    /// <summary>From within the program, as if the host had sent it: it acts in the next frame.</summary>
    public static void Send(Method method, IMessage? record = null) =>
        RecvProtocal(record == null ? ProtocalTools.PackCmd(method) : ProtocalTools.PackCmd(method, record));

    /// <summary>Everything that waits, in the order of arrival; the queue is empty afterwards.</summary>
    internal static List<Command> GetCmdList()
    {
        lock (gate)
        {
            if (cmdList.Count == 0) return none;
            var taken = cmdList;
            cmdList = [];   // not cleared: the memory of a flood goes back
            return taken;
        }
    }

    static readonly List<Command> none = [];

    public static void SendProtocal(byte[] command)
    {
        try { Host?.Receive(command); }
        catch (Exception e) { Log.Error("The host did not take a command", e); }
    }
}
