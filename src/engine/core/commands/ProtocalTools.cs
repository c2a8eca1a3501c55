using System.Collections.Concurrent;
using System.Reflection;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3.Native;
using Enum = System.Enum;

namespace Tovix3.Tools;

/// <summary>Packs, unpacks, reads and writes protocol messages, and converts between their values and the engine's.</summary>
public static partial class ProtocalTools
{
    internal static Command ToCommand(Method method, IMessage? message) =>
        new() { Main = method, Details = message == null ? null : Any.Pack(message) };

    public static byte[] PackCmd(Method method, IMessage? message = null) => ToCommand(method, message).ToByteArray();

    /// <summary>Sends a command to the host. The engine's own handlers do not receive it.</summary>
    public static void SendProtocal(Method method, IMessage? message = null)
    {
        Request.NoteAnswer(method);
        NativeBridge.SendProtocal(PackCmd(method, message));
    }

    /// <summary>
    /// Unpacks a payload. Logs an error and returns null if it is missing, of another type, damaged, or contains
    /// numbers that are out of range.
    /// <paramref name="carrier"/> names the command or node in the log line.
    /// </summary>
    public static T? Unpack<T>(Any? details, string carrier) where T : IMessage<T>, new()
    {
        try
        {
            if (details == null) Log.Error($"{carrier} came without its {NameOf<T>()}: ignored");
            else if (details.TryUnpack<T>(out var message))
            {
                if (MessageNumbers.AreInRange(message)) return message;
                Log.Error($"{carrier} came with a number in its {NameOf<T>()} that is not finite, or too large: ignored");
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
    /// The name declared in the schema, or the number of an undeclared value. C# names cannot be used, because
    /// the generator turns GetIKFKData into GetIkfkdata.
    /// </summary>
    public static string NameOf<T>(T value) where T : struct, Enum =>
        declaredNames.GetOrAdd(typeof(T), ReadDeclaredNames).GetValueOrDefault(value.ToString()) ?? value.ToString("D");

    /// <summary>Checks an enum value from outside. If nothing is declared for it, a warning tells the sender.</summary>
    public static bool IsKnown<T>(T value) where T : struct, Enum
    {
        if (Enum.IsDefined(value)) return true;
        Log.Warn($"{typeof(T).Name} has no value {value:D}: ignored");
        return false;
    }

    /// <summary>Checks the choices in the fields of a command. If one is not declared, a warning tells the sender.</summary>
    public static bool HasKnownChoices(IMessage message)
    {
        foreach (var field in message.Descriptor.Fields.InDeclarationOrder())
        {
            if (field is not { FieldType: FieldType.Enum, IsRepeated: false }) continue;
            var number = (int)field.Accessor.GetValue(message);
            if (field.EnumType.FindValueByNumber(number) != null) continue;
            var names = field.EnumType.Values.Select(static value => value.Name);
            Log.Warn($"{message.Descriptor.Name} has no {field.Name} {number}, only {string.Join(", ", names)}");
            return false;
        }
        return true;
    }

    static string NameOf<T>() where T : IMessage, new() => new T().Descriptor.Name;

    // By C# name, and not in a generic class: the runtime would have to compile that for each enum, which took 5 ms of the start.
    static readonly ConcurrentDictionary<System.Type, Dictionary<string, string>> declaredNames = new();

    static Dictionary<string, string> ReadDeclaredNames(System.Type type) => type.GetFields(BindingFlags.Public | BindingFlags.Static)
        .ToDictionary(static f => f.Name, static f => f.GetCustomAttribute<OriginalNameAttribute>()?.Name ?? f.Name);

    /// <summary>Parses exactly one message; throws if the bytes are malformed.</summary>
    public static T Decode<T>(byte[] bytes) where T : IMessage<T>, new()
    {
        var message = new T();
        message.MergeFrom(bytes);
        return message;
    }

    /// <summary>Reads a file that holds one message. Logs an error and returns null if it is missing or damaged.</summary>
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

    /// <summary>Replaces the file with the serialized message. On failure it logs, keeps the old file and returns false.</summary>
    public static bool WriteMsgToFile(string path, IMessage message) => Files.Write(path, message.ToByteArray(), createFolder: false);
}
