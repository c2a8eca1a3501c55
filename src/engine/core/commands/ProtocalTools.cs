using System.Reflection;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3.Native;
using Enum = System.Enum;

namespace Tovix3.Tools;

/// <summary>Where messages meet the engine's values and files.</summary>
public static partial class ProtocalTools
{
    public static byte[] PackCmd(Method method, IMessage message) =>
        new Command { Main = method, Details = Any.Pack(message) }.ToByteArray();

    public static byte[] PackCmd(Method method) => new Command { Main = method }.ToByteArray();

    /// <summary>To the host; nothing that goes out comes back to the engine's own interface.</summary>
    public static void SendProtocal(Method method, IMessage message) =>
        NativeBridge.SendProtocal(PackCmd(method, message));

    public static void SendProtocal(Method method) => NativeBridge.SendProtocal(PackCmd(method));

    /// <summary>
    /// The record in an Any; null, with a log line, when there is none, or another one, or a damaged one, or one with
    /// numbers that no scene can hold.
    /// The line begins with <paramref name="carrier"/>: a command, a node.
    /// </summary>
    public static T? Unpack<T>(Any? details, string carrier) where T : IMessage<T>, new()
    {
        try
        {
            if (details == null) Log.Error($"{carrier} came without its {NameOf<T>()}: ignored");
            else if (details.TryUnpack<T>(out var message))
            {
                if (SoundNumbers.In(message)) return message;
                Log.Error($"{carrier} came with an endless number in its {NameOf<T>()}: ignored");
            }
            else Log.Error($"{carrier} came with \"{Any.GetTypeName(details.TypeUrl)}\" in place of {NameOf<T>()}: ignored");
        }
        catch (InvalidProtocolBufferException e)
        {
            Log.Error($"{carrier} came with a damaged {NameOf<T>()}: ignored. {e.Message}");
        }
        return default;
    }

    /// <summary>
    /// The name that the schema declares, or the number of a value without one. C# names are no substitute:
    /// the generator turns GetIKFKData into GetIkfkdata.
    /// </summary>
    public static string NameOf<T>(T value) where T : struct, Enum =>
        Declared<T>.Names.TryGetValue(value, out var name) ? name : value.ToString("D");

    static string NameOf<T>() where T : IMessage, new() => new T().Descriptor.Name;

    static class Declared<T> where T : struct, Enum
    {
        public static readonly Dictionary<T, string> Names = typeof(T).GetFields(BindingFlags.Public | BindingFlags.Static)
            .ToDictionary(static f => (T)f.GetValue(null)!, static f => f.GetCustomAttribute<OriginalNameAttribute>()?.Name ?? f.Name);
    }

    /// <summary>Parses exactly one message; throws when the bytes are none.</summary>
    public static T Decode<T>(byte[] bytes) where T : IMessage<T>, new()
    {
        var message = new T();
        message.MergeFrom(bytes);
        return message;
    }

    /// <summary>The one message that the file holds; null, with a log line, when it is missing or damaged.</summary>
    public static T? ReadMsgFromFile<T>(string path) where T : IMessage<T>, new()
    {
        if (!File.Exists(path))
        {
            Log.Error($"Cant Find {path}");
            return default;
        }
        try
        {
            return Files.Read(path) is { } bytes ? Decode<T>(bytes) : default;
        }
        catch (InvalidProtocolBufferException e)
        {
            Log.Error($"{path} holds no {NameOf<T>()}: {e.Message}");
            return default;
        }
    }

    /// <summary>The message's bytes and nothing else become the file. False, with a log line, on failure: the old file stays.</summary>
    public static bool WriteMsgToFile(string path, IMessage message)
    {
        // Files.Write would make the folder: the path is the host's, and a wrong one has to come back as an error.
        if (Path.GetDirectoryName(path) is { Length: > 0 } folder && !Directory.Exists(folder))
        {
            Log.Error($"{path} could not be written: there is no folder {folder}");
            return false;
        }
        return Files.Write(path, message.ToByteArray());
    }
}
