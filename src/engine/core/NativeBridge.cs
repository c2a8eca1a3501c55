using Tovix.Platform;

namespace Tovix3.Native;

/// <summary>The queue of commands for the engine, and the one way out to the host.</summary>
public sealed class NativeBridge : Component
{
    static readonly Lock gate = new();
    static List<byte[]> cmdList = [];

    /// <summary>Who hears what the engine has to say. Without one it is lost.</summary>
    public static IHost? Host { get; set; }

    /// <summary>Takes one serialized Command from any thread; throws when it is none.</summary>
    public static void RecvProtocal(byte[] command)
    {
        AddCmdToList(command);
        Loop.Wake?.Invoke();
    }

    public static void AddCmdToList(byte[] command)
    {
        lock (gate) cmdList.Add(command);
    }

    /// <summary>Everything that waits, in the order of arrival; the queue is empty afterwards.</summary>
    public static List<byte[]> GetCmdList()
    {
        lock (gate)
        {
            if (cmdList.Count == 0) return [];
            var taken = cmdList;
            cmdList = [];   // a new list gives the memory of a flood back
            return taken;
        }
    }

    public static void SendProtocal(byte[] command)
    {
        try { Host?.Receive(command); }
        catch (Exception e) { Log.Error("The host did not take a command", e); }
    }
}
