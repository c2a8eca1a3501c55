using System.Buffers;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Tovix3;
using Tovix3.Tools;

namespace Tovix.App;

/// <summary>Commands as lines: protobuf JSON without spaces, field names as the schema declares them.</summary>
static class CommandJson
{
    static readonly JsonFormatter formatter =
        new(JsonFormatter.Settings.Default.WithTypeRegistry(MessageTypes.Registry).WithPreserveProtoFieldNames(true));
    static readonly JsonParser parser = new(JsonParser.Settings.Default.WithTypeRegistry(MessageTypes.Registry));
    const string TypeHint = """it begins like {"@type":"type.googleapis.com/tovix3.SelectObject"}""";
    static readonly JsonWriterOptions compact = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <summary>The first use loads all schemas, which takes about 50 ms. Call this early on a background thread.</summary>
    public static void Prepare() => parser.Parse<Command>(formatter.Format(new Command { Main = Command.Types.Method.InitComplete }));

    // Without arguments no schema is needed, so the first reply does not wait for them.
    public static string Write(Command command) => command.Details == null
        ? $$"""{"main":"{{Name(command.Main)}}"}"""
        : Compact(formatter.Format(command));

    /// <summary>Parses a command, or throws a <see cref="LineException"/> that explains why it is invalid.</summary>
    public static Command Read(string text, JsonElement line)
    {
        // Without "@type" the parser would silently treat the payload as empty.
        if (line.TryGetProperty("details", out var details) && details.ValueKind == JsonValueKind.Object
            && !details.TryGetProperty("@type", out _))
            throw new LineException($"\"details\" has no type; {TypeHint}");
        try { return parser.Parse<Command>(text); }
        catch (Exception e)   // The parser throws many different exception types for bad input.
        {
            throw Explain(e.Message, line);
        }
    }

    /// <summary>The method's name in the schema, which is cased differently from the generated C# name.</summary>
    public static string Name(Command.Types.Method method) => ProtocalTools.NameOf(method);

    public static EnumDescriptor Methods { get; } = Command.Descriptor.EnumTypes.Single(e => e.Name == "Method");

    // Replaces the parser's most common messages with ones that a script author can act on.
    static LineException Explain(string reason, JsonElement line)
    {
        if (line.GetProperty("main") is { ValueKind: JsonValueKind.String } main && Methods.FindValueByName(main.GetString()) == null)
            return new($"no command is named \"{main.GetString()}\"");
        if (reason.Contains("Type registry") && line.GetProperty("details").GetProperty("@type").GetString() is { } type)
            return new($"no message is named \"{type}\"; {TypeHint}");
        return new(reason.TrimEnd('.'));
    }

    static string Compact(string json)
    {
        using var document = JsonDocument.Parse(json);
        var buffer = new ArrayBufferWriter<byte>(json.Length);
        using (var writer = new Utf8JsonWriter(buffer, compact)) document.WriteTo(writer);
        return Encoding.UTF8.GetString(buffer.WrittenSpan);
    }
}
